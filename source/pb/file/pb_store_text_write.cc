#include <algorithm>
#include <cstdio>
#include "pb/base/store/pb_store_members.h"
#include "pb/file/pb_store_text.h"

namespace pb {
namespace {
constexpr size_t indentWidth = 4;
constexpr size_t flushThreshold = 64 * 1024;

class Writer {
    Ref<PbBuffer>* buffer;
    const LineSeparators separators;
    std::string text;  // not yet in the buffer

public:
    Writer(Ref<PbBuffer>* buffer, LineSeparators separators) : buffer(buffer), separators(separators) {}

    void write(const PbStore& store) {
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
        append(buffer, text);
        text.clear();
    }

    void writeStore(const PbStore& store, size_t depth) {
        text += store.isArray() ? "[\n" : "{\n";
        writeMembers(store, depth + 1);
        text.append(indentWidth * depth, ' ');
        text += store.isArray() ? ']' : '}';
    }

    void writeMembers(const PbStore& store, size_t depth) {
        size_t column = 0;  // of the values; a list has no addresses before them
        if (!store.isArray())
            for (const StoreMember& member : store.members)
                column = std::max(column, std::string_view(member.address).size() + 1);
        for (const StoreMember& member : store.members) {
            text.append(indentWidth * depth, ' ');
            size_t valueStart = text.size() + column;
            if (column) {
                text.append(member.address);
                text += ' ';
            }
            if (member.nested && member.nested->members.size()) {
                writeStore(*member.nested, depth);
            } else {
                text.append(valueStart - text.size(), ' ');
                if (!member.nested) writeValue(member.value);
                else text += member.nested->isArray() ? "[]" : "{}";
            }
            text += '\n';
            if (text.size() > flushThreshold) flush();
        }
    }

    void writeValue(const StoreValue& value) {
        if (!appendWord(text, value)) writeQuoted(value.text);
    }

    void writeQuoted(std::string_view value) {
        text += '"';
        appendEscaped(text, value, {'\\', '"', "%06X"}, separators);
        text += '"';
    }
};
}  // namespace

void appendEscaped(std::string& dest, std::string_view text, const Escapes& escapes, LineSeparators separators) {
    const char* written = text.data();  // what lies before this is in dest
    const char* end = written + text.size();
    for (const char* p = written; p < end; ++p) {
        if (*p == escapes.mark || *p == escapes.quote) {
            dest.append(written, p);
            dest += escapes.mark;
            written = p;
        } else if (isControl(p) || (separators == LineSeparators::escaped && isLineSeparator(p))) {
            char number[16];
            snprintf(number, sizeof number, escapes.number, utf8Char(p));
            dest.append(written, p);
            dest += escapes.mark;
            dest += number;
            written = p + utf8Length(*p);
            p = written - 1;
        }
    }
    dest.append(written, end);
}

void writeStoreText(PbStore* store, Ref<PbBuffer>* buffer, LineSeparators separators) {
    Writer(buffer, separators).write(*store);
}
}  // namespace pb
