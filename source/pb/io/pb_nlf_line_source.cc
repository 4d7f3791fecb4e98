/*
 * Cuts the code points of a char source into lines by way of a fixed buffer. The read callback
 * takes text from the buffer up to a line end and refills it when nothing usable is left, so a
 * line may grow over several refills. Buffer and position belong to the object, not to the line
 * sources made from it.
 */
#include "pb/io/pb_nlf_line_source.h"
#include <iterator>
#include "pb/io/pb_string_char_source.h"

struct PbNlfLineSource : pb::Object<PbNlfLineSource, pb___sort_PB_NLF_LINE_SOURCE> {
    Ref<PbCharSource> src;
    int64_t nlfFlags;
    uint32_t buffer[1024];
    int64_t fill = 0;
    int64_t offset = 0;  // of what is still to come in the buffer
    bool end = false;    // of the source

    PbNlfLineSource(PbCharSource* src, int64_t nlfFlags) : src(src), nlfFlags(nlfFlags) {}

    // How many code points at the end of the buffer must wait for the next refill: 1 for a CR that may be the first
    // half of CR LF, otherwise 0.
    int64_t waiting() const {
        // At the end of the source no LF can follow, so a last CR is released and judged by
        // itself.
        if (end || !(nlfFlags & PB_NLF_FLAG_CRLF) || offset >= fill) return 0;
        return buffer[fill - 1] == '\r' ? 1 : 0;
    }

    // Must run only when nothing but the waiting CR is left, since it overwrites the buffer. With
    // a CR kept, it asks for 1023 code points and puts them after the CR.
    void refill() {
        int64_t kept = waiting();
        int64_t wanted = int64_t(std::size(buffer)) - kept;
        if (kept) buffer[0] = '\r';
        int64_t count = pbCharSourceReadChars(src, buffer + kept, wanted);
        // A short count is taken as the end of the source.
        end = count < wanted;
        fill = kept + count;
        offset = 0;
    }
};

PB_DEFINE_TYPE(PbNlfLineSource, pbNlfLineSource, pb, PB_NLF_LINE_SOURCE);

static int read(PbObj* closure, Ref<PbString>* line) {
    PbNlfLineSource* nls = pbNlfLineSourceFrom(closure);
    *line = nullptr;
    while (true) {
        // Leaves out a waiting CR, so that CR LF split between two refills is still found as one
        // line end.
        int64_t length = nls->fill - nls->offset - nls->waiting();
        // At the end, the line is still null unless text without a line end was gathered.
        if (length == 0 && nls->end) return !pbCharSourceError(nls->src);
        if (length == 0) {
            nls->refill();
            continue;
        }
        const uint32_t* chs = nls->buffer + nls->offset;
        int64_t textLength = pb___NlfFlagsSkipCharsNonNlf(chs, length, nls->nlfFlags);
        int64_t nlfLength = pb___NlfFlagsSkipCharsNlf(chs + textLength, length - textLength, nls->nlfFlags, nullptr);
        // Created only once there is input, so an empty line gives an empty string while the end
        // of the text gives null.
        if (!*line) *line = pbStringCreate();
        pbStringAppendChars(line, chs, textLength);
        nls->offset += textLength + nlfLength;
        // Without a line end the whole buffered text was taken, and the loop goes on to add more
        // to the same line.
        if (nlfLength > 0) return true;
    }
}

New<PbNlfLineSource> pbNlfLineSourceCreate(PbCharSource* src, int64_t nlfFlags) {
    PB_CHECK( src );
    return pb::make<PbNlfLineSource>(src, pbNlfFlagsNormalize(nlfFlags));
}

New<PbNlfLineSource> pbNlfLineSourceCreateFromString(PbString* pbs, int64_t nlfFlags) {
    Ref<PbStringCharSource> text = pbStringCharSourceCreate(pbs);
    return pbNlfLineSourceCreate(Ref(pbStringCharSourceCharSource(text)), nlfFlags);
}

New<PbLineSource> pbNlfLineSourceLineSource(PbNlfLineSource* nls) {
    PB_CHECK( nls );
    return pb___LineSourceCreate(read, nls);
}

int64_t pbNlfLineSourceNlfFlags(PbNlfLineSource* nls) {
    PB_CHECK( nls );
    return nls->nlfFlags;
}
