// What each thread knows of its own execution: whether it is a worker, of which process domain, and what it runs next.
#pragma once
#include "pb/object/pb_object.h"

struct PbProcess;

struct PbExecListItem {  // lies in its owner, which the list does not hold
    PbProcess* owner;
    PbExecListItem* prev;
    PbExecListItem* next;
};

struct PbExecList {
    PbExecListItem* first;
    PbExecListItem* last;
};

struct PbExecBlock {
    uint64_t magicNumber;
    int32_t encapsulated;
    int64_t processDomainToken;  // PB___UNIQUE_INVALID on any thread but a worker
    PbExecList processQueue;     // of a worker: touched by its own thread only
    int64_t executingSince;      // when the process run began, in milliseconds; 0 outside of runs
};

extern "C" {
extern constinit thread_local PbExecBlock pb___exec_block;

// An encapsulation gives its thread a fresh block. They nest.
void pb___ExecEncapsulateBegin(PbExecBlock* eb);
void pb___ExecEncapsulateEnd(PbExecBlock* eb);
void pb___ExecEncapsulate(void (*func)(void*), void* arg);
int pb___ExecEncapsulated();
void pb___ExecCheckEncapsulated();
void pb___ExecEncapsulateStartup();  // for the thread that starts and stops the runtime
void pb___ExecEncapsulateShutdown();

int64_t pb___ExecSystemProcessorCount();  // those that this thread may use; -1 when they can't be read

void pb___ExecListInitialize(PbExecList* list);
void pb___ExecListFinalize(PbExecList* list);
void pb___ExecListItemInitialize(PbExecListItem* item, PbProcess* owner);
void pb___ExecListItemFinalize(PbExecListItem* item);
PbExecListItem* pb___ExecListRemoveFirstItem(PbExecList* list);  // null when it is empty
void pb___ExecListAppendItem(PbExecList* list, PbExecListItem* item);
void pb___ExecListAppendList(PbExecList* list, PbExecList* source);  // leaves the source empty
}
