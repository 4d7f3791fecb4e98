/*
 * Checks lists of User-to-User values in messages, in memory and in stores. uuiOf decodes header
 * text into a list and linesOf encodes a list again, so both directions are compared as text.
 */
#include "sipbn/fixtures.h"

static Ref<SipbnUui> uuiOf(const std::string& values) {
    return sipbnUuiTryDecodeFromMessage(request("User-to-User: " + values + "\n"));
}

static std::string linesOf(SipbnUui* uui) {
    // The 00 is there to be replaced; it must not show up in any result.
    Ref<SipsnMessage> invite = request("User-to-User: 00\n");
    sipbnUuiEncodeToMessage(uui, &invite);
    return headersOf(invite);
}

TEST(Uui, ComesOutOfAMessageAndGoesBackIn) {
    Ref<SipbnUui> uui = uuiOf("c1A2;content=GSMR-uui;purpose=Isdn-Uui;encoding=HEX, 56");
    ASSERT_TRUE(uui);
    Ref<SipbnUuiValue> first = sipbnUuiValueAt(uui, 0);
    EXPECT_EQ(pb::bytes(Ref(sipbnUuiValueData(first))), "\xC1\xA2");
    EXPECT_EQ(sipbnUuiValueContent(first), SIPBN_UUI_CONTENT_GSMR);
    EXPECT_FALSE(sipbnUuiValueHasEncoding(Ref(sipbnUuiValueAt(uui, 1))));
    EXPECT_EQ(linesOf(uui), "User-to-User: C1A2;encoding=hex;purpose=isdn-uui;content=gsmr-uui\nUser-to-User: 56\n");

    sibpnUuiClearValues(&uui);
    EXPECT_EQ(linesOf(uui), "");
    // A value without data is written as an empty quoted string, unlike an empty list, which
    // removes the header.
    sipbnUuiPrependValue(&uui, Ref(sipbnUuiValueCreate()));
    EXPECT_EQ(linesOf(uui), "User-to-User: \"\"\n");
    EXPECT_EQ(linesOf(uuiOf("\"\"")), "User-to-User: \"\"\n");
}

TEST(Uui, OneBadValueSpoilsTheList) {
    // The leading 00 is valid, so null shows that no partial list is returned.
    for (std::string bad : {"5", "xy", "56;encoding=base64", "56;purpose=foo", "56;content=bar", "56;;"})
        EXPECT_FALSE(uuiOf("00, " + bad)) << bad;
    EXPECT_TRUE(isNull(sipbnUuiTryDecodeFromMessage(request())));
}

TEST(Uui, IsStoredByNamesAndRestoredAsFarAsItIsValid) {
    Ref<SipbnUui> uui = uuiOf("C1A2;encoding=hex;purpose=isdn-uui;content=isdn-uui, 56");
    EXPECT_EQ(shown(Ref(sipbnUuiValueStore(Ref(sipbnUuiValueAt(uui, 0))))),
              shown(store("data C1A2;encoding SIPBN_UUI_ENCODING_HEX;purpose SIPBN_UUI_PURPOSE_ISDN;"
                          "content SIPBN_UUI_CONTENT_ISDN")));
    EXPECT_EQ(linesOf(Ref(sipbnUuiRestore(Ref(sipbnUuiStore(uui))))), linesOf(uui));
    // Restoring is lenient: entry 0 is skipped as no store, while entry 1 stays without its bad
    // data and content.
    EXPECT_EQ(linesOf(Ref(sipbnUuiRestore(store("values {;0 value;1 {;data xy;content OTHER;};}")))),
              "User-to-User: \"\"\n");
    EXPECT_EQ(sipbnUuiValuesLength(Ref(sipbnUuiRestore(store("")))), 0);
}
