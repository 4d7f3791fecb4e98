#include "pb/base/value/pb_random.h"
#include <pthread.h>
#include <sys/random.h>
#include <algorithm>
#include <cerrno>
#include "pb/base/value/pb_buffer.h"
#include "pb/sys/pb_int.h"

// Random bytes that the system has given and nobody has used yet. Each thread has its own stock, so none needs a lock.
static constinit thread_local uint8_t stock[256];
static constinit thread_local int64_t stockLength = 0;

static void refill() {
    // After a fork, the child has a copy of the stock, which the parent goes on to use.
    static int error = pthread_atfork(nullptr, nullptr, [] { stockLength = 0; });
    PB_CHECK( !error );

    int64_t bytesRead;
    do bytesRead = getrandom(stock, sizeof stock, 0);
    while (bytesRead < 0 && errno == EINTR);
    PB_CHECK( bytesRead > 0 );
    stockLength = bytesRead;
}

void pbRandomBytes(uint8_t* bytes, int64_t byteCount) {
    PB_CHECK( byteCount >= 0 );
    PB_CHECK( bytes || !byteCount );
    while (byteCount > 0) {
        if (!stockLength) refill();
        int64_t count = std::min(byteCount, stockLength);
        stockLength -= count;
        bytes = std::copy_n(stock + stockLength, count, bytes);
        byteCount -= count;
    }
}

void pbRandom(Ref<PbBuffer>* buffer, int64_t byteCount) {
    PB_CHECK( buffer );
    PB_CHECK( byteCount >= 0 );
    PB_CHECK( *buffer || !byteCount );
    uint8_t bytes[256];
    while (byteCount > 0) {
        int64_t count = std::min(byteCount, int64_t(sizeof bytes));
        pbRandomBytes(bytes, count);
        pbBufferAppendBytes(buffer, bytes, count);
        byteCount -= count;
    }
}

uint8_t pbRandomByte() {
    uint8_t byte;
    pbRandomBytes(&byte, 1);
    return byte;
}

int64_t pbRandomInt() {
    int64_t value;
    pbRandomBytes(reinterpret_cast<uint8_t*>(&value), sizeof value);
    return value;
}

int64_t pbRandomBits(int64_t bitCount) {
    PB_CHECK( bitCount >= 0 );
    PB_CHECK( bitCount <= PB_INT_BITS );
    return bitCount ? int64_t(uint64_t(pbRandomInt()) >> (PB_INT_BITS - bitCount)) : 0;
}

int64_t pbRandomBit() { return pbRandomBits(1); }

int64_t pbRandomNonNegativeInt() { return pbRandomBits(PB_INT_BITS - 1); }

int64_t pbRandomNonNegativeIntRange(int64_t lowVal, int64_t highVal) {
    PB_CHECK( lowVal >= 0 );
    PB_CHECK( highVal >= 0 );
    pbIntSortPair(&lowVal, &highVal);
    if (lowVal == 0 && highVal == PB_INT_MAX) return pbRandomNonNegativeInt();
    return lowVal + pbRandomNonNegativeInt() % (highVal - lowVal + 1);
}

// A system that gives no random bytes ends the process now, and not at some later call.
void pb___RandomStartup() { refill(); }

void pb___RandomShutdown() {}
