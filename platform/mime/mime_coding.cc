#include "mime/mime_coding.h"
#include <algorithm>
#include <charconv>
#include "mime/mime_content_id.h"
#include "mime/mime_inner.h"
#include "rfc/rfc_base.h"

static New<PbBuffer> decodeBase64(PbBuffer* body) {
    std::string digits(pb::bytes(body));
    std::erase_if(digits, [](char c) { return mime::isBlank(c) || c == '\r' || c == '\n'; });
    return rfcBaseTryDecode(Ref(pb::buffer(digits)), RFC_BASE_64);
}

static bool appendUnescaped(std::string& bytes, std::string_view line) {
    for (; !line.empty(); line.remove_prefix(1)) {
        uint8_t byte = line[0];
        if (byte == '=') {
            if (line.size() < 3) return false;
            const char* digits = line.data() + 1;
            const char* end = digits + 2;
            if (std::from_chars(digits, end, byte, 16).ptr != end) return false;
            line.remove_prefix(2);
        }
        bytes += char(byte);
    }
    return true;
}

static New<PbBuffer> decodeQuotedPrintable(PbBuffer* body) {
    std::string bytes;
    for (std::string_view rest = pb::bytes(body); !rest.empty();) {
        mime::Line line = mime::takeLine(rest);
        while (!line.text.empty() && mime::isBlank(line.text.back())) line.text.remove_suffix(1);
        bool continues = line.text.ends_with('=');
        if (continues) line.text.remove_suffix(1);
        if (!appendUnescaped(bytes, line.text)) return nullptr;
        if (!continues) bytes += line.end;
    }
    return pb::buffer(bytes);
}

// Null for an unknown encoding, too.
static New<PbBuffer> decodeBody(PbBuffer* body, PbString* optionalEncoding) {
    std::string encoding = optionalEncoding ? mime::toLower(mime::trim(pb::text(optionalEncoding))) : "binary";
    if (encoding == "7bit" || encoding == "8bit" || encoding == "binary") return pbBufferRetain(body);
    if (encoding == "base64") return decodeBase64(body);
    if (encoding == "quoted-printable") return decodeQuotedPrintable(body);
    return nullptr;
}

static New<PbString> decodeContentId(PbString* header) {
    std::string text = pb::text(header);
    std::string_view id = mime::trim(text);
    if (id.starts_with('<') && id.ends_with('>')) id = id.substr(1, id.size() - 2);
    Ref<PbString> contentId = pb::string(id);
    return mimeContentIdOk(contentId) ? contentId : nullptr;
}

template <class T> static void set(Ref<T>* out, std::type_identity_t<New<T>> value) { *out = value; }

int mimeDecode(MimeEntity* entity, MimeOptions* options, Ref<PbBuffer>* content, Ref<MimeContentType>* contentType,
               Ref<PbString>* contentId) {
    PB_CHECK( entity );
    PB_CHECK( options );
    PB_CHECK( content );
    PB_CHECK( contentType );
    PB_CHECK( contentId );
    set(content, nullptr);
    set(contentType, nullptr);
    set(contentId, nullptr);
    if (!mimeEntityHasContentType(entity)) return true;

    set(contentType, mime::parseContentType(pb::text(Ref(mimeEntityContentType(entity)))));
    if (!*contentType) return false;
    if (mimeEntityHasContentId(entity)) set(contentId, decodeContentId(Ref(mimeEntityContentId(entity))));
    if (!mimeEntityHasBody(entity)) return true;
    set(content, decodeBody(Ref(mimeEntityBody(entity)), Ref(mimeEntityContentTransferEncoding(entity))));
    return *content != nullptr;
}

static bool isBinary(std::string_view bytes) {
    return std::any_of(bytes.begin(), bytes.end(), [](uint8_t byte) { return byte == 0 || byte > 0x7F; });
}

New<MimeEntity> mimeEncode(MimeOptions* options, PbBuffer* content, MimeContentType* contentType, PbString* contentId) {
    PB_CHECK( options );
    PB_CHECK( content );
    PB_CHECK( contentType );
    PB_CHECK( !contentId || mimeContentIdOk( contentId ) );
    Ref<MimeEntity> entity = mimeEntityCreate();
    mimeEntitySetBody(&entity, content);
    mimeEntitySetContentType(&entity, Ref(mimeContentTypeToString(contentType)));
    if (contentId) mimeEntitySetContentId(&entity, Ref(pbStringCreateFromFormatCstr("<%s>", -1, contentId)));
    if (isBinary(pb::bytes(content))) mimeEntitySetContentTransferEncoding(&entity, Ref(pb::string("binary")));
    return entity;
}
