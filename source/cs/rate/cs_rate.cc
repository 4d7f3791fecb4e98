// No other lock is taken inside the monitor. The amount of the open second is changed without it, because every message
// of a busy server may add to that.
#include "cs/rate/cs_rate.h"
#include <atomic>
#include "cs/rate/cs_rate_figures.h"
#include "cs/status/cs_status_reporter.h"
#include "pb/base/sync/pb_monitor.h"
#include "pb/base/text/pb_name.h"
#include "pb/base/text/pb_string.h"
#include "pb/exec/pb_process.h"
#include "pb/exec/pb_timer.h"

constexpr int64_t millisecondsPerSecond = 1000;
constexpr int64_t secondsPerMinute = 60;

namespace {
// The amounts of the 59 seconds or minutes before the open one, in a ring.
struct Past {
    int64_t amounts[59] = {};
    // Equals the total of amounts after each add, so readers need not walk the ring.
    int64_t sum = 0;
    size_t oldest = 0;

    void add(int64_t amount) {
        // The oldest amount leaves the sum before the new one enters. A sum of 100 that loses 4
        // and gains 10 becomes 106.
        sum = cs::sum(sum - std::exchange(amounts[oldest], amount), amount);
        oldest = (oldest + 1) % std::size(amounts);
    }
};

// What the status shows.
struct Shown {
    int64_t second = 0;
    int64_t minute = 0;
    int64_t hour = 0;
};
}  // namespace

struct CsRateImp : pb::Object<CsRateImp, cs___sort_CS___RATE_IMP> {
    Ref<CsStatusReporter> reporter;
    Ref<PbProcess> process = pb___ProcessCreate(PB_PROCESS_PRIORITY_LOW, tick, this, "cs___RateImpProcessFunc");
    Ref<PbTimer> timer = pbTimerCreateWithProcess(process);
    Ref<PbString> baseName;
    Ref<PbString> secondName, minuteName, hourName;  // of the status items
    int64_t secondCloses = pbTimestamp();            // belongs to the process
    std::atomic<int64_t> second = 0;

    Ref<PbMonitor> monitor = pbMonitorCreate();
    Shown shown PB_GUARDED_BY(monitor);
    // While the monitor is free, second is not below this, because each second begins with it and
    // contributions only add.
    int64_t baseValue PB_GUARDED_BY(monitor) = 0;  // what the tokens add every second
    int64_t minute PB_GUARDED_BY(monitor) = 0;     // without the open second
    // Minutes are counted from the creation of the rate, not by the clock.
    int64_t secondsInMinute PB_GUARDED_BY(monitor) = 0;
    Past seconds PB_GUARDED_BY(monitor);
    Past minutes PB_GUARDED_BY(monitor);

    ~CsRateImp() {
        for (PbString* name : {+secondName, +minuteName, +hourName}) csStatusReporterDelItem(reporter, name);
    }

    New<PbString> itemName(const char* unit) const {
        return pbStringCreateFromFormatCstr("%s%lc", -1, +baseName, unit);
    }

    void add(int64_t deltaPerSecond) {
        // Adding first and checking the earlier value afterwards needs one atomic step and no
        // monitor. The delta is negative when a token lowers its amount.
        int64_t before = second.fetch_add(deltaPerSecond);
        PB_CHECK_AS("PB_INT_ADD_OK( imp->intSecond[0], deltaPerSecond )", PB_INT_ADD_OK(before, deltaPerSecond));
    }

    void closeSecond() PB_REQUIRES(monitor) {
        secondCloses += millisecondsPerSecond;
        // The exchange takes the amount and puts in the base value in one step, so a contribution
        // made meanwhile falls into this second or the next and is not lost.
        int64_t amount = second.exchange(baseValue);
        minute = cs::sum(minute, amount);
        // Has to come before seconds.add, which would put this amount into the sum as well. If the
        // 59 seconds before have 118 and this one has 5, the minute shown is 123.
        shown = {amount, cs::sum(amount, seconds.sum), cs::sum(minute, minutes.sum)};
        seconds.add(amount);
        if (++secondsInMinute < secondsPerMinute) return;
        minutes.add(std::exchange(minute, 0));
        secondsInMinute = 0;
    }

    static void tick(PbObj* argument);

    // The open second is a parameter so that the figures can also be computed with an amount that
    // has not been added yet.
    cs::RateFigures figures(int64_t currentSecond) const PB_REQUIRES(monitor) {
        int64_t currentMinute = cs::sum(currentSecond, seconds.sum);  // the last 60 seconds
        return {{shown.second, currentSecond},
                {shown.minute, currentMinute},
                {shown.hour, cs::sum(currentMinute, minutes.sum)}};
    }
};

PB_DEFINE_TYPE(CsRateImp, cs___RateImp, cs, CS___RATE_IMP);

// A late run closes all seconds that are over, and shows the last one.
void CsRateImp::tick(PbObj* argument) {
    CsRateImp* imp = cs___RateImpFrom(argument);
    Shown latest;
    {
        pb::Guard guard(imp->monitor);
        // If the next second closes at 5000 and it is 7200, three seconds are closed and
        // secondCloses becomes 8000. What was contributed before goes to the first of them; the
        // others begin with the base value.
        int64_t now = pbTimestamp();
        while (imp->secondCloses <= now) imp->closeSecond();
        latest = imp->shown;
    }
    csStatusReporterSetItemInt(imp->reporter, imp->secondName, latest.second);
    csStatusReporterSetItemInt(imp->reporter, imp->minuteName, latest.minute);
    csStatusReporterSetItemInt(imp->reporter, imp->hourName, latest.hour);
    pbTimerScheduleAt(imp->timer, std::max<int64_t>(imp->secondCloses, 0));  // no time lies before the clock began
}

struct CsRate : pb::Object<CsRate, cs___sort_CS_RATE> {
    Ref<CsRateImp> imp = pb::make<CsRateImp>();

    // tick sets the timer again in each run, so the ticking goes on until the process is halted.
    ~CsRate() { pbProcessHalt(imp->process); }
};

PB_DEFINE_TYPE(CsRate, csRate, cs, CS_RATE);

New<CsRate> csRateCreate(CsStatusReporter* rep, PbString* baseName) {
    PB_CHECK( rep );
    PB_CHECK( pbNameCamelCaseOk( baseName, PB_TRUE ) );
    Ref<CsRate> rate = pb::make<CsRate>();
    CsRateImp* imp = rate->imp;
    imp->reporter = rep;
    imp->baseName = baseName;
    imp->secondName = imp->itemName("Second");
    imp->minuteName = imp->itemName("Minute");
    imp->hourName = imp->itemName("Hour");
    // Needs the reporter and the names set above. secondCloses starts as the time of creation, so
    // this first run closes an empty second, shows zeros and sets the timer.
    CsRateImp::tick(cs___RateImpObj(imp));
    return rate;
}

New<CsRate> csRateCreateCstr(CsStatusReporter* rep, const char* baseName, int64_t length) {
    return csRateCreate(rep, Ref(pbStringCreateFromCstr(baseName, length)));
}

New<CsRate> csRateCreateWcstr(CsStatusReporter* rep, const wchar_t* baseName, int64_t length) {
    return csRateCreate(rep, Ref(pbStringCreateFromWcstr(baseName, length)));
}

New<PbString> csRateBaseName(CsRate* rate) {
    PB_CHECK( rate );
    return rate->imp->baseName;
}

// Copies the three figures together, so they belong to one second. Separate calls of the getters
// below may fall on either side of a tick.
static Shown shown(CsRate* rate) {
    PB_CHECK( rate );
    pb::Guard guard(rate->imp->monitor);
    return rate->imp->shown;
}

int64_t csRateSecond(CsRate* rate) { return shown(rate).second; }

int64_t csRateMinute(CsRate* rate) { return shown(rate).minute; }

int64_t csRateHour(CsRate* rate) { return shown(rate).hour; }

void cs___RateValues(CsRate* rate, int64_t* secondDelayed, int64_t* secondCurrent, int64_t* minuteDelayed,
                     int64_t* minuteCurrent, int64_t* hourDelayed, int64_t* hourCurrent) {
    PB_CHECK( rate );
    pb::Guard guard(rate->imp->monitor);
    auto [second, minute, hour] = rate->imp->figures(rate->imp->second);
    if (secondDelayed) *secondDelayed = second.delayed;
    if (secondCurrent) *secondCurrent = second.current;
    if (minuteDelayed) *minuteDelayed = minute.delayed;
    if (minuteCurrent) *minuteCurrent = minute.current;
    if (hourDelayed) *hourDelayed = hour.delayed;
    if (hourCurrent) *hourCurrent = hour.current;
}

void csRateContribute(CsRate* rate, int64_t deltaPerSecond) {
    PB_CHECK( rate );
    PB_CHECK( deltaPerSecond >= 0 );
    rate->imp->add(deltaPerSecond);
}

int csRateTryContributeWithLimits(CsRate* rate, CsRateLimits* lim, int64_t deltaPerSecond) {
    PB_CHECK( rate );
    PB_CHECK( lim );
    PB_CHECK( deltaPerSecond >= 0 );
    CsRateImp* imp = rate->imp;
    pb::Guard guard(imp->monitor);
    int64_t before = imp->second;
    int64_t after;
    // The monitor keeps out ticks and changes of the base value, but not csRateContribute. If that
    // changes the second after it was read, the exchange fails, loads the new value into before,
    // and the limits are checked again. With a maximum of 10, 8 read and 2 to add, 10 is allowed;
    // if 1 comes in between, 11 is refused.
    do {
        after = cs::sum(before, deltaPerSecond);
        if (!cs::allows(lim, imp->figures(after))) return false;
    } while (!imp->second.compare_exchange_weak(before, after));
    return true;
}

void cs___RateModifyBaseValue(CsRate* rate, int64_t deltaPerSecond) {
    PB_CHECK( rate );
    CsRateImp* imp = rate->imp;
    // The base value and the open second change under one hold of the monitor, so no second closes
    // with only one of them changed. With a base of 5, an open second of 12 and a delta of -3,
    // they become 2 and 9.
    pb::Guard guard(imp->monitor);
    PB_CHECK_AS("PB_INT_ADD_OK( imp->extBaseValue, deltaPerSecond )", PB_INT_ADD_OK(imp->baseValue, deltaPerSecond));
    PB_CHECK_AS("imp->extBaseValue + deltaPerSecond >= 0", imp->baseValue + deltaPerSecond >= 0);
    imp->baseValue += deltaPerSecond;
    imp->add(deltaPerSecond);
}
