#include "sipbn/uui/sipbn_uui_content.h"
#include "sipbn/word/sipbn_vocabulary.h"

static constexpr sipbn::Word words[] = {
    {PB_NAME(SIPBN_UUI_CONTENT_ISDN), "isdn-uui"},
    {PB_NAME(SIPBN_UUI_CONTENT_GSMR), "gsmr-uui"},
};
static constinit sipbn::Vocabulary contents(words, sipbn::LetterCase::ignored);

void sipbn___UuiContentStartup() { contents.startup(); }

void sipbn___UuiContentShutdown() { contents.shutdown(); }

int64_t sipbnUuiContentFromString(PbString* pbs) { return contents.fromName(pbs); }

New<PbString> sipbnUuiContentToString(int64_t cont) {
    PB_CHECK( SIPBN_UUI_CONTENT_OK( cont ) );
    return contents.name(cont);
}

int64_t sipbnUuiContentTryDecode(PbString* pbs) { return contents.fromToken(pbs); }

New<PbString> sipbnUuiContentEncode(int64_t cont) {
    PB_CHECK( SIPBN_UUI_CONTENT_OK( cont ) );
    return contents.tokenString(cont);
}
