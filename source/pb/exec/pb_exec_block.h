// What each thread knows about itself: whether it is a worker, of which process domain, and which processes it runs
// next. This is the machinery under pb_process.h; modules seldom need it.
//
// A thread touches only its own block, and the lists have no lock. A null block, list or item aborts the program.
#pragma once
#include "pb/object/pb_object.h"

struct PbProcess;

// The links of a process in a queue. The item is a field of its owner, and the list holds no reference to that.
struct PbExecListItem {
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

// An encapsulation marks its thread as one that the runtime knows, and gives it a fresh block. Begin saves the present
// block in eb, and End puts it back; pairs may nest. End aborts the program if there was no Begin, or if processes are
// still queued. pb___ExecEncapsulate calls func(arg) between the two.
void pb___ExecEncapsulateBegin(PbExecBlock* eb);
void pb___ExecEncapsulateEnd(PbExecBlock* eb);
void pb___ExecEncapsulate(void (*func)(void*), void* arg);
int pb___ExecEncapsulated();
void pb___ExecCheckEncapsulated();   // aborts the program if the thread is not
void pb___ExecEncapsulateStartup();  // for the thread that starts and stops the runtime
void pb___ExecEncapsulateShutdown();

// The number of processors that the calling thread may run on; -1 when the system does not tell.
int64_t pb___ExecSystemProcessorCount();

// Finalizing a list that is not empty aborts the program. So does finalizing or appending an item that has neighbours.
void pb___ExecListInitialize(PbExecList* list);
void pb___ExecListFinalize(PbExecList* list);
void pb___ExecListItemInitialize(PbExecListItem* item, PbProcess* owner);
void pb___ExecListItemFinalize(PbExecListItem* item);
PbExecListItem* pb___ExecListRemoveFirstItem(PbExecList* list);  // null when it is empty
void pb___ExecListAppendItem(PbExecList* list, PbExecListItem* item);
void pb___ExecListAppendList(PbExecList* list, PbExecList* source);  // leaves the source empty
}
