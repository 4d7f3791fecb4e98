// Each of the 64 locks guards a list of living streams and their state. No other lock is taken inside one, and nothing
// is freed: that runs foreign code.
#include "tr/tr_stream.h"
#include <algorithm>
#include <cstring>
#include <map>
#include <mutex>
#include <vector>
#include "tr/tr_inner.h"
#include "tr/tr_mark.h"
#include "tr/tr_system.h"

struct alignas(64) Stripe {
    std::mutex mutex;
    TrStream* first = nullptr;
};

static Stripe stripes[64];
static std::atomic<int64_t> created;

struct State {
    Ref<TrMark> mark;
    std::map<std::string, tr::Value> properties;
    std::vector<std::string> links;  // with older streams: they would pile up on those that live long
};

struct TrStream : pb::Object<TrStream, tr___sort_TR_STREAM> {
    const int64_t number = ++created;
    const std::string label;
    std::atomic<bool> isNotable = false;
    State state;
    TrStream *previous = nullptr, *next;

    TrStream(const std::string& name) : label(name + '#' + std::to_string(number)) {
        std::lock_guard lock(stripe().mutex);
        next = stripe().first;
        if (next) next->previous = this;
        stripe().first = this;
    }

    ~TrStream();

    Stripe& stripe() const { return stripes[number % std::size(stripes)]; }

    New<PbString> toString() const { return pb::string(label); }

    void write(const std::string& text) const { tr::write(tr::now() + label + ' ' + text + '\n'); }
};
PB_DEFINE_TYPE(TrStream, trStream, tr, TR_STREAM)

TrStream::~TrStream() {
    {
        std::lock_guard lock(stripe().mutex);
        (previous ? previous->next : stripe().first) = next;
        if (next) next->previous = previous;
    }
    if (trSystemAcceptsMessages()) write("ends");
}

New<TrStream> trStreamCreateCstr(const char* name, int64_t length) {
    PB_CHECK( name );
    return pb::make<TrStream>(tr::show(name, length));
}

// What happens.
static void writeText(TrStream* trs, const std::string& text, PbBuffer* payload = nullptr) {
    trs->write((trs->isNotable ? "! " : "") + text + (payload ? tr::show(payload) : ""));
}

static void writeFormat(TrStream* trs, bool isHeard, PbBuffer* payload, const char* format, int64_t length,
                        va_list args) {
    std::string_view conversions(format, length < 0 ? strlen(format) : size_t(length));
    if (!isHeard && conversions.find('~') == conversions.npos) return;
    Ref<PbString> text = pbStringCreateFromFormatCstrArgList(format, length, args);
    if (isHeard) writeText(trs, tr::show(text), payload);
}

static bool isHeard(int64_t kind) {
    return kind == 0 ? trSystemAcceptsMessages() : trSystemAcceptsHighVolumeMessages();
}

void trStreamTextCstr(TrStream* trs, const char* text, int64_t length) {
    trStreamMessageCstr(trs, 0, nullptr, text, length);
}

void trStreamTextFormatCstr(TrStream* trs, const char* format, int64_t length, ...) {
    PB_CHECK( trs );
    PB_CHECK( format );
    PB_WITH_ARGS(length, writeFormat(trs, isHeard(0), nullptr, format, length, args));
}

void trStreamMessageCstr(TrStream* trs, int64_t kind, PbBuffer* payload, const char* text, int64_t length) {
    PB_CHECK( trs );
    PB_CHECK( text );
    if (isHeard(kind)) writeText(trs, tr::show(text, length), payload);
}

void trStreamMessageFormatCstr(TrStream* trs, int64_t kind, PbBuffer* payload, const char* format, int64_t length,
                               ...) {
    PB_CHECK( trs );
    PB_CHECK( format );
    PB_WITH_ARGS(length, writeFormat(trs, isHeard(kind), payload, format, length, args));
}

void trStreamSetNotable(TrStream* trs) {
    PB_CHECK( trs );
    trs->isNotable = true;
}

void trStreamDelNotable(TrStream* trs) {
    PB_CHECK( trs );
    trs->isNotable = false;
}

// What lasts. A record follows the change that it tells of: so a file that is opened meanwhile shows it in any case.
static std::string shownMark(int64_t number) { return "mark " + std::to_string(number); }

static std::string shownProperty(const std::string& name, const tr::Value& value) {
    std::string text = tr::show(value);
    return name + (text.starts_with('\n') ? " =" : " = ") + text;
}

// The old value is freed after the lock.
static void keep(TrStream* trs, const std::string& name, tr::Value value) {
    std::lock_guard lock(trs->stripe().mutex);
    std::swap(trs->state.properties[name], value);
}

static bool forget(TrStream* trs, const std::string& name) {
    decltype(State::properties)::node_type old;
    std::lock_guard lock(trs->stripe().mutex);
    old = trs->state.properties.extract(name);
    return bool(old);
}

static void setProperty(TrStream* trs, const std::string& name, const tr::Value& value) {
    bool isBuffer = std::holds_alternative<Ref<PbBuffer>>(value);  // a busy system has too many bytes to keep them
    if (isBuffer) forget(trs, name);
    else keep(trs, name, value);
    if (trSystemAcceptsMessages()) trs->write(shownProperty(name, value));
}

static void setProperty(TrStream* trs, const char* name, int64_t length, const tr::Value& value) {
    PB_CHECK( trs );
    PB_CHECK( name );
    setProperty(trs, tr::show(name, length), value);
}

static void delProperty(TrStream* trs, const std::string& name) {
    if (forget(trs, name) && trSystemAcceptsMessages()) trs->write(name + " deleted");
}

void trStreamSetConfiguration(TrStream* trs, PbStore* configuration) {
    PB_CHECK( trs );
    PB_CHECK( configuration );
    setProperty(trs, "configuration", configuration);
}

void trStreamSetPayloadTypeCstr(TrStream* trs, const char* type, int64_t length) {
    PB_CHECK( trs );
    PB_CHECK( type );
    setProperty(trs, "payloadType", Ref(pbStringCreateFromCstr(type, length)));
}

void trStreamSetExplicitMark(TrStream* trs, TrMark* mark) {
    PB_CHECK( trs );
    PB_CHECK( mark );
    Ref<TrMark> old = mark;
    {
        std::lock_guard lock(trs->stripe().mutex);
        std::swap(trs->state.mark, old);
    }
    int64_t number = tr::numberOf(mark);
    if (number && trSystemAcceptsMessages()) trs->write(shownMark(number));
}

void trStreamSetProperty(TrStream* trs, PbString* name, TrPropertyValue* value) {
    PB_CHECK( trs );
    PB_CHECK( name );
    PB_CHECK( value );
    setProperty(trs, tr::show(name), tr::valueOf(value));
}

void trStreamSetPropertyCstrBool(TrStream* trs, const char* name, int64_t length, int value) {
    setProperty(trs, name, length, value != 0);
}

void trStreamSetPropertyCstrInt(TrStream* trs, const char* name, int64_t length, int64_t value) {
    setProperty(trs, name, length, value);
}

void trStreamSetPropertyCstrString(TrStream* trs, const char* name, int64_t length, PbString* value) {
    PB_CHECK( value );
    setProperty(trs, name, length, value);
}

void trStreamSetPropertyCstrStore(TrStream* trs, const char* name, int64_t length, PbStore* value) {
    PB_CHECK( value );
    setProperty(trs, name, length, value);
}

void trStreamSetPropertyCstrBuffer(TrStream* trs, const char* name, int64_t length, PbBuffer* value) {
    PB_CHECK( value );
    setProperty(trs, name, length, value);
}

void trStreamSetPropertyCstrStringFormatCstr(TrStream* trs, const char* name, int64_t length, const char* format,
                                             int64_t formatLength, ...) {
    PB_CHECK( format );
    Ref<PbString> value;
    PB_WITH_ARGS(formatLength, value = pbStringCreateFromFormatCstrArgList(format, formatLength, args));
    trStreamSetPropertyCstrString(trs, name, length, value);
}

void tr___StreamSetPropertyCstrObj(TrStream* trs, const char* name, int64_t length, PbObj* value) {
    if (value) setProperty(trs, name, length, Ref(value));
    else trStreamDelPropertyCstr(trs, name, length);
}

void trStreamDelProperty(TrStream* trs, PbString* name) {
    PB_CHECK( trs );
    PB_CHECK( name );
    delProperty(trs, tr::show(name));
}

void trStreamDelPropertyCstr(TrStream* trs, const char* name, int64_t length) {
    PB_CHECK( trs );
    PB_CHECK( name );
    delProperty(trs, tr::show(name, length));
}

void tr::link(TrStream* from, const std::string& how, TrStream* to, const std::string& annotation) {
    std::string link = from->label + ' ' + how + ' ' + to->label + annotation;
    TrStream* younger = from->number > to->number ? from : to;
    {
        std::lock_guard lock(younger->stripe().mutex);
        std::vector<std::string>& links = younger->state.links;
        if (std::find(links.begin(), links.end(), link) != links.end()) return;
        links.push_back(link);
    }
    if (trSystemAcceptsMessages()) write(now() + link + '\n');
}

struct Copy {
    std::string label;
    bool isNotable;
    State state;
};

static std::string shownState(const std::string& time, const Copy& trs) {
    std::string records;
    auto add = [&](const std::string& text) { records += time + trs.label + ' ' + text + '\n'; };
    for (const std::string& link : trs.state.links) records += time + link + '\n';
    for (const auto& [name, value] : trs.state.properties) add(shownProperty(name, value));
    if (int64_t number = trs.state.mark ? tr::numberOf(trs.state.mark) : 0) add(shownMark(number));
    if (trs.isNotable) add("! notable");
    return records;
}

// From copies, since a stream that is just being freed can't be held.
void tr::writeStreams() {
    for (Stripe& stripe : stripes) {
        std::string time = now(), records;
        std::vector<Copy> streams;
        {
            std::lock_guard lock(stripe.mutex);
            for (TrStream* trs = stripe.first; trs; trs = trs->next)
                streams.push_back({trs->label, trs->isNotable, trs->state});
        }
        for (const Copy& trs : streams) records += shownState(time, trs);
        write(records);
    }
}
