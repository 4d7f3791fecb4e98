/*
 * Checks big integers as decimal text and as dictionary keys. Reading is strict and writing gives
 * the shortest form, and integers made in different ways are one key when their values agree.
 */
#include <gtest/gtest.h>
#include <openssl/bn.h>
#include "bn/bn.h"
#include "pb/base/text/pb_string.h"
#include "pb/base/value/pb_dict.h"

using namespace std::literals;

static Ref<BnInt> integer(std::string_view digits) { return bnIntTryCreateFromDecimalString(Ref(pb::string(digits))); }

TEST(BigInt, ThereAndBack) {
    const std::pair<const char*, const char*> cases[] = {
        {"340282366920938463463374607431768211456", "340282366920938463463374607431768211456"},
        {"-1", "-1"},
        {"007", "7"},
        {"0", "0"},
    };
    for (const auto& [digits, expected] : cases)
        EXPECT_EQ(pb::text(Ref(bnIntConvertToDecimalString(integer(digits)))), expected);

    // The views carry their length, so the last one is a digit and a zero byte, which a reader
    // that stops at zero would take for 1.
    for (auto refused : {""sv, "-"sv, "+5"sv, "12x"sv, " 1"sv, "1 "sv, "1.0"sv, "0x10"sv, "١"sv, "1\0"sv})
        EXPECT_FALSE(integer(refused)) << refused;
}

TEST(BigInt, IsAKeyByItsValue) {
    BIGNUM* power = BN_new();
    BN_set_bit(power, 128);
    // The integer takes over the BIGNUM, so the test does not free it.
    Ref<BnInt> serial = bn___IntCreateFromBignumUse(power);
    Ref<PbDict> dict = pbDictCreate();
    for (const Ref<BnInt>& key : {serial, integer("-5"), integer("3")})
        pbDictSetObjKey(&dict, bnIntObj(key), bnIntObj(key));
    EXPECT_TRUE(pbDictHasObjKey(dict, bnIntObj(integer("340282366920938463463374607431768211456"))));
    EXPECT_FALSE(pbDictHasObjKey(dict, bnIntObj(integer("340282366920938463463374607431768211457"))));
    // Keys are ordered by value, not by insertion: 2^128 went in first but comes last, at index 2.
    EXPECT_EQ(pbDictIndexOfObjKey(dict, bnIntObj(integer("-5"))), 0);
    EXPECT_EQ(pbDictIndexOfObjKey(dict, bnIntObj(serial)), 2);
}
