/*
 * Holds a reason as plain fields and two texts that can follow a number. The numbers change only
 * through setStatusCode and setCauseValue, which also renew the default of the text; the public
 * setters check their argument and then call these. A text is in one of three states, default, set
 * or deleted, and the store code keeps them apart. The ensure functions work on top of the public
 * setters.
 */
#include "sipbn/party/sipbn_reason.h"
#include "isdn/isdn.h"
#include "pb/base/store/pb_store.h"
#include "pb/base/text/pb_string.h"
#include "sipsn/sipsn.h"

// A text whose default is the standard text of the number beside it.
using Text = pb::Setting<Ref<PbString>>;

// The field defaults make a new reason empty: both numbers -1, both texts on a default of null. A
// copy shares the addresses with its source, which works because an address that others hold is
// copied before it is changed.
struct SipbnReason : pb::Object<SipbnReason, sipbn___sort_SIPBN_REASON> {
    int64_t statusCode = -1;
    Text reasonPhrase{nullptr};
    int64_t causeValue = -1;
    Text causeText{nullptr};
    Ref<SipbnAddress> redirectionAddress;
    bool completedElsewhere = false;
    Ref<SipbnAddress> selectedAddress;

    // Use this rather than the field, or the phrase falls out of step. With 486 the default
    // becomes the standard phrase of 486; a phrase that was set or deleted isn't touched. For -1
    // there is nothing to look up, so the default is null.
    void setStatusCode(int64_t code) {
        statusCode = code;
        reasonPhrase.setDefault(code == -1 ? nullptr : sipsnStatusCodeReasonPhrase(code));
    }

    void setCauseValue(int64_t value) {
        causeValue = value;
        causeText.setDefault(value == -1 ? nullptr : isdnQ850CauseValueText(value));
    }
};

PB_DEFINE_TYPE(SipbnReason, sipbnReason, sipbn, SIPBN_REASON);

New<SipbnReason> sipbnReasonCreate() { return pb::make<SipbnReason>(); }

New<SipbnReason> sipbnReasonCreateFrom(SipbnReason* source) {
    PB_CHECK( source );
    return pb::make<SipbnReason>(*source);
}

New<SipbnReason> sipbnReasonCreateWithStatusCode(int64_t statusCode) {
    Ref<SipbnReason> reason = sipbnReasonCreate();
    sipbnReasonSetStatusCode(&reason, statusCode);
    return reason;
}

New<SipbnReason> sipbnReasonCreateWithStatusCodeAndReasonPhrase(int64_t statusCode, PbString* reasonPhrase) {
    Ref<SipbnReason> reason = sipbnReasonCreateWithStatusCode(statusCode);
    sipbnReasonSetReasonPhrase(&reason, reasonPhrase);
    return reason;
}

New<SipbnReason> sipbnReasonCreateWithStatusCodeAndReasonPhraseCstr(int64_t statusCode, const char* reasonPhrase,
                                                                    int64_t length) {
    Ref<PbString> phrase = pbStringCreateFromCstr(reasonPhrase, length);
    return sipbnReasonCreateWithStatusCodeAndReasonPhrase(statusCode, phrase);
}

New<SipbnReason> sipbnReasonCreateWithStatusCodeAndReasonPhraseWcstr(int64_t statusCode, const wchar_t* reasonPhrase,
                                                                     int64_t length) {
    Ref<PbString> phrase = pbStringCreateFromWcstr(reasonPhrase, length);
    return sipbnReasonCreateWithStatusCodeAndReasonPhrase(statusCode, phrase);
}

// Status code and phrase

PB_GET(sipbnReason, reason, StatusCode, statusCode);
PB_HAS(sipbnReason, reason, StatusCode, statusCode);

void sipbnReasonSetStatusCode(Ref<SipbnReason>* reason, int64_t statusCode) {
    PB_CHECK( sipsnStatusCodeOk( statusCode ) );
    PB_EDIT( reason ).setStatusCode(statusCode);
}

// A default phrase goes with the code, but one that was set stays.
void sipbnReasonDelStatusCode(Ref<SipbnReason>* reason) { PB_EDIT( reason ).setStatusCode(-1); }

PB_SETTING(sipbnReason, reason, ReasonPhrase, reasonPhrase, reasonPhrase, sipsnReasonPhraseOk( reasonPhrase ));
PB_HAS(sipbnReason, reason, ReasonPhrase, reasonPhrase.value);

void sipbnReasonSetReasonPhraseCstr(Ref<SipbnReason>* reason, const char* reasonPhrase, int64_t length) {
    sipbnReasonSetReasonPhrase(reason, Ref(pbStringCreateFromCstr(reasonPhrase, length)));
}

void sipbnReasonSetReasonPhraseWcstr(Ref<SipbnReason>* reason, const wchar_t* reasonPhrase, int64_t length) {
    sipbnReasonSetReasonPhrase(reason, Ref(pbStringCreateFromWcstr(reasonPhrase, length)));
}

// Assigning null counts as a setting of its own, so a status code set later brings no phrase.
// sipbnReasonSetReasonPhraseDefault makes it follow the code again.
void sipbnReasonDelReasonPhrase(Ref<SipbnReason>* reason) { PB_EDIT( reason ).reasonPhrase = nullptr; }

// The common part of the three functions below. They check the fallback before they call it, so
// one of the wrong class ends the process even when it isn't needed. A reason with 180 and the
// fallback 500 gets 500 from sipbnReasonEnsureFinal, while one with 404 is left alone, with its
// phrase.
static void ensure(Ref<SipbnReason>* reason, int64_t fallbackStatusCode, bool (*isWanted)(int64_t statusCode)) {
    PB_CHECK( reason );
    PB_CHECK( *reason );
    // The test for a code must come first: isFinal and isError negate other tests and could take
    // the -1 of an absent code for a final one.
    if (sipbnReasonHasStatusCode(*reason) && isWanted((*reason)->statusCode)) return;
    sipbnReasonSetStatusCode(reason, fallbackStatusCode);
    // Without this a phrase set for the old code would stay beside the new one.
    sipbnReasonSetReasonPhraseDefault(reason);
}

static bool isFinal(int64_t statusCode) { return !sipsnStatusCodeInformational(statusCode); }

static bool isSuccess(int64_t statusCode) { return sipsnStatusCodeSuccess(statusCode); }

static bool isError(int64_t statusCode) { return isFinal(statusCode) && !isSuccess(statusCode); }

void sipbnReasonEnsureFinal(Ref<SipbnReason>* reason, int64_t fallbackStatusCode) {
    PB_CHECK( !sipsnStatusCodeInformational( fallbackStatusCode ) );
    ensure(reason, fallbackStatusCode, isFinal);
}

void sipbnReasonEnsureSuccess(Ref<SipbnReason>* reason, int64_t fallbackStatusCode) {
    PB_CHECK( sipsnStatusCodeSuccess( fallbackStatusCode ) );
    ensure(reason, fallbackStatusCode, isSuccess);
}

void sipbnReasonEnsureError(Ref<SipbnReason>* reason, int64_t fallbackStatusCode) {
    PB_CHECK( !sipsnStatusCodeInformational( fallbackStatusCode ) && !sipsnStatusCodeSuccess( fallbackStatusCode ) );
    ensure(reason, fallbackStatusCode, isError);
}

// Cause value and text

PB_GET(sipbnReason, reason, Q850CauseValue, causeValue);
PB_HAS(sipbnReason, reason, Q850CauseValue, causeValue);

void sipbnReasonSetQ850CauseValue(Ref<SipbnReason>* reason, int64_t causeValue) {
    PB_CHECK( ISDN_Q850_CAUSE_VALUE_OK( causeValue ) );
    PB_EDIT( reason ).setCauseValue(causeValue);
}

void sipbnReasonDelQ850CauseValue(Ref<SipbnReason>* reason) { PB_EDIT( reason ).setCauseValue(-1); }

PB_SETTING(sipbnReason, reason, Q850CauseText, causeText, q850CauseText, sipsnReasonTextOk( q850CauseText ));
PB_HAS(sipbnReason, reason, Q850CauseText, causeText.value);

void sipbnReasonSetQ850CauseTextCstr(Ref<SipbnReason>* reason, const char* q850CauseText, int64_t length) {
    sipbnReasonSetQ850CauseText(reason, Ref(pbStringCreateFromCstr(q850CauseText, length)));
}

void sipbnReasonSetQ850CauseTextWcstr(Ref<SipbnReason>* reason, const wchar_t* q850CauseText, int64_t length) {
    sipbnReasonSetQ850CauseText(reason, Ref(pbStringCreateFromWcstr(q850CauseText, length)));
}

void sipbnReasonDelQ850CauseText(Ref<SipbnReason>* reason) { PB_EDIT( reason ).causeText = nullptr; }

// Other parties

PB_OPTIONAL(sipbnReason, reason, RedirectionAddress, redirectionAddress, address, address);
PB_FIELD(sipbnReason, reason, CompletedElsewhere, completedElsewhere, completedElsewhere);
PB_OPTIONAL(sipbnReason, reason, SelectedAddress, selectedAddress, selectedAddress, selectedAddress);

// The store. A text that was deleted is told from one that has its default by a second key.

static void putText(Ref<PbStore>* store, const char* key, const char* defaultKey, const Text& text) {
    if (text.isDefault) return;
    // A set text leaves its value under key, a deleted one only false under defaultKey: a deleted
    // phrase is stored as reasonPhraseDefault = false, without reasonPhrase.
    if (text.value) pb::put(store, key, text.value);
    else pb::put(store, defaultKey, false);
}

// Reads the two keys of putText back. With neither key the text stays as it is, which in
// sipbnReasonRestore is the default. A valid stored text wins, whatever defaultKey says.
static void takeText(PbStore* store, const char* key, const char* defaultKey, Text& text, int (*isValid)(PbString*)) {
    bool isDefault = true;
    pb::take(store, defaultKey, isDefault);
    Ref<PbString> stored = pbStoreValueCstr(store, key, -1);
    if (stored && isValid(stored)) text = stored;
    else if (stored || !isDefault) text = nullptr;
}

New<PbStore> sipbnReasonStore(SipbnReason* reason) {
    PB_CHECK( reason );
    Ref<PbStore> store = pbStoreCreate();
    if (reason->statusCode != -1) pb::put(&store, "statusCode", reason->statusCode);
    putText(&store, "reasonPhrase", "reasonPhraseDefault", reason->reasonPhrase);
    if (reason->causeValue != -1) pb::put(&store, "q850CauseValue", reason->causeValue);
    putText(&store, "q850CauseText", "q850CauseTextDefault", reason->causeText);
    pb::put(&store, "redirectionAddress", reason->redirectionAddress, sipbnAddressStore);
    if (reason->completedElsewhere) pb::put(&store, "completedElsewhere", true);
    pb::put(&store, "selectedAddress", reason->selectedAddress, sipbnAddressStore);
    return store;
}

// Starts from an empty reason and fills in what passes, so a bad or missing number costs only its
// own field. The methods of the object are called directly, since the new reason is held here
// alone and the numbers have just been checked.
New<SipbnReason> sipbnReasonRestore(PbStore* store) {
    PB_CHECK( store );
    Ref<SipbnReason> reason = sipbnReasonCreate();
    int64_t number;
    // number is shared by both reads and is used only after pb::read gives true, so the range test
    // must come second.
    if (pb::read(store, "statusCode", number) && sipsnStatusCodeOk(number)) reason->setStatusCode(number);
    takeText(store, "reasonPhrase", "reasonPhraseDefault", reason->reasonPhrase, sipsnReasonPhraseOk);
    if (pb::read(store, "q850CauseValue", number) && ISDN_Q850_CAUSE_VALUE_OK(number)) reason->setCauseValue(number);
    takeText(store, "q850CauseText", "q850CauseTextDefault", reason->causeText, sipsnReasonTextOk);
    pb::restore(store, "redirectionAddress", reason->redirectionAddress, sipbnAddressTryRestore);
    pb::take(store, "completedElsewhere", reason->completedElsewhere);
    pb::restore(store, "selectedAddress", reason->selectedAddress, sipbnAddressTryRestore);
    return reason;
}
