/*
 * Translates calling party categories between number, constant name and SIP token, with one table
 * behind all of it. Startup must run before names or token strings are asked for; reading a token
 * needs the table alone.
 */
#include "sipbn/word/sipbn_cpc.h"
#include "sipbn/word/sipbn_vocabulary.h"

// Rows stand in order of value, because tokenString uses the value as an index: 3 must find
// "data".
static constexpr sipbn::Word words[] = {
    {PB_NAME(SIPBN_CPC_OPERATOR), "operator"}, {PB_NAME(SIPBN_CPC_ORDINARY), "ordinary"},
    {PB_NAME(SIPBN_CPC_PRIORITY), "priority"}, {PB_NAME(SIPBN_CPC_DATA), "data"},
    {PB_NAME(SIPBN_CPC_TEST), "test"},         {PB_NAME(SIPBN_CPC_PAYPHONE), "payphone"},
};
constinit sipbn::Vocabulary sipbn::cpcs(words, sipbn::LetterCase::ignored);

void sipbn___CpcStartup() { sipbn::cpcs.startup(); }

void sipbn___CpcShutdown() { sipbn::cpcs.shutdown(); }

int64_t sipbnCpcFromString(PbString* pbs) { return sipbn::cpcs.fromName(pbs); }

New<PbString> sipbnCpcToString(int64_t cpc) {
    PB_CHECK( SIPBN_CPC_OK( cpc ) );
    return sipbn::cpcs.name(cpc);
}

int64_t sipbnCpcTryDecode(PbString* pbs) { return sipbn::cpcs.fromToken(pbs); }

New<PbString> sipbnCpcEncode(int64_t cpc) {
    PB_CHECK( SIPBN_CPC_OK( cpc ) );
    return sipbn::cpcs.tokenString(cpc);
}
