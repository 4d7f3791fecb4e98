/*
 * Sizes are checked as signed numbers before they are cast to size_t, where a negative one would
 * become huge. The functions for elements multiply first, through product() or productAboveZero(),
 * and then call their counterpart for bytes. Failures of malloc, realloc and, between startup and
 * shutdown, operator new all end in checkAllocated.
 */
#include "pb/sys/pb_memory.h"
#include <cstdlib>
#include <cstring>
#include <new>
#include "pb/runtime/pb_runtime_flags.h"
#include "pb/sys/pb_abort.h"
#include "pb/sys/pb_int.h"

// Written at startup and read without a lock, so startup must come before other threads allocate.
// Blocks allocated earlier are not filled.
static bool fillsNewBlocks;
static std::new_handler handlerBefore;  // the host's

static void checkAllocated(bool isAllocated) { PB_CHECK_AS("res", isAllocated); }

void pb___MemStartup() {
    fillsNewBlocks = pbRuntimeFlags() & PB_RUNTIME_FLAG_MEMORY_DEBUG;
    // operator new calls its handler again and again until memory is found, so a handler must not
    // simply return. This one ends the process.
    handlerBefore = std::set_new_handler([] { checkAllocated(false); });
}

void pb___MemShutdown() { std::set_new_handler(handlerBefore); }

// The size of count elements.
static int64_t product(int64_t count, int64_t size) {
    PB_CHECK( count >= 0 );
    PB_CHECK( size >= 0 );
    // Without this, 2^61 elements of 8 bytes would come to 2^64, which does not fit, and the block
    // could be far too small.
    PB_CHECK( PB_INT_MUL_OK( count, size ) );
    return count * size;
}

static int64_t productAboveZero(int64_t count, int64_t size) {
    PB_CHECK( count >= 0 );
    PB_CHECK( count > 0 );
    PB_CHECK( size >= 0 );
    PB_CHECK( size > 0 );
    return product(count, size);
}

void* pbMemAlloc(int64_t size) {
    PB_CHECK( size >= 0 );
    PB_CHECK( size > 0 );
    void* block = malloc(size_t(size));
    checkAllocated(block);
    if (fillsNewBlocks) memset(block, 0xFF, size_t(size));
    return block;
}

void* pbMemAllocN(int64_t count, int64_t size) { return pbMemAlloc(productAboveZero(count, size)); }

// The block may move, so the old pointer is invalid afterwards. Bytes gained by growing are not
// filled, even when fillsNewBlocks is set.
void* pbMemRealloc(void* block, int64_t newSize) {
    PB_CHECK( newSize >= 0 );
    PB_CHECK( newSize > 0 );
    void* resized = realloc(block, size_t(newSize));
    checkAllocated(resized);
    return resized;
}

void* pbMemReallocN(void* block, int64_t count, int64_t size) {
    return pbMemRealloc(block, productAboveZero(count, size));
}

void pbMemFree(void* block) { free(block); }

void* pbMemSet(void* ptr, int byte, int64_t size) {
    PB_CHECK( size >= 0 );
    PB_CHECK( ptr || size == 0 );
    // The C functions may not be given null even for 0 bytes, so the call is skipped.
    return size ? memset(ptr, byte, size_t(size)) : ptr;
}

void* pbMemSetN(void* ptr, int byte, int64_t count, int64_t size) { return pbMemSet(ptr, byte, product(count, size)); }

void* pbMemCopy(void* dest, const void* src, int64_t size) {
    PB_CHECK( size >= 0 );
    PB_CHECK( size == 0 || dest );
    PB_CHECK( size == 0 || src );
    // The two areas must not overlap; pbMemMove is for those that may.
    return size ? memcpy(dest, src, size_t(size)) : dest;
}

void* pbMemCopyN(void* dest, const void* src, int64_t count, int64_t size) {
    return pbMemCopy(dest, src, product(count, size));
}

void* pbMemMove(void* dest, const void* src, int64_t size) {
    PB_CHECK( size >= 0 );
    PB_CHECK( size == 0 || dest );
    PB_CHECK( size == 0 || src );
    return size ? memmove(dest, src, size_t(size)) : dest;
}

void* pbMemMoveN(void* dest, const void* src, int64_t count, int64_t size) {
    return pbMemMove(dest, src, product(count, size));
}

int64_t pbMemCompare(const void* a, const void* b, int64_t size) {
    PB_CHECK( size >= 0 );
    PB_CHECK( size == 0 || a );
    PB_CHECK( size == 0 || b );
    int order = size ? memcmp(a, b, size_t(size)) : 0;
    // memcmp promises only the sign of its result, so that is reduced to -1, 0 or 1.
    return order < 0 ? -1 : order > 0;
}

int64_t pbMemCompareN(const void* a, const void* b, int64_t count, int64_t size) {
    return pbMemCompare(a, b, product(count, size));
}

void* pbMemDup(const void* src, int64_t size) { return pbMemCopy(pbMemAlloc(size), src, size); }

// product() lets 0 through, and pbMemAlloc then refuses it.
void* pbMemDupN(const void* src, int64_t count, int64_t size) { return pbMemDup(src, product(count, size)); }

char* pbMemDupCstr(const char* src, int64_t srcLength) {
    PB_CHECK( srcLength >= -1 );
    // Null is accepted only with length 0, which yields an empty string. With -1 it must fail
    // here, before strlen reads it.
    PB_CHECK( src || srcLength == 0 );
    if (srcLength == -1) srcLength = int64_t(strlen(src));
    PB_CHECK( PB_INT_ADD_OK( srcLength, 1 ) );
    auto* text = static_cast<char*>(pbMemAlloc(srcLength + 1));
    pbMemCopy(text, src, srcLength);
    text[srcLength] = 0;
    return text;
}
