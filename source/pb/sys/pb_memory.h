// Blocks of memory, with checked sizes. Sizes are in bytes; the functions whose names end in N take a count of elements
// and the size of one. Any thread may call.
//
// These end the process: exhausted memory, a negative size or count, a product that overflows, and a null pointer to
// bytes that are to be read or written.
#pragma once
#include <cstdint>

extern "C" {
// These never return null, and a size of 0 ends the process. New memory is not initialized, except that Alloc fills it
// with 0xFF under PB_RUNTIME_FLAG_MEMORY_DEBUG. Realloc and Free accept a null block.
void* pbMemAlloc(int64_t size);
void* pbMemAllocN(int64_t count, int64_t size);
void* pbMemRealloc(void* block, int64_t newSize);
void* pbMemReallocN(void* block, int64_t count, int64_t size);
void pbMemFree(void* block);

// Like memset, memcpy, memmove and memcmp, but the pointers may be null if the size is 0.
void* pbMemSet(void* ptr, int byte, int64_t size);
void* pbMemSetN(void* ptr, int byte, int64_t count, int64_t size);
void* pbMemCopy(void* dest, const void* src, int64_t size);
void* pbMemCopyN(void* dest, const void* src, int64_t count, int64_t size);
void* pbMemMove(void* dest, const void* src, int64_t size);
void* pbMemMoveN(void* dest, const void* src, int64_t count, int64_t size);
int64_t pbMemCompare(const void* a, const void* b, int64_t size);  // -1, 0 or 1
int64_t pbMemCompareN(const void* a, const void* b, int64_t count, int64_t size);

// These return a copy in a new block, for pbMemFree. For Dup and DupN a size of 0 ends the process. DupCstr adds a NUL,
// and a srcLength of -1 means "up to the NUL".
void* pbMemDup(const void* src, int64_t size);
void* pbMemDupN(const void* src, int64_t count, int64_t size);
char* pbMemDupCstr(const char* src, int64_t srcLength);

void pb___MemStartup();  // from now on, exhausted memory ends the process also where C++ code uses new
void pb___MemShutdown();
}
