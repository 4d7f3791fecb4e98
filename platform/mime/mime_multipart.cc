#include "mime/mime_multipart.h"
#include "mime/mime_entity.h"
#include "mime/mime_inner.h"
#include "pb/base/value/pb_identifier.h"
#include "pb/base/value/pb_vector.h"
#include "pb/sys/pb_utf8_strict.h"

// A body of 1 MiB could have 200,000 parts, and each would take a kilobyte.
constexpr int64_t maxPartCount = 1000;

struct KeptHeader {
    std::string_view name;
    decltype(mimeEntitySetContentType)* set;
};

constexpr KeptHeader keptHeaders[] = {
    {"content-type", mimeEntitySetContentType},
    {"content-transfer-encoding", mimeEntitySetContentTransferEncoding},
    {"content-id", mimeEntitySetContentId},
};

static bool setHeader(Ref<MimeEntity>* entity, std::string_view header) {
    size_t colon = header.find(':');
    if (colon == header.npos) return false;
    std::string name = mime::toLower(mime::trim(header.substr(0, colon)));
    std::string_view value = mime::trim(header.substr(colon + 1));
    for (const KeptHeader& kept : keptHeaders) {
        if (name != kept.name) continue;
        if (!pb::isStrictUtf8(value)) return false;
        kept.set(entity, Ref(pb::string(value)));
    }
    return true;
}

// Null for a header without a colon, and for a kept one with bytes that are not UTF-8.
static New<MimeEntity> parseEntity(std::string_view part) {
    Ref<MimeEntity> entity = mimeEntityCreate();
    mimeEntitySetContentType(&entity, Ref(pb::string("text/plain")));
    std::string header;
    while (true) {
        std::string_view line = mime::takeLine(part).text;
        bool continues = !line.empty() && mime::isBlank(line[0]);
        if (!continues) {
            if (!header.empty() && !setHeader(&entity, header)) return nullptr;
            header.clear();
        }
        if (line.empty()) break;
        header += line;
    }
    mimeEntitySetBody(&entity, Ref(pb::buffer(part)));
    return entity;
}

enum class Delimiter { none, next, last };

static Delimiter delimiterOf(std::string_view line, std::string_view boundary) {
    if (!line.starts_with("--") || !line.substr(2).starts_with(boundary)) return Delimiter::none;
    line.remove_prefix(2 + boundary.size());
    bool isLast = line.starts_with("--");
    if (isLast) line.remove_prefix(2);
    if (!mime::trim(line).empty()) return Delimiter::none;
    return isLast ? Delimiter::last : Delimiter::next;
}

static std::string_view withoutLineEnd(std::string_view text) {
    if (text.ends_with('\n')) text.remove_suffix(1);
    if (text.ends_with('\r')) text.remove_suffix(1);
    return text;
}

struct Section {
    std::string_view text;
    Delimiter delimiter;  // the one behind it, or none at the end of the input
};

// Removes the text up to the next delimiter, and that line, from rest.
static Section takeSection(std::string_view& rest, std::string_view boundary) {
    std::string_view all = rest;
    while (!rest.empty()) {
        size_t length = all.size() - rest.size();
        Delimiter delimiter = delimiterOf(mime::takeLine(rest).text, boundary);
        if (delimiter != Delimiter::none) return {withoutLineEnd(all.substr(0, length)), delimiter};
    }
    return {all, Delimiter::none};
}

New<PbVector> mimeMultipartTryUnpack(Ref<MimeContentType>* contentType, PbBuffer* content, MimeOptions* options) {
    PB_CHECK( contentType );
    PB_CHECK( *contentType );
    PB_CHECK( content );
    PB_CHECK( options );
    std::string_view boundary = mime::boundaryOf(*contentType);
    if (boundary.empty()) return nullptr;

    Ref<PbVector> entities = pbVectorCreate();
    std::string_view rest = pb::bytes(content);
    Section section = takeSection(rest, boundary);  // what stands before the first part
    while (section.delimiter == Delimiter::next) {
        section = takeSection(rest, boundary);
        bool isBlank = section.text.find_first_not_of("\r\n") == section.text.npos;
        if (section.delimiter == Delimiter::none && isBlank) break;  // the last delimiter lacks its "--"

        if (pbVectorLength(entities) == maxPartCount) return nullptr;
        Ref<MimeEntity> entity = parseEntity(section.text);
        if (!entity) return nullptr;
        pbVectorAppendObj(&entities, mimeEntityObj(entity));
    }
    return pbVectorLength(entities) ? entities : nullptr;
}

static void appendHeader(Ref<PbBuffer>* packed, const char* name, const Ref<PbString>& optionalValue) {
    if (optionalValue) pb::append(packed, name + pb::text(optionalValue) + "\r\n");
}

New<PbBuffer> mimeMultipartTryPack(Ref<MimeContentType>* contentType, PbVector* entities, MimeOptions* options) {
    PB_CHECK( contentType );
    PB_CHECK( *contentType );
    PB_CHECK( entities );
    PB_CHECK( pbVectorContainsOnly( entities, mimeEntitySort() ) );
    PB_CHECK( options );
    if (pbVectorLength(entities) == 0) return nullptr;

    std::string boundary = pb::text(Ref(pbIdentifierString(Ref(pbIdentifierCreate()))));
    mime::setBoundary(contentType, boundary);
    Ref<PbBuffer> packed = pbBufferCreate();
    for (MimeEntity* entity : pb::elements<MimeEntity>(entities)) {
        pb::append(&packed, "--" + boundary + "\r\n");
        appendHeader(&packed, "Content-Type: ", mimeEntityContentType(entity));
        appendHeader(&packed, "Content-Transfer-Encoding: ", mimeEntityContentTransferEncoding(entity));
        appendHeader(&packed, "Content-ID: ", mimeEntityContentId(entity));
        pb::append(&packed, "\r\n");
        if (mimeEntityHasBody(entity)) pbBufferAppend(&packed, Ref(mimeEntityBody(entity)));
        pb::append(&packed, "\r\n");
    }
    pb::append(&packed, "--" + boundary + "--\r\n");
    return packed;
}
