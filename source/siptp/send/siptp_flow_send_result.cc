/*
 * Turns send results into their names and back through one table of names, which startup builds
 * and shutdown drops. Both conversions read that table, so they work only between those two calls.
 */
#include "siptp/send/siptp_flow_send_result.h"
#include "pb/base/value/pb_enum.h"

// Written out, because PB_DEFINE_ENUM would give the two conversions public names.
static PbEnum* names;

void siptp___FlowSendResultStartup() {
    names = pb::enumOf({
        PB_NAME(SIPTP___FLOW_SEND_RESULT_SENT),
        PB_NAME(SIPTP___FLOW_SEND_RESULT_ERROR_FLOW),
        PB_NAME(SIPTP___FLOW_SEND_RESULT_ERROR_FILTER),
        PB_NAME(SIPTP___FLOW_SEND_RESULT_ERROR_MTU),
        PB_NAME(SIPTP___FLOW_SEND_RESULT_ERROR_SUBJECT_ALT_NAMES),
    });
}

void siptp___FlowSendResultShutdown() { pb::drop(names); }

int64_t siptp___FlowSendResultFromString(PbString* pbs) {
    PB_CHECK( pbs );
    return pbEnumParse(names, pbs);
}

New<PbString> siptp___FlowSendResultToString(int64_t sr) {
    // A job that has not ended has the result -1, which fails this check.
    PB_CHECK( SIPTP___FLOW_SEND_RESULT_OK( sr ) );
    return pbEnumGenerate(names, sr);
}
