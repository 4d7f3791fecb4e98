// Inside the monitor the rate's is taken.
#include "cs/rate/cs_rate_token.h"
#include "pb/base/sync/pb_monitor.h"
#include "pb/object/pb_record.h"

struct CsRateToken : pb::Object<CsRateToken, cs___sort_CS_RATE_TOKEN> {
    Ref<PbMonitor> monitor = pbMonitorCreate();
    Ref<CsRate> rate;
    int64_t deltaPerSecond PB_GUARDED_BY(monitor) = 0;

    explicit CsRateToken(CsRate* rate) : rate(rate) {}

    // Takes the whole amount back, from the open second too. The reference to the rate keeps it
    // alive until then.
    ~CsRateToken() { cs___RateModifyBaseValue(rate, -deltaPerSecond); }
};

PB_DEFINE_TYPE(CsRateToken, csRateToken, cs, CS_RATE_TOKEN);

New<CsRateToken> csRateTokenCreate(CsRate* rate) {
    PB_CHECK( rate );
    return pb::make<CsRateToken>(rate);
}

PB_GET(csRateToken, tok, Rate, rate);
PB_GET_LOCKED(csRateToken, tok, DeltaPerSecond, deltaPerSecond, monitor);

void csRateTokenSetDeltaPerSecond(CsRateToken* tok, int64_t deltaPerSecond) {
    PB_CHECK( tok );
    PB_CHECK( deltaPerSecond >= 0 );
    pb::Guard guard(tok->monitor);
    // Passes on only the difference: going from 5 to 3 gives -2. The monitor is held until the new
    // amount is stored, so two callers cannot both start from the same old one.
    cs___RateModifyBaseValue(tok->rate, deltaPerSecond - tok->deltaPerSecond);
    tok->deltaPerSecond = deltaPerSecond;
}
