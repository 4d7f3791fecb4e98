/*
 * Pairs a function with the object that it gets on each call, so that both travel as one runtime
 * object.
 */
#include "siptp/send/siptp_send_filter.h"

struct SiptpSendFilter : pb::Object<SiptpSendFilter, siptp___sort_SIPTP_SEND_FILTER> {
    SiptpSendFilterTryExecuteFunc tryExecute;
    // Null when none was given; the function then gets null.
    Ref<PbObj> userObject;

    SiptpSendFilter(SiptpSendFilterTryExecuteFunc tryExecute, PbObj* userObject)
        : tryExecute(tryExecute), userObject(userObject) {}
};

PB_DEFINE_TYPE(SiptpSendFilter, siptpSendFilter, siptp, SIPTP_SEND_FILTER);

New<SiptpSendFilter> siptpSendFilterCreate(SiptpSendFilterTryExecuteFunc tryExecuteFunc, PbObj* optionalUserObject) {
    PB_CHECK( tryExecuteFunc );
    return pb::make<SiptpSendFilter>(tryExecuteFunc, optionalUserObject);
}

int siptpSendFilterTryExecute(SiptpSendFilter* filter, Ref<SipsnMessage>* message, TrAnchor* anchor) {
    PB_CHECK( filter );
    PB_CHECK( message );
    PB_CHECK( *message );
    // The anchor is passed on unchecked, so the function may get null for it too.
    return filter->tryExecute(filter->userObject, message, anchor);
}
