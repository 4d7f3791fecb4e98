#include "cry/base/cry_random.h"
#include <openssl/rand.h>
#include "cry/base/cry_openssl.h"
#include "pb/base/value/pb_random.h"

static bool tryFill(uint8_t* bytes, int64_t byteCount) {
    cry::ErrorMark mark;
    return RAND_bytes_ex(nullptr, bytes, size_t(byteCount), 0) == 1;
}

void cryRandomBytes(uint8_t* bytes, int64_t byteCount) {
    PB_CHECK( byteCount >= 0 );
    PB_CHECK( bytes || !byteCount );
    if (byteCount > 0 && !tryFill(bytes, byteCount)) pbRandomBytes(bytes, byteCount);
}

void cryRandom(Ref<PbBuffer>* buffer, int64_t byteCount) {
    PB_CHECK( buffer );
    PB_CHECK( byteCount >= 0 );
    PB_CHECK( *buffer || !byteCount );
    if (byteCount > 0) pbBufferAppend(buffer, Ref(cryTryRandomData(byteCount, PB_FALSE)));
}

New<PbBuffer> cryTryRandomData(int64_t bytes, int strict) {
    PB_CHECK( bytes > 0 );
    auto* block = static_cast<uint8_t*>(pbMemAlloc(bytes));
    if (!tryFill(block, bytes)) {
        if (strict) {
            pbMemFree(block);
            return nullptr;
        }
        pbRandomBytes(block, bytes);
    }
    return pbBufferCreateFromBytesUse(block, bytes);
}
