#include "sipbn/message/sipbn_construct.h"
#include "sipbn/party/sipbn_reason_message.h"
#include "sipsn/sipsn.h"

// ACK and CANCEL

// The server finds the transaction by this entry, so it keeps all its parameters.
static void copyTopVia(Ref<SipsnMessage>* message, SipsnMessage* request) {
    Ref<SipsnHeaderVia> vias = sipsnHeaderViaTryDecodeFromMessage(request);
    if (!vias || sipsnHeaderViaViasLength(vias) == 0) return;
    Ref<SipsnVia> top = sipsnHeaderViaTryDecodeViaAt(vias, 0);
    if (!top) return;

    Ref<SipsnHeaderVia> header = sipsnHeaderViaCreate();
    sipsnHeaderViaPrependVia(&header, top);
    sipsnHeaderViaEncodeToMessage(header, message);
}

static void copySequenceNumber(Ref<SipsnMessage>* message, SipsnMessage* request) {
    Ref<SipsnHeaderCseq> cseq = sipsnHeaderCseqTryDecodeFromMessage(request);
    if (!cseq) return;
    sipsnHeaderCseqSetMethod(&cseq, Ref(sipsnMessageRequestMethod(*message)));
    sipsnHeaderCseqEncodeToMessage(cseq, message);
}

static New<SipsnMessage> createRequestLike(SipsnMessage* request, const char* method) {
    return sipsnMessageCreateRequest(Ref(sipsnMessageVersion(request)), Ref(pb::string(method)),
                                     Ref(sipsnMessageRequestIri(request)));
}

New<SipsnMessage> sipbnConstructAck(SipsnMessage* request, SipsnMessage* response) {
    PB_CHECK( sipsnMessageIsRequest( request ) );
    PB_CHECK( sipsnMessageIsResponse( response ) );
    Ref<SipsnMessage> ack = createRequestLike(request, "ACK");
    copyTopVia(&ack, request);
    sipsn___MessageCopyHeaders(&ack, request, {"Call-ID", "From", "Route", "Max-Forwards"});
    sipsn___MessageCopyHeaders(&ack, response, {"To"});
    copySequenceNumber(&ack, request);
    return ack;
}

New<SipsnMessage> sipbnConstructCancel(SipsnMessage* request) {
    PB_CHECK( sipsnMessageIsRequest( request ) );
    Ref<SipsnMessage> cancel = createRequestLike(request, "CANCEL");
    copyTopVia(&cancel, request);
    sipsn___MessageCopyHeaders(&cancel, request, {"Call-ID", "From", "To", "Route", "Max-Forwards"});
    copySequenceNumber(&cancel, request);
    return cancel;
}

// Responses

// This runs for each request that is answered. It copies bytes, and makes no object but the response.
static New<SipsnMessage> createResponse(SipsnMessage* request, int64_t sc, PbString* optionalReasonPhrase) {
    PB_CHECK( request );
    PB_CHECK( SIPSN_STATUS_CODE_OK( sc ) );
    Ref<SipsnMessage> response = sipsn___MessageCreateResponse(request, sc, optionalReasonPhrase);
    sipsn___MessageCopyHeaders(&response, request, {"Via", "Call-ID", "CSeq", "From", "To", "Route", "Record-Route"});
    return response;
}

New<SipsnMessage> sipbnConstructResponse(SipsnMessage* request, int64_t sc) {
    return createResponse(request, sc, nullptr);
}

New<SipsnMessage> sipbnConstructResponseWithReasonPhrase(SipsnMessage* request, int64_t sc, PbString* reasonPhrase) {
    PB_CHECK( reasonPhrase );
    return createResponse(request, sc, reasonPhrase);
}

New<SipsnMessage> sipbnConstructResponseWithReasonPhraseCstr(SipsnMessage* request, int64_t sc,
                                                             const char* reasonPhrase, int64_t length) {
    return createResponse(request, sc, Ref(pbStringCreateFromCstr(reasonPhrase, length)));
}

New<SipsnMessage> sipbnConstructResponseWithReasonPhraseWcstr(SipsnMessage* request, int64_t sc,
                                                              const wchar_t* reasonPhrase, int64_t length) {
    return createResponse(request, sc, Ref(pbStringCreateFromWcstr(reasonPhrase, length)));
}

New<SipsnMessage> sipbnConstructResponseWithReason(SipsnMessage* request, SipbnReason* reason,
                                                   int64_t fallbackStatusCode) {
    PB_CHECK( sipsnMessageIsRequest( request ) );
    PB_CHECK( reason );
    PB_CHECK( sipsnStatusCodeOk( fallbackStatusCode ) );
    Ref<SipsnMessage> response = sipbnConstructResponse(request, fallbackStatusCode);
    sipbnReasonEncodeToResponseMessage(reason, &response, fallbackStatusCode);
    return response;
}
