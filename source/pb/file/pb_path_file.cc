#include "pb/file/pb_path_file.h"
#include "pb/charset/pb_charset.h"
#include "pb/file/pb_store_encoding.h"
#include "pb/io/pb_io_platform.h"
#include "pb/io/pb_location.h"
#include "pb/io/pb_nlf_line_sink.h"
#include "pb/io/pb_nlf_line_source.h"

static bool isFile(PbPath* path) { return !(pbPathFlags(path) & PB_PATH_FLAG_DIRECTORY); }

int pbPathFileExists(PbPath* path) { return isFile(path) && pb___IoPlatformFileExists(path); }

int pbPathFileRename(PbPath* path, PbPath* newPath) {
    return isFile(path) && isFile(newPath) && pb___IoPlatformFileRename(path, newPath);
}

int pbPathFileDelete(PbPath* path) { return isFile(path) && pb___IoPlatformFileDelete(path); }

New<PbByteSource> pbPathFileOpenByteSource(PbPath* path) {
    return isFile(path) ? pb___IoPlatformFileOpenByteSource(path) : nullptr;
}

New<PbCharSource> pbPathFileOpenCharSource(PbPath* path, int64_t charset, int64_t charsetFlags) {
    Ref<PbByteSource> bytes = pbPathFileOpenByteSource(path);
    return bytes ? pbCharsetCreateCharSource(bytes, charset, charsetFlags) : nullptr;
}

New<PbLineSource> pbPathFileOpenLineSource(PbPath* path, int64_t charset, int64_t charsetFlags, int64_t nlfFlags) {
    Ref<PbCharSource> chars = pbPathFileOpenCharSource(path, charset, charsetFlags);
    return chars ? pbNlfLineSourceLineSource(Ref(pbNlfLineSourceCreate(chars, nlfFlags))) : nullptr;
}

New<PbByteSink> pbPathFileOpenByteSink(PbPath* path) {
    return isFile(path) ? pb___IoPlatformFileOpenByteSink(path) : nullptr;
}

New<PbCharSink> pbPathFileOpenCharSink(PbPath* path, int64_t charset, int64_t charsetFlags) {
    Ref<PbByteSink> bytes = pbPathFileOpenByteSink(path);
    return bytes ? pbCharsetCreateCharSink(bytes, charset, charsetFlags) : nullptr;
}

New<PbLineSink> pbPathFileOpenLineSink(PbPath* path, int64_t charset, int64_t charsetFlags, int64_t nlfFlags) {
    Ref<PbCharSink> chars = pbPathFileOpenCharSink(path, charset, charsetFlags);
    return chars ? pbNlfLineSinkLineSink(Ref(pbNlfLineSinkCreate(chars, nlfFlags))) : nullptr;
}

New<PbBuffer> pbPathFileReadBuffer(PbPath* path, int64_t maxBytes) {
    PB_CHECK( maxBytes >= -1 );
    Ref<PbByteSource> source = pbPathFileOpenByteSource(path);
    if (!source) return nullptr;
    Ref<PbBuffer> buf = pbBufferCreate();
    pbByteSourceRead(source, &buf, maxBytes);
    uint8_t oneMore;  // trying to read it shows whether the file has ended
    pbByteSourceReadBytes(source, &oneMore, 1);
    return pbByteSourceEnd(source) && !pbByteSourceError(source) ? buf : nullptr;
}

New<PbBuffer> pbPathFileReadFragmentBuffer(PbPath* path, int64_t fragmentOffset, int64_t fragmentMaxBytes) {
    PB_CHECK( fragmentOffset >= 0 );
    PB_CHECK( fragmentMaxBytes >= -1 );
    Ref<PbByteSource> source = pbPathFileOpenByteSource(path);
    if (!source) return nullptr;
    Ref<PbBuffer> buf = pbBufferCreate();
    pbByteSourceSkip(source, fragmentOffset);
    pbByteSourceRead(source, &buf, fragmentMaxBytes);
    return !pbByteSourceError(source) ? buf : nullptr;
}

New<PbStore> pbPathFileReadStore(PbPath* path, Ref<PbStoreHeader>* optionalStoreHeader) {
    if (optionalStoreHeader) *optionalStoreHeader = nullptr;
    Ref<PbBuffer> buf = pbPathFileReadBuffer(path, -1);
    return buf ? pbStoreTryDecode(buf, Ref(pbLocationCreateWithPath(path)), optionalStoreHeader) : nullptr;
}

int pbPathFileWriteBuffer(PbPath* path, PbBuffer* buf) {
    PB_CHECK( buf );
    return isFile(path) && pb___IoPlatformFileReplace(path, buf, -1);
}

int pb___PathFileWriteBufferWithMode(PbPath* path, PbBuffer* buf, int64_t mode) {
    PB_CHECK( buf );
    PB_CHECK( mode >= 0 );
    return isFile(path) && pb___IoPlatformFileReplace(path, buf, mode);
}

int pb___PathFileReplaceUnchanged(PbPath* path, PbBuffer* optionalOld, PbBuffer* buf, int64_t mode) {
    PB_CHECK( buf );
    PB_CHECK( mode >= 0 );
    return isFile(path) && pb___IoPlatformFileReplaceUnchanged(path, optionalOld, buf, mode);
}

int pbPathFileWriteStore(PbPath* path, PbStore* store, PbStoreHeader* storeHeader) {
    return pbPathFileWriteBuffer(path, Ref(pbStoreEncode(store, storeHeader)));
}
