/*
 * Turns a store into a recursive byte sequence and back. A store is its member count and then, for
 * each member, the address, an optional value and an optional nested store; decoding must read
 * them in that same order. On the way back, readMember and
 * pb___StoreLegacyBinaryTryDecodeFromDecoder call each other for each level of nesting, and a
 * failure on an inner level makes the outer ones fail too.
 */
#include "pb/deprecated/pb_store_legacy_binary.h"
#include "pb/base/store/pb_store.h"
#include "pb/base/text/pb_string.h"
#include "pb/base/value/pb_buffer.h"
#include "pb/deprecated/pb_decoder.h"
#include "pb/deprecated/pb_encoder.h"

constexpr int64_t maxDepth = 100;

void pbStoreLegacyBinaryEncodeToEncoder(PbStore* store, PbEncoder* enc) {
    pbEncoderEncodeInt(enc, pbStoreLength(store));
    for (const auto& member : pb::members(store)) {
        pbEncoderEncodeString(enc, member.address);
        pbEncoderEncodeOptionalString(enc, member.value);
        pbEncoderEncodeOptionalStore(enc, member.store);
    }
}

New<PbBuffer> pbStoreLegacyBinaryEncodeToBuffer(PbStore* store) {
    Ref<PbEncoder> enc = pbEncoderCreate();
    pbStoreLegacyBinaryEncodeToEncoder(store, enc);
    return pbEncoderBuffer(enc);
}

// Reads a member: an address, and a value or a store. If it has both, the store wins.
static bool readMember(PbDecoder* dec, Ref<PbStore>* store, int64_t depth) {
    Ref<PbString> address;
    Ref<PbString> value;
    int hasStore;
    if (!pbDecoderTryDecodeString(dec, &address) || !pbStoreAddressOk(address)) return false;
    if (!pbDecoderTryDecodeOptionalString(dec, &value)) return false;
    if (value) pbStoreSetValue(store, address, value);
    if (!pbDecoderTryDecodeBool(dec, &hasStore)) return false;
    if (!hasStore) return true;
    Ref<PbStore> subStore = pb___StoreLegacyBinaryTryDecodeFromDecoder(dec, depth + 1);
    if (subStore) pbStoreSetStore(store, address, subStore);
    return subStore != nullptr;
}

New<PbStore> pb___StoreLegacyBinaryTryDecodeFromDecoder(PbDecoder* dec, int64_t depth) {
    Ref<PbStore> store = pbStoreCreate();
    int64_t length = 0;
    // The depth is tested before anything is read, which bounds the recursion: the outermost store
    // has depth 0, the deepest that is accepted 99.
    bool isValid = depth < maxDepth && pbDecoderTryDecodeInt(dec, &length) && length >= 0;
    for (; isValid && length; --length) isValid = readMember(dec, &store, depth);
    if (isValid) return store;
    pbDecoderSetError(dec);
    return nullptr;
}

New<PbStore> pbStoreLegacyBinaryTryDecodeFromDecoder(PbDecoder* dec) {
    return pb___StoreLegacyBinaryTryDecodeFromDecoder(dec, 0);
}

New<PbStore> pbStoreLegacyBinaryTryDecodeFromBuffer(PbBuffer* buf) {
    Ref<PbDecoder> dec = pbDecoderCreate(buf);
    Ref<PbStore> store = pbStoreLegacyBinaryTryDecodeFromDecoder(dec);
    // A failed decode has left the store null anyway, so this matters for a store that was read
    // well but did not use up the buffer.
    if (pbDecoderRemaining(dec)) return nullptr;
    return store;
}
