/*
 * Translates general categories to text and back through one name table, which the startup
 * function must fill before any query.
 */
#include "pb/unicode/pb_unicode_genc.h"
#include "pb/unicode/pb_unicode_names.h"

static pb::unicode::NameTable categories;

void pb___UnicodeGencStartup() { categories.startup(pb::unicode::categoryNames); }

void pb___UnicodeGencShutdown() { categories.shutdown(); }

New<PbString> pbUnicodeGencAbbreviation(int64_t genc) {
    PB_CHECK( PB_UNICODE_GENC_OK( genc ) );
    return categories.name(genc);
}

New<PbString> pbUnicodeGencDescription(int64_t genc) {
    PB_CHECK( PB_UNICODE_GENC_OK( genc ) );
    return categories.description(genc);
}

New<PbString> pbUnicodeGencSymName(int64_t genc) {
    PB_CHECK( PB_UNICODE_GENC_OK( genc ) );
    return categories.symName(genc);
}

// The exact spelling counts here: "Lu" gives 1, the uppercase letter. The other function folds its
// argument first, so "LU" gives 1 too.
int64_t pbUnicodeGencFromAbbreviation(PbString* abbrev) { return categories.valueOf(abbrev); }

int64_t pbUnicodeGencFromAbbreviationCaseFold(PbString* abbrev) { return categories.valueOfCaseFold(abbrev); }
