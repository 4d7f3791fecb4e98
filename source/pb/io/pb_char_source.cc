#include "pb/io/pb_char_source.h"
#include "pb/sys/pb_int.h"

constexpr int64_t chunkLength = 1024;

struct PbCharSource : pb::Object<PbCharSource, pb___sort_PB_CHAR_SOURCE> {
    PbCharSourceReadFunc readFunc;
    Ref<PbObj> closure;
    bool end = false;
    bool error = false;

    PbCharSource(PbCharSourceReadFunc readFunc, PbObj* closure) : readFunc(readFunc), closure(closure) {}

    int64_t read(uint32_t* chars, int64_t maxCharCount) {
        int64_t charsRead = 0;
        bool isGood = readFunc(closure, chars, maxCharCount, &charsRead);
        error = error || !isGood;
        end = end || !isGood || charsRead < maxCharCount;
        return charsRead;
    }
};

PB_DEFINE_TYPE(PbCharSource, pbCharSource, pb, PB_CHAR_SOURCE);

New<PbCharSource> pb___CharSourceCreate(PbCharSourceReadFunc readFunc, PbObj* closure) {
    PB_CHECK( readFunc );
    return pb::make<PbCharSource>(readFunc, closure);
}

int pbCharSourceEnd(PbCharSource* cs) {
    PB_CHECK( cs );
    return cs->end;
}

int pbCharSourceError(PbCharSource* cs) {
    PB_CHECK( cs );
    return cs->error;
}

int64_t pbCharSourceReadChars(PbCharSource* cs, uint32_t* chars, int64_t maxCharCount) {
    PB_CHECK( cs );
    PB_CHECK( maxCharCount >= 0 );
    PB_CHECK( chars || maxCharCount == 0 );
    if (maxCharCount == 0) return 0;
    int64_t charsRead = cs->read(chars, maxCharCount);
    PB_CHECK( charsRead >= 0 );
    PB_CHECK( charsRead <= maxCharCount );
    return charsRead;
}

int64_t pbCharSourceRead(PbCharSource* cs, Ref<PbString>* pbs, int64_t maxCharCount) {
    PB_CHECK( cs );
    PB_CHECK( pbs );
    PB_CHECK( *pbs );
    PB_CHECK( maxCharCount >= -1 );
    if (maxCharCount == -1) maxCharCount = PB_INT_MAX;
    int64_t total = 0;
    while (!cs->end && total < maxCharCount) {
        uint32_t chunk[chunkLength];
        int64_t charsToRead = pbIntMin(maxCharCount - total, chunkLength);
        int64_t charsRead = cs->read(chunk, charsToRead);
        PB_CHECK( charsRead >= 0 );
        PB_CHECK( charsRead <= charsToRead );
        pbStringAppendChars(pbs, chunk, charsRead);
        total += charsRead;
    }
    return total;
}
