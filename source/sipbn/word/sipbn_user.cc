/*
 * Translates the parameter "user" between number, constant name and token through one table. Names
 * and token strings need startup first, while reading a token does not.
 */
#include "sipbn/word/sipbn_user.h"
#include "sipbn/word/sipbn_vocabulary.h"

// The order matters: "gsmr" has the value 2 and must stay at index 2.
static constexpr sipbn::Word words[] = {
    {PB_NAME(SIPBN_USER_PHONE), "phone"},
    {PB_NAME(SIPBN_USER_IP), "ip"},
    {PB_NAME(SIPBN_USER_GSMR), "gsmr"},
};
constinit sipbn::Vocabulary sipbn::users(words, sipbn::LetterCase::ignored);

void sipbn___UserStartup() { sipbn::users.startup(); }

void sipbn___UserShutdown() { sipbn::users.shutdown(); }

int64_t sipbnUserFromString(PbString* pbs) { return sipbn::users.fromName(pbs); }

New<PbString> sipbnUserToString(int64_t user) {
    PB_CHECK( SIPBN_USER_OK( user ) );
    return sipbn::users.name(user);
}

int64_t sipbnUserTryDecode(PbString* pbs) { return sipbn::users.fromToken(pbs); }

New<PbString> sipbnUserEncode(int64_t user) {
    PB_CHECK( SIPBN_USER_OK( user ) );
    return sipbn::users.tokenString(user);
}
