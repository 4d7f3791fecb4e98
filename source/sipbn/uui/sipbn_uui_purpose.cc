#include "sipbn/uui/sipbn_uui_purpose.h"
#include "sipbn/word/sipbn_vocabulary.h"

static constexpr sipbn::Word words[] = {
    {PB_NAME(SIPBN_UUI_PURPOSE_ISDN), "isdn-uui"},
};
static constinit sipbn::Vocabulary purposes(words, sipbn::LetterCase::ignored);

void sipbn___UuiPurposeStartup() { purposes.startup(); }

void sipbn___UuiPurposeShutdown() { purposes.shutdown(); }

int64_t sipbnUuiPurposeFromString(PbString* pbs) { return purposes.fromName(pbs); }

New<PbString> sipbnUuiPurposeToString(int64_t purp) {
    PB_CHECK( SIPBN_UUI_PURPOSE_OK( purp ) );
    return purposes.name(purp);
}

int64_t sipbnUuiPurposeTryDecode(PbString* pbs) { return purposes.fromToken(pbs); }

New<PbString> sipbnUuiPurposeEncode(int64_t purp) {
    PB_CHECK( SIPBN_UUI_PURPOSE_OK( purp ) );
    return purposes.tokenString(purp);
}
