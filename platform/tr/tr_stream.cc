// A stream keeps its state as it was given, in few bytes. Words are made only while a trace file is open.
//
// The living streams stand in 64 lists, each with its lock. No other lock is taken inside one, and no object is freed:
// that runs foreign code.
#include "tr/tr_stream.h"
#include <algorithm>
#include <chrono>
#include <cstring>
#include <vector>
#include "pb/sys/pb_small_mutex.h"
#include "tr/tr_inner.h"
#include "tr/tr_mark.h"
#include "tr/tr_system.h"

namespace {
// The alignment keeps two stripes out of the same 64-byte cache line, so threads that lock
// different stripes don't slow each other down.
struct alignas(64) Stripe {
    pb::SmallMutex mutex;
    // The head of a doubly linked list that does not hold its streams; each takes itself out in
    // its destructor.
    TrStream* first PB_GUARDED_BY(mutex) = nullptr;
};

struct Label {  // "SIPTP_FLOW#52"
    tr::Name name;
    int64_t number;

    // The inner brackets are needed: without them the '#' would be added to a char pointer and
    // move it instead of joining text.
    std::string shown() const { return name.cstr() + ('#' + std::to_string(number)); }
};

struct Property {
    tr::Name name;
    tr::Value value;
};

// Packed, since each connection has several. The widths hold years of a busy server's streams, and every TR_ANCHOR_*.
struct Link {
    // The other stream is known by name and number, not by pointer, so a link stays printable
    // after that stream has ended.
    tr::Name annotation;
    tr::Name otherName;
    int64_t otherNumber : 48;
    int64_t kind : 15;
    // Tells the direction, since the stream that keeps the link may be at either end of it.
    bool isFromOther : 1;

    bool operator==(const Link&) const = default;
};

// Guarded as a whole by the stream's stripe, and copied as a whole when a trace needs the state of
// all streams.
struct State {
    Ref<TrMark> mark;
    std::vector<Property> properties;  // in the order of their names
    std::vector<Link> links;           // the younger stream keeps a link, or links would pile up on long-lived streams

    // Gives the property of this name, or else the place where it must be inserted: with "codec"
    // and "rate" present, "mode" gives index 1. The caller has to compare the name to tell the two
    // cases apart.
    auto placeOf(const tr::Name& name) {
        auto isBefore = [](const Property& property, const tr::Name& name) { return property.name < name; };
        return std::lower_bound(properties.begin(), properties.end(), name, isBefore);
    }
};
}  // namespace

// For one more item. Each connection has several streams, so a short list has no room to spare.
template <class Item> static void makeRoom(std::vector<Item>& items) {
    // Below 12 items the capacity is asked to grow by one each time; from then on the vector grows
    // in its usual larger steps, so long lists don't move at each insertion.
    constexpr size_t shortLength = 12;
    if (items.size() < shortLength) items.reserve(items.size() + 1);
}

static Stripe stripes[64];

// A thread makes all its streams in one stripe, and takes their numbers in blocks, so that threads rarely meet.
static uint8_t ownStripeIndex() {
    static std::atomic<size_t> threadCount;
    static constinit thread_local int own = -1;
    // Threads get the indexes 0 to 63 in turn, and the 65th thread shares stripe 0 with the first.
    if (own == -1) own = int(threadCount++ % std::size(stripes));
    return uint8_t(own);
}

static int64_t nextNumber() {
    constexpr int64_t blockSize = 32;
    static std::atomic<int64_t> givenOut;
    static constinit thread_local int64_t last = 0;
    // The first block starts at 0 and gives 1 to 32. At 32 the remainder is 0 again, and if
    // another thread took the next block meanwhile, this one goes on with 65. Numbers are
    // therefore unique but don't show the order of creation across threads.
    if (last % blockSize == 0) last = givenOut.fetch_add(blockSize);
    return ++last;
}

struct TrStream : pb::Object<TrStream, tr___sort_TR_STREAM> {
    const Label label;
    // Decides in tr::link which stream is the younger one, which the numbers can't tell.
    const std::chrono::steady_clock::time_point birth = std::chrono::steady_clock::now();
    // Fixed for life, so that any thread, also the one that destroys the stream, finds the same
    // list and lock.
    const uint8_t stripeIndex = ownStripeIndex();
    // Atomic because messages read it without the stripe's lock.
    std::atomic<bool> isNotable = false;
    State state PB_GUARDED_BY(stripe().mutex);
    TrStream* previous PB_GUARDED_BY(stripe().mutex) = nullptr;
    TrStream* next PB_GUARDED_BY(stripe().mutex);

    // Puts the stream at the head of its list. From then on writeStreams can see it, so this comes
    // after all members are set up.
    explicit TrStream(const tr::Name& name) : label{name, nextNumber()} {
        std::lock_guard lock(stripe().mutex);
        next = stripe().first;
        if (next) next->previous = this;
        stripe().first = this;
    }

    ~TrStream();

    Stripe& stripe() const { return stripes[stripeIndex]; }

    New<PbString> toString() const { return pb::string(label.shown()); }

    // The whole record goes out in one call, with its newline, so no other thread's record can
    // split it.
    void write(const std::string& text) const { tr::write(tr::now() + label.shown() + ' ' + text + '\n'); }
};

PB_DEFINE_TYPE(TrStream, trStream, tr, TR_STREAM);

TrStream::~TrStream() {
    {
        // The stream leaves the list before its end is written. The lock is given back first,
        // because writing must not happen inside it; the state is freed later still, after the
        // destructor's body.
        std::lock_guard lock(stripe().mutex);
        if (previous) previous->next = next;
        else stripe().first = next;
        if (next) next->previous = previous;
    }
    if (trSystemAcceptsMessages()) write("ends");
}

New<TrStream> trStreamCreateCstr(const char* name, int64_t length) {
    PB_CHECK( name );
    return pb::make<TrStream>(tr::Name::shared(name, length));
}

// Texts and messages.
static void writeText(TrStream* trs, int64_t kind, PbBuffer* payload, const std::string& text) {
    bool isDropped = kind == TR_MESSAGE_DROPPED;
    // Failures and dropped messages are marked on every stream, other messages only on a notable
    // one. A dropped "late packet" reads "! dropping: late packet".
    bool isMarked = trs->isNotable || kind == TR_MESSAGE_FAILURE || isDropped;
    trs->write((isMarked ? "! " : "") + std::string(isDropped ? "dropping: " : "") + text +
               (payload ? tr::show(payload) : ""));
}

static bool isHeard(int64_t kind) {
    return kind == TR_MESSAGE_HIGH_VOLUME ? trSystemAcceptsHighVolumeMessages() : trSystemAcceptsMessages();
}

static void writeFormat(TrStream* trs, int64_t kind, PbBuffer* payload, const char* format, int64_t length,
                        va_list args) {
    std::string_view conversions(format, length < 0 ? strlen(format) : size_t(length));
    // A format with a "~" is carried out even when nobody listens, and only its text is thrown
    // away. Returning early for it too would skip whatever that formatting does to the arguments.
    if (!isHeard(kind) && conversions.find('~') == conversions.npos) return;
    Ref<PbString> text = pbStringCreateFromFormatCstrArgList(format, length, args);
    // Asked again, both for the unheard "~" case and because a trace may have been closed during
    // the formatting.
    if (isHeard(kind)) writeText(trs, kind, payload, tr::show(text));
}

void trStreamTextCstr(TrStream* trs, const char* text, int64_t length) {
    trStreamMessageCstr(trs, TR_MESSAGE_ORDINARY, nullptr, text, length);
}

void trStreamTextFormatCstr(TrStream* trs, const char* format, int64_t length, ...) {
    PB_CHECK( trs );
    PB_CHECK( format );
    PB_WITH_ARGS(length, writeFormat(trs, TR_MESSAGE_ORDINARY, nullptr, format, length, args));
}

void trStreamMessageCstr(TrStream* trs, int64_t kind, PbBuffer* payload, const char* text, int64_t length) {
    PB_CHECK( trs );
    PB_CHECK( text );
    if (isHeard(kind)) writeText(trs, kind, payload, tr::show(text, length));
}

void trStreamMessageFormatCstr(TrStream* trs, int64_t kind, PbBuffer* payload, const char* format, int64_t length,
                               ...) {
    PB_CHECK( trs );
    PB_CHECK( format );
    PB_WITH_ARGS(length, writeFormat(trs, kind, payload, format, length, args));
}

void trStreamSetNotable(TrStream* trs) {
    PB_CHECK( trs );
    trs->isNotable = true;
}

void trStreamDelNotable(TrStream* trs) {
    PB_CHECK( trs );
    trs->isNotable = false;
}

// The state. Each change is made first and written afterwards, so that a file that is opened in between shows it too.
static std::string shownMark(int64_t number) { return "mark " + std::to_string(number); }

static std::string shownProperty(const tr::Name& name, const tr::Value& value) {
    std::string text = tr::show(value);
    return name.cstr() + ((text.starts_with('\n') ? " =" : " = ") + text);
}

// The old value is freed after the lock, here and in forget.
static void keep(TrStream* trs, const tr::Name& name, tr::Value value) {
    std::lock_guard lock(trs->stripe().mutex);
    std::vector<Property>& properties = trs->state.properties;
    // The first property makes room for three, so the second and third need no new memory.
    if (properties.capacity() == 0) properties.reserve(3);
    auto place = trs->state.placeOf(name);
    // The swap leaves the old value in the parameter, which outlives the lock guard.
    if (place != properties.end() && place->name == name) return std::swap(place->value, value);

    // An index survives makeRoom, which may move the items and so make the iterator invalid.
    auto index = place - properties.begin();
    makeRoom(properties);
    properties.insert(properties.begin() + index, {name, std::move(value)});
}

// False when there was no such property.
static bool forget(TrStream* trs, const tr::Name& name) {
    // Must stand above the lock: locals are destroyed in reverse order, so the lock is released
    // before this value is.
    tr::Value old;
    std::lock_guard lock(trs->stripe().mutex);
    auto place = trs->state.placeOf(name);
    if (place == trs->state.properties.end() || place->name != name) return false;
    // Moved out first, since erase would otherwise free the value while the lock is held.
    old = std::move(place->value);
    trs->state.properties.erase(place);
    return true;
}

static void setProperty(TrStream* trs, const tr::Name& name, const tr::Value& value) {
    bool isBuffer = std::holds_alternative<Ref<PbBuffer>>(value);  // a busy system has too many bytes to keep them
    // An earlier value of the same name has to go, or a trace opened later would show it as
    // current. The buffer itself appears only in a trace that is open now.
    if (isBuffer) forget(trs, name);
    else keep(trs, name, value);
    if (trSystemAcceptsMessages()) trs->write(shownProperty(name, value));
}

static void setProperty(TrStream* trs, const char* name, int64_t length, const tr::Value& value) {
    PB_CHECK( trs );
    PB_CHECK( name );
    setProperty(trs, tr::Name::shared(name, length), value);
}

static void delProperty(TrStream* trs, const tr::Name& name) {
    // The order matters: forget has to run even when no trace is open, and a property that was not
    // there gives no record.
    if (forget(trs, name) && trSystemAcceptsMessages()) trs->write(name.cstr() + std::string(" deleted"));
}

void trStreamSetConfiguration(TrStream* trs, PbStore* configuration) {
    PB_CHECK( trs );
    PB_CHECK( configuration );
    setProperty(trs, "configuration", -1, configuration);
}

void trStreamSetPayloadTypeCstr(TrStream* trs, const char* type, int64_t length) {
    PB_CHECK( trs );
    PB_CHECK( type );
    // Kept as a shared name, so streams with the same payload type normally need only one copy of
    // it.
    setProperty(trs, "payloadType", -1, tr::Name::shared(type, length));
}

void trStreamSetExplicitMark(TrStream* trs, TrMark* mark) {
    PB_CHECK( trs );
    PB_CHECK( mark );
    // After the swap this holds the former mark, and it stands outside the block so that the mark
    // is released without the lock.
    Ref<TrMark> old = mark;
    {
        std::lock_guard lock(trs->stripe().mutex);
        std::swap(trs->state.mark, old);
    }
    int64_t number = tr::numberOf(mark);
    // A scrubbed mark is still stored, but its number 0 is not written.
    if (number && trSystemAcceptsMessages()) trs->write(shownMark(number));
}

void trStreamSetProperty(TrStream* trs, PbString* name, TrPropertyValue* value) {
    PB_CHECK( trs );
    PB_CHECK( name );
    PB_CHECK( value );
    setProperty(trs, tr::Name(tr::show(name)), tr::valueOf(value));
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
    // Formatted even while no trace is open, because the text becomes part of the state and may be
    // shown later.
    PB_WITH_ARGS(formatLength, value = pbStringCreateFromFormatCstrArgList(format, formatLength, args));
    trStreamSetPropertyCstrString(trs, name, length, value);
}

void tr___StreamSetPropertyCstrWord(TrStream* trs, const char* name, int64_t length, PbString* value) {
    PB_CHECK( value );
    setProperty(trs, name, length, tr::Name::shared(pb::text(value).c_str(), -1));
}

void tr___StreamSetPropertyCstrObj(TrStream* trs, const char* name, int64_t length, PbObj* value) {
    // The property retains the object until it is replaced or deleted, or the stream ends.
    if (value) setProperty(trs, name, length, Ref(value));
    else trStreamDelPropertyCstr(trs, name, length);
}

void trStreamDelProperty(TrStream* trs, PbString* name) {
    PB_CHECK( trs );
    PB_CHECK( name );
    // The name passes through tr::show just as it did when it was set; otherwise a name that show
    // alters would not be found.
    delProperty(trs, tr::Name(tr::show(name)));
}

void trStreamDelPropertyCstr(TrStream* trs, const char* name, int64_t length) {
    PB_CHECK( trs );
    PB_CHECK( name );
    delProperty(trs, tr::Name::shared(name, length));
}

// With own "B#7", other "A#3", kind 10 and isFromOther set, this gives "A#3 creates B#7". An
// annotation follows in brackets.
static std::string shownLink(const Label& own, const Link& link) {
    Label other = {link.otherName, link.otherNumber};
    const Label& from = link.isFromOther ? other : own;
    const Label& to = link.isFromOther ? own : other;
    std::string text = from.shown() + ' ' + tr::wordOfAnchorKind(link.kind) + ' ' + to.shown();
    if (*link.annotation.cstr()) text = text + " (" + link.annotation.cstr() + ')';
    return text;
}

void tr::link(TrStream* from, int64_t anchorKind, TrStream* to, const Name& annotation) {
    // On equal birth times from counts as the older, so the link is kept by to.
    bool isFromOlder = from->birth <= to->birth;
    TrStream* younger = isFromOlder ? to : from;
    TrStream* older = isFromOlder ? from : to;
    Link link = {annotation, older->label.name, older->label.number, anchorKind, isFromOlder};
    {
        // Only the younger stream is locked, so two threads that link the same streams in opposite
        // directions can't block each other. The older one's label is const and needs no lock.
        std::lock_guard lock(younger->stripe().mutex);
        std::vector<Link>& links = younger->state.links;
        // A repeated link ends here, before the record is written, so it leaves no second line in
        // the trace either.
        if (std::find(links.begin(), links.end(), link) != links.end()) return;
        makeRoom(links);
        links.push_back(link);
    }
    // Written without the stream's own label in front, since the link's text already names both
    // ends.
    if (trSystemAcceptsMessages()) write(now() + shownLink(younger->label, link) + '\n');
}

namespace {
// The references in the copied state keep the values alive even if the stream ends before they are
// shown.
struct Copy {
    Label label;
    bool isNotable;
    State state;
};
}  // namespace

// Uses the same helpers as the single changes, so state written for a newly opened file reads like
// records made at the time, except that all bear the given time.
static std::string shownState(const std::string& time, const Copy& trs) {
    std::string records;
    auto add = [&](const std::string& text) { records += time + trs.label.shown() + ' ' + text + '\n'; };
    for (const Link& link : trs.state.links) records += time + shownLink(trs.label, link) + '\n';
    for (const auto& [name, value] : trs.state.properties) add(shownProperty(name, value));
    int64_t markNumber = trs.state.mark ? tr::numberOf(trs.state.mark) : 0;
    if (markNumber != 0) add(shownMark(markNumber));
    if (trs.isNotable) add("! notable");
    return records;
}

// For clang, which can't see that a stream from a list has that list's lock.
static void assumeLocked([[maybe_unused]] TrStream* trs) PB___LOCK_RULE(assert_capability(trs->stripe().mutex)) {}

// Works on copies, because a stream in the list may be in its destructor already, and then can't be retained.
void tr::writeStreams() {
    // Takes one stripe at a time, so the result is no picture of a single moment: streams of later
    // stripes may change while earlier ones are written.
    for (Stripe& stripe : stripes) {
        std::string time = now();
        // Declared outside the locked block, so that the copies, and any object whose last
        // reference they hold by then, are freed without the lock.
        std::vector<Copy> streams;
        {
            std::lock_guard lock(stripe.mutex);
            for (TrStream* trs = stripe.first; trs; trs = trs->next) {
                assumeLocked(trs);
                streams.push_back({trs->label, trs->isNotable, trs->state});
            }
        }
        std::string records;
        // Values are turned into words only here, after the lock is released, so a long state
        // doesn't hold up threads that use this stripe.
        for (const Copy& trs : streams) records += shownState(time, trs);
        write(records);
    }
}
