// Memory blocks. Sizes are checked; exhausted memory ends the process.
#pragma once
#include <cstdint>

extern "C" {
void* pbMemAlloc(int64_t size);
void* pbMemAllocN(int64_t count, int64_t size);
void* pbMemRealloc(void* block, int64_t newSize);
void* pbMemReallocN(void* block, int64_t count, int64_t size);
void pbMemFree(void* block);
void* pbMemSet(void* ptr, int byte, int64_t size);
void* pbMemSetN(void* ptr, int byte, int64_t count, int64_t size);
void* pbMemCopy(void* dest, const void* src, int64_t size);
void* pbMemCopyN(void* dest, const void* src, int64_t count, int64_t size);
void* pbMemMove(void* dest, const void* src, int64_t size);
void* pbMemMoveN(void* dest, const void* src, int64_t count, int64_t size);
int64_t pbMemCompare(const void* a, const void* b, int64_t size);  // -1, 0 or 1
int64_t pbMemCompareN(const void* a, const void* b, int64_t count, int64_t size);
void* pbMemDup(const void* src, int64_t size);
void* pbMemDupN(const void* src, int64_t count, int64_t size);
char* pbMemDupCstr(const char* src, int64_t srcLength);  // -1: up to the NUL
void pb___MemStartup();
void pb___MemShutdown();
}
