// The forms in which a store is written, and the functions that write it and read it back. Reading recognises the form.
#pragma once
#include "pb/object/pb_object.h"

constexpr int64_t PB_STORE_ENCODING_STANDARD = 0;  // those up to 3 follow a header
constexpr int64_t PB_STORE_ENCODING_JSON = 1;
constexpr int64_t PB_STORE_ENCODING_LEGACY_TEXT = 2;
constexpr int64_t PB_STORE_ENCODING_LEGACY_BINARY = 3;
constexpr int64_t PB_STORE_ENCODING_HEADERLESS_STANDARD = 4;
constexpr int64_t PB_STORE_ENCODING_HEADERLESS_JSON = 5;
constexpr int64_t PB_STORE_ENCODING_HEADERLESS_LEGACY_TEXT = 6;
constexpr int64_t PB_STORE_ENCODING_HEADERLESS_LEGACY_BINARY = 7;

constexpr bool PB_STORE_ENCODING_OK(int64_t enc) { return enc >= 0 && enc <= 7; }

struct PbBuffer;
struct PbLocation;
struct PbStore;
struct PbStoreDecodeResult;
struct PbStoreHeader;

extern "C" {
void pb___StoreEncodingStartup();
void pb___StoreEncodingShutdown();
int64_t pbStoreEncodingFromString(PbString* pbs);
New<PbString> pbStoreEncodingToString(int64_t enc);
int pbStoreEncodingIsHeaderless(int64_t enc);
int64_t pbStoreEncodingToHeaderless(int64_t enc);

New<PbBuffer> pbStoreEncode(PbStore* store, PbStoreHeader* sth);
New<PbBuffer> pbStoreEncodeHeaderless(PbStore* store, int64_t enc);
New<PbStoreDecodeResult> pbStoreDecode(PbBuffer* buf, PbLocation* baseLocation);
New<PbStoreDecodeResult> pbStoreDecodeHeaderless(PbBuffer* buf, PbLocation* baseLocation, int64_t enc);
New<PbStore> pbStoreTryDecode(PbBuffer* buf, PbLocation* baseLocation, PbStoreHeader** header);
}
