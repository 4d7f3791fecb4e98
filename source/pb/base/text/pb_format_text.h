// Private to the format language: a text under construction, to which the encoders add. It lives on one thread's stack,
// and takes memory from the heap only when it grows beyond 256 code points.
#pragma once
#include <algorithm>
#include "pb/base/text/pb_string_record.h"

namespace pb {
class FormatText {
    uint32_t small[256];
    uint32_t* chs = small;
    int64_t room = std::size(small);

public:
    int64_t length = 0;

    FormatText() {}

    FormatText(const FormatText&) = delete;

    ~FormatText() {
        if (chs != small) pbMemFree(chs);
    }

    // Makes the text longer by count code points, and returns where the caller must write them before it adds more.
    uint32_t* add(int64_t count) {
        if (count > room - length) grow(count);
        length += count;
        return chs + length - count;
    }

    void add(const uint32_t* source, int64_t count) { std::copy_n(source, count, add(count)); }

    // Adds the ASCII characters that a C string begins with, as far as there is room, and returns the rest. For a few
    // of them, this is faster than first finding their end.
    const char* addAscii(const char* source) {
        uint32_t* next = chs + length;
        for (uint32_t* end = chs + room; next < end && int8_t(*source) > 0; ++next) *next = uint8_t(*source++);
        length = next - chs;
        return source;
    }

    // Cuts the text from start on to "precision" code points (negative: no limit), then pads that part with blanks to
    // minWidth.
    void fit(int64_t start, int64_t precision, int64_t minWidth, int64_t flags) {
        if (precision >= 0 || minWidth != 0) cutAndPad(start, precision, minWidth, flags);
    }

    New<PbString> string() const {
        if (length == 0) return pbStringCreate();
        New<PbString> pbs = make<PbString>();
        std::copy_n(chs, length, pbs.obj->layOut(length));
        return pbs;
    }

private:
    void cutAndPad(int64_t start, int64_t precision, int64_t minWidth, int64_t flags);
    void grow(int64_t count);
};

// Interprets a format, as pb_format.h describes.
New<PbString> format(std::span<const uint32_t> fmt, va_list* args);

// These add what pbFormatEncodeBool, pbFormatEncodeInt and pbFormatEncodeReal return.
void addBool(FormatText& text, bool value, int64_t minWidth, int64_t flags);
void addInt(FormatText& text, int64_t value, int64_t base, int64_t minWidth, int64_t flags);
void addReal(FormatText& text, double value, int64_t base, int64_t minWidth, int64_t precision, int64_t flags);
}  // namespace pb
