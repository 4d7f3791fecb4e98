#include "sipbn/message/sipbn_check.h"
#include "sipbn/message/sipbn_construct.h"
#include "sipsn/sipsn.h"

New<SipsnMessage> sipbnCheckRequireHeader(SipsnMessage* request, SipsnHeaderSupported* optionalSupported) {
    PB_CHECK( request );
    if (!sipsnHeaderRequirePresentInMessage(request)) return nullptr;
    Ref<SipsnHeaderRequire> require = sipsnHeaderRequireTryDecodeFromMessage(request);
    if (!require)
        return sipbnConstructResponseWithReasonPhraseCstr(request, 400, "'Require' header field malformed", -1);

    Ref<SipsnHeaderUnsupported> unsupported = sipsnHeaderUnsupportedCreate();
    for (int64_t i = 0; i < sipsnHeaderRequireOptionTagsLength(require); ++i) {
        Ref<PbString> tag = sipsnHeaderRequireOptionTagAt(require, i);
        bool isSupported = optionalSupported && sipsnHeaderSupportedHasOptionTag(optionalSupported, tag);
        if (!isSupported) sipsnHeaderUnsupportedSetOptionTag(&unsupported, tag);
    }
    if (sipsnHeaderUnsupportedOptionTagsLength(unsupported) == 0) return nullptr;

    Ref<SipsnMessage> response = sipbnConstructResponse(request, 420);
    sipsnHeaderUnsupportedEncodeToMessage(unsupported, &response);
    return response;
}
