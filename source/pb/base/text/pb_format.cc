#include "pb/base/text/pb_format.h"
#include <cstring>
#include "pb/base/text/pb_format_text.h"

namespace {
class Interpreter {
    const uint32_t* fmt;
    int64_t fmtLength;
    int64_t pos = 0;
    va_list* args;
    pb::FormatText text;

    // The conversion that is being read.
    int64_t flags;
    int64_t hashes;  // how many "#" flags it has
    int64_t width;
    int64_t precision;  // -1 if not given
    int64_t base;       // -1 if not given
    bool isReleasing;

public:
    Interpreter(const uint32_t* fmt, int64_t fmtLength, va_list* args) : fmt(fmt), fmtLength(fmtLength), args(args) {}

    New<PbString> run() {
        bool fmtContainsConversion = false;
        while (true) {
            const uint32_t* percent = std::find(fmt + pos, fmt + fmtLength, '%');
            text.add(fmt + pos, percent - (fmt + pos));
            pos = percent - fmt + 1;
            if (pos > fmtLength) break;
            readDirective();
            fmtContainsConversion |= convert();
        }
        PB_CHECK_MESSAGE("A format string must contain at least a single conversion.", fmtContainsConversion);
        return text.string();
    }

private:
    uint32_t next() {
        PB_CHECK_MESSAGE("missing conversion", pos < fmtLength);
        return fmt[pos];
    }

    bool skip(uint32_t ch) {
        bool isNext = next() == ch;
        pos += isNext;
        return isNext;
    }

    int64_t integer() { return va_arg(*args, int64_t); }

    void readDirective() {
        flags = 0;
        hashes = 0;
        width = 0;
        precision = -1;
        base = -1;
        isReleasing = false;
        while (readFlag()) ++pos;
        if (hashes == 1) flags |= PB_FORMAT_FLAG_BASEMNEMONIC;
        if (hashes == 2) flags |= PB_FORMAT_FLAG_BASENUMERIC;
        if (next() >= 'A' && next() <= 'z') return;  // the usual case: the letter follows at once
        width = readNumber(0);
        if (skip('.')) precision = readNumber(-1);
        if (skip('!')) base = readNumber(10);
    }

    bool readFlag() {
        switch (next()) {
            case '-': flags |= PB_FORMAT_FLAG_LEFTALIGN; break;
            case '0': flags |= PB_FORMAT_FLAG_ZEROPAD; break;
            case '_': flags |= PB_FORMAT_FLAG_NOSIGN; break;
            case '+': flags |= PB_FORMAT_FLAG_PLUSPOS; break;
            case ' ': flags |= PB_FORMAT_FLAG_BLANKPOS; break;
            case '^': flags |= PB_FORMAT_FLAG_UPPERCASE; break;
            case '\'': flags |= PB_FORMAT_FLAG_BASEDECIMAL; break;
            case '#': ++hashes; break;
            case '~': isReleasing = true; break;
            default: return false;
        }
        return true;
    }

    int64_t readNumber(int64_t none) {
        if (skip('*')) return integer();
        int64_t number;
        int64_t length;
        if (!pbFormatTryDecodeIntChars(fmt + pos, fmtLength - pos, 10, &number, &length)) return none;
        pos += length;
        return number;
    }

    // Adds the text of the conversion letter at pos. Returns false for "%%", which does not count as a conversion.
    bool convert() {
        uint32_t conversion = next();
        if (base == -1) base = conversion == 'X' ? 16 : 10;
        switch (conversion) {
            case '%':
                ++pos;
                if (!hashes) *text.add(1) = '%';
                return hashes > 0;
            case 'b': pb::addBool(text, va_arg(*args, int), width, flags); break;
            case 'c': addChar(uint32_t(va_arg(*args, int))); break;
            case 'i':
            case 'X': pb::addInt(text, integer(), base, width, flags); break;
            case 'A': addAligned(integer()); break;
            case 'r': pb::addReal(text, va_arg(*args, double), base, width, precision, flags); break;
            case 'o':
            case 's': addObject(va_arg(*args, PbObj*)); break;
            case 'm': addRun(); break;
            case 'l':
                ++pos;
                addForeign(next());
                break;
            default: PB_CHECK_MESSAGE("invalid conversion", false);
        }
        ++pos;
        return true;
    }

    void addChar(uint32_t ch) {
        PB_CHECK( PB_CHAR_OK( ch ) );
        *text.add(1) = ch;
        text.fit(text.length - 1, -1, width, flags);
    }

    // Pads the value with zeros to the width of the largest expected number, which is given as the precision.
    void addAligned(int64_t value) {
        PB_CHECK( value >= 0 );
        if (precision == -1) precision = INT64_MAX;
        PB_CHECK( precision >= 0 );
        PB_CHECK( value <= precision );
        flags &= ~(PB_FORMAT_FLAG_LEFTALIGN | PB_FORMAT_FLAG_ZEROPAD);
        int64_t start = text.length;
        pb::addInt(text, precision, base, 0, flags);
        width = std::max(width, text.length - start);
        text.length = start;
        pb::addInt(text, value, base, width, flags | PB_FORMAT_FLAG_ZEROPAD);
    }

    void addRun() {
        PB_CHECK( width >= 0 );
        if (precision == -1) precision = '\t';
        PB_CHECK( PB_CHAR_OK( precision ) );
        std::fill_n(text.add(width), width, uint32_t(precision));
    }

    void addObject(PbObj* obj) {
        if (!obj) {
            addNull();
            return;
        }
        if (pbObjSort(obj) == pbStringSort()) addString(pbStringFrom(obj));
        else addString(Ref(pbObjToString(obj)));
        if (isReleasing) pbObjRelease(obj);
    }

    void addString(PbString* string) {
        int64_t start = text.length;
        text.add(pbStringBacking(string), pbStringLength(string));
        text.fit(start, precision, width, flags);
    }

    void addNull() {
        int64_t start = text.length;
        if (!hashes) std::copy_n("null", 4, text.add(4));
        text.fit(start, precision, width, flags);
    }

    // Adds a UTF-8 or wide text. kind is the letter after the "l".
    void addForeign(uint32_t kind) {
        PB_CHECK_MESSAGE("invalid conversion", kind == 'c' || kind == 'C' || kind == 'w' || kind == 'W');
        void* source = va_arg(*args, void*);
        int64_t length = kind == 'C' || kind == 'W' ? integer() : -1;
        if (!source) {
            addNull();
            return;
        }
        int64_t start = text.length;
        if (kind == 'c' || kind == 'C') addUtf8(static_cast<char*>(source), length);
        else addWide(static_cast<wchar_t*>(source), length);
        text.fit(start, precision, width, flags);
        if (isReleasing) pbMemFree(source);
    }

    void addUtf8(const char* source, int64_t length) {
        if (length == -1) {
            source = text.addAscii(source);
            if (!*source) return;
            length = int64_t(strlen(source));
        }
        uint32_t* to = text.add(length);  // at most one code point for each byte
        text.length += pbCharsConvertFromCstr(to, length, source, length) - length;
    }

    void addWide(const wchar_t* source, int64_t length) {
        if (length == -1) length = int64_t(wcslen(source));
        pbCharsConvertFromWcstr(text.add(length), length, source, length);
    }
};
}  // namespace

New<PbString> pb::format(std::span<const uint32_t> fmt, va_list* args) {
    return Interpreter(fmt.data(), std::ssize(fmt), args).run();
}

New<PbString> pb___FormatArgList(PbString* fmt, va_list* args) {
    PB_CHECK( fmt );
    PB_CHECK( args );
    return pb::format(pb::chars(fmt), args);
}
