// The kinds of decomposition mappings: none, canonical, or one of the compatibility tags. Any thread may call. A number
// that is none of them ends the process.
#pragma once
#include "pb/object/pb_object.h"

enum : int64_t {
    PB_UNICODE_CDMT_NONE,
    PB_UNICODE_CDMT_CANONICAL,
    PB_UNICODE_CDMT_FONT,
    PB_UNICODE_CDMT_NOBREAK,
    PB_UNICODE_CDMT_INITIAL,
    PB_UNICODE_CDMT_MEDIAL,
    PB_UNICODE_CDMT_FINAL,
    PB_UNICODE_CDMT_ISOLATED,
    PB_UNICODE_CDMT_CIRCLE,
    PB_UNICODE_CDMT_SUPER,
    PB_UNICODE_CDMT_SUB,
    PB_UNICODE_CDMT_VERTICAL,
    PB_UNICODE_CDMT_WIDE,
    PB_UNICODE_CDMT_NARROW,
    PB_UNICODE_CDMT_SMALL,
    PB_UNICODE_CDMT_SQUARE,
    PB_UNICODE_CDMT_FRACTION,
    PB_UNICODE_CDMT_COMPAT,
};

constexpr bool PB_UNICODE_CDMT_OK(int64_t cdmt) { return cdmt >= 0 && cdmt <= PB_UNICODE_CDMT_COMPAT; }

extern "C" {
// The tag of a compatibility mapping. A kind that has no tag ends the process.
New<PbString> pbUnicodeCdmtTag(int64_t cdmt);

// The kind in English words, and the name of its constant.
New<PbString> pbUnicodeCdmtDescription(int64_t cdmt);
New<PbString> pbUnicodeCdmtSymName(int64_t cdmt);

// These return -1 for an unknown tag. The second ignores case.
int64_t pbUnicodeCdmtFromTag(PbString* tag);
int64_t pbUnicodeCdmtFromTagCaseFold(PbString* tag);

void pb___UnicodeCdmtStartup();
void pb___UnicodeCdmtShutdown();
}
