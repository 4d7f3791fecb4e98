// The stored configuration: a file in the product's data directory, and a backup beside it, for their owner only. Each
// is replaced as a whole, one after the other, so that a crash never costs both.
#pragma once
#include "pb/object/pb_object.h"

struct PbByteSink;
struct PbPath;
struct PbStore;

extern "C" {
New<PbStore> cs___ConfigStoreLoad();  // the main file, or the backup when that one is missing or damaged; null for none
int cs___ConfigStoreSave(PbStore* config);
New<PbPath> cs___ConfigStoreFilePath(int backup);  // null without a data directory

New<PbStore> cs___ConfigStoreLoadFromFile(PbPath* path);
int cs___ConfigStoreSaveToFile(PbStore* config, PbPath* path);
int cs___ConfigStoreSaveToByteSink(PbStore* config, PbByteSink* bs);
}
