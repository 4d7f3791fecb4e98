// Operations on files. They block, and return false or null when the path is invalid or has PB_PATH_FLAG_DIRECTORY, or
// when the system refuses. Any thread may call. A null argument that is not named optional ends the process.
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
int pbPathFileExists(PbPath* path);                   // also true if a directory has that name
int pbPathFileRename(PbPath* path, PbPath* newPath);  // replaces a file at the new path
int pbPathFileDelete(PbPath* path);

// The file stays open until the source or sink is freed. charset is a PB_CHARSET_*, charsetFlags are PB_CHARSET_FLAG_*
// bits and nlfFlags PB_NLF_FLAG_* bits.
New<PbByteSource> pbPathFileOpenByteSource(PbPath* path);
New<PbCharSource> pbPathFileOpenCharSource(PbPath* path, int64_t charset, int64_t charsetFlags);
New<PbLineSource> pbPathFileOpenLineSource(PbPath* path, int64_t charset, int64_t charsetFlags, int64_t nlfFlags);

// These create the file or empty it. Flushing the sink brings the data to the disk.
New<PbByteSink> pbPathFileOpenByteSink(PbPath* path);
New<PbCharSink> pbPathFileOpenCharSink(PbPath* path, int64_t charset, int64_t charsetFlags);
New<PbLineSink> pbPathFileOpenLineSink(PbPath* path, int64_t charset, int64_t charsetFlags, int64_t nlfFlags);

// Reads the whole file. Returns null if it is longer than maxBytes; -1 is no limit.
New<PbBuffer> pbPathFileReadBuffer(PbPath* path, int64_t maxBytes);

// Reads at most so many bytes from the offset on; -1 is up to the end. Beyond the end the buffer is empty, not null.
New<PbBuffer> pbPathFileReadFragmentBuffer(PbPath* path, int64_t fragmentOffset, int64_t fragmentMaxBytes);

// Reads a store in any encoding (see pbStoreDecode); null also when it does not decode. What *optionalStoreHeader held
// is released. It gets the file's header, or null if there is none or reading failed.
New<PbStore> pbPathFileReadStore(PbPath* path, Ref<PbStoreHeader>* optionalStoreHeader);

// These replace a file as a whole: after a failure or a crash it holds the old content or the new. It keeps its mode
// and, if permitted, its owner, and a link is followed. Where nothing can be renamed to its name, as in a directory
// that may not be written, it is overwritten in place: then a crash may cost it. Writers take turns, and give up after
// 3 s. WithMode sets the mode, such as 0600 for the owner only. It fails rather than write a secret into another user's
// file that everybody can read.
int pbPathFileWriteBuffer(PbPath* path, PbBuffer* buf);
int pb___PathFileWriteBufferWithMode(PbPath* path, PbBuffer* buf, int64_t mode);
int pbPathFileWriteStore(PbPath* path, PbStore* store, PbStoreHeader* storeHeader);

// Like WithMode, but for a file that others change, too: it is replaced only while it still holds the old content, or,
// where that is null, does not exist. Otherwise this returns false, and errno is ECANCELED.
int pb___PathFileReplaceUnchanged(PbPath* path, PbBuffer* optionalOld, PbBuffer* buf, int64_t mode);
}
