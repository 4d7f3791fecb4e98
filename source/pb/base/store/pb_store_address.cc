// The variants of a store's functions that take the address as UTF-8 or wide text, or as a format with its arguments.
// Each makes a string of it and calls the plain function in pb_store.cc.
#include "pb/base/store/pb_store.h"
#include "pb/base/text/pb_string.h"

// The temporary Ref holds the new string until the end of the full expression, so the address
// outlasts the call of the plain function and is released right after it, whether or not the
// member was found. The other one-line variants below rest on the same rule.
int pbStoreHasAddressCstr(PbStore* store, const char* address, int64_t length) {
    return pbStoreHasAddress(store, Ref(pbStringCreateFromCstr(address, length)));
}

// Both text variants reach pbStoreHasAddress with a PbString, so a name finds the same member
// whether it is given as UTF-8 or as wide text, and the rule for a valid address is applied in one
// place.
int pbStoreHasAddressWcstr(PbStore* store, const wchar_t* address, int64_t length) {
    return pbStoreHasAddress(store, Ref(pbStringCreateFromWcstr(address, length)));
}

// The lookup stands after the macro, not in it. A return from within the statement would leave the
// function before the argument list is closed, and va_end has to run in the function that called
// va_start. The variants below that return a result have the same two steps.
int pbStoreHasAddressFormat(PbStore* store, PbString* format, ...) {
    Ref<PbString> address;
    // The first macro argument must be the last named parameter, because the list named args
    // starts right behind it.
    PB_WITH_ARGS(format, address = pbStringCreateFromFormatArgList(format, args));
    return pbStoreHasAddress(store, address);
}

// Here length is the last named parameter, so the macro starts from it and not from format. A
// caller has to pass a length even for a literal, if only -1; otherwise the first format argument
// would be taken for it.
int pbStoreHasAddressFormatCstr(PbStore* store, const char* format, int64_t length, ...) {
    Ref<PbString> address;
    PB_WITH_ARGS(length, address = pbStringCreateFromFormatCstrArgList(format, length, args));
    return pbStoreHasAddress(store, address);
}

// The address rule applies to the text after formatting. If the arguments make it empty, or bring
// in a space or a slash, the process ends instead of the function returning false. Check arguments
// that come from outside before the call.
int pbStoreHasAddressFormatWcstr(PbStore* store, const wchar_t* format, int64_t length, ...) {
    Ref<PbString> address;
    PB_WITH_ARGS(length, address = pbStringCreateFromFormatWcstrArgList(format, length, args));
    return pbStoreHasAddress(store, address);
}

// The reference that the plain function returns passes through unchanged and belongs to the
// caller. Null is an ordinary result here: pb::read turns it into false, and pb::restore then
// leaves its field alone.
New<PbString> pbStoreValueCstr(PbStore* store, const char* address, int64_t length) {
    return pbStoreValue(store, Ref(pbStringCreateFromCstr(address, length)));
}

New<PbString> pbStoreValueWcstr(PbStore* store, const wchar_t* address, int64_t length) {
    return pbStoreValue(store, Ref(pbStringCreateFromWcstr(address, length)));
}

// In an array the formatted text needs the same padding as the addresses. With eleven members,
// index 3 has the address "03", so a format that yields "3" gets null, as if the member were
// absent. pbStoreValueAt takes the index itself and needs no padding.
New<PbString> pbStoreValueFormat(PbStore* store, PbString* format, ...) {
    Ref<PbString> address;
    PB_WITH_ARGS(format, address = pbStringCreateFromFormatArgList(format, args));
    return pbStoreValue(store, address);
}

New<PbString> pbStoreValueFormatCstr(PbStore* store, const char* format, int64_t length, ...) {
    Ref<PbString> address;
    PB_WITH_ARGS(length, address = pbStringCreateFromFormatCstrArgList(format, length, args));
    return pbStoreValue(store, address);
}

New<PbString> pbStoreValueFormatWcstr(PbStore* store, const wchar_t* format, int64_t length, ...) {
    Ref<PbString> address;
    PB_WITH_ARGS(length, address = pbStringCreateFromFormatWcstrArgList(format, length, args));
    return pbStoreValue(store, address);
}

// This tells a null value from an empty text, for both of which pbStoreValueCstr returns an empty
// string. False has three meanings: the member is absent, is a store, or is a value with another
// hint.
int pbStoreValueNullCstr(PbStore* store, const char* address, int64_t length) {
    return pbStoreValueNull(store, Ref(pbStringCreateFromCstr(address, length)));
}

int pbStoreValueNullWcstr(PbStore* store, const wchar_t* address, int64_t length) {
    return pbStoreValueNull(store, Ref(pbStringCreateFromWcstr(address, length)));
}

int pbStoreValueNullFormat(PbStore* store, PbString* format, ...) {
    Ref<PbString> address;
    PB_WITH_ARGS(format, address = pbStringCreateFromFormatArgList(format, args));
    return pbStoreValueNull(store, address);
}

int pbStoreValueNullFormatCstr(PbStore* store, const char* format, int64_t length, ...) {
    Ref<PbString> address;
    PB_WITH_ARGS(length, address = pbStringCreateFromFormatCstrArgList(format, length, args));
    return pbStoreValueNull(store, address);
}

int pbStoreValueNullFormatWcstr(PbStore* store, const wchar_t* format, int64_t length, ...) {
    Ref<PbString> address;
    PB_WITH_ARGS(length, address = pbStringCreateFromFormatWcstrArgList(format, length, args));
    return pbStoreValueNull(store, address);
}

// The plain function writes out even when it returns false, so a default placed there beforehand
// is lost. That is why pb::take reads into a local and assigns the field only on success.
int pbStoreValueBoolCstr(PbStore* store, int* out, const char* address, int64_t length) {
    return pbStoreValueBool(store, out, Ref(pbStringCreateFromCstr(address, length)));
}

int pbStoreValueBoolWcstr(PbStore* store, int* out, const wchar_t* address, int64_t length) {
    return pbStoreValueBool(store, out, Ref(pbStringCreateFromWcstr(address, length)));
}

// The result pointer comes before the format, which leaves format as the last named parameter. The
// setters differ: their value follows the format, and the macro starts from the value.
int pbStoreValueBoolFormat(PbStore* store, int* out, PbString* format, ...) {
    Ref<PbString> address;
    PB_WITH_ARGS(format, address = pbStringCreateFromFormatArgList(format, args));
    return pbStoreValueBool(store, out, address);
}

int pbStoreValueBoolFormatCstr(PbStore* store, int* out, const char* format, int64_t length, ...) {
    Ref<PbString> address;
    PB_WITH_ARGS(length, address = pbStringCreateFromFormatCstrArgList(format, length, args));
    return pbStoreValueBool(store, out, address);
}

int pbStoreValueBoolFormatWcstr(PbStore* store, int* out, const wchar_t* format, int64_t length, ...) {
    Ref<PbString> address;
    PB_WITH_ARGS(length, address = pbStringCreateFromFormatWcstrArgList(format, length, args));
    return pbStoreValueBool(store, out, address);
}

// Only the return value tells failure from a real -1: a member with the text "-1" gives true and
// -1, an absent one gives false and -1.
int pbStoreValueIntCstr(PbStore* store, int64_t* out, const char* address, int64_t length) {
    return pbStoreValueInt(store, out, Ref(pbStringCreateFromCstr(address, length)));
}

int pbStoreValueIntWcstr(PbStore* store, int64_t* out, const wchar_t* address, int64_t length) {
    return pbStoreValueInt(store, out, Ref(pbStringCreateFromWcstr(address, length)));
}

int pbStoreValueIntFormat(PbStore* store, int64_t* out, PbString* format, ...) {
    Ref<PbString> address;
    PB_WITH_ARGS(format, address = pbStringCreateFromFormatArgList(format, args));
    return pbStoreValueInt(store, out, address);
}

// Only named parameters are converted to their declared types. A literal -1 for length becomes an
// int64_t, but a literal 3 among the format arguments stays an int, and the compiler does not
// adapt it to what the format expects.
int pbStoreValueIntFormatCstr(PbStore* store, int64_t* out, const char* format, int64_t length, ...) {
    Ref<PbString> address;
    PB_WITH_ARGS(length, address = pbStringCreateFromFormatCstrArgList(format, length, args));
    return pbStoreValueInt(store, out, address);
}

int pbStoreValueIntFormatWcstr(PbStore* store, int64_t* out, const wchar_t* format, int64_t length, ...) {
    Ref<PbString> address;
    PB_WITH_ARGS(length, address = pbStringCreateFromFormatWcstrArgList(format, length, args));
    return pbStoreValueInt(store, out, address);
}

int pbStoreValueRealCstr(PbStore* store, double* out, const char* address, int64_t length) {
    return pbStoreValueReal(store, out, Ref(pbStringCreateFromCstr(address, length)));
}

int pbStoreValueRealWcstr(PbStore* store, double* out, const wchar_t* address, int64_t length) {
    return pbStoreValueReal(store, out, Ref(pbStringCreateFromWcstr(address, length)));
}

int pbStoreValueRealFormat(PbStore* store, double* out, PbString* format, ...) {
    Ref<PbString> address;
    PB_WITH_ARGS(format, address = pbStringCreateFromFormatArgList(format, args));
    return pbStoreValueReal(store, out, address);
}

int pbStoreValueRealFormatCstr(PbStore* store, double* out, const char* format, int64_t length, ...) {
    Ref<PbString> address;
    PB_WITH_ARGS(length, address = pbStringCreateFromFormatCstrArgList(format, length, args));
    return pbStoreValueReal(store, out, address);
}

int pbStoreValueRealFormatWcstr(PbStore* store, double* out, const wchar_t* format, int64_t length, ...) {
    Ref<PbString> address;
    PB_WITH_ARGS(length, address = pbStringCreateFromFormatWcstrArgList(format, length, args));
    return pbStoreValueReal(store, out, address);
}

// For a member that exists, exactly one of this and pbStoreHasStoreCstr is true; for an absent one
// both are false. No reference is returned, so the caller has nothing to release.
int pbStoreHasValueCstr(PbStore* store, const char* address, int64_t length) {
    return pbStoreHasValue(store, Ref(pbStringCreateFromCstr(address, length)));
}

int pbStoreHasValueWcstr(PbStore* store, const wchar_t* address, int64_t length) {
    return pbStoreHasValue(store, Ref(pbStringCreateFromWcstr(address, length)));
}

int pbStoreHasValueFormat(PbStore* store, PbString* format, ...) {
    Ref<PbString> address;
    PB_WITH_ARGS(format, address = pbStringCreateFromFormatArgList(format, args));
    return pbStoreHasValue(store, address);
}

int pbStoreHasValueFormatCstr(PbStore* store, const char* format, int64_t length, ...) {
    Ref<PbString> address;
    PB_WITH_ARGS(length, address = pbStringCreateFromFormatCstrArgList(format, length, args));
    return pbStoreHasValue(store, address);
}

int pbStoreHasValueFormatWcstr(PbStore* store, const wchar_t* format, int64_t length, ...) {
    Ref<PbString> address;
    PB_WITH_ARGS(length, address = pbStringCreateFromFormatWcstrArgList(format, length, args));
    return pbStoreHasValue(store, address);
}

// The result is a reference that the parent holds too, so changing it gives the caller a copy and
// leaves the parent as it was. To change a nested store, get it here, change it, and put it back
// with pbStoreSetStoreCstr.
New<PbStore> pbStoreStoreCstr(PbStore* store, const char* address, int64_t length) {
    return pbStoreStore(store, Ref(pbStringCreateFromCstr(address, length)));
}

New<PbStore> pbStoreStoreWcstr(PbStore* store, const wchar_t* address, int64_t length) {
    return pbStoreStore(store, Ref(pbStringCreateFromWcstr(address, length)));
}

New<PbStore> pbStoreStoreFormat(PbStore* store, PbString* format, ...) {
    Ref<PbString> address;
    PB_WITH_ARGS(format, address = pbStringCreateFromFormatArgList(format, args));
    return pbStoreStore(store, address);
}

New<PbStore> pbStoreStoreFormatCstr(PbStore* store, const char* format, int64_t length, ...) {
    Ref<PbString> address;
    PB_WITH_ARGS(length, address = pbStringCreateFromFormatCstrArgList(format, length, args));
    return pbStoreStore(store, address);
}

New<PbStore> pbStoreStoreFormatWcstr(PbStore* store, const wchar_t* format, int64_t length, ...) {
    Ref<PbString> address;
    PB_WITH_ARGS(length, address = pbStringCreateFromFormatWcstrArgList(format, length, args));
    return pbStoreStore(store, address);
}

// An empty nested store counts as well, so true says nothing about whether it has members.
int pbStoreHasStoreCstr(PbStore* store, const char* address, int64_t length) {
    return pbStoreHasStore(store, Ref(pbStringCreateFromCstr(address, length)));
}

int pbStoreHasStoreWcstr(PbStore* store, const wchar_t* address, int64_t length) {
    return pbStoreHasStore(store, Ref(pbStringCreateFromWcstr(address, length)));
}

int pbStoreHasStoreFormat(PbStore* store, PbString* format, ...) {
    Ref<PbString> address;
    PB_WITH_ARGS(format, address = pbStringCreateFromFormatArgList(format, args));
    return pbStoreHasStore(store, address);
}

int pbStoreHasStoreFormatCstr(PbStore* store, const char* format, int64_t length, ...) {
    Ref<PbString> address;
    PB_WITH_ARGS(length, address = pbStringCreateFromFormatCstrArgList(format, length, args));
    return pbStoreHasStore(store, address);
}

int pbStoreHasStoreFormatWcstr(PbStore* store, const wchar_t* format, int64_t length, ...) {
    Ref<PbString> address;
    PB_WITH_ARGS(length, address = pbStringCreateFromFormatWcstrArgList(format, length, args));
    return pbStoreHasStore(store, address);
}

// The pointer to the caller's Ref is handed on, not the store itself. If others hold the store,
// the plain function puts a changed copy into that Ref, and the caller would never see the change
// otherwise.
void pbStoreSetValueCstr(Ref<PbStore>* store, const char* address, int64_t length, PbString* value) {
    pbStoreSetValue(store, Ref(pbStringCreateFromCstr(address, length)), value);
}

void pbStoreSetValueWcstr(Ref<PbStore>* store, const wchar_t* address, int64_t length, PbString* value) {
    pbStoreSetValue(store, Ref(pbStringCreateFromWcstr(address, length)), value);
}

// The format's arguments follow value, although they belong to format, because variadic arguments
// must come last. Nothing is returned, so the whole call can run inside the macro while args is
// open.
void pbStoreSetValueFormat(Ref<PbStore>* store, PbString* format, PbString* value, ...) {
    PB_WITH_ARGS(value, pbStoreSetValue(store, Ref(pbStringCreateFromFormatArgList(format, args)), value));
}

// In a call, store, format, length and value are the first four arguments, so a format with two
// arguments finds them in fifth and sixth place.
void pbStoreSetValueFormatCstr(Ref<PbStore>* store, const char* format, int64_t length, PbString* value, ...) {
    PB_WITH_ARGS(value, pbStoreSetValue(store, Ref(pbStringCreateFromFormatCstrArgList(format, length, args)), value));
}

// Building the address uses up args. A second string from the same arguments would need a va_copy
// made beforehand.
void pbStoreSetValueFormatWcstr(Ref<PbStore>* store, const wchar_t* format, int64_t length, PbString* value, ...) {
    PB_WITH_ARGS(value, pbStoreSetValue(store, Ref(pbStringCreateFromFormatWcstrArgList(format, length, args)), value));
}

// This is not a deletion: afterwards the member exists and its text is empty, whereas
// pbStoreDelCstr removes it.
void pbStoreSetValueNullCstr(Ref<PbStore>* store, const char* address, int64_t length) {
    pbStoreSetValueNull(store, Ref(pbStringCreateFromCstr(address, length)));
}

void pbStoreSetValueNullWcstr(Ref<PbStore>* store, const wchar_t* address, int64_t length) {
    pbStoreSetValueNull(store, Ref(pbStringCreateFromWcstr(address, length)));
}

// With no value parameter, the macro starts from format again, as in the readers.
void pbStoreSetValueNullFormat(Ref<PbStore>* store, PbString* format, ...) {
    PB_WITH_ARGS(format, pbStoreSetValueNull(store, Ref(pbStringCreateFromFormatArgList(format, args))));
}

void pbStoreSetValueNullFormatCstr(Ref<PbStore>* store, const char* format, int64_t length, ...) {
    PB_WITH_ARGS(length, pbStoreSetValueNull(store, Ref(pbStringCreateFromFormatCstrArgList(format, length, args))));
}

void pbStoreSetValueNullFormatWcstr(Ref<PbStore>* store, const wchar_t* format, int64_t length, ...) {
    PB_WITH_ARGS(length, pbStoreSetValueNull(store, Ref(pbStringCreateFromFormatWcstrArgList(format, length, args))));
}

void pbStoreSetValueBoolCstr(Ref<PbStore>* store, const char* address, int64_t length, int b) {
    pbStoreSetValueBool(store, Ref(pbStringCreateFromCstr(address, length)), b);
}

void pbStoreSetValueBoolWcstr(Ref<PbStore>* store, const wchar_t* address, int64_t length, int b) {
    pbStoreSetValueBool(store, Ref(pbStringCreateFromWcstr(address, length)), b);
}

// The type int matters for b: va_start is undefined if the last named parameter has a type that
// argument promotion changes, as it does bool.
void pbStoreSetValueBoolFormat(Ref<PbStore>* store, PbString* format, int b, ...) {
    PB_WITH_ARGS(b, pbStoreSetValueBool(store, Ref(pbStringCreateFromFormatArgList(format, args)), b));
}

void pbStoreSetValueBoolFormatCstr(Ref<PbStore>* store, const char* format, int64_t length, int b, ...) {
    PB_WITH_ARGS(b, pbStoreSetValueBool(store, Ref(pbStringCreateFromFormatCstrArgList(format, length, args)), b));
}

void pbStoreSetValueBoolFormatWcstr(Ref<PbStore>* store, const wchar_t* format, int64_t length, int b, ...) {
    PB_WITH_ARGS(b, pbStoreSetValueBool(store, Ref(pbStringCreateFromFormatWcstrArgList(format, length, args)), b));
}

void pbStoreSetValueIntCstr(Ref<PbStore>* store, const char* address, int64_t length, int64_t i) {
    pbStoreSetValueInt(store, Ref(pbStringCreateFromCstr(address, length)), i);
}

void pbStoreSetValueIntWcstr(Ref<PbStore>* store, const wchar_t* address, int64_t length, int64_t i) {
    pbStoreSetValueInt(store, Ref(pbStringCreateFromWcstr(address, length)), i);
}

// In an array of eleven members, a format that yields "03" replaces member 3, but one that yields
// "3" adds a twelfth member beside it. Either way the array becomes a keyed store.
void pbStoreSetValueIntFormat(Ref<PbStore>* store, PbString* format, int64_t i, ...) {
    PB_WITH_ARGS(i, pbStoreSetValueInt(store, Ref(pbStringCreateFromFormatArgList(format, args)), i));
}

// length and i are neighbours of the same type, so the compiler does not notice if a caller swaps
// them.
void pbStoreSetValueIntFormatCstr(Ref<PbStore>* store, const char* format, int64_t length, int64_t i, ...) {
    PB_WITH_ARGS(i, pbStoreSetValueInt(store, Ref(pbStringCreateFromFormatCstrArgList(format, length, args)), i));
}

void pbStoreSetValueIntFormatWcstr(Ref<PbStore>* store, const wchar_t* format, int64_t length, int64_t i, ...) {
    PB_WITH_ARGS(i, pbStoreSetValueInt(store, Ref(pbStringCreateFromFormatWcstrArgList(format, length, args)), i));
}

// Small numbers can vanish: 0.0000001 is kept as 0.000000 and reads back as zero, with success.
void pbStoreSetValueRealCstr(Ref<PbStore>* store, const char* address, int64_t length, double r) {
    pbStoreSetValueReal(store, Ref(pbStringCreateFromCstr(address, length)), r);
}

void pbStoreSetValueRealWcstr(Ref<PbStore>* store, const wchar_t* address, int64_t length, double r) {
    pbStoreSetValueReal(store, Ref(pbStringCreateFromWcstr(address, length)), r);
}

// As with b above, r has to be a double, since a float would be promoted.
void pbStoreSetValueRealFormat(Ref<PbStore>* store, PbString* format, double r, ...) {
    PB_WITH_ARGS(r, pbStoreSetValueReal(store, Ref(pbStringCreateFromFormatArgList(format, args)), r));
}

void pbStoreSetValueRealFormatCstr(Ref<PbStore>* store, const char* format, int64_t length, double r, ...) {
    PB_WITH_ARGS(r, pbStoreSetValueReal(store, Ref(pbStringCreateFromFormatCstrArgList(format, length, args)), r));
}

void pbStoreSetValueRealFormatWcstr(Ref<PbStore>* store, const wchar_t* format, int64_t length, double r, ...) {
    PB_WITH_ARGS(r, pbStoreSetValueReal(store, Ref(pbStringCreateFromFormatWcstrArgList(format, length, args)), r));
}

// pb::put tests for null before it calls this, so a missing nested store leaves its member out.
void pbStoreSetStoreCstr(Ref<PbStore>* store, const char* address, int64_t length, PbStore* subStore) {
    pbStoreSetStore(store, Ref(pbStringCreateFromCstr(address, length)), subStore);
}

void pbStoreSetStoreWcstr(Ref<PbStore>* store, const wchar_t* address, int64_t length, PbStore* subStore) {
    pbStoreSetStore(store, Ref(pbStringCreateFromWcstr(address, length)), subStore);
}

void pbStoreSetStoreFormat(Ref<PbStore>* store, PbString* format, PbStore* subStore, ...) {
    PB_WITH_ARGS(subStore, pbStoreSetStore(store, Ref(pbStringCreateFromFormatArgList(format, args)), subStore));
}

void pbStoreSetStoreFormatCstr(Ref<PbStore>* store, const char* format, int64_t length, PbStore* subStore, ...) {
    // The commas in the second macro argument do not split it, because they all stand inside
    // parentheses.
    PB_WITH_ARGS(subStore,
                 pbStoreSetStore(store, Ref(pbStringCreateFromFormatCstrArgList(format, length, args)), subStore));
}

void pbStoreSetStoreFormatWcstr(Ref<PbStore>* store, const wchar_t* format, int64_t length, PbStore* subStore, ...) {
    PB_WITH_ARGS(subStore,
                 pbStoreSetStore(store, Ref(pbStringCreateFromFormatWcstrArgList(format, length, args)), subStore));
}

// The remaining members are not renumbered. Deleting "05" from an array of eleven leaves "00" to
// "04" and "06" to "10", now in a keyed store.
void pbStoreDelCstr(Ref<PbStore>* store, const char* address, int64_t length) {
    pbStoreDel(store, Ref(pbStringCreateFromCstr(address, length)));
}

void pbStoreDelWcstr(Ref<PbStore>* store, const wchar_t* address, int64_t length) {
    pbStoreDel(store, Ref(pbStringCreateFromWcstr(address, length)));
}

void pbStoreDelFormat(Ref<PbStore>* store, PbString* format, ...) {
    PB_WITH_ARGS(format, pbStoreDel(store, Ref(pbStringCreateFromFormatArgList(format, args))));
}

// Because addresses stay put, a loop can delete by the original numbers: after "03" is gone, "04"
// still names the same member as before.
void pbStoreDelFormatCstr(Ref<PbStore>* store, const char* format, int64_t length, ...) {
    PB_WITH_ARGS(length, pbStoreDel(store, Ref(pbStringCreateFromFormatCstrArgList(format, length, args))));
}

void pbStoreDelFormatWcstr(Ref<PbStore>* store, const wchar_t* format, int64_t length, ...) {
    PB_WITH_ARGS(length, pbStoreDel(store, Ref(pbStringCreateFromFormatWcstrArgList(format, length, args))));
}
