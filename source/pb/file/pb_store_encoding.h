// Turns stores into bytes and back, in one of four encodings, each with or without a header in front. Any thread may
// call. The bytes to decode may be anything. An invalid encoding ends the process, and so does a null argument other
// than baseLocation and header.
#pragma once
#include "pb/object/pb_object.h"

constexpr int64_t PB_STORE_ENCODING_STANDARD = 0;  // see pb_store_text.h
constexpr int64_t PB_STORE_ENCODING_JSON = 1;
constexpr int64_t PB_STORE_ENCODING_LEGACY_TEXT = 2;
constexpr int64_t PB_STORE_ENCODING_LEGACY_BINARY = 3;
constexpr int64_t PB_STORE_ENCODING_HEADERLESS_STANDARD = 4;
constexpr int64_t PB_STORE_ENCODING_HEADERLESS_JSON = 5;
constexpr int64_t PB_STORE_ENCODING_HEADERLESS_LEGACY_TEXT = 6;
constexpr int64_t PB_STORE_ENCODING_HEADERLESS_LEGACY_BINARY = 7;

constexpr bool PB_STORE_ENCODING_OK(int64_t enc) {
    return enc >= 0 && enc <= PB_STORE_ENCODING_HEADERLESS_LEGACY_BINARY;
}

struct PbBuffer;
struct PbLocation;
struct PbStore;
struct PbStoreDecodeResult;
struct PbStoreHeader;

extern "C" {
void pb___StoreEncodingStartup();
void pb___StoreEncodingShutdown();
int64_t pbStoreEncodingFromString(PbString* pbs);  // -1 for an unknown name
New<PbString> pbStoreEncodingToString(int64_t enc);
int pbStoreEncodingIsHeaderless(int64_t enc);
int64_t pbStoreEncodingToHeaderless(int64_t enc);  // one that is headerless already stays as it is

// Writes the header and then the store, in the header's encoding or else the standard one. If that encoding is a
// headerless one, the header is left out.
New<PbBuffer> pbStoreEncode(PbStore* store, PbStoreHeader* sth);

// The two Headerless functions end the process unless the encoding is a headerless one.
New<PbBuffer> pbStoreEncodeHeaderless(PbStore* store, int64_t enc);

// Never returns null: the result has the store or an error. Unless a header names the encoding, each is tried in turn.
// The last is legacy text, which accepts anything, so data without a header never fails, but may give an empty store.
// baseLocation says where the buffer begins, for messages and for the locations in the store.
New<PbStoreDecodeResult> pbStoreDecode(PbBuffer* buf, PbLocation* baseLocation);
New<PbStoreDecodeResult> pbStoreDecodeHeaderless(PbBuffer* buf, PbLocation* baseLocation, int64_t enc);

// Like pbStoreDecode, but returns null for an error. What *header held is released. It gets the header of the data, or
// null if there is none or decoding failed.
New<PbStore> pbStoreTryDecode(PbBuffer* buf, PbLocation* baseLocation, Ref<PbStoreHeader>* header);
}
