/*
 * Answers questions about combining classes from one name table, which pb___UnicodeCccvStartup
 * must fill before the first query.
 */
#include "pb/unicode/pb_unicode_cccv.h"
#include "pb/base/text/pb_string.h"
#include "pb/unicode/pb_unicode_names.h"

static pb::unicode::NameTable combiningClasses;

void pb___UnicodeCccvStartup() { combiningClasses.startup(pb::unicode::combiningClassNames); }

void pb___UnicodeCccvShutdown() { combiningClasses.shutdown(); }

New<PbString> pbUnicodeCccvDescription(int64_t cccv) {
    PB_CHECK( PB_UNICODE_CCCV_OK( cccv ) );
    // A valid class may have no description in the table; its number then goes into a general
    // text.
    if (Ref<PbString> description = combiningClasses.description(cccv)) return description;
    return pb::string("Canonical Combining Class Value " + std::to_string(cccv));
}

New<PbString> pbUnicodeCccvSymName(int64_t cccv) {
    PB_CHECK( PB_UNICODE_CCCV_OK( cccv ) );
    return combiningClasses.symName(cccv);
}
