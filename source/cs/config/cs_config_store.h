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

// The text of a file, and back. Encoding returns null for a store that could not be read again. Decoding does so for
// what is no whole configuration, and stores what is wrong with it, or null if that is not known.
New<PbBuffer> cs___ConfigStoreTryEncode(PbStore* config);
New<PbStore> cs___ConfigStoreTryDecode(PbBuffer* content, Ref<PbMessage>* error);

// For an operator who edits the files while they are in use. It writes only the main file or only the backup, and only
// while that still holds the old content, or, if that is null, does not exist. Otherwise it returns false, and errno is
// ECANCELED. After other failures, errno tells the reason.
int cs___ConfigStoreReplace(int backup, PbBuffer* optionalOld, PbBuffer* content);

// Load returns null if the file holds no configuration. Save returns false on failure, and makes it the owner's alone.
New<PbStore> cs___ConfigStoreLoadFromFile(PbPath* path);
int cs___ConfigStoreSaveToFile(PbStore* config, PbPath* path);
int cs___ConfigStoreSaveToByteSink(PbStore* config, PbByteSink* bs);
}
