#include "tr/tr_text.h"
#include <algorithm>
#include <cstring>
#include "pb/file/pb_store_encoding.h"

static bool isPrintable(uint8_t byte) { return byte >= ' ' && byte != 0x7F; }

static bool isLineOrTab(uint8_t byte) { return byte == '\n' || byte == '\r' || byte == '\t'; }

// U+0080 to U+009F, which some terminals obey.
static bool isHighControl(std::string_view utf8, size_t i) {
    return utf8[i] == '\xC2' && i + 1 < utf8.size() && uint8_t(utf8[i + 1]) < 0xA0;
}

// Indents each further line by a tab, turns CR LF into LF, and replaces other control characters by "?".
static std::string clean(std::string_view utf8) {
    std::string result;
    result.reserve(utf8.size());
    for (size_t i = 0; i < utf8.size(); ++i) {
        if (utf8[i] == '\n') {
            result += "\n\t";
        } else if (isHighControl(utf8, i)) {
            result += '?';
            ++i;  // it has two bytes
        } else if (isPrintable(utf8[i]) || utf8[i] == '\t') {
            result += utf8[i];
        } else if (!utf8.substr(i).starts_with("\r\n")) {
            result += '?';
        }
    }
    return result;
}

static std::string cleanLines(std::string_view utf8) {
    std::string result = "\n\t" + clean(utf8);
    if (result.ends_with("\n\t")) result.resize(result.size() - 2);
    return result;
}

static bool isText(std::string_view bytes) {
    for (size_t i = 0; i < bytes.size(); ++i)
        if ((!isPrintable(bytes[i]) && !isLineOrTab(bytes[i])) || isHighControl(bytes, i)) return false;
    return pb::text(Ref(pb::string(bytes))) == bytes;  // what is no UTF-8 gets lost on the way
}

// As xxd prints, and as xxd -r reads back: "00000000: 6865 6c6c 6f0a                           hello."
static std::string dump(std::string_view bytes) {
    constexpr size_t width = 16;
    constexpr char digits[] = "0123456789abcdef";
    std::string result;
    for (size_t start = 0; start < bytes.size(); start += width) {
        std::string_view row = bytes.substr(start, width);
        char line[] = "\n\t00000000:                                           ................";
        char* offset = line + 9;  // its last digit
        char* hex = line + 12;
        char* text = line + 53;
        for (size_t rest = start; rest; rest /= 16) *offset-- = digits[rest % 16];
        for (size_t i = 0; i < row.size(); ++i) {
            uint8_t byte = row[i];
            *hex++ = digits[byte / 16];
            *hex++ = digits[byte % 16];
            hex += i % 2;
            if (byte >= ' ' && byte < 0x7F) text[i] = char(byte);
        }
        result.append(line, text + row.size());
    }
    return result;
}

static std::string show(bool value) { return value ? "true" : "false"; }

static std::string show(int64_t value) { return std::to_string(value); }

static std::string show(PbString* text) { return clean(pb::text(text)); }

static std::string show(PbObj* obj) { return show(Ref(pbObjToString(obj))); }

static std::string show(PbStore* store) {
    return cleanLines(pb::bytes(Ref(pbStoreEncodeHeaderless(store, PB_STORE_ENCODING_HEADERLESS_STANDARD))));
}

static std::string show(PbBuffer* buf) {
    std::string_view bytes = pb::bytes(buf);
    return isText(bytes) ? cleanLines(bytes) : dump(bytes);
}

static std::string show(const tr::Name& name) { return name.cstr(); }

std::string tr::show(const Value& value) {
    return std::visit([](const auto& held) { return ::show(held); }, value);
}

std::string tr::show(const char* text, int64_t length) {
    std::string_view bytes(text, length < 0 ? strlen(text) : size_t(length));
    bool isPlain = std::all_of(bytes.begin(), bytes.end(), [](char c) { return c >= ' ' && c < 0x7F; });
    return isPlain ? std::string(bytes) : ::show(Ref(pb::string(bytes)));
}
