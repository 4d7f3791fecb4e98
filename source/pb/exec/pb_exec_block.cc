/*
 * Keeps a block of state for each thread and swaps it for a fresh one while an encapsulation
 * lasts, with the caller's PbExecBlock holding the former state. The block contains a queue of
 * processes, built on the doubly linked list functions below; these only relink items and allocate
 * nothing. In a list, first and last are either both null or both set.
 */
#include "pb/exec/pb_exec_block.h"
#include <sched.h>
#include "pb/sys/pb_unique.h"

constexpr uint64_t blockMagic = 0xDEADBEEF;

// The magic number is there from the start of each thread, so the checks pass even before the
// first Begin.
constinit thread_local PbExecBlock pb___exec_block = {blockMagic, PB_FALSE, PB___UNIQUE_INVALID, {}, 0};

void pb___ExecEncapsulateBegin(PbExecBlock* eb) {
    PB_CHECK( eb );
    PB_CHECK( eb != &pb___exec_block );
    PB_CHECK_AS("pb___exec_block.magicNumber == 0xDEADBEEF", pb___exec_block.magicNumber == blockMagic);
    *eb = pb___exec_block;
    pb___exec_block = {blockMagic, PB_TRUE, PB___UNIQUE_INVALID, {}, 0};
}

void pb___ExecEncapsulateEnd(PbExecBlock* eb) {
    PB_CHECK( eb );
    PB_CHECK( eb != &pb___exec_block );
    PB_CHECK_AS("eb->magicNumber == 0xDEADBEEF", eb->magicNumber == blockMagic);
    PB_CHECK( pb___exec_block.encapsulated );
    PB_CHECK_AS("pb___exec_block.magicNumber == 0xDEADBEEF", pb___exec_block.magicNumber == blockMagic);
    // Must come before the block is overwritten, or items still queued would be lost unnoticed.
    pb___ExecListFinalize(&pb___exec_block.processQueue);
    pb___exec_block = *eb;
}

void pb___ExecEncapsulate(void (*func)(void*), void* arg) {
    PbExecBlock eb;
    pb___ExecEncapsulateBegin(&eb);
    func(arg);
    pb___ExecEncapsulateEnd(&eb);
}

int pb___ExecEncapsulated() {
    PB_CHECK_AS("pb___exec_block.magicNumber == 0xDEADBEEF", pb___exec_block.magicNumber == blockMagic);
    return pb___exec_block.encapsulated;
}

void pb___ExecCheckEncapsulated() { PB_CHECK( pb___ExecEncapsulated() ); }

// There is one saved block for the whole program, but Begin and End work on the calling thread's
// block, so startup and shutdown must run on the same thread.
static PbExecBlock savedHostBlock;
static bool isHostEncapsulated;

void pb___ExecEncapsulateStartup() {
    PB_CHECK_AS("!pb___ExecEncapsulateInitialized", !isHostEncapsulated);
    pb___ExecEncapsulateBegin(&savedHostBlock);
    isHostEncapsulated = true;
}

void pb___ExecEncapsulateShutdown() {
    PB_CHECK_AS("pb___ExecEncapsulateInitialized", isHostEncapsulated);
    pb___ExecEncapsulateEnd(&savedHostBlock);
    isHostEncapsulated = false;
}

int64_t pb___ExecSystemProcessorCount() {
    cpu_set_t processors;
    // The call also fails if the kernel's processor mask does not fit into cpu_set_t.
    return sched_getaffinity(0, sizeof processors, &processors) ? -1 : CPU_COUNT(&processors);
}

void pb___ExecListInitialize(PbExecList* list) {
    PB_CHECK( list );
    *list = {};
}

void pb___ExecListFinalize(PbExecList* list) {
    PB_CHECK( list );
    PB_CHECK( !list->first );
    PB_CHECK( !list->last );
}

void pb___ExecListItemInitialize(PbExecListItem* item, PbProcess* owner) {
    PB_CHECK( item );
    *item = {owner, nullptr, nullptr};
}

void pb___ExecListItemFinalize(PbExecListItem* item) {
    PB_CHECK( item );
    PB_CHECK( !item->prev );
    PB_CHECK( !item->next );
}

PbExecListItem* pb___ExecListRemoveFirstItem(PbExecList* list) {
    PB_CHECK( list );
    PbExecListItem* item = list->first;
    if (!item) return nullptr;
    list->first = item->next;
    if (item->next) item->next->prev = nullptr;
    else list->last = nullptr;
    // prev is null already, as the item was the first. With both links clear it can be appended
    // again or finalized.
    item->next = nullptr;
    return item;
}

void pb___ExecListAppendItem(PbExecList* list, PbExecListItem* item) {
    PB_CHECK( list );
    PB_CHECK( item );
    PB_CHECK( !item->prev );
    PB_CHECK( !item->next );
    item->prev = list->last;
    if (list->last) list->last->next = item;
    else list->first = item;
    list->last = item;
}

void pb___ExecListAppendList(PbExecList* list, PbExecList* source) {
    PB_CHECK( list );
    PB_CHECK( source );
    // An empty source has no first item to link, and taking over its null last would break the
    // list.
    if (!source->first) return;
    source->first->prev = list->last;
    if (list->last) list->last->next = source->first;
    else list->first = source->first;
    // Moves all items at once, whatever their number: A, B and a source of C, D become A, B, C, D
    // by linking B and C. The source is then cleared so that no item is in two lists.
    list->last = source->last;
    *source = {};
}
