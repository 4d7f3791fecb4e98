#include "sipbn/message/sipbn_generate.h"
#include <algorithm>
#include <array>
#include "cry/cry.h"
#include "pb/base/value/pb_identifier.h"
#include "pb/base/value/pb_random.h"
#include "rfc/rfc_base.h"
#include "sipsn/sipsn.h"

static New<PbString> randomDigits() { return pbIdentifierString(Ref(pbIdentifierCreate())); }

New<PbString> sipbnGenerateBranch() {
    Ref<PbString> branch = pb::string("z9hG4bK");
    pbStringAppend(&branch, Ref(randomDigits()));
    return branch;
}

New<PbString> sipbnGenerateCallId() { return randomDigits(); }

New<PbString> sipbnGenerateTag() { return randomDigits(); }

int64_t sipbnGenerateCseq() { return pbRandomNonNegativeIntRange(1, (int64_t(1) << 30) - 1); }

int64_t sipbnGenerateResponseNum() { return pbRandomNonNegativeIntRange(1, (int64_t(1) << 31) - 1); }

New<PbString> sipbnGenerateEpid() {
    Ref<PbBuffer> bytes = pbBufferCreate();
    pbRandom(&bytes, 8);
    return rfcBaseEncodeToString(bytes, RFC_BASE_16);
}
