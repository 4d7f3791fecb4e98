/*
 * Translates the parameter "opaque" between number, constant name and token through a table with a
 * single row. The names and the token string exist from startup to shutdown.
 */
#include "sipbn/word/sipbn_opaque.h"
#include "sipbn/word/sipbn_vocabulary.h"

static constexpr sipbn::Word words[] = {
    {PB_NAME(SIPBN_OPAQUE_APP_VOICEMAIL), "app:voicemail"},
};
constinit sipbn::Vocabulary sipbn::opaques(words, sipbn::LetterCase::ignored);

void sipbn___OpaqueStartup() { sipbn::opaques.startup(); }

void sipbn___OpaqueShutdown() { sipbn::opaques.shutdown(); }

int64_t sipbnOpaqueFromString(PbString* pbs) { return sipbn::opaques.fromName(pbs); }

New<PbString> sipbnOpaqueToString(int64_t opaque) {
    // Only 0 passes; a second value needs a wider SIPBN_OPAQUE_OK as well as a new row.
    PB_CHECK( SIPBN_OPAQUE_OK( opaque ) );
    return sipbn::opaques.name(opaque);
}

int64_t sipbnOpaqueTryDecode(PbString* pbs) { return sipbn::opaques.fromToken(pbs); }

New<PbString> sipbnOpaqueEncode(int64_t opaque) {
    PB_CHECK( SIPBN_OPAQUE_OK( opaque ) );
    return sipbn::opaques.tokenString(opaque);
}
