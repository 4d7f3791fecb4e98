/*
 * Runs labels through the nameprep profile, which folds case, normalizes and drops some
 * characters, and gives null for a label it refuses.
 */
#include <gtest/gtest.h>
#include "rfc/rfc.h"

static std::string prepare(std::u32string_view label, bool allowUnassigned = true) {
    Ref<PbString> pbs = pbStringCreateFromCharsCopy(reinterpret_cast<const uint32_t*>(label.data()), label.size());
    Ref<PbString> prepared = rfcStringprepProfileNameprep(pbs, allowUnassigned);
    // The word "null" stands for a refused label, so that both outcomes compare as text.
    return prepared ? pb::text(prepared) : "null";
}

TEST(Nameprep, Labels) {
    const std::pair<std::u32string_view, std::string> cases[] = {
        {U"Straße", "strasse"}, {U"ÉCOLE", "école"},    {U"a\u00ADé", "aé"}, {U"\uFB01x", "fix"},  {U"e\u0301", "é"},
        {U"\u0130", "i\u0307"}, {U"אב", "אב"},          {U"", ""},           {U"é\u2028", "null"}, {U"é\uE000", "null"},
        {U"é\u200E", "null"},   {U"é\uFFFD", "null"},   {U"א1", "null"},  // mixed directions
        {U"aא", "null"},        {{U"é\0x", 3}, "null"},
    };
    for (const auto& [label, expected] : cases) EXPECT_EQ(prepare(label), expected);

    // U+0378 is an unassigned code point: kept if the caller allows such, otherwise a reason to
    // refuse.
    EXPECT_EQ(prepare(U"é\u0378"), "é\u0378");
    EXPECT_EQ(prepare(U"é\u0378", false), "null");
}

TEST(Nameprep, LongLabels) {
    std::string grown;
    for (int i = 0; i < 255; ++i) grown += "صلى الله عليه وسلم";
    // Each U+FDFA grows to 18 characters, so 255 become 4590. The limit of 255 therefore applies
    // to the label given, not to the result.
    EXPECT_EQ(prepare(std::u32string(255, U'\uFDFA')), grown);
    EXPECT_EQ(prepare(std::u32string(256, U'É')), "null");
    EXPECT_EQ(prepare(std::u32string(60000, U'É')), "null");
}
