#include "siptp/message/siptp_product_headers.h"
#include "pb/runtime/pb_runtime_version.h"
#include "sipsn/sipsn.h"
#include "siptp/base/siptp_options.h"

static void setHeader(Ref<SipsnMessage>* message, const char* name, const char* format) {
    Ref<PbString> line = pbStringCreateFromFormatCstr(format, -1, pbRuntimeVersionProductName().obj,
                                                      pbRuntimeVersionProductVersion().obj);
    Ref<SipsnMessageHeader> header = sipsnMessageHeaderCreateCstr(name, -1);
    sipsnMessageHeaderAppendLine(&header, line);
    sipsnMessageSetHeader(message, header);
}

Ref<SipsnMessage> siptp::withProductHeaders(SipsnMessage* message, SiptpOptions* opt) {
    Ref<SipsnMessage> result = message;
    if (siptpOptionsDefaults(opt) != SIPTP_DEFAULTS_MICROSOFT_TEAMS) return result;
    if (!sipsnMessageHasHeaderCstr(result, "X-MS-SBC", -1)) setHeader(&result, "X-MS-SBC", "KESTRALON/%~s/%~s");
    setHeader(&result, sipsnMessageIsRequest(result) ? "User-Agent" : "Server", "%~s/%~s");
    return result;
}
