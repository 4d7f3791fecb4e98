// Files. False or null when the system refuses, and for paths with PB_PATH_FLAG_DIRECTORY.
#pragma once
#include "pb/io/pb_byte_sink.h"
#include "pb/io/pb_byte_source.h"
#include "pb/io/pb_char_sink.h"
#include "pb/io/pb_char_source.h"
#include "pb/io/pb_line_sink.h"
#include "pb/io/pb_line_source.h"
#include "pb/io/pb_path.h"

struct PbStore;
struct PbStoreHeader;

extern "C" {
int pbPathFileExists(PbPath* path);  // true for a directory, too
int pbPathFileRename(PbPath* path, PbPath* newPath);
int pbPathFileDelete(PbPath* path);

New<PbByteSource> pbPathFileOpenByteSource(PbPath* path);
New<PbCharSource> pbPathFileOpenCharSource(PbPath* path, int64_t charset, int64_t charsetFlags);
New<PbLineSource> pbPathFileOpenLineSource(PbPath* path, int64_t charset, int64_t charsetFlags, int64_t nlfFlags);
New<PbByteSink> pbPathFileOpenByteSink(PbPath* path);  // empties the file; flushing brings the data to the disk
New<PbCharSink> pbPathFileOpenCharSink(PbPath* path, int64_t charset, int64_t charsetFlags);
New<PbLineSink> pbPathFileOpenLineSink(PbPath* path, int64_t charset, int64_t charsetFlags, int64_t nlfFlags);

// The whole file; null when it is longer than maxBytes. -1 is no limit.
New<PbBuffer> pbPathFileReadBuffer(PbPath* path, int64_t maxBytes);
New<PbBuffer> pbPathFileReadFragmentBuffer(PbPath* path, int64_t fragmentOffset, int64_t fragmentMaxBytes);
New<PbStore> pbPathFileReadStore(PbPath* path, PbStoreHeader** optionalStoreHeader);

// Replace a file as a whole: after a failure or a crash it holds the old content or the new one. Only where no file can
// be made beside it, it is written in place; with a mode (0600: for the owner only) it is not written then.
int pbPathFileWriteBuffer(PbPath* path, PbBuffer* buf);
int pb___PathFileWriteBufferWithMode(PbPath* path, PbBuffer* buf, int64_t mode);
int pbPathFileWriteStore(PbPath* path, PbStore* store, PbStoreHeader* storeHeader);
}
