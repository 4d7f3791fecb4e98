/*
 * Turns JSON values, or stores without a detour through JSON values, into JSON text. One writer
 * walks the members recursively, collects UTF-8 in a string and hands it in pieces to a callback,
 * which appends them to a string or a buffer. UTF-8 without charset flags goes straight into the
 * buffer; any other charset setting first makes the whole string and then converts it.
 */
#include "pb/json/pb_json_encode.h"
#include <functional>
#include "pb/base/store/pb_store_members.h"
#include "pb/charset/pb_charset.h"
#include "pb/io/pb_nlf_flags.h"
#include "pb/json/pb_json_members.h"

namespace {
// Writes JSON in UTF-8, and delivers it in pieces that never split a character.
class Writer {
    // A threshold, not an upper limit: it is tested only after a complete member, so one long
    // string can make a piece much larger.
    static constexpr size_t pieceSize = 0x10000;

    const std::function<void(std::string_view)> deliver;
    std::string text;       // what has not been delivered yet
    std::string lineBreak;  // what comes before each member at the present depth, its indentation included
    std::string indent;     // what each level adds to that
    const bool isSingleLine;
    const bool isPacked;

public:
    // In a single line the indent stays empty, so the separator is the same at every depth. The
    // array of 1 and 2 becomes "[ 1, 2 ]", and "[1,2]" if packed.
    Writer(PbJsonOptions* opt, std::function<void(std::string_view)> deliver)
        : deliver(std::move(deliver)),
          isSingleLine(pbJsonOptionsFlags(opt) & PB_JSON_FLAG_ENCODE_SINGLE_LINE),
          isPacked(pbJsonOptionsFlags(opt) & PB_JSON_FLAG_ENCODE_PACKED) {
        if (isSingleLine) {
            lineBreak = isPacked ? "" : " ";
        } else {
            lineBreak = pb::text(Ref(pbNlfFlagsNlfString(pbJsonOptionsEncodeNlfFlags(opt))));
            indent = pb::text(Ref(pbJsonOptionsEncodeIndent(opt)));
        }
    }

    // By now lineBreak has shrunk back to the bare line end, so the text ends without indentation.
    // The last delivery hands over what flush has left and does not clear it, so a writer serves
    // for one document only.
    template <class Container> void writeDocument(const Container& top) {
        write(top);
        if (!isSingleLine) text += lineBreak;
        deliver(text);
    }

private:
    // Relies on object and array having the highest type numbers. The cast selects the overload
    // for scalars; without it this function would call itself forever.
    void write(const PbJsonValue& value) {
        if (value.type >= PB_JSON_TYPE_OBJECT) writeMembers(value);
        else write(static_cast<const pb::JsonScalar&>(value));
    }

    void write(const PbStore& store) { writeMembers(store); }

    // A number is written with the very text it was given, so digits beyond the range of int64_t
    // or double survive.
    void write(const pb::JsonScalar& scalar) {
        switch (scalar.type) {
            case PB_JSON_TYPE_NULL: text += "null"; break;
            case PB_JSON_TYPE_FALSE: text += "false"; break;
            case PB_JSON_TYPE_TRUE: text += "true"; break;
            case PB_JSON_TYPE_NUMBER: text += scalar.text; break;
            default: writeString(scalar.text);
        }
    }

    // A store value for which appendWord yields no word is written as a quoted string.
    void write(const pb::StoreValue& value) {
        if (!pb::appendWord(text, value)) writeString(value.text);
    }

    template <class Container> void writeMembers(const Container& container) {
        text += container.isArray() ? '[' : '{';
        if (container.members.size()) {
            // Goes one level deeper; the resize below takes off just as many characters. With the
            // defaults the members follow "\n\t" and the closing bracket of the outermost value
            // follows "\n". An empty container skips all this and becomes "[]" or "{}".
            lineBreak += indent;
            bool isFirst = true;
            for (const auto& member : container.members) {
                if (!isFirst) text += ',';
                isFirst = false;
                text += lineBreak;
                if (!container.isArray()) {
                    writeString(member.address);
                    text += isPacked ? ":" : ": ";
                }
                // A nested value need not be a container: it may be a PbJsonValue that holds a
                // scalar, which write sorts out by its type.
                if (member.nested) write(*member.nested);
                else write(member.value);
                // At this point the text ends with a complete value, which is why no piece can end
                // inside a character.
                if (text.size() > pieceSize) flush();
            }
            lineBreak.resize(lineBreak.size() - indent.size());
            text += lineBreak;
        }
        text += container.isArray() ? ']' : '}';
    }

    void flush() {
        deliver(text);
        text.clear();
    }

    // Copies unescaped stretches as a whole; written marks the first byte not yet copied. For a"b
    // it appends a, then the escaped quote, then b. The cast to uint8_t matters where char is
    // signed: bytes from 0x80 on would otherwise count as control characters.
    void writeString(std::string_view string) {
        text += '"';
        const char* written = string.data();
        const char* end = written + string.size();
        for (const char* p = written; p < end; ++p) {
            if (uint8_t(*p) >= ' ' && *p != '"' && *p != '\\') continue;
            text.append(written, p);
            writeEscape(*p);
            written = p + 1;
        }
        text.append(written, end);
        text += '"';
    }

    void writeEscape(char ch) {
        static constexpr std::string_view special = "\"\\\b\f\n\r\t";
        static constexpr std::string_view escapes = "\"\\bfnrt";
        text += '\\';
        size_t which = special.find(ch);
        if (which != special.npos) {
            text += escapes[which];
            return;
        }
        text += ch < 0x10 ? "u000" : "u001";
        text += "0123456789ABCDEF"[ch % 16];
    }
};

template <class Container> New<PbBuffer> encodeUtf8(const Container& top, PbJsonOptions* opt) {
    Ref<PbBuffer> buf = pbBufferCreate();
    Writer(opt, [&buf](std::string_view text) { pb::append(&buf, text); }).writeDocument(top);
    return buf;
}

// The new options are the shared defaults at first; setting the flags replaces them by a copy, so
// the defaults stay as they are.
New<PbJsonOptions> optionsWith(int64_t flags) {
    Ref<PbJsonOptions> opt = pbJsonOptionsCreate();
    pbJsonOptionsSetFlags(&opt, flags);
    return opt;
}
}  // namespace

New<PbString> pbJsonEncodeToString(PbJsonValue* val) {
    return pbJsonEncodeToStringWithOptions(val, Ref(pbJsonOptionsCreate()));
}

New<PbString> pbJsonEncodeToStringWithFlags(PbJsonValue* val, int64_t flags) {
    return pbJsonEncodeToStringWithOptions(val, Ref(optionsWith(flags)));
}

// The charset settings of the options play no part here, only flags, indentation and line end.
New<PbString> pbJsonEncodeToStringWithOptions(PbJsonValue* val, PbJsonOptions* opt) {
    PB_CHECK( val );
    PB_CHECK( opt );
    Ref<PbString> pbs = pbStringCreate();
    auto append = [&pbs](std::string_view text) { pbStringAppendCstr(&pbs, text.data(), std::ssize(text)); };
    Writer(opt, append).writeDocument(*val);
    return pbs;
}

New<PbBuffer> pbJsonEncode(PbJsonValue* val) { return pbJsonEncodeWithFlags(val, 0); }

// The default charset settings lead to the direct UTF-8 path, which has no failing conversion, so
// the check on the result holds.
New<PbBuffer> pbJsonEncodeWithFlags(PbJsonValue* val, int64_t flags) {
    Ref<PbBuffer> result = pbJsonTryEncodeWithOptions(val, Ref(optionsWith(flags)));
    PB_CHECK( result );
    return result;
}

New<PbBuffer> pbJsonTryEncodeWithOptions(PbJsonValue* val, PbJsonOptions* opt) {
    PB_CHECK( val );
    PB_CHECK( opt );
    int64_t charset = pbJsonOptionsEncodeCharset(opt);
    int64_t flags = pbJsonOptionsEncodeCharsetFlags(opt);
    if (charset == PB_CHARSET_UTF_8 && !flags) return encodeUtf8(*val, opt);
    return pbCharsetTryConvertStringToBufferWithFlags(charset, Ref(pbJsonEncodeToStringWithOptions(val, opt)), flags);
}

New<PbBuffer> pb::writeStoreJson(PbStore* store) { return encodeUtf8(*store, Ref(pbJsonOptionsCreate())); }
