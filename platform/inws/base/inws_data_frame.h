// The payload of a WebSocket message, or of one fragment of it. It is a value: any thread may read it, and a setter
// copies a shared frame first. A null argument ends the process.
#pragma once
#include "pb/base/value/pb_buffer.h"

constexpr int64_t INWS_DATA_FRAME_FLAG_FINAL = 1;  // the message ends with this frame

extern "C" {
PB_TYPE(InwsDataFrame, inwsDataFrame, inws, INWS_DATA_FRAME);

New<InwsDataFrame> inwsDataFrameCreate();  // no flags and an empty payload

int64_t inwsDataFrameFlags(InwsDataFrame* frame);
void inwsDataFrameSetFlags(Ref<InwsDataFrame>* frame, int64_t flags);

New<PbBuffer> inwsDataFramePayload(InwsDataFrame* frame);                    // never null
void inwsDataFrameSetPayload(Ref<InwsDataFrame>* frame, PbBuffer* payload);  // whole bytes
}
