/*
 * Translates SIP methods between number, constant name and the word in a message, and finds the
 * method of a whole message. Requests and responses keep it in different places, but both paths
 * end in sipbnMethodTryDecode, so an unknown method gives -1 either way.
 */
#include "sipbn/word/sipbn_method.h"
#include "sipbn/word/sipbn_vocabulary.h"
#include "sipsn/sipsn.h"

// A new method must go in at the row that equals its value, since encoding looks the string up by
// position.
static constexpr sipbn::Word words[] = {
    {PB_NAME(SIPBN_METHOD_ACK), "ACK"},
    {PB_NAME(SIPBN_METHOD_BYE), "BYE"},
    {PB_NAME(SIPBN_METHOD_CANCEL), "CANCEL"},
    {PB_NAME(SIPBN_METHOD_INFO), "INFO"},
    {PB_NAME(SIPBN_METHOD_INVITE), "INVITE"},
    {PB_NAME(SIPBN_METHOD_MESSAGE), "MESSAGE"},
    {PB_NAME(SIPBN_METHOD_NOTIFY), "NOTIFY"},
    {PB_NAME(SIPBN_METHOD_OPTIONS), "OPTIONS"},
    {PB_NAME(SIPBN_METHOD_PRACK), "PRACK"},
    {PB_NAME(SIPBN_METHOD_PUBLISH), "PUBLISH"},
    {PB_NAME(SIPBN_METHOD_REFER), "REFER"},
    {PB_NAME(SIPBN_METHOD_REGISTER), "REGISTER"},
    {PB_NAME(SIPBN_METHOD_SUBSCRIBE), "SUBSCRIBE"},
    {PB_NAME(SIPBN_METHOD_UPDATE), "UPDATE"},
};
// Only the exact spelling matches: "INVITE" gives 4, "invite" gives -1.
constinit sipbn::Vocabulary sipbn::methods(words, sipbn::LetterCase::counts);

void sipbn___MethodStartup() { sipbn::methods.startup(); }

void sipbn___MethodShutdown() { sipbn::methods.shutdown(); }

int64_t sipbnMethodFromString(PbString* pbs) { return sipbn::methods.fromName(pbs); }

New<PbString> sipbnMethodToString(int64_t mth) {
    PB_CHECK( SIPBN_METHOD_OK( mth ) );
    return sipbn::methods.name(mth);
}

int64_t sipbnMethodTryDecode(PbString* pbs) { return sipbn::methods.fromToken(pbs); }

New<PbString> sipbnMethodEncode(int64_t mth) {
    PB_CHECK( SIPBN_METHOD_OK( mth ) );
    return sipbn::methods.tokenString(mth);
}

int64_t sipbnMethodTryDecodeFromRequest(SipsnMessage* request) {
    PB_CHECK( sipsnMessageIsRequest( request ) );
    return sipbnMethodTryDecode(Ref(sipsnMessageRequestMethod(request)));
}

int64_t sipbnMethodTryDecodeFromResponse(SipsnMessage* response) {
    PB_CHECK( sipsnMessageIsResponse( response ) );
    // A response's first line holds a status and no method, so the CSeq header has to tell: "7
    // INVITE" gives 4.
    Ref<SipsnHeaderCseq> cseq = sipsnHeaderCseqTryDecodeFromMessage(response);
    if (!cseq) return -1;
    return sipbnMethodTryDecode(Ref(sipsnHeaderCseqMethod(cseq)));
}
