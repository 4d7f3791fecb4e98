#include <gtest/gtest.h>
#include <random>
#include <set>
#include "mime/mime.h"
#include "pb/base/value/pb_vector.h"
#include "support/values.h"

using namespace std::literals;

static Ref<MimeOptions> options() { return mimeOptionsCreate(); }

// Each part as "[type: content <id>]", or "null".
static std::string unpack(Ref<MimeContentType> type, PbBuffer* packed) {
    Ref<PbVector> entities = mimeMultipartTryUnpack(&type, packed, options());
    if (!entities) return "null";
    std::string parts;
    for (int64_t i = 0; i < pbVectorLength(entities); ++i) {
        Ref<PbBuffer> content;
        Ref<PbString> id;
        if (!mimeDecode(mimeEntityFrom(Ref(pbVectorObjAt(entities, i))), options(), &content, &type, &id))
            return "fails";
        parts.append("[").append(pb::text(Ref(mimeContentTypeToString(type)))).append(": ").append(pb::bytes(content));
        if (id) parts.append(" <").append(pb::text(id)).append(">");
        parts += "]";
    }
    return parts;
}

TEST(Multipart, Unpack) {
    const std::pair<std::string_view, std::string_view> cases[] = {
        {"--b\r\nContent-Type: a/1\r\n\r\none\r\n--b\r\nContent-Type: a/2\r\nContent-ID: "
         "<x>\r\n\r\n\r\ntwo\r\n\r\n--b--\r\n",
         "[a/1: one][a/2: \r\ntwo\r\n <x>]"},
        {"preamble\r\n--b \t\r\n\r\none\r\n--b-- \r\nepilogue\r\n--b\r\n", "[text/plain: one]"},
        {"--b\ncontent-type:a/1;\n\tc=d\nX: y\n\none\n--b--", "[a/1;\tc=d: one]"},
        {"--b\r\nContent-Type: multipart/mixed;boundary=bb\r\n\r\n--bb\r\n\r\nx\r\n--bb--\r\n--b--",
         "[multipart/mixed;boundary=bb: --bb\r\n\r\nx\r\n--bb--]"},
        {"--b\r\n\r\n--b x\r\n --b--\r\n--B\r\n--b--", "[text/plain: --b x\r\n --b--\r\n--B]"},
        {"--b\r\nContent-Type: a/1\r\n--b\r\n\r\n\r\n--b\r\n--b--", "[a/1: ][text/plain: ][text/plain: ]"},
        {"--b\r\nContent-Transfer-Encoding: base64\r\n\r\naGVsbG8=\r\n--b--", "[text/plain: hello]"},
        {"--b\r\nX-\xFC: \xFC\r\nContent-Type: a/1;\r\n\r\n\xFC\r\n--b--", "[a/1: \xFC]"},
        {"--b\r\nContent-ID: a\xC0\x8D\xC0\x8AX: y\r\n\r\none\r\n--b--", "null"},  // CR LF in overlong UTF-8
        {"", "null"},
        {"--b--", "null"},
        {"--b\r\n\r\none\r\n--b\r\n\r\ntwo\r\n", "[text/plain: one][text/plain: two\r\n]"},
        {"--b\r\n\r\none\r\n--b\r\n\r\n", "[text/plain: one]"},
        {"--b\r\n\r\none\r\n--b", "[text/plain: one]"},
        {"--b\r\nContent-Type: a/1", "[a/1: ]"},
        {"--b\r\n", "null"},
        {"--b\r\nContent-Type a/1\r\n\r\none\r\n--b--", "null"},
    };
    Ref<MimeContentType> type = mimeContentTypeCreateCstr("multipart/mixed;x=y; Boundary=\"b\"", -1);
    for (const auto& [packed, parts] : cases) EXPECT_EQ(unpack(type, Ref(pb::buffer(packed))), parts) << packed;
    for (const char* without : {"multipart/mixed", "multipart/mixed;boundary=\"\""})
        EXPECT_EQ(unpack(mimeContentTypeCreateCstr(without, -1), Ref(pb::buffer(cases[0].first))), "null");
}

TEST(Multipart, PackedPartsComeBack) {
    Ref<MimeContentType> type = mimeContentTypeCreateCstr("Multipart/Mixed; boundary=b;x=y", -1), before = type;
    Ref<PbVector> entities = pbVectorCreate();
    EXPECT_FALSE(Ref(mimeMultipartTryPack(&type, entities, options())));

    const std::string_view contents[] = {"v=0\r\n", "\0\xFF\r\n--b--\r\n\r"sv, ""};
    std::string expected;
    for (std::string_view content : contents) {
        Ref<MimeContentType> partType = mimeContentTypeCreateCstr("application/X", -1);
        Ref<MimeEntity> entity = mimeEncode(options(), Ref(pb::buffer(content)), partType, text("id@x"));
        pbVectorAppendObj(&entities, mimeEntityObj(entity));
        expected.append("[application/X: ").append(content).append(" <id@x>]");
    }
    Ref<PbBuffer> packed = mimeMultipartTryPack(&type, entities, options());
    EXPECT_EQ(unpack(type, packed), expected);
    EXPECT_EQ(pb::bytes(packed).find("Content-Transfer-Encoding: binary\r\n"),
              pb::bytes(packed).rfind("Content-Transfer"));
    EXPECT_EQ(pb::text(Ref(mimeContentTypeToString(before))), "Multipart/Mixed; boundary=b;x=y");
    EXPECT_TRUE(pb::text(Ref(mimeContentTypeToString(type))).starts_with("Multipart/Mixed;x=y;boundary="));
}

TEST(Multipart, HasAThousandPartsAtMost) {
    std::string packed;
    for (int i = 0; i < 1000; ++i) packed += "--b\n\n\n";
    Ref<MimeContentType> type = mimeContentTypeCreateCstr("multipart/mixed;boundary=b", -1);
    Ref<PbVector> entities = mimeMultipartTryUnpack(&type, Ref(pb::buffer(packed + "--b--")), options());
    ASSERT_TRUE(entities);
    EXPECT_EQ(pbVectorLength(entities), 1000);
    EXPECT_EQ(unpack(type, Ref(pb::buffer(packed + "--b\n\n\n--b--"))), "null");
    EXPECT_EQ(unpack(type, Ref(pb::buffer(packed + "--b\n\nopen"))), "null");
}

// What strangers send may be anything.
TEST(Multipart, Mutations) {
    const std::string body =
        "--b\r\nContent-Type: a/1;c=\"d\"\r\nContent-Transfer-Encoding: quoted-printable\r\n\r\na=3D=\r\nb\r\n"
        "--b\r\nContent-Type: a/2\r\nContent-Transfer-Encoding: base64\r\nContent-ID: <x>\r\n\r\naGVsbG8=\r\n--b--\r\n";
    Ref<MimeContentType> type = mimeContentTypeCreateCstr("multipart/mixed;boundary=b", -1);
    std::minstd_rand random;
    std::set<std::string> results;
    for (int i = 0; i < 2000; ++i) {
        std::string mutated = body;
        for (int changes = 0; changes < 3; ++changes) {
            size_t from = random() % mutated.size(), to = random() % mutated.size();
            if (random() % 2) mutated[to] = mutated[from];
            else mutated.erase(from, random() % 4);
        }
        results.insert(unpack(type, Ref(pb::buffer(mutated))));
    }
    EXPECT_TRUE(results.contains("null"));
    EXPECT_TRUE(results.contains("fails"));
    EXPECT_TRUE(results.contains("[a/1;c=\"d\": a=b][a/2: hello <x>]"));
}
