/*
 * Checks the form of generated SIP identifiers, that random ones differ from call to call, and
 * that an instance derived from an endpoint identifier is reproducible.
 */
#include "sipbn/fixtures.h"
#include "support/pattern.h"

TEST(Generate, IdentifiersHaveTheirFormsAndDiffer) {
    const std::pair<New<PbString> (*)(), std::string> generators[] = {
        {sipbnGenerateBranch, "z9hG4bK[0-9A-F]{32}"},
        {sipbnGenerateCallId, "[0-9A-F]{32}"},
        {sipbnGenerateTag, "[0-9A-F]{32}"},
        {sipbnGenerateEpid, "[0-9A-F]{16}"},
        {sipbnGenerateSipInstance, "<urn:uuid:[0-9a-f]{8}-[0-9a-f]{4}-4[0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}>"},
    };
    for (const auto& [generate, form] : generators) {
        std::string identifier = printed(generate());
        EXPECT_TRUE(hasPattern(identifier, '^' + form + '$')) << identifier;
        EXPECT_NE(identifier, printed(generate()));
    }

    int64_t cseqBits = 0;
    int64_t responseNumBits = 0;
    for (int i = 0; i < 100; ++i) {
        // Joining the bits of 100 values shows the full range: a bit missing from the result was
        // never set, and a bit too many would break the limit of 30 bits here or 31 bits below.
        cseqBits |= sipbnGenerateCseq();
        responseNumBits |= sipbnGenerateResponseNum();
    }
    EXPECT_EQ(cseqBits, 0x3FFFFFFF);
    EXPECT_EQ(responseNumBits, 0x7FFFFFFF);
}

TEST(Generate, TheInstanceOfAnEndpointIsThePublishedOne) {
    EXPECT_EQ(printed(sipbnTryGenerateSipInstanceForEpid(text("01010101"))),
              "<urn:uuid:4b1682a8-f968-5701-83fc-7c6741dc6697>");
    // An empty epid ends the process instead of giving null.
    EXPECT_DEATH(Ref(sipbnTryGenerateSipInstanceForEpid(text(""))), "sipsnEpidOk\\( epid \\)");
}
