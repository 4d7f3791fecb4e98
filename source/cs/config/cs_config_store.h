// The stored configuration: a file in the product's data directory and a backup beside it, which only their owner may
// read. The backup is written first. So a crash never costs both, even where a file can only be overwritten in place.
//
// Any thread may call. The calls wait for the disk, and take turns with others that write the same file.
#pragma once
#include "pb/object/pb_object.h"

struct PbBuffer;
struct PbByteSink;
struct PbMessage;
struct PbPath;
struct PbStore;

extern "C" {
// Reads the main file, or the backup if the main file is missing or cut off. If neither is whole, it returns the first
// that can be read at all, or null.
New<PbStore> cs___ConfigStoreLoad();

// Returns false if either file can't be written, but tries both. A store that could not be read again, such as one that
// is nested too deeply, is refused before anything is written; that holds for all Save functions.
int cs___ConfigStoreSave(PbStore* config);

// Null without a data directory.
New<PbPath> cs___ConfigStoreFilePath(int backup);

// The text of a file. Null for a store that could not be read again.
New<PbBuffer> cs___ConfigStoreTryEncode(PbStore* config);

// For an operator who edits the files while they are in use. It writes only the main file or only the backup, and only
// while that still holds the old content, or, if that is null, does not exist. Otherwise it returns false, and errno is
// ECANCELED. After other failures, errno tells the reason.
int cs___ConfigStoreReplace(int backup, PbBuffer* optionalOld, PbBuffer* content);

// Whether the file exists but is no whole configuration. Stores what is wrong with it, or null if that is not known.
int cs___ConfigStoreUnreadable(int backup, Ref<PbMessage>* optionalDecoderMessage);

// Load returns null if the file holds no configuration. Save returns false on failure, and makes it the owner's alone.
New<PbStore> cs___ConfigStoreLoadFromFile(PbPath* path);
int cs___ConfigStoreSaveToFile(PbStore* config, PbPath* path);
int cs___ConfigStoreSaveToByteSink(PbStore* config, PbByteSink* bs);
}
