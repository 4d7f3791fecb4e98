// Writes the messages of the short road to their connections. Each worker has a sender for the flows whose process it
// runs, so that one core both reads and writes a connection.
#pragma once
#include "siptp/flow/siptp_flow.h"
#include "siptp/flow/siptp_write_order.h"

namespace siptp {
void startConnectionSenders();
void stopConnectionSenders();

// Returns true after writing in this call, which it does unless the caller has more to do or earlier messages still
// wait. Else the order's owner is held, and gets it back on the caller's worker; that owner must hold the flow.
bool writeOrHandOver(SiptpFlowImp* flow, WriteOrder& order, bool isCallerBusy);

// Returns when all that was left to the flow's sender before the call has been written, or has become a job. It must be
// called outside the monitors of flows.
void finishWrites(SiptpFlowImp* flow);
}  // namespace siptp
