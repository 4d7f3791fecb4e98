// The stored configuration: a file in the product's data directory, and a backup beside it, for their owner only. Each
// is replaced as a whole, one after the other, so that a crash never costs both.
#pragma once
#include "pb/object/pb_object.h"

struct PbByteSink;
struct PbMessage;
struct PbPath;
struct PbStore;

extern "C" {
New<PbStore> cs___ConfigStoreLoad();  // the main file, or the backup when that one is missing or damaged; null for none
int cs___ConfigStoreSave(PbStore* config);
New<PbPath> cs___ConfigStoreFilePath(int backup);  // null without a data directory

// One of the two files alone. Saving fails, here as everywhere, for a store that could not be read again.
int cs___ConfigStoreSaveOne(PbStore* config, int backup);
// Whether the file is there but is no whole configuration. If the decoder refused it, its message is stored, else null.
int cs___ConfigStoreUnreadable(int backup, PbMessage** optionalDecoderMessage);

New<PbStore> cs___ConfigStoreLoadFromFile(PbPath* path);
int cs___ConfigStoreSaveToFile(PbStore* config, PbPath* path);
int cs___ConfigStoreSaveToByteSink(PbStore* config, PbByteSink* bs);
}
