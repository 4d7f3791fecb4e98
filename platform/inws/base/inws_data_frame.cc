/*
 * Stores flags and a payload as a comparable value.
 */
#include "inws/base/inws_data_frame.h"
#include "pb/object/pb_record.h"

struct InwsDataFrame : pb::Object<InwsDataFrame, inws___sort_INWS_DATA_FRAME> {
    int64_t flags = 0;
    Ref<PbBuffer> payload = pbBufferCreate();

    auto operator<=>(const InwsDataFrame&) const = default;
};

PB_DEFINE_TYPE(InwsDataFrame, inwsDataFrame, inws, INWS_DATA_FRAME);

New<InwsDataFrame> inwsDataFrameCreate() { return pb::make<InwsDataFrame>(); }

PB_FIELD(inwsDataFrame, frame, Flags, flags, flags);
// The last argument is the condition for a new payload: not null, and with no odd bits at its end.
PB_FIELD(inwsDataFrame, frame, Payload, payload, payload, payload && pbBufferBitIsAligned( payload ));
