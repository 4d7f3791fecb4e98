/*
 * Serves a string as a char source by copying the next stretch of it at each read and moving an
 * offset, which lies in the object that its sources share as their closure.
 */
#include "pb/io/pb_string_char_source.h"
#include "pb/sys/pb_int.h"

struct PbStringCharSource : pb::Object<PbStringCharSource, pb___sort_PB_STRING_CHAR_SOURCE> {
    Ref<PbString> string;
    int64_t offset = 0;

    explicit PbStringCharSource(PbString* string) : string(string) {}
};

PB_DEFINE_TYPE(PbStringCharSource, pbStringCharSource, pb, PB_STRING_CHAR_SOURCE);

// Reads what is asked for or what is left, whichever is less: with 5 chars, offset 3 and room for
// 4, it is 2, and the offset becomes 5. The next read gives 0 and still succeeds.
static int read(PbObj* closure, uint32_t* chars, int64_t maxCharCount, int64_t* charsRead) {
    PbStringCharSource* scs = pbStringCharSourceFrom(closure);
    *charsRead = pbIntMin(maxCharCount, pbStringLength(scs->string) - scs->offset);
    pbMemCopyN(chars, pbStringBacking(scs->string) + scs->offset, *charsRead, sizeof *chars);
    scs->offset += *charsRead;
    return true;
}

New<PbStringCharSource> pbStringCharSourceCreate(PbString* src) {
    PB_CHECK( src );
    return pb::make<PbStringCharSource>(src);
}

New<PbCharSource> pbStringCharSourceCharSource(PbStringCharSource* scs) {
    PB_CHECK( scs );
    return pb___CharSourceCreate(read, scs);
}

New<PbString> pbStringCharSourceString(PbStringCharSource* scs) {
    PB_CHECK( scs );
    return scs->string;
}
