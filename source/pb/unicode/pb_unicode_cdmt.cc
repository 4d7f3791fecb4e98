/*
 * Translates decomposition types to text and back through one name table, which has to be filled
 * by the startup function before any query.
 */
#include "pb/unicode/pb_unicode_cdmt.h"
#include "pb/unicode/pb_unicode_names.h"

static pb::unicode::NameTable decompositionTypes;

void pb___UnicodeCdmtStartup() { decompositionTypes.startup(pb::unicode::decompositionTypeNames); }

void pb___UnicodeCdmtShutdown() { decompositionTypes.shutdown(); }

New<PbString> pbUnicodeCdmtTag(int64_t cdmt) {
    PB_CHECK( PB_UNICODE_CDMT_OK( cdmt ) );
    Ref<PbString> pbs = decompositionTypes.name(cdmt);
    // A valid kind may still lack a tag, for which the table gives null. That must not reach the
    // caller.
    PB_CHECK( pbs );
    return pbs;
}

New<PbString> pbUnicodeCdmtDescription(int64_t cdmt) {
    PB_CHECK( PB_UNICODE_CDMT_OK( cdmt ) );
    return decompositionTypes.description(cdmt);
}

New<PbString> pbUnicodeCdmtSymName(int64_t cdmt) {
    PB_CHECK( PB_UNICODE_CDMT_OK( cdmt ) );
    return decompositionTypes.symName(cdmt);
}

int64_t pbUnicodeCdmtFromTag(PbString* tag) { return decompositionTypes.valueOf(tag); }

int64_t pbUnicodeCdmtFromTagCaseFold(PbString* tag) { return decompositionTypes.valueOfCaseFold(tag); }
