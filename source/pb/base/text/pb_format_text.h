// Text under construction, which the encoders add to. It is on the stack as long as it is short.
#pragma once
#include <algorithm>
#include "pb/base/text/pb_string.h"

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

    // The place for more code points, which are to be written at once.
    uint32_t* add(int64_t count) {
        if (count > room - length) grow(count);
        length += count;
        return chs + length - count;
    }

    void add(const uint32_t* source, int64_t count) { std::copy_n(source, count, add(count)); }

    // Cuts what stands from start on to the precision, unless that is below 0, and pads it with blanks.
    void fit(int64_t start, int64_t precision, int64_t minWidth, int64_t flags) {
        if (precision >= 0 || minWidth != 0) cutAndPad(start, precision, minWidth, flags);
    }

    New<PbString> string() const { return pbStringCreateFromCharsCopy(chs, length); }

private:
    void cutAndPad(int64_t start, int64_t precision, int64_t minWidth, int64_t flags);
    void grow(int64_t count);
};

New<PbString> format(std::span<const uint32_t> fmt, va_list* args);

void addBool(FormatText& text, bool value, int64_t minWidth, int64_t flags);
void addInt(FormatText& text, int64_t value, int64_t base, int64_t minWidth, int64_t flags);
void addReal(FormatText& text, double value, int64_t base, int64_t minWidth, int64_t precision, int64_t flags);
}  // namespace pb
