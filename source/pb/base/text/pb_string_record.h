// The record of a string, for code of module pb that compares many strings and cannot afford a call for each. Everybody
// else uses pb_string.h. Only the sole holder of a string may call the functions that change it.
#pragma once
#include <algorithm>
#include <cstring>
#include <cwchar>
#include "pb/base/text/pb_string.h"
#include "pb/sys/pb_int.h"

constexpr int64_t PB_STRING_FSPACE = 32;  // free slots before the text in a new block
constexpr int64_t inlineSlots = 64;       // slots in the object itself
constexpr int64_t shortLength = 0xFFFF;   // a longer text grows in larger steps

// The free slots after the text in a new block.
constexpr int64_t backSlack(int64_t length) { return length <= shortLength ? 32 : 0x20000; }

// The text lies in an array of slots, with free slots before and after it so that both ends can grow.
struct PbString : pb::Object<PbString, pb___sort_PB_STRING> {
    int64_t length = 0;
    int64_t fspace = 0;            // free slots before the text
    int64_t bspace = inlineSlots;  // free slots after it
    uint32_t* chars = slots;       // the array: the slots below, or a block from pbMemAlloc
    uint32_t slots[inlineSlots];

    PbString() {}

    PbString(const PbString& other) : Object(other) { std::copy_n(other.text(), other.length, layOut(other.length)); }

    ~PbString() {
        if (!isInline()) pbMemFree(chars);
    }

    // Most texts are short, or differ at their beginning. Those are compared without a call.
    [[gnu::always_inline]] std::strong_ordering operator<=>(const PbString& other) const {
        constexpr int64_t step = 4;
        const uint32_t* own = text();
        const uint32_t* others = other.text();
        int64_t common = std::min(length, other.length);
        if (common > 4 * step) {
            for (int64_t i = 0; i < step; ++i)
                if (own[i] != others[i]) return own[i] <=> others[i];
            return compareLong(other);
        }

        if (common > 0 && own[0] != others[0]) return own[0] <=> others[0];
        int64_t i = 0;
        while (common - i >= step && memcmp(own + i, others + i, step * sizeof *own) == 0) i += step;
        for (; i < common; ++i)
            if (own[i] != others[i]) return own[i] <=> others[i];
        return length <=> other.length;
    }

    [[gnu::noinline]] std::strong_ordering compareLong(const PbString& other) const {
        auto* own = reinterpret_cast<const wchar_t*>(text());
        auto* others = reinterpret_cast<const wchar_t*>(other.text());
        int order = wmemcmp(own, others, size_t(std::min(length, other.length)));
        return order ? order <=> 0 : length <=> other.length;
    }

    New<PbString> toString() const { return New(pb::retain(const_cast<PbString*>(this))); }

    bool isInline() const { return chars == slots; }

    uint32_t* text() const { return chars + fspace; }

    void use(uint32_t* block, int64_t front, int64_t newLength, int64_t back) {
        chars = block;
        fspace = front;
        length = newLength;
        bspace = back;
        int64_t size = isInline() ? 0 : (front + newLength + back) * int64_t(sizeof(uint32_t));
        dbgAllocationSize.store(size, std::memory_order_relaxed);
    }

    // Adds count of the free slots after the text to it, and returns the first of them.
    uint32_t* takeBack(int64_t count) {
        length += count;
        bspace -= count;
        return text() + length - count;
    }

    // Makes room for a new text of this length, which the caller writes. The caller also frees the previous block.
    uint32_t* layOut(int64_t newLength) {
        if (newLength <= inlineSlots) use(slots, 0, newLength, inlineSlots - newLength);
        else useNewBlock(newLength);
        return text();
    }

    void useNewBlock(int64_t newLength) {
        int64_t spare = PB_STRING_FSPACE + backSlack(newLength);
        PB_CHECK( PB_INT_ADD_OK( newLength, spare ) );
        void* block = pbMemAllocN(newLength + spare, sizeof(uint32_t));
        use(static_cast<uint32_t*>(block), PB_STRING_FSPACE, newLength, backSlack(newLength));
    }
};
