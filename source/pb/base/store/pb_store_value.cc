#include "pb/base/store/pb_store_value.h"
#include <algorithm>
#include <charconv>
#include <limits>
#include "pb/base/store/pb_store_members.h"
#include "pb/base/text/pb_format.h"
#include "pb/base/value/pb_flagset.h"

static PbFlagset* hintNames;

void pb___StoreValueHintsStartup() {
    hintNames = pb::flagsetOf({PB_NAME(PB___STORE_VALUE_HINT_NULL), PB_NAME(PB___STORE_VALUE_HINT_BOOL),
                               PB_NAME(PB___STORE_VALUE_HINT_INT), PB_NAME(PB___STORE_VALUE_HINT_REAL)});
}

void pb___StoreValueHintsShutdown() { pb::drop(hintNames); }

int64_t pb___StoreValueHintsNormalize(int64_t hints) {
    return hints & (PB___STORE_VALUE_HINT_NULL | PB___STORE_VALUE_HINT_BOOL | PB___STORE_VALUE_HINT_INT |
                    PB___STORE_VALUE_HINT_REAL);
}

int64_t pb___StoreValueHintsFromString(PbString* pbs) {
    PB_CHECK( pbs );
    return pb___StoreValueHintsNormalize(pbFlagsetParse(hintNames, pbs));
}

New<PbString> pb___StoreValueHintsToString(int64_t hints) {
    return pbFlagsetGenerate(hintNames, pb___StoreValueHintsNormalize(hints));
}

namespace pb {
static StoreValue valueOf(std::string_view text, int64_t hints) { return {uint8_t(hints), Text(text), {}}; }

StoreValue nullValue() { return valueOf("", PB___STORE_VALUE_HINT_NULL); }

StoreValue boolValue(int b) { return valueOf(b ? "true" : "false", PB___STORE_VALUE_HINT_BOOL); }

StoreValue intValue(int64_t i) { return valueOf(std::to_string(i), PB___STORE_VALUE_HINT_INT); }

StoreValue realValue(double r) {
    return valueOf(pb::text(Ref(pbFormatEncodeReal(r, 10, 0, -1, 0))), PB___STORE_VALUE_HINT_REAL);
}

StoreValue textValue(PbString* value) {
    PB_CHECK( value );
    return valueOf(pb::text(value), 0);
}

// The number of digits that a text begins with. Returns 0 if they are more than the limit or have a leading zero.
static size_t canonicalDigits(std::string_view text, size_t limit) {
    size_t count = std::min(text.find_first_not_of("0123456789"), text.size());
    return count > limit || (count > 1 && text[0] == '0') ? 0 : count;
}

bool isCanonicalInt(std::string_view text) {
    if (text == "0") return true;
    if (text.starts_with('-')) text.remove_prefix(1);
    size_t digits = canonicalDigits(text, std::numeric_limits<int64_t>::digits10);
    return digits && digits == text.size() && text[0] != '0';
}

bool isCanonicalReal(std::string_view text) {
    if (text.starts_with('-')) text.remove_prefix(1);

    // With more digits than this in all, a text might not come back from a double as it was.
    constexpr size_t exactDigits = std::numeric_limits<double>::digits10;
    constexpr size_t fractionDigits = 6;
    size_t digits = canonicalDigits(text, exactDigits - fractionDigits);
    if (!digits || text.size() != digits + 1 + fractionDigits || text[digits] != '.') return false;
    if (text.find_first_not_of("0123456789", digits + 1) != text.npos) return false;

    bool isZero = text.find_first_not_of("0.") == text.npos;  // "-0.000000" would be written without its sign
    return !isZero;
}

int readBool(std::string_view text, int* b) {
    PB_CHECK( b );
    if (text == "true" || text == "false") {
        *b = text == "true";
        return true;
    }
    Ref<PbString> pbs = pb::string(text);
    int64_t count = 0;
    if (pbStringScanBool(pbs, 0, -1, PB_TRUE, b, &count) && count == pbStringLength(pbs)) return true;
    *b = false;
    return false;
}

int readInt(std::string_view text, int64_t* i, int64_t base) {
    PB_CHECK( i );
    if (isCanonicalInt(text)) return std::from_chars(text.begin(), text.end(), *i).ec == std::errc();
    Ref<PbString> pbs = pb::string(text);
    int64_t count = 0;
    if (pbStringScanInt(pbs, 0, -1, base, i, &count) && count == pbStringLength(pbs)) return true;
    *i = -1;
    return false;
}

int readReal(std::string_view text, double* r, int64_t base) {
    PB_CHECK( r );
    Ref<PbString> pbs = pb::string(text);
    int64_t count = 0;
    if (pbStringScanReal(pbs, 0, -1, base, r, &count) && count == pbStringLength(pbs)) return true;
    *r = 0.0;
    return false;
}

bool appendWord(std::string& dest, const StoreValue& value) {
    int b;
    int64_t i;
    double r;
    if (value.hints == 0) return false;
    if (value.hints & PB___STORE_VALUE_HINT_NULL) dest += "null";
    else if (value.hints & PB___STORE_VALUE_HINT_BOOL && readBool(value.text, &b)) dest += b ? "true" : "false";
    else if (value.hints & PB___STORE_VALUE_HINT_INT && readInt(value.text, &i)) dest += std::to_string(i);
    else if (value.hints & PB___STORE_VALUE_HINT_REAL && isCanonicalReal(value.text)) dest += value.text;
    else if (value.hints & PB___STORE_VALUE_HINT_REAL && readReal(value.text, &r)) dest += realValue(r).text;
    else return false;
    return true;
}
}  // namespace pb

PB_DEFINE_TYPE(PbStoreValue, pb___StoreValue, pb, PB___STORE_VALUE);

struct SharedValues {
    PbStoreValue* null;
    PbStoreValue* isTrue;
    PbStoreValue* isFalse;
    PbStoreValue* zero;
    PbStoreValue* minusOne;
};

static SharedValues shared;

void pb___StoreValueStartup() {
    auto share = [](const pb::StoreValue& value) { return pb::makeImmortal(pb::make<PbStoreValue>(value)); };
    static const SharedValues immortal = {share(pb::nullValue()), share(pb::boolValue(true)),
                                          share(pb::boolValue(false)), share(pb::intValue(0)), share(pb::intValue(-1))};
    shared = immortal;
}

void pb___StoreValueShutdown() { shared = {}; }

New<PbStoreValue> pb___StoreValueCreate(PbString* pbs) { return pb___StoreValueCreateWithHints(pbs, 0); }

New<PbStoreValue> pb___StoreValueCreateWithHints(PbString* pbs, int64_t hints) {
    PB_CHECK( pbs );
    return pb::make<PbStoreValue>(pb::valueOf(pb::text(pbs), pb___StoreValueHintsNormalize(hints)));
}

New<PbStoreValue> pb___StoreValueCreateNull() { return New(shared.null); }

New<PbStoreValue> pb___StoreValueCreateBool(int b) { return New(b ? shared.isTrue : shared.isFalse); }

New<PbStoreValue> pb___StoreValueCreateInt(int64_t i) {
    if (i == 0) return New(shared.zero);
    if (i == -1) return New(shared.minusOne);
    return pb::make<PbStoreValue>(pb::intValue(i));
}

New<PbStoreValue> pb___StoreValueCreateReal(double r) { return pb::make<PbStoreValue>(pb::realValue(r)); }

New<PbStoreValue> pb___StoreValueCreateFrom(PbStoreValue* source) {
    PB_CHECK( source );
    return pb::make<PbStoreValue>(*source);
}

int64_t pb___StoreValueHints(PbStoreValue* value) {
    PB_CHECK( value );
    return value->value.hints;
}

New<PbString> pb___StoreValueValue(PbStoreValue* value) {
    PB_CHECK( value );
    return pb::string(value->value.text);
}

int pb___StoreValueValueNull(PbStoreValue* value) {
    PB_CHECK( value );
    return (value->value.hints & PB___STORE_VALUE_HINT_NULL) != 0;
}

int pb___StoreValueValueBool(PbStoreValue* value, int* b) {
    PB_CHECK( value );
    return pb::readBool(value->value.text, b);
}

int pb___StoreValueValueInt(PbStoreValue* value, int64_t* i) {
    PB_CHECK( value );
    return pb::readInt(value->value.text, i);
}

int pb___StoreValueValueReal(PbStoreValue* value, double* r) {
    PB_CHECK( value );
    return pb::readReal(value->value.text, r);
}

New<PbLocation> pb___StoreValueLocation(PbStoreValue* value) {
    PB_CHECK( value );
    return value->value.place.get();
}

int pb___StoreValueHasLocation(PbStoreValue* value) {
    PB_CHECK( value );
    return value->value.place.location != nullptr;
}

void pb___StoreValueSetLocation(Ref<PbStoreValue>* value, PbLocation* location) {
    PB_CHECK( location );
    PB_EDIT( value ).value.place = {location, 0, 0};
}

void pb___StoreValueDelLocation(Ref<PbStoreValue>* value) { PB_EDIT( value ).value.place = {}; }
