/*
 * Carries a reason through the Reason header of requests and responses, and for responses also
 * through the status line and the Contact header. encodeHeader writes at most one SIP and one
 * Q.850 entry, decodeHeader reads them back, and the public functions check the kind of message
 * and choose the Mode. When a response is read, the status line has the last word on status code
 * and phrase.
 */
#include "sipbn/party/sipbn_reason_message.h"
#include "isdn/isdn.h"
#include "pb/base/text/pb_string.h"
#include "sipbn/party/sipbn_address_header.h"
#include "sipbn/word/sipbn_method.h"
#include "sipbn/word/sipbn_vocabulary.h"
#include "sipsn/sipsn.h"

// cancel gives the cause 200 the meaning that another party has answered; in plain it is an
// ordinary status code.
enum class Mode { plain, cancel };

static constexpr int64_t completedElsewhereCause = 200;  // in a CANCEL
static constexpr char selectedAddressParameter[] = "ms-acceptedby";

// Writing the Reason header

static New<SipsnReason> createEntry(const char* protocol, int64_t cause, Ref<PbString> optionalText) {
    Ref<SipsnReason> entry = sipsnReasonCreate(Ref(pb::string(protocol)));
    sipsnReasonSetCause(&entry, Ref(pbStringCreateFromFormatCstr("%i", -1, cause)));
    if (optionalText) sipsnReasonSetText(&entry, optionalText);
    return entry;
}

static New<SipsnReason> createCompletedElsewhereEntry(SipbnReason* reason) {
    Ref<SipsnReason> entry = createEntry("SIP", completedElsewhereCause, pb::string("Call completed elsewhere"));
    if (Ref<SipbnAddress> selected = sipbnReasonSelectedAddress(reason)) {
        Ref<SipsnGenericParams> params = sipsnGenericParamsCreate();
        // Quoted, since an IRI such as sip:a@b has characters that a bare token can't hold.
        sipsnGenericParamsSetParamValueCstr(&params, selectedAddressParameter, -1, Ref(sipbnAddressIri(selected)),
                                            SIPSN_GENERIC_PARAM_QUOTED_STRING);
        sipsnReasonSetGenericParams(&entry, params);
    }
    return entry;
}

// Null when there is nothing to say.
static New<SipsnReason> tryCreateSipEntry(SipbnReason* reason, Mode mode) {
    // Comes first: for a call completed elsewhere the status code is left out, whatever it is.
    if (mode == Mode::cancel && sipbnReasonCompletedElsewhere(reason)) return createCompletedElsewhereEntry(reason);
    if (!sipbnReasonHasStatusCode(reason)) return nullptr;
    int64_t statusCode = sipbnReasonStatusCode(reason);
    // A status code of 200 in a CANCEL would be read back as completed elsewhere, so no SIP entry
    // is written.
    if (mode == Mode::cancel && statusCode == completedElsewhereCause) return nullptr;

    Ref<PbString> phrase = sipbnReasonReasonPhrase(reason);
    // The phrase is encoded for the text parameter, and takeSipEntry decodes it again; the two
    // must stay a pair.
    return createEntry("SIP", statusCode, phrase ? sipsn___ReasonPhraseEncode(phrase) : nullptr);
}

static void encodeHeader(SipbnReason* reason, Ref<SipsnMessage>* message, Mode mode) {
    Ref<SipsnHeaderReason> header = sipsnHeaderReasonCreate();
    if (Ref<SipsnReason> entry = tryCreateSipEntry(reason, mode)) sipsnHeaderReasonAppendReason(&header, entry);
    if (sipbnReasonHasQ850CauseValue(reason)) {
        int64_t cause = sipbnReasonQ850CauseValue(reason);
        sipsnHeaderReasonAppendReason(&header, Ref(createEntry("Q.850", cause, sipbnReasonQ850CauseText(reason))));
    }
    sipsnHeaderReasonEncodeToMessage(header, message);
}

// Reading the Reason header

// -1 unless the whole cause is a decimal number.
static int64_t causeOf(SipsnReason* entry) {
    Ref<PbString> text = sipsnReasonCause(entry);
    int64_t cause;
    int64_t consumed;
    // "486" gives 486 with 3 of 3 characters consumed; "486x" stops after 3 of 4 and gives -1,
    // which decodeHeader ignores.
    if (!text || !pbStringScanInt(text, 0, -1, 10, &cause, &consumed)) return -1;
    return consumed == pbStringLength(text) ? cause : -1;
}

static void takeSelectedAddress(Ref<SipbnReason>* reason, SipsnReason* entry) {
    Ref<SipsnGenericParams> params = sipsnReasonGenericParams(entry);
    Ref<PbString> iri = sipsnGenericParamsParamValueNonNormalizedCstr(params, selectedAddressParameter, -1);
    // Tested here because sipbnAddressCreate ends the process on a bad IRI; such a parameter is
    // dropped and the rest of the reason is kept.
    if (iri && sipsnIriOk(iri)) sipbnReasonSetSelectedAddress(reason, Ref(sipbnAddressCreate(iri)));
}

// Replaces all that an earlier SIP entry may have set, so the last valid one counts as a whole;
// the Q.850 fields are left alone. In a CANCEL the cause 200 sets the mark and, if given, the
// selected address, and leaves no status code. Otherwise the cause becomes the status code.
static void takeSipEntry(Ref<SipbnReason>* reason, SipsnReason* entry, int64_t cause, Mode mode) {
    bool isCompletedElsewhere = mode == Mode::cancel && cause == completedElsewhereCause;
    sipbnReasonSetCompletedElsewhere(reason, isCompletedElsewhere);
    sipbnReasonDelSelectedAddress(reason);
    // Deleted rather than left on its default: SIP with cause 487 and no text then gives 487 and a
    // null phrase, not the standard one.
    sipbnReasonDelReasonPhrase(reason);
    if (isCompletedElsewhere) {
        sipbnReasonDelStatusCode(reason);
        takeSelectedAddress(reason, entry);
        return;
    }

    sipbnReasonSetStatusCode(reason, cause);
    Ref<PbString> text = sipsnReasonText(entry);
    if (!text) return;
    Ref<PbString> phrase = sipsn___ReasonPhraseDecode(text);
    if (sipsnReasonPhraseOk(phrase)) sipbnReasonSetReasonPhrase(reason, phrase);
}

static void takeQ850Entry(Ref<SipbnReason>* reason, SipsnReason* entry, int64_t cause) {
    sipbnReasonSetQ850CauseValue(reason, cause);
    if (Ref<PbString> text = sipsnReasonText(entry)) sipbnReasonSetQ850CauseText(reason, text);
    else sipbnReasonDelQ850CauseText(reason);
}

static bool hasProtocol(SipsnReason* entry, std::string_view protocol) {
    return sipbn::equalsIgnoringCase(pb::chars(Ref(sipsnReasonProtocol(entry))), protocol);
}

// Without a header the reason is empty, not null. Unreadable entries, other protocols and causes
// out of range are passed over. SIP with cause 486 and Q.850 with cause 17 both land in the same
// reason.
static New<SipbnReason> decodeHeader(SipsnMessage* message, Mode mode) {
    Ref<SipbnReason> reason = sipbnReasonCreate();
    Ref<SipsnHeaderReason> header = sipsnHeaderReasonTryDecodeFromMessage(message);
    if (!header) return reason;

    for (int64_t i = 0; i < sipsnHeaderReasonReasonsLength(header); ++i) {
        Ref<SipsnReason> entry = sipsnHeaderReasonTryDecodeReasonAt(header, i);
        if (!entry) continue;
        int64_t cause = causeOf(entry);
        if (hasProtocol(entry, "sip") && sipsnStatusCodeOk(cause)) takeSipEntry(&reason, entry, cause, mode);
        if (hasProtocol(entry, "q.850") && ISDN_Q850_CAUSE_VALUE_OK(cause)) takeQ850Entry(&reason, entry, cause);
    }
    return reason;
}

// Requests

void sipbnReasonEncodeToRequestMessage(SipbnReason* reason, Ref<SipsnMessage>* request) {
    PB_CHECK( reason );
    PB_CHECK( request );
    PB_CHECK( sipsnMessageIsRequest( *request ) );
    // A CANCEL has its own function, because a cause of 200 means something else there.
    PB_CHECK( sipbnMethodTryDecodeFromRequest( *request ) != SIPBN_METHOD_CANCEL );
    encodeHeader(reason, request, Mode::plain);
}

New<SipbnReason> sipbnReasonDecodeFromRequestMessage(SipsnMessage* request) {
    PB_CHECK( sipsnMessageIsRequest( request ) );
    PB_CHECK( sipbnMethodTryDecodeFromRequest( request ) != SIPBN_METHOD_CANCEL );
    return decodeHeader(request, Mode::plain);
}

void sipbnReasonEncodeToCancelMessage(SipbnReason* reason, Ref<SipsnMessage>* cancel) {
    PB_CHECK( reason );
    PB_CHECK( cancel );
    PB_CHECK( sipbnMethodTryDecodeFromRequest( *cancel ) == SIPBN_METHOD_CANCEL );
    encodeHeader(reason, cancel, Mode::cancel);
}

New<SipbnReason> sipbnReasonDecodeFromCancelMessage(SipsnMessage* cancel) {
    PB_CHECK( sipbnMethodTryDecodeFromRequest( cancel ) == SIPBN_METHOD_CANCEL );
    return decodeHeader(cancel, Mode::cancel);
}

// Responses

static void encodeRedirection(SipbnReason* reason, Ref<SipsnMessage>* response) {
    Ref<SipbnAddress> target = sipbnReasonRedirectionAddress(reason);
    Ref<SipsnHeaderContact> contact = target ? sipbnAddressEncodeToHeaderContact(target) : sipsnHeaderContactCreate();
    sipsnHeaderContactEncodeToMessage(contact, response);
}

static void decodeRedirection(Ref<SipbnReason>* reason, SipsnMessage* response) {
    Ref<SipsnHeaderContact> contact = sipsnHeaderContactTryDecodeFromMessage(response);
    if (!contact) return;
    Ref<SipbnAddress> target = sipbnAddressTryDecodeFromHeaderContact(contact);
    if (target) sipbnReasonSetRedirectionAddress(reason, target);
}

void sipbnReasonEncodeToResponseMessage(SipbnReason* reason, Ref<SipsnMessage>* response, int64_t fallbackStatusCode) {
    PB_CHECK( reason );
    PB_CHECK( response );
    PB_CHECK( sipsnMessageIsResponse( *response ) );
    PB_CHECK( sipsnStatusCodeOk( fallbackStatusCode ) );
    bool hasStatusCode = sipbnReasonHasStatusCode(reason);
    int64_t statusCode = hasStatusCode ? sipbnReasonStatusCode(reason) : fallbackStatusCode;
    sipsnMessageSetResponseStatusCode(response, statusCode, PB_TRUE);
    // A phrase of the reason goes only with its own code; beside the fallback it could describe
    // the wrong one.
    if (hasStatusCode && sipbnReasonHasReasonPhrase(reason))
        sipsnMessageSetResponseReasonPhrase(response, Ref(sipbnReasonReasonPhrase(reason)));

    // This writes the reason's own code, not the fallback: with no code and the fallback 500 the
    // status line says 500 and the header gets no SIP entry.
    encodeHeader(reason, response, Mode::plain);
    // Goes by the code in the status line, so a fallback of 302 also leads to the Contact header.
    if (sipsnStatusCodeRedirection(statusCode)) encodeRedirection(reason, response);
}

New<SipbnReason> sipbnReasonDecodeFromResponseMessage(SipsnMessage* response) {
    PB_CHECK( sipsnMessageIsResponse( response ) );
    // The header is read first so that the status line can override it. A 486 whose Reason header
    // says SIP with cause 487 gives 486 with the phrase of the status line.
    Ref<SipbnReason> reason = decodeHeader(response, Mode::plain);
    int64_t statusCode = sipsnMessageResponseStatusCode(response);
    sipbnReasonSetStatusCode(&reason, statusCode);
    sipbnReasonSetReasonPhrase(&reason, Ref(sipsnMessageResponseReasonPhrase(response)));
    if (sipsnStatusCodeRedirection(statusCode)) decodeRedirection(&reason, response);
    return reason;
}
