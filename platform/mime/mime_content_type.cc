#include "mime/mime_content_type.h"
#include <algorithm>
#include <vector>
#include "mime/mime_inner.h"

struct Parameter {
    std::string name;  // in lower case
    std::string value;
    std::string text;  // as it was written, with the ";" before it
};

struct MimeContentType : pb::Object<MimeContentType, mime___sort_MIME_CONTENT_TYPE> {
    std::string name;  // as it was written
    std::vector<Parameter> parameters;

    New<PbString> toString() const {
        std::string text = name;
        for (const Parameter& parameter : parameters) text += parameter.text;
        return pb::string(text);
    }
};
PB_DEFINE_TYPE(MimeContentType, mimeContentType, mime, MIME_CONTENT_TYPE)

static bool isToken(char c) {
    constexpr std::string_view separators = "()<>@,;:\\\"/[]?=";
    return c > ' ' && c < 0x7F && separators.find(c) == separators.npos;
}

static bool isControl(char c) { return (uint8_t(c) < ' ' && c != '\t') || c == 0x7F; }

struct Reader {
    std::string_view rest;

    void skipBlanks() { rest.remove_prefix(std::find_if_not(rest.begin(), rest.end(), mime::isBlank) - rest.begin()); }

    bool skip(char c) {
        bool isThere = rest.starts_with(c);
        if (isThere) rest.remove_prefix(1);
        return isThere;
    }

    std::string_view token() {
        std::string_view all = rest;
        rest.remove_prefix(std::find_if_not(rest.begin(), rest.end(), isToken) - rest.begin());
        return all.substr(0, all.size() - rest.size());
    }

    // Reads a token or a quoted string.
    bool value(std::string& value) {
        if (!skip('"')) {
            value = token();
            return !value.empty();
        }
        for (; !skip('"'); rest.remove_prefix(1)) {
            skip('\\');
            if (rest.empty() || isControl(rest[0])) return false;
            value += rest[0];
        }
        return true;
    }

    bool parameter(Parameter& parameter) {
        std::string_view all = rest;
        skipBlanks();
        if (!skip(';')) return false;
        skipBlanks();
        parameter.name = mime::toLower(token());
        skipBlanks();
        if (parameter.name.empty() || !skip('=')) return false;
        skipBlanks();
        if (!value(parameter.value)) return false;
        parameter.text = all.substr(0, all.size() - rest.size());
        return true;
    }
};

New<MimeContentType> mime::parseContentType(std::string_view text) {
    Reader reader{trim(text)};
    std::string type(reader.token());
    if (type.empty() || !reader.skip('/')) return nullptr;
    std::string_view subtype = reader.token();
    if (subtype.empty()) return nullptr;

    Ref<MimeContentType> contentType = pb::make<MimeContentType>();
    contentType->name = type.append("/").append(subtype);
    while (!reader.rest.empty() && trim(reader.rest) != ";")  // some peers end with one
        if (!reader.parameter(contentType->parameters.emplace_back())) return nullptr;
    return contentType;
}

New<MimeContentType> mimeContentTypeCreateCstr(const char* text, int64_t length) {
    PB_CHECK( text );
    Ref<MimeContentType> contentType = mime::parseContentType(pb::text(Ref(pbStringCreateFromCstr(text, length))));
    PB_CHECK( contentType );
    return contentType;
}

New<PbString> mimeContentTypeName(MimeContentType* contentType) {
    PB_CHECK( contentType );
    return pb::string(mime::toLower(contentType->name));
}

std::string_view mime::boundaryOf(MimeContentType* contentType) {
    for (const Parameter& parameter : contentType->parameters)
        if (parameter.name == "boundary") return parameter.value;
    return {};
}

void mime::setBoundary(Ref<MimeContentType>* contentType, const std::string& boundary) {
    auto& parameters = pb::edit(contentType).parameters;
    std::erase_if(parameters, [](const Parameter& parameter) { return parameter.name == "boundary"; });
    parameters.push_back({"boundary", boundary, ";boundary=" + boundary});
}
