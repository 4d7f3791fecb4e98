/*
 * Keeps how encoded output is broken into lines, as a record of three integers that PB_FIELD gives
 * their getters and setters.
 */
#include "rfc/rfc_base_options.h"
#include "pb/io/pb_nlf_flags.h"
#include "pb/object/pb_record.h"

struct RfcBaseOptions : pb::Object<RfcBaseOptions, rfc___sort_RFC_BASE_OPTIONS> {
    int64_t flags = 0;
    int64_t lineLength = 0;
    int64_t nlf = PB_NLF_FLAG_CRLF;
};
PB_DEFINE_TYPE(RfcBaseOptions, rfcBaseOptions, rfc, RFC_BASE_OPTIONS)

New<RfcBaseOptions> rfcBaseOptionsCreate() { return pb::make<RfcBaseOptions>(); }

PB_FIELD(rfcBaseOptions, opt, Flags, flags, flags);
// The last argument is the condition a new length must meet.
PB_FIELD(rfcBaseOptions, opt, OutputLineLength, lineLength, length, length >= 0);
PB_FIELD(rfcBaseOptions, opt, OutputNlf, nlf, nlfFlags);
