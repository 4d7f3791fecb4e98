#include <gtest/gtest.h>
#include "mime/mime.h"
#include "support/values.h"

static Ref<MimeOptions> options() { return mimeOptionsCreate(); }

// "type: content <id>", with "null" for what is not there; "fails" when it can't be read.
static std::string decode(MimeEntity* entity) {
    Ref<PbBuffer> content = pb::buffer("old");
    Ref<MimeContentType> type = mimeContentTypeCreateCstr("old/old", -1);
    Ref<PbString> id = text("old");
    if (!mimeDecode(entity, options(), &content, &type, &id)) return "fails";
    return (type ? pb::text(Ref(mimeContentTypeToString(type))) : "null") + ": " +
           (content ? std::string(pb::bytes(content)) : "null") + (id ? " <" + pb::text(id) + ">" : "");
}

TEST(Mime, ContentType) {
    const struct {
        const char *text, *name, *written = text;
    } cases[] = {
        {"text/plain", "text/plain"},
        {"Application/ISUP;Version=\"a;\\\"b\" ; base = etsi121", "application/isup"},
        {"multipart/Mixed; boundary=\"é 1\"", "multipart/mixed"},
        {"", nullptr},
        {"text", nullptr},
        {"text/", nullptr},
        {"/plain", nullptr},
        {"text /plain", nullptr},
        {"text/plain x", nullptr},
        {"text/plain;", "text/plain", "text/plain"},
        {"text/plain;a=b ; ", "text/plain", "text/plain;a=b"},
        {"text/plain;;a=b", nullptr},
        {"text/plain;a", nullptr},
        {"text/plain;a=", nullptr},
        {"text/plain;=b", nullptr},
        {"text/plain;a=\"b", nullptr},
        {"text/plain;a=\"b\\", nullptr},
        {"text/plain;a=\"b\r\nTo: c\"", nullptr},
    };

    for (const auto& c : cases) {
        Ref<MimeEntity> entity = mimeEntityCreate();
        mimeEntitySetContentType(&entity, text(c.text));
        EXPECT_EQ(decode(entity), c.name ? std::string(c.written) + ": null" : "fails") << c.text;
        if (!c.name) continue;
        EXPECT_EQ(pb::text(Ref(mimeContentTypeName(Ref(mimeContentTypeCreateCstr(c.text, -1))))), c.name);
    }
    EXPECT_DEATH(Ref(mimeContentTypeCreateCstr("text", -1)), "contentType");
}

TEST(Mime, TransferEncodings) {
    const std::string_view cases[][3] = {
        {"8BIT", "\xE9=\r\n", "\xE9=\r\n"},
        {" binary ", "a", "a"},
        {"Base64", " aGVs\r\nbG8=\n", "hello"},
        {"base64", "aGVsbG8", "fails"},
        {"quoted-printable", "a=3d=C3=a9 b \t\r\nc= \r\nd\ne=", "a=\xC3\xA9 b\r\ncd\ne"},
        {"quoted-printable", "a=3", "fails"},
        {"quoted-printable", "a=3x", "fails"},
        {"quoted-printable", "a==", "fails"},
        {"x-uuencode", "a", "fails"},
    };
    for (const auto& [encoding, body, content] : cases) {
        Ref<MimeEntity> entity = mimeEntityCreate();
        mimeEntitySetBody(&entity, Ref(pb::buffer(body)));
        mimeEntitySetContentTransferEncoding(&entity, text(encoding));
        EXPECT_EQ(decode(entity), "null: null");
        mimeEntitySetContentType(&entity, text("a/b"));
        EXPECT_EQ(decode(entity), content == "fails" ? "fails" : "a/b: " + std::string(content)) << body;
    }
}

TEST(Mime, ContentId) {
    for (auto [header, shown] :
         {std::pair("<a@b>", " <a@b>"), std::pair(" a@b ", " <a@b>"), std::pair("<>", ""), std::pair("<", ""),
          std::pair("<a b>", ""), std::pair("<a>b>", ""), std::pair("é", "")}) {
        Ref<MimeEntity> entity = mimeEntityCreate();
        mimeEntitySetContentType(&entity, text("a/b"));
        mimeEntitySetContentId(&entity, text(header));
        EXPECT_EQ(decode(entity), std::string("a/b: null") + shown) << header;
    }
    EXPECT_TRUE(mimeContentIdOk(Ref(mimeContentIdGenerate())));
    EXPECT_FALSE(pbStringEquals(Ref(mimeContentIdGenerate()), Ref(mimeContentIdGenerate())));
}
