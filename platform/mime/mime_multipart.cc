#include "mime/mime_multipart.h"
#include "mime/mime_entity.h"
#include "mime/mime_inner.h"
#include "pb/base/value/pb_identifier.h"
#include "pb/base/value/pb_vector.h"
#include "pb/sys/pb_utf8_strict.h"

static bool setHeader(Ref<MimeEntity>* entity, std::string_view header) {
    size_t colon = header.find(':');
    if (colon == header.npos || !pb::isStrictUtf8(header)) return false;
    std::string name = mime::toLower(mime::trim(header.substr(0, colon)));
    Ref<PbString> value = pb::string(mime::trim(header.substr(colon + 1)));
    if (name == "content-type") mimeEntitySetContentType(entity, value);
    if (name == "content-transfer-encoding") mimeEntitySetContentTransferEncoding(entity, value);
    if (name == "content-id") mimeEntitySetContentId(entity, value);
    return true;
}

// Null for a header without a colon, or with bytes that are not UTF-8.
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

enum Delimiter { none, next, last };

static Delimiter delimiterOf(std::string_view line, std::string_view boundary) {
    if (!line.starts_with("--") || !line.substr(2).starts_with(boundary)) return none;
    line.remove_prefix(2 + boundary.size());
    bool isLast = line.starts_with("--");
    if (isLast) line.remove_prefix(2);
    if (!mime::trim(line).empty()) return none;
    return isLast ? last : next;
}

static std::string_view withoutLineEnd(std::string_view text) {
    if (text.ends_with('\n')) text.remove_suffix(1);
    if (text.ends_with('\r')) text.remove_suffix(1);
    return text;
}

New<PbVector> mimeMultipartTryUnpack(Ref<MimeContentType>* contentType, PbBuffer* content, MimeOptions* options) {
    PB_CHECK( contentType );
    PB_CHECK( *contentType );
    PB_CHECK( content );
    PB_CHECK( options );
    std::string_view boundary = mime::boundaryOf(*contentType);
    if (boundary.empty()) return nullptr;

    Ref<PbVector> entities = pbVectorCreate();
    std::string_view all = pb::bytes(content);
    std::string_view rest = all;
    size_t part = all.npos;  // where the current one begins
    while (!rest.empty()) {
        size_t end = all.size() - rest.size();
        Delimiter delimiter = delimiterOf(mime::takeLine(rest).text, boundary);
        if (delimiter == none) continue;
        if (part != all.npos) {
            Ref<MimeEntity> entity = parseEntity(withoutLineEnd(all.substr(part, end - part)));
            if (!entity) return nullptr;
            pbVectorAppendObj(&entities, mimeEntityObj(entity));
        }
        if (delimiter == last) return pbVectorLength(entities) ? entities : nullptr;
        part = all.size() - rest.size();
    }
    return nullptr;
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
