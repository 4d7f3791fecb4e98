#include "sipbn/uui/sipbn_uui_encoding.h"
#include "sipbn/word/sipbn_vocabulary.h"

static constexpr sipbn::Word words[] = {
    {PB_NAME(SIPBN_UUI_ENCODING_HEX), "hex"},
};
static constinit sipbn::Vocabulary encodings(words, sipbn::LetterCase::ignored);

void sipbn___UuiEncodingStartup() { encodings.startup(); }

void sipbn___UuiEncodingShutdown() { encodings.shutdown(); }

int64_t sipbnUuiEncodingFromString(PbString* pbs) { return encodings.fromName(pbs); }

New<PbString> sipbnUuiEncodingToString(int64_t enc) {
    PB_CHECK( SIPBN_UUI_ENCODING_OK( enc ) );
    return encodings.name(enc);
}

int64_t sipbnUuiEncodingTryDecode(PbString* pbs) { return encodings.fromToken(pbs); }

New<PbString> sipbnUuiEncodingEncode(int64_t enc) {
    PB_CHECK( SIPBN_UUI_ENCODING_OK( enc ) );
    return encodings.tokenString(enc);
}
