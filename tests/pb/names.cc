/*
 * Checks the conversions between names and numbers: enums, sets of flags, month names, and the
 * rules for what counts as a valid name at all. Parsing takes outside text and reports failure in
 * its result, as -1 for enums and months and as missing bits for flags. Building a definition with
 * a bad name or value ends the process with a failed check instead, which the death tests match by
 * its text.
 */
#include <gtest/gtest.h>
#include "pb/pb.h"
#include "support/values.h"

TEST(Enum, ParsesNamesAndKnownNumbers) {
    Ref<PbEnum> en = pbEnumCreate();
    pbEnumSetEnumerantCstr(&en, "VERSION_4", -1, 0);
    pbEnumSetEnumerantCstr(&en, "VERSION_6", -1, 1);
    // Blanks around the input are dropped and case matters. A number, decimal or hexadecimal,
    // counts only if some name has that value, so "1" gives 1 but "2" gives -1.
    for (auto [input, value] : std::initializer_list<std::pair<const char*, int64_t>>{
             {" VERSION_6\t", 1}, {"1", 1}, {"0x1", 1}, {"2", -1}, {"1x", -1}, {"version_6", -1}, {"", -1}})
        EXPECT_EQ(pbEnumParse(en, text(input)), value) << input;
    EXPECT_EQ(pb::text(Ref(pbEnumGenerate(en, 1))), "VERSION_6");
    EXPECT_FALSE(Ref(pbEnumGenerate(en, 2)));
}

TEST(Enum, NamesMoveAndShareValues) {
    Ref<PbEnum> en = pbEnumCreate();
    Ref<PbEnum> shared;
    pbEnumSetEnumerantCstr(&en, "A", -1, 1);
    shared = en;
    // The shared definition must still say 1, so the change goes to a copy.
    pbEnumSetEnumerantCstr(&en, "A", -1, 2);  // moves
    EXPECT_FALSE(Ref(pbEnumGenerate(en, 1)));
    EXPECT_EQ(pbEnumEnumerantCstr(shared, "A", -1), 1);

    pbEnumSetEnumerantCstr(&en, "B", -1, 2);  // a second name
    EXPECT_EQ(pb::text(Ref(pbEnumGenerate(en, 2))), "B");
    EXPECT_EQ(pbVectorLength(Ref(pbEnumEnumerantsVector(en))), 2);
    // A and B both stand for 2, and B was the name generated for it. Deleting A leaves B readable
    // as a name, but the value 2 then generates nothing and is refused as a number.
    pbEnumDelEnumerantCstr(&en, "A", -1);
    EXPECT_FALSE(Ref(pbEnumGenerate(en, 2)));
    EXPECT_EQ(pbEnumParse(en, text("B")), 2);
    EXPECT_EQ(pbEnumParse(en, text("2")), -1);

    // The second reference makes a needless copy visible, since a copy would put another pointer
    // into en.
    PbEnum* before = en;
    shared = en;
    pbEnumDelEnumerantCstr(&en, "A", -1);  // nothing left to delete: no copy
    EXPECT_EQ(before, en);
    EXPECT_DEATH(pbEnumSetEnumerantCstr(&en, "Ab", -1, 1), "pbNameUpperCaseOk\\( name, PB_TRUE \\)");
    // -1 is what parsing returns for unknown input, so no name may have a negative value.
    EXPECT_DEATH(pbEnumSetEnumerantCstr(&en, "A", -1, -1), "value >= 0");
}

TEST(Flagset, JoinsAndSplitsNames) {
    Ref<PbFlagset> fs = pbFlagsetCreate();
    pbFlagsetSetFlagCstr(&fs, "FC", -1, 4);
    pbFlagsetSetFlagCstr(&fs, "FA", -1, 1);
    pbFlagsetSetFlagCstr(&fs, "TOP", -1, INT64_MIN);
    EXPECT_EQ(pb::text(Ref(pbFlagsetGenerate(fs, 5))), "FA|FC");
    EXPECT_EQ(pb::text(Ref(pbFlagsetGenerate(fs, 0))), "");
    // Numbers are cut down to the bits that have a flag: 0x7 loses bit 1 and gives 5, and -1 gives
    // the three defined flags. Unknown names add nothing and leave the others in force, so "FX|FA"
    // is 1.
    for (auto [input, flags] : std::initializer_list<std::pair<const char*, int64_t>>{{" FA | FC ", 5},
                                                                                      {"5", 5},
                                                                                      {"0x7", 5},
                                                                                      {"FA|4", 5},
                                                                                      {"5x", 0},
                                                                                      {"FX|FA", 1},
                                                                                      {"", 0},
                                                                                      {"-1", INT64_MIN | 5}})
        EXPECT_EQ(pbFlagsetParse(fs, text(input)), flags) << input;
    pbFlagsetDelFlagCstr(&fs, "FC", -1);
    // FC is now unknown and adds nothing, and 7 keeps only the bit of FA.
    EXPECT_EQ(pbFlagsetParse(fs, text("FC|7")), 1);
    // Unlike parsing, generating doesn't skip a bit without a name.
    EXPECT_DEATH(Ref(pbFlagsetGenerate(fs, 4)), "Expression: name\n");
    // A flag must be exactly one bit: 0 has none, and in 3 the highest bit is 1 and the lowest 0.
    for (int64_t value : {0, 3})
        EXPECT_DEATH(pbFlagsetSetFlagCstr(&fs, "F", -1, value),
                     "value && pbIntBitHighest\\( value \\) == pbIntBitLowest\\( value \\)");
}

TEST(Name, Forms) {
    // The values are the sum of two checks, one that refuses private names and one that admits
    // them. A private name passes only the second and gives 1, an ordinary name passes both and
    // gives 2.
    enum { NONE, PRIVATE, ALWAYS };

    // Three underscores make a name private, while two or four are wrong. In upper case two words
    // may stand before them, as in A_B___C_D, but not three. In camel case the part after them
    // starts with a capital.
    struct {
        const char* name;
        int upperCase, camelCase;
    } cases[] = {{"PB_STRING", ALWAYS, NONE},
                 {"IN_ADDRESS_VERSION_4", ALWAYS, NONE},
                 {"A___B", PRIVATE, NONE},
                 {"A___B___C", PRIVATE, NONE},
                 {"A_B___C_D", PRIVATE, NONE},
                 {"A_B_C___D", NONE, NONE},
                 {"A____B", NONE, NONE},
                 {"A___", NONE, NONE},
                 {"_A", NONE, NONE},
                 {"A_", NONE, NONE},
                 {"A__B", NONE, NONE},
                 {"1A", NONE, NONE},
                 {"Ab", NONE, NONE},
                 {"", NONE, NONE},
                 {"statusItem", NONE, ALWAYS},
                 {"pb___StringFreeFunc", NONE, PRIVATE},
                 {"pbA___String", NONE, PRIVATE},
                 {"pbAB___String", NONE, NONE},
                 {"pb___A___B", NONE, NONE},
                 {"pb___stringFreeFunc", NONE, NONE},
                 {"pb_x", NONE, NONE}};

    for (auto& c : cases) {
        Ref<PbString> name = text(c.name);
        EXPECT_EQ(pbNameUpperCaseOk(name, 0) + pbNameUpperCaseOk(name, 1), c.upperCase) << c.name;
        EXPECT_EQ(pbNameCamelCaseOk(name, 0) + pbNameCamelCaseOk(name, 1), c.camelCase) << c.name;
        // pbNamePrivate demands a valid name, as the death test below shows, so invalid rows must
        // not reach it.
        if (pbNameOk(name, 1)) {
            EXPECT_EQ(pbNamePrivate(name), !pbNameOk(name, 0)) << c.name;
        }
    }
    EXPECT_DEATH(pbNamePrivate(text("A__B")), "pbNameOk\\( pbs, PB_TRUE \\)");
}

TEST(Month, Names) {
    // The full name or its first three letters will do in either case, hence "sept" fails. Numbers
    // must be decimal and from 1 to 12; hexadecimal is refused here, unlike in enums.
    for (auto [input, month] : std::initializer_list<std::pair<const char*, int64_t>>{
             {" Sep ", 9}, {"SEPTEMBER", 9}, {"sept", -1}, {"may", 5}, {" 5 ", 5}, {"13", -1}, {"0x5", -1}, {"", -1}})
        EXPECT_EQ(pbMonthFromString(text(input)), month) << input;
    EXPECT_EQ(pb::text(Ref(pbMonthToString(12))), "December");
    EXPECT_DEATH(Ref(pbMonthToString(0)), "PB_MONTH_OK\\( mo \\)");
}
