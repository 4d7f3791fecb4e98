#include <algorithm>
#include <cstdio>
#include "pb/base/pb_store_members.h"
#include "pb/base/pb_store_text.h"

namespace pb {
namespace {
class Writer {
    PbBuffer** buffer;
    const InHeader inHeader;
    std::string text;  // not yet in the buffer

public:
    Writer(PbBuffer** buffer, InHeader inHeader) : buffer(buffer), inHeader(inHeader) {}
    void writeDocument(const PbStore& store) {
        if (store.isArray()) {
            writeStore(store, 0);
            text += '\n';
        } else {
            writeMembers(store, 0);
        }
        flush();
    }

private:
    void flush() {
        pbBufferAppendBytes(buffer, reinterpret_cast<const uint8_t*>(text.data()), int64_t(text.size()));
        text.clear();
    }

    void writeStore(const PbStore& store, size_t depth) {
        text += store.isArray() ? "[\n" : "{\n";
        writeMembers(store, depth + 1);
        text.append(4 * depth, ' ') += store.isArray() ? ']' : '}';
    }
    void writeMembers(const PbStore& store, size_t depth) {
        size_t column = 0;  // of the values; a list has no addresses before them
        if (!store.isArray())
            for (const StoreMember& member : store.members)
                column = std::max(column, std::string_view(member.address).size() + 1);
        for (const StoreMember& member : store.members) {
            size_t end = text.append(4 * depth, ' ').size() + column;
            if (column) text.append(member.address) += ' ';
            if (member.store && member.store->members.size()) {
                writeStore(*member.store, depth);
            } else {
                text.append(end - text.size(), ' ');
                if (!member.store) writeValue(member.value);
                else text += member.store->isArray() ? "[]" : "{}";
            }
            text += '\n';
            if (text.size() > 0x10000) flush();
        }
    }

    void writeValue(const StoreValue& value) {
        int b;
        int64_t i;
        double r;
        if (value.hints & PB___STORE_VALUE_HINT_NULL) text += "null";
        else if (value.hints & PB___STORE_VALUE_HINT_BOOL && readBool(value.text, &b)) text += b ? "true" : "false";
        else if (value.hints & PB___STORE_VALUE_HINT_INT && isCanonicalInt(value.text)) text += value.text;
        else if (value.hints & PB___STORE_VALUE_HINT_INT && readInt(value.text, &i)) text += std::to_string(i);
        else if (value.hints & PB___STORE_VALUE_HINT_REAL && isCanonicalReal(value.text)) text += value.text;
        else if (value.hints & PB___STORE_VALUE_HINT_REAL && readReal(value.text, &r)) text += realValue(r).text;
        else writeQuoted(value.text);
    }
    void writeQuoted(std::string_view value) {
        text += '"';
        const char *written = value.data(), *end = written + value.size();
        for (const char* p = written; p < end; ++p) {
            if (*p == '"' || *p == '\\') {
                text.append(written, p) += '\\';
                written = p;
            } else if (isControl(p)) {
                text.append(written, p);
                if (uint8_t(*p) == 0xC2) ++p;
                writeEscape(uint8_t(*p));
                written = p + 1;
            } else if (inHeader == InHeader::yes && isSeparator(p)) {
                text.append(written, p);
                p += 2;
                writeEscape(0x2000 + (uint8_t(*p) & 0x3F));
                written = p + 1;
            }
        }
        text.append(written, end) += '"';
    }
    // U+2028 and U+2029.
    static bool isSeparator(const char* p) {
        return uint8_t(*p) == 0xE2 && uint8_t(p[1]) == 0x80 && (uint8_t(p[2]) & 0xFE) == 0xA8;
    }
    void writeEscape(uint32_t ch) {
        char escape[8];
        snprintf(escape, sizeof escape, "\\%06X", ch);
        text += escape;
    }
};
}  // namespace

void writeStoreText(PbStore* store, PbBuffer** buffer, InHeader inHeader) {
    Writer writer(buffer, inHeader);
    writer.writeDocument(*store);
}
}  // namespace pb
