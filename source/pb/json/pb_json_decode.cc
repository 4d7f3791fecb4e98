/*
 * Turns JSON text into values, or into a store, in one recursive descent without a separate list
 * of tokens. The entry points obtain the text as UTF-8, and decode runs a Reader over it, in which
 * readValue, readItems and readMembers call each other while readToken moves along the text. The
 * Tree parameter decides which containers and scalars are built, so both outputs keep to one
 * grammar. Errors are thrown as a Failure from whatever depth and become an error object in
 * Reader::read; the caller then wraps that or the finished value in a result.
 */
#include "pb/json/pb_json_decode.h"
#include "pb/base/store/pb_store_members.h"
#include "pb/charset/pb_utf8_text.h"
#include "pb/file/pb_store_decode_error.h"
#include "pb/file/pb_store_decode_result.h"
#include "pb/json/pb_json_members.h"
#include "pb/json/pb_json_number.h"
#include "pb/object/pb_record.h"
#include "pb/unicode/pb_unicode_properties.h"

// Each creator sets one field and leaves the other null, and the tests for success and error
// merely ask which one is set.
struct PbJsonDecodeResult : pb::Object<PbJsonDecodeResult, pb___sort_PB_JSON_DECODE_RESULT> {
    Ref<PbJsonValue> value;
    Ref<PbJsonDecodeError> error;
};

PB_DEFINE_TYPE(PbJsonDecodeResult, pbJsonDecodeResult, pb, PB_JSON_DECODE_RESULT);
PB_GET(pbJsonDecodeResult, res, Value, value);
PB_HAS(pbJsonDecodeResult, res, Value, value);
PB_GET(pbJsonDecodeResult, res, Error, error);
PB_HAS(pbJsonDecodeResult, res, Error, error);

int pbJsonDecodeResultIsSuccess(PbJsonDecodeResult* res) { return pbJsonDecodeResultHasValue(res); }

int pbJsonDecodeResultIsError(PbJsonDecodeResult* res) { return pbJsonDecodeResultHasError(res); }

New<PbJsonDecodeResult> pbJsonDecodeResultCreateSuccess(PbJsonValue* value) {
    PB_CHECK( value );
    Ref<PbJsonDecodeResult> res = pb::make<PbJsonDecodeResult>();
    res->value = value;
    return res;
}

New<PbJsonDecodeResult> pbJsonDecodeResultCreateError(PbJsonDecodeError* err) {
    PB_CHECK( err );
    Ref<PbJsonDecodeResult> res = pb::make<PbJsonDecodeResult>();
    res->error = err;
    return res;
}

namespace {
using pb::JsonScalar;

// Deeper values would exhaust the stack, whatever the options say.
constexpr int64_t deepest = 2000;

// Points into the text rather than holding a location, which is worked out only where the failure
// is caught.
struct Failure {
    int64_t code;
    const char* at;
};

// The reader builds either JSON values or a store. These two tell it how.
struct ValueTree {
    using Container = PbJsonValue;
    using Member = pb::JsonMember;

    static New<PbJsonValue> create(uint8_t type) { return pb::make<PbJsonValue>(JsonScalar(type)); }

    static JsonScalar valueOf(JsonScalar scalar) { return scalar; }

    static void finish(PbJsonValue&) {}
};

struct StoreTree {
    using Container = PbStore;
    using Member = pb::StoreMember;

    static New<PbStore> create(uint8_t type) { return pb::createStore(type); }

    static pb::StoreValue valueOf(JsonScalar scalar) { return pb::storeValueOf(std::move(scalar)); }

    // Drops members whose names are not store addresses. They were kept until now so that duplicates are found.
    static void finish(PbStore& store) {
        // Runs from the end, so that a removal shifts no index still to be visited.
        for (size_t idx = store.members.size(); idx--;)
            if (!pb::isAddress(store.members[idx].address)) store.members.remove(idx);
    }
};

// Reads a text in one pass, and throws a Failure at the first error. The text must be valid UTF-8 in the shortest form.
template <class Tree> class Reader {
    using Container = typename Tree::Container;
    using Member = typename Tree::Member;

    const char* at;
    const char* const end;
    const int64_t flags;
    const int64_t normalForm;
    // Set only when locations are asked for. Without it placeOf returns an empty place, so its
    // callers need no test.
    std::optional<pb::PlaceFinder> places;
    const char* token = nullptr;  // the last one read; its first character tells what it is
    std::string_view text;        // of a number or a string; lent until the next one is read
    std::string unescaped;

public:
    Reader(std::string_view source, PbJsonOptions* opt, PbLocation* base)
        : at(source.data()),
          end(at + source.size()),
          flags(pbJsonOptionsFlags(opt)),
          normalForm(pbJsonOptionsDecodeUnicodeNormalForm(opt)) {
        if (flags & PB_JSON_FLAG_DECODE_LOCATIONS) places.emplace(source, base, pbJsonOptionsDecodeNlfFlags(opt));
    }

    // Returns null on success.
    New<PbJsonDecodeError> read(Member& top, int64_t maxDepth) {
        // A Failure thrown in a nested call unwinds to here, and the Refs release the containers
        // not yet finished. With trailing content top is already filled, so callers must look at
        // the returned error first.
        try {
            // The depth counts down from here. With 1, a scalar or [] is accepted but [1] is not,
            // since its item would get depth 0.
            readValue(top, std::min(maxDepth, deepest));
            skipSpace();
            if (at < end) throw Failure{PB_JSON_DECODE_ERROR_CODE_TRAILING, at};
            return nullptr;
        } catch (const Failure& failure) {
            return pbJsonDecodeErrorCreate(failure.code, Ref(placeOf(failure.at).get()));
        }
    }

private:
    pb::Place placeOf(const char* p) { return places ? places->placeOf(p) : pb::Place(); }

    void readValue(Member& member, int64_t depth) {
        checkDepth(depth, at);
        readToken();
        takeValue(member, depth);
    }

    static void checkDepth(int64_t depth, const char* value) {
        if (depth == 0) throw Failure{PB_JSON_DECODE_ERROR_CODE_DEPTH, value};
    }

    void takeValue(Member& member, int64_t depth) {
        // Found before the nested read, which moves token on to the closing bracket.
        pb::Place place = placeOf(token);
        if (*token == '[' || *token == '{') {
            member.nested = *token == '[' ? readItems(depth) : readMembers(depth);
            member.nested->place = std::move(place);
        } else {
            JsonScalar scalar = scalarOfToken();
            scalar.place = std::move(place);
            member.value = Tree::valueOf(std::move(scalar));
        }
    }

    // The first character is enough, as readToken has already checked the whole literal or set
    // text.
    JsonScalar scalarOfToken() const {
        switch (*token) {
            case ']':
            case '}':
            case ':':
            case ',': throw Failure{PB_JSON_DECODE_ERROR_CODE_UNEXPECTED, at};
            case 'n': return JsonScalar(PB_JSON_TYPE_NULL);
            case 'f': return JsonScalar(PB_JSON_TYPE_FALSE);
            case 't': return JsonScalar(PB_JSON_TYPE_TRUE);
            case '"': return JsonScalar(PB_JSON_TYPE_STRING, pb::Text(text));
            default: return pb::jsonNumber(text);
        }
    }

    New<Container> readItems(int64_t depth) {
        Ref<Container> array = Tree::create(PB_JSON_TYPE_ARRAY);
        // An empty array can be told from a first item only by reading a token, so that item goes
        // to takeValue with its token already read; later ones start at the comma. In [1,] the
        // bracket is read as the value after the comma, and scalarOfToken refuses it.
        for (readToken(); *token != ']'; readToken()) {
            if (array->members.size()) {
                expect(',');
                readValue(array->members.append(), depth - 1);
            } else {
                checkDepth(depth - 1, token);
                takeValue(array->members.append(), depth - 1);
            }
        }
        array->members.trim();
        return array;
    }

    New<Container> readMembers(int64_t depth) {
        Ref<Container> object = Tree::create(PB_JSON_TYPE_OBJECT);
        for (readToken(); *token != '}'; readToken()) {
            if (object->members.size()) {
                expect(',');
                readToken();
            }
            // After a comma the closing brace is no longer looked for, so {"a":1,} fails here.
            expect('"');
            // Null for a name that is there already. The name is handed over now because reading
            // the value may replace text. Nothing is added to this object until the value is done,
            // so the member stays in place meanwhile.
            Member* member = object->members.add(text);
            readToken();
            expect(':');
            Member duplicate;  // is read all the same, so that an error within its value is reported first
            readValue(member ? *member : duplicate, depth - 1);
            if (!member) throw Failure{PB_JSON_DECODE_ERROR_CODE_DUPLICATE, at};
        }
        Tree::finish(*object);
        object->members.trim();
        return object;
    }

    void expect(char first) const {
        if (*token != first) throw Failure{PB_JSON_DECODE_ERROR_CODE_UNEXPECTED, token};
    }

    void skipSpace() {
        while (at < end) {
            if (*at == ' ' || *at == '\n' || *at == '\t' || *at == '\r') ++at;
            else if (flags & PB_JSON_FLAG_DECODE_ACCEPT_ANY_WHITESPACE && pbUnicodeIsWhiteSpace(pb::utf8Char(at)))
                at += pb::utf8Length(*at);
            else return;
        }
    }

    void readToken() {
        skipSpace();
        // Running out between tokens gives END, as for an unclosed array, while a literal or
        // string cut short gives TOKEN.
        if (at == end) throw Failure{PB_JSON_DECODE_ERROR_CODE_END, end};
        token = at;
        switch (*at) {
            case '[':
            case '{':
            case ']':
            case '}':
            case ':':
            case ',': ++at; return;
            case '"': readString(); return;
            case 'n': readLiteral("null"); return;
            case 'f': readLiteral("false"); return;
            case 't': readLiteral("true"); return;
            default: readNumber();
        }
    }

    void readLiteral(std::string_view literal) {
        if (!std::string_view(at, end).starts_with(literal)) throw Failure{PB_JSON_DECODE_ERROR_CODE_TOKEN, at};
        at += literal.size();
    }

    void readNumber() {
        int64_t length = pb::skipJsonNumber(at, end);
        if (!length) throw Failure{PB_JSON_DECODE_ERROR_CODE_TOKEN, at};
        text = {at, size_t(length)};
        at += length;
    }

    void readString() {
        // Start of the stretch not yet copied. For ab\ncd the run ab is appended, then the line
        // feed by readEscape, then cd at the closing quote.
        const char* run = ++at;
        unescaped.clear();
        for (skipPlain(); at < end && *at == '\\'; skipPlain()) {
            unescaped.append(run, at);
            ++at;
            readEscape();
            run = at;
        }
        // A control character stops skipPlain too, so a raw line feed inside a string ends up here
        // as an error.
        if (at == end || *at != '"') throw Failure{PB_JSON_DECODE_ERROR_CODE_TOKEN, at};
        // A string without escapes leaves unescaped empty and is lent straight from the source,
        // without a copy.
        text = unescaped.empty() ? std::string_view(run, at) : unescaped.append(run, at);
        ++at;
        // Names pass through here as well, so duplicates are compared in normal form.
        if (flags & PB_JSON_FLAG_DECODE_NORMALIZE) normalize();
    }

    // The cast keeps bytes from 128 up, which may be negative as char, from counting as control
    // characters.
    void skipPlain() {
        while (at < end && uint8_t(*at) >= ' ' && *at != '"' && *at != '\\') ++at;
    }

    void readEscape() {
        // The two tables run in parallel: n is at index 5 of the first, and index 5 of the second
        // is the line feed.
        static constexpr std::string_view escapes = "\"\\/bfnrt";
        static constexpr std::string_view meanings = "\"\\/\b\f\n\r\t";
        if (at < end && *at == 'u') {
            readCodePoint();
            return;
        }
        size_t which = at < end ? escapes.find(*at) : escapes.npos;
        if (which == escapes.npos) throw Failure{PB_JSON_DECODE_ERROR_CODE_ESCAPE, at};
        unescaped += meanings[which];
        ++at;
    }

    void readCodePoint() {
        const char* escape = at++;
        uint32_t ch = 0;
        for (int digits = 0; digits < 4; ++digits) {
            int64_t digit = at < end ? hexadecimalDigit() : -1;
            if (digit < 0) throw Failure{PB_JSON_DECODE_ERROR_CODE_ESCAPE, escape};
            // Each digit adds four bits: 0041 gives 0, 0, 4 and then 65.
            ch = ch * 16 + uint32_t(digit);
            // A digit may take several bytes when the flags accept more than the ASCII ones.
            at += pb::utf8Length(*at);
        }
        pb::appendUtf8(unescaped, ch);
    }

    int64_t hexadecimalDigit() const {
        if (flags & PB_JSON_FLAG_DECODE_ACCEPT_ANY_HEXDIG) return pbUnicodeHexadecimalDigitValue(pb::utf8Char(at));
        if (*at >= '0' && *at <= '9') return *at - '0';
        if (*at >= 'A' && *at <= 'F') return *at - 'A' + 10;
        return -1;
    }

    void normalize() {
        // Copied first, since text may point into unescaped, which is overwritten below.
        Ref<PbString> pbs = pb::string(text);
        pbStringNormalize(&pbs, normalForm);
        unescaped = pb::text(pbs);
        text = unescaped;
    }
};
}  // namespace

New<PbJsonDecodeResult> pbJsonDecode(PbBuffer* buf, PbLocation* location) {
    return pbJsonDecodeWithOptions(buf, Ref(pbJsonOptionsCreate()), location);
}

New<PbJsonDecodeResult> pbJsonDecodeString(PbString* pbs, PbLocation* location) {
    return pbJsonDecodeStringWithOptions(pbs, Ref(pbJsonOptionsCreate()), location);
}

template <class Tree>
static New<PbJsonDecodeError> decode(typename Tree::Member& top, std::optional<std::string_view> text,
                                     PbJsonOptions* opt, PbLocation* location) {
    if (!text) return pbJsonDecodeErrorCreate(PB_JSON_DECODE_ERROR_CODE_CHARSET, location);
    return Reader<Tree>(*text, opt, location).read(top, pbJsonOptionsDecodeMaxDepth(opt));
}

// The view may point into converted, so the caller has to keep that string until decoding is done.
static std::optional<std::string_view> textOf(PbBuffer* buf, PbJsonOptions* opt, std::string& converted) {
    return pb::utf8Of(buf, pbJsonOptionsDecodeCharset(opt), pbJsonOptionsDecodeCharsetFlags(opt), converted);
}

static New<PbJsonDecodeResult> decodeValue(std::optional<std::string_view> text, PbJsonOptions* opt,
                                           PbLocation* location) {
    pb::JsonMember top;
    if (Ref<PbJsonDecodeError> err = decode<ValueTree>(top, text, opt, location))
        return pbJsonDecodeResultCreateError(err);
    return pbJsonDecodeResultCreateSuccess(Ref(pb::valueOf(top)));
}

New<PbJsonDecodeResult> pbJsonDecodeWithOptions(PbBuffer* buf, PbJsonOptions* opt, PbLocation* location) {
    PB_CHECK( buf );
    PB_CHECK( opt );
    std::string converted;
    return decodeValue(textOf(buf, opt, converted), opt, location);
}

New<PbJsonDecodeResult> pbJsonDecodeStringWithOptions(PbString* pbs, PbJsonOptions* opt, PbLocation* location) {
    PB_CHECK( pbs );
    PB_CHECK( opt );
    // A temporary made by pb::text would last to the end of this statement, which covers the whole
    // decoding. A view kept in a variable could outlive it.
    return decodeValue(std::string_view(pb::text(pbs)), opt, location);
}

New<PbStoreDecodeResult> pb::readStoreJson(PbBuffer* buf, PbLocation* baseLocation) {
    Ref<PbJsonOptions> opt = pbJsonOptionsCreate();
    pbJsonOptionsSetFlags(&opt, PB_JSON_FLAG_DECODE_LOCATIONS);
    std::string converted;
    StoreMember top;
    if (Ref<PbJsonDecodeError> err = decode<StoreTree>(top, textOf(buf, opt, converted), opt, baseLocation))
        return pbStoreDecodeResultCreateError(Ref(pbStoreDecodeErrorCreateWithJsonDecodeError(err)));
    // Only an array or an object can become a store, so the text 3 decodes without error and is
    // still refused, with the place where it stands.
    if (top.nested) return pbStoreDecodeResultCreateSuccess(top.nested, nullptr);
    Ref<PbLocation> location = top.value.place.get();
    return pbStoreDecodeResultCreateError(
        Ref(pbStoreDecodeErrorCreate(PB_STORE_DECODE_ERROR_CODE_JSON_VALUE, location)));
}
