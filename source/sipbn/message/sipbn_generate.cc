#include "sipbn/message/sipbn_generate.h"
#include <algorithm>
#include <array>
#include "cry/hash/cry_hash.h"
#include "cry/uuid/cry_uuid.h"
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

New<PbString> sipbnGenerateSipInstance() {
    return pbStringCreateFromFormatCstr("<urn:uuid:%~o>", -1, cryUuidCreate().obj);
}

// A name-based UUID of version 5, but not the one of RFC 4122: peers expect the first three fields of the namespace and
// of the digest to be taken as little-endian.
New<PbString> sipbnTryGenerateSipInstanceForEpid(PbString* epid) {
    PB_CHECK( sipsnEpidOk( epid ) );
    static constexpr uint8_t epidNamespace[] = {0x03, 0xFB, 0xAC, 0xFC, 0x73, 0x8A, 0xEF, 0x46,
                                                0x91, 0xB1, 0xE5, 0xEB, 0xEE, 0xAB, 0xA4, 0xFE};
    Ref<PbBuffer> name = pbBufferCreateFromBytesCopy(epidNamespace, sizeof epidNamespace);
    pb::append(&name, pb::text(epid));
    Ref<PbBuffer> buf = cryHashTryCompute(CRY_HASH_ALGORITHM_SHA1, name);
    if (!buf) return nullptr;
    PB_CHECK( pbBufferLength( buf ) == 20 );

    std::array<uint8_t, 16> bytes;
    std::copy_n(pbBufferBacking(buf), bytes.size(), bytes.begin());
    bytes[7] = (bytes[7] & 0x0F) | 0x50;  // the version
    bytes[8] = (bytes[8] & 0x3F) | 0x80;  // the variant

    Ref<PbString> instance = pb::string("<urn:uuid:");
    for (int i : {3, 2, 1, 0, 5, 4, 7, 6, 8, 9, 10, 11, 12, 13, 14, 15}) {
        bool beginsField = i == 5 || i == 7 || i == 8 || i == 10;
        if (beginsField) pbStringAppendChar(&instance, '-');
        pbStringAppendFormatCstr(&instance, "%02!16i", -1, int64_t(bytes[size_t(i)]));
    }
    pbStringAppendChar(&instance, '>');
    return instance;
}
