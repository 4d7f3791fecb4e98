// Finds out what a stored configuration says in vain: settings that no reader knows, and values that it did not take.
//
// Somebody who wants to know begins to note, has an object's Restore function read the store, and gets the list. Only
// his own thread notes, and only until then; otherwise the functions for readers do nothing. A null store ends the
// process.
#pragma once
#include "pb/object/pb_object.h"

struct PbStore;
struct PbVector;

extern "C" {
void pb___StoreReadingBegin();

// Ends that, and returns a PbMessage for each setting of the store, at any depth, that was not asked for or not taken.
// The store must have lived since the beginning. A part that nobody looked into counts as taken whole.
New<PbVector> pb___StoreReadingEnd(PbStore* store);

// For readers. pb::take, pb::restore and pb::restoreEach tell what became of a member. So must whoever tests a value by
// itself. An absent member may be refused, too: that says nothing.
void pb___StoreReadingResult(PbStore* store, PbString* address, int isTaken);
void pb___StoreReadingResultCstr(PbStore* store, const char* address, int64_t length, int isTaken);

// Says what is wrong with the value that is being read, before its result is told. A result with a reason is a refusal.
void pb___StoreReadingExplain(const char* reason);
}
