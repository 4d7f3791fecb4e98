/*
 * Builds and edits strings of code points that lie in one run of slots, either inside the object
 * or in a block of their own, with fspace free slots before the text and bspace behind it. The
 * creators check their input, lay out a new string and fill it. The insert, prepend and append
 * functions end in insert, apart from a short cut for appending; it opens a gap in place or, if
 * the string is shared or is its own source, builds a new one. Deleting turns slots at the ends
 * into free ones, and compact gives up the block when too many have gathered. pb___StringStartup
 * has to come first, since creating and clearing rely on the shared empty string.
 */
#include "pb/base/text/pb_string.h"
#include <malloc.h>
#include <algorithm>
#include <bit>
#include "pb/base/text/pb_string_record.h"
#include "pb/charset/pb_utf8_text.h"
#include "pb/sys/pb_int.h"
#include "pb/sys/pb_pointer.h"

PB_DEFINE_TYPE(PbString, pbString, pb, PB_STRING);

// Null until pb___StringStartup has run, and handed out by pbStringCreate without a test.
static PbString* emptyString;

void pb___StringStartup() {
    static PbString* const immortal = pb::makeImmortal(pb::make<PbString>());  // made once, for all later starts too
    emptyString = immortal;
}

void pb___StringShutdown() { pb::drop(emptyString); }

// An empty range at the very end passes: offset 5 and count 0 in a text of length 5. The test for
// overflow has to precede the sum, because a signed overflow is undefined and a wrapped, negative
// sum would pass the last test.
static void checkRange(PbString* src, int64_t offset, int64_t count) {
    PB_CHECK( src );
    PB_CHECK( offset >= 0 );
    PB_CHECK( count >= 0 );
    PB_CHECK( PB_INT_ADD_OK( offset, count ) );
    PB_CHECK( offset + count <= src->length );
}

// Callers that work out src->length - count run this first, so that src is known not to be null
// when its length is read.
static void checkCount(PbString* src, int64_t count) {
    PB_CHECK( src );
    PB_CHECK( count >= 0 );
    PB_CHECK( count <= src->length );
}

// A null array is accepted if its length is 0.
static void checkChars(const uint32_t* chs, int64_t chsLength) {
    PB_CHECK( chsLength >= 0 );
    PB_CHECK( chsLength == 0 || chs );
    PB_CHECK( pbCharsAllOk( chs, chsLength ) );
}

New<PbString> pbStringCreate() { return New(emptyString); }

New<PbString> pbStringCreateFrom(PbString* src) {
    PB_CHECK( src );
    return pb::make<PbString>(*src);
}

// convert(dest, destLength) writes what fits, and returns the length of the whole text.
static New<PbString> createConverted(auto convert) {
    Ref<PbString> pbs = pb::make<PbString>();
    // The first call writes straight into the object's own slots and reports the full length. A
    // text of 10 code points is then complete, as layOut leaves it where it stands. One of 1000
    // gets a block, and is converted a second time from its beginning.
    int64_t length = convert(pbs->slots, inlineSlots);
    uint32_t* dest = pbs->layOut(length);
    if (!pbs->isInline()) {
        length = convert(dest, length);
        // Both conversions must agree on the length, or some slots of the block would be left
        // unwritten.
        PB_CHECK( length == pbs->length );
    }
    return pbs;
}

New<PbString> pbStringCreateFromAscii(const char* text, int64_t length) {
    // char may be signed. Read as uint8_t, the byte 0xE9 is 233 and not -23.
    auto* bytes = reinterpret_cast<const uint8_t*>(text);
    return createConverted([=](auto... dest) { return pbCharsConvertFromAscii(dest..., bytes, length); });
}

New<PbString> pbStringCreateFromCstr(const char* text, int64_t length) {
    constexpr int64_t longText = 256;  // up to here, createConverted is faster
    // A length of -1 fails this test too, so a text that runs up to its NUL takes the general
    // route however long it is.
    if (text && length > longText) {
        Ref<PbString> pbs = pb::tryCreateFromUtf8(reinterpret_cast<const uint8_t*>(text), length);
        // On null, createConverted below starts again from the beginning of the text.
        if (pbs) return pbs;
    }
    return createConverted([=](auto... dest) { return pbCharsConvertFromCstr(dest..., text, length); });
}

New<PbString> pbStringCreateFromUtf8(const char* text, int64_t length) { return pbStringCreateFromCstr(text, length); }

New<PbString> pbStringCreateFromWcstr(const wchar_t* text, int64_t length) {
    return createConverted([=](auto... dest) { return pbCharsConvertFromWcstr(dest..., text, length); });
}

New<PbString> pbStringCreateFromCharsCopy(const uint32_t* chs, int64_t chsLength) {
    checkChars(chs, chsLength);
    if (chsLength == 0) return pbStringCreate();
    Ref<PbString> pbs = pb::make<PbString>();
    std::copy_n(chs, chsLength, pbs->layOut(chsLength));
    return pbs;
}

New<PbString> pbStringCreateFromCharsUse(uint32_t* chs, int64_t chsLength) {
    checkChars(chs, chsLength);
    if (chsLength == 0) return pbStringCreate();
    Ref<PbString> pbs = pb::make<PbString>();
    // The string adopts the block with no free slots at either end. The next insertion in place
    // therefore goes through makeRoom, which may reallocate or free the block, so the caller must
    // not use chs any more.
    pbs->use(chs, 0, chsLength, 0);
    return pbs;
}

New<PbString> pbStringCreateFromLeading(PbString* src, int64_t count) {
    checkCount(src, count);
    return pbStringCreateFromInner(src, 0, count);
}

New<PbString> pbStringCreateFromTrailing(PbString* src, int64_t count) {
    checkCount(src, count);
    return pbStringCreateFromInner(src, src->length - count, count);
}

New<PbString> pbStringCreateFromInner(PbString* src, int64_t offset, int64_t count) {
    checkRange(src, offset, count);
    Ref<PbString> pbs = pb::make<PbString>();
    std::copy_n(src->text() + offset, count, pbs->layOut(count));
    return pbs;
}

// Writes src->length - count code points, for which dest must have room. With the text "abcdef",
// offset 2 and count 3, it writes "ab" and then "f".
static void copyOuter(PbString* src, int64_t offset, int64_t count, uint32_t* dest) {
    dest = std::copy_n(src->text(), offset, dest);
    std::copy(src->text() + offset + count, src->text() + src->length, dest);
}

New<PbString> pbStringCreateFromOuter(PbString* src, int64_t offset, int64_t count) {
    checkRange(src, offset, count);
    Ref<PbString> pbs = pb::make<PbString>();
    copyOuter(src, offset, count, pbs->layOut(src->length - count));
    return pbs;
}

int64_t pbStringLength(PbString* pbs) {
    PB_CHECK( pbs );
    return pbs->length;
}

const uint32_t* pbStringBacking(PbString* pbs) {
    PB_CHECK( pbs );
    return pbs->text();
}

uint32_t* pbStringMutableBacking(Ref<PbString>* pbs) { return PB_EDIT( pbs ).text(); }

uint32_t pbStringCharAt(PbString* pbs, int64_t idx) {
    PB_CHECK( pbs );
    PB_CHECK( idx >= 0 );
    PB_CHECK( idx < pbs->length );
    return pbs->text()[idx];
}

// For an insertion that fits into the free slots: how many of them it takes from before the text, which is how far the
// part before idx moves to the left. A negative result moves it to the right and leaves more slots in front.
static int64_t takenFromFront(PbString* pbs, int64_t idx, int64_t count) {
    // The whole text moves to the start of the slots, and all that is free ends up behind it. With
    // 4 slots in front, 1 behind and a count of 3, the text moves left by 4, and 2 free slots
    // remain at the back.
    if (idx == pbs->length) return pbs->fspace;
    // The slots behind the text are used first, and the front gives only what they lack: a count
    // of 5 with 3 slots behind takes 2 from the front.
    if (idx > 0) return std::max(count - pbs->bspace, int64_t(0));
    if (count <= pbs->fspace) return count;
    // With 2 slots in front, 10 behind and a count of 4, the spare is 8 and the result is 2 - 4 =
    // -2. That leaves 4 free slots on each side.
    int64_t spare = pbs->fspace + pbs->bspace - count;
    return pbs->fspace - spare / 2;  // keeps half of the spare slots in front, for further prepending
}

// A short text claims only 32 more slots at a time. So that appending need not go to the allocator each time, its block
// is made up to twice as large as what it has claimed. Memory reports count only the claimed slots.
static uint32_t* grown(uint32_t* optionalBlock, int64_t slotCount) {
    // The usable size is in bytes and can exceed what the string has claimed, so a block may serve
    // a larger claim without moving.
    if (optionalBlock && int64_t(malloc_usable_size(optionalBlock) / sizeof(uint32_t)) >= slotCount)
        return optionalBlock;
    // If 96 slots still count as short, the block gets 128, and a later claim of up to 128 is met
    // by the test above.
    if (slotCount <= shortLength) slotCount = int64_t(std::bit_ceil(uint64_t(slotCount)));
    return static_cast<uint32_t*>(pbMemReallocN(optionalBlock, slotCount, sizeof(uint32_t)));
}

// Opens a gap of count code points at idx, in a string that nobody else holds. It uses the free slots if there are
// enough, and otherwise a larger block. An append does not use the free slots at the front of a block: the block grows.
static uint32_t* makeRoom(PbString* pbs, int64_t idx, int64_t count) {
    PB_CHECK( PB_INT_ADD_OK( pbs->length, count ) );
    int64_t newLength = pbs->length + count;
    int64_t tail = pbs->length - idx;
    bool isAppend = idx > 0 && tail == 0;
    uint32_t* old = pbs->text();
    uint32_t* oldBlock = pbs->isInline() ? nullptr : pbs->chars;
    if (count <= pbs->bspace + (isAppend && oldBlock ? 0 : pbs->fspace)) {
        // The free slots in front and behind shrink by count in total. Both fields are set before
        // text() is called again, since it then yields the new start of the text.
        int64_t fromFront = takenFromFront(pbs, idx, count);
        pbs->fspace -= fromFront;
        pbs->bspace -= count - fromFront;
        pbs->length = newLength;
        // The part before the gap moves left, so a forward copy is right even where old and new
        // places overlap. A negative fromFront occurs only with idx 0, when there is nothing to
        // copy here.
        if (fromFront) std::copy_n(old, idx, pbs->text());
        // The part behind the gap moves right by count - fromFront, and must be copied from its
        // end so that it does not overwrite itself.
        if (fromFront != count) std::copy_backward(old + idx, old + idx + tail, pbs->text() + newLength);
    } else if (isAppend) {
        int64_t front = pbs->fspace;
        int64_t back = backSlack(newLength);
        PB_CHECK( PB_INT_ADD_OK( newLength, front + back ) );
        // The number of slots in front stays the same, so after a reallocation the text already
        // stands in its place. Only a text from the object's own slots has to be copied, and use
        // must leave those slots intact until then. A former block may be gone by now, so old is
        // not read in that case.
        pbs->use(grown(oldBlock, newLength + front + back), front, newLength, back);
        if (!oldBlock) std::copy_n(old, idx, pbs->text());
    } else {
        // The old block is freed only after both parts have been copied out of it. The gap between
        // them is left for the caller to fill.
        pbs->useNewBlock(newLength);
        std::copy_n(old, idx, pbs->text());
        std::copy_n(old + idx, tail, pbs->text() + idx + count);
        pbMemFree(oldBlock);
    }
    return pbs->text() + idx;
}

// Inserts count code points, which fill(room) writes. If it reads them from a text, that is given as the source (else
// null), since it may be the string's own. That string, like one that others hold, stays as it is until a new one is
// complete.
static void insert(Ref<PbString>* dest, int64_t idx, const void* source, int64_t count, auto fill) {
    PB_CHECK( dest );
    PB_CHECK( *dest );
    PB_CHECK( idx >= 0 );
    PB_CHECK( idx <= (*dest)->length );
    // Returns before any copy is made, so a shared string stays shared if there is nothing to
    // insert.
    if (count == 0) return;
    PbString* old = *dest;
    if (old->retainCount <= 1 && !pb::pointsInto(source, old->text(), old->text() + old->length)) {
        // takeBack needs no test for overflow, as the new text fits into slots that already exist.
        bool isFittingAppend = idx == old->length && count <= old->bspace;  // the usual case
        fill(isFittingAppend ? old->takeBack(count) : makeRoom(old, idx, count));
        return;
    }
    PB_CHECK( PB_INT_ADD_OK( old->length, count ) );
    // The assignment to *dest comes last because it gives up the reference to the old string, from
    // which fill and both copies still read.
    Ref<PbString> pbs = pb::make<PbString>();
    uint32_t* text = pbs->layOut(old->length + count);
    std::copy_n(old->text(), idx, text);
    fill(text + idx);
    std::copy(old->text() + idx, old->text() + old->length, text + idx + count);
    *dest = pbs;
}

[[gnu::noinline]] void pbStringInsert(Ref<PbString>* dest, int64_t idx, PbString* src) {
    PB_CHECK( src );
    pbStringInsertInner(dest, idx, src, 0, src->length);
}

void pbStringInsertLeading(Ref<PbString>* dest, int64_t idx, PbString* src, int64_t count) {
    checkCount(src, count);
    pbStringInsertInner(dest, idx, src, 0, count);
}

void pbStringInsertTrailing(Ref<PbString>* dest, int64_t idx, PbString* src, int64_t count) {
    checkCount(src, count);
    pbStringInsertInner(dest, idx, src, src->length - count, count);
}

void pbStringInsertInner(Ref<PbString>* dest, int64_t idx, PbString* src, int64_t offset, int64_t count) {
    checkRange(src, offset, count);
    // The start of the whole source text is passed for the comparison, whatever the offset, so
    // inserting a string into itself is recognized for every range.
    insert(dest, idx, src->text(), count, [=](uint32_t* room) { std::copy_n(src->text() + offset, count, room); });
}

void pbStringInsertOuter(Ref<PbString>* dest, int64_t idx, PbString* src, int64_t offset, int64_t count) {
    checkRange(src, offset, count);
    insert(dest, idx, src->text(), src->length - count, [=](uint32_t* room) { copyOuter(src, offset, count, room); });
}

void pbStringInsertChars(Ref<PbString>* dest, int64_t idx, const uint32_t* chs, int64_t chsLength) {
    checkChars(chs, chsLength);
    insert(dest, idx, chs, chsLength, [=](uint32_t* room) { std::copy_n(chs, chsLength, room); });
}

[[gnu::noinline]] void pbStringInsertChar(Ref<PbString>* dest, int64_t idx, uint32_t ch) {
    PB_CHECK( PB_CHAR_OK( ch ) );
    insert(dest, idx, nullptr, 1, [=](uint32_t* room) { *room = ch; });
}

void pbStringInsertCharRun(Ref<PbString>* dest, int64_t idx, uint32_t ch, int64_t count) {
    PB_CHECK( count >= 0 );
    // With a count of 0 the code point is never written, so it is not tested.
    PB_CHECK( count == 0 || PB_CHAR_OK( ch ) );
    insert(dest, idx, nullptr, count, [=](uint32_t* room) { std::fill_n(room, count, ch); });
}

void pbStringInsertCstr(Ref<PbString>* dest, int64_t idx, const char* text, int64_t length) {
    // The first call has no room to write to and only measures; the second one fills exactly the
    // gap that was opened for that count.
    int64_t count = pbCharsConvertFromCstr(nullptr, 0, text, length);
    insert(dest, idx, text, count, [=](uint32_t* room) { pbCharsConvertFromCstr(room, count, text, length); });
}

void pbStringInsertWcstr(Ref<PbString>* dest, int64_t idx, const wchar_t* text, int64_t length) {
    int64_t count = pbCharsConvertFromWcstr(nullptr, 0, text, length);
    insert(dest, idx, text, count, [=](uint32_t* room) { pbCharsConvertFromWcstr(room, count, text, length); });
}

void pbStringInsertObj(Ref<PbString>* dest, int64_t idx, PbObj* obj) {
    // The temporary Ref holds the text until pbStringInsert has returned.
    pbStringInsert(dest, idx, Ref(pbObjToString(obj)));
}

// The append functions read the length before insert can test dest, so the tests are needed here
// as well. The result is the length before the insertion, even if the source is the destination
// itself.
static int64_t endOf(Ref<PbString>* dest) {
    PB_CHECK( dest );
    PB_CHECK( *dest );
    return (*dest)->length;
}

// Prepending inserts at index 0, where a string that the caller alone holds need not move its text
// as long as fspace suffices.
void pbStringPrepend(Ref<PbString>* dest, PbString* src) { pbStringInsert(dest, 0, src); }

void pbStringPrependLeading(Ref<PbString>* dest, PbString* src, int64_t count) {
    pbStringInsertLeading(dest, 0, src, count);
}

void pbStringPrependTrailing(Ref<PbString>* dest, PbString* src, int64_t count) {
    pbStringInsertTrailing(dest, 0, src, count);
}

void pbStringPrependInner(Ref<PbString>* dest, PbString* src, int64_t offset, int64_t count) {
    pbStringInsertInner(dest, 0, src, offset, count);
}

void pbStringPrependOuter(Ref<PbString>* dest, PbString* src, int64_t offset, int64_t count) {
    pbStringInsertOuter(dest, 0, src, offset, count);
}

void pbStringPrependChars(Ref<PbString>* dest, const uint32_t* chs, int64_t chsLength) {
    pbStringInsertChars(dest, 0, chs, chsLength);
}

void pbStringPrependChar(Ref<PbString>* dest, uint32_t ch) { pbStringInsertChar(dest, 0, ch); }

void pbStringPrependCharRun(Ref<PbString>* dest, uint32_t ch, int64_t count) {
    pbStringInsertCharRun(dest, 0, ch, count);
}

void pbStringPrependCstr(Ref<PbString>* dest, const char* text, int64_t length) {
    pbStringInsertCstr(dest, 0, text, length);
}

void pbStringPrependWcstr(Ref<PbString>* dest, const wchar_t* text, int64_t length) {
    pbStringInsertWcstr(dest, 0, text, length);
}

void pbStringPrependObj(Ref<PbString>* dest, PbObj* obj) { pbStringInsertObj(dest, 0, obj); }

// Most texts are built by appending to a string that nobody else holds and that has enough room. Returns that string,
// or null. All else stands in functions of its own, so that this fast path needs no stack frame.
static PbString* withRoomAtEnd(Ref<PbString>* dest, int64_t count) {
    if (!dest || !*dest) return nullptr;
    PbString* pbs = *dest;
    return count <= pbs->bspace && pbs->retainCount == 1 ? pbs : nullptr;
}

[[gnu::noinline]] static void insertAtEnd(Ref<PbString>* dest, PbString* src) {
    PB_CHECK( src );
    pbStringInsert(dest, endOf(dest), src);
}

[[gnu::noinline]] static void insertCharAtEnd(Ref<PbString>* dest, uint32_t ch) {
    pbStringInsertChar(dest, endOf(dest), ch);
}

void pbStringAppend(Ref<PbString>* dest, PbString* src) {
    PbString* pbs = src ? withRoomAtEnd(dest, src->length) : nullptr;
    if (!pbs) return insertAtEnd(dest, src);
    // Read before takeBack, because src may be the destination itself, whose length takeBack
    // changes. The old text and the newly taken slots do not overlap, so even then a plain copy
    // works.
    int64_t count = src->length;
    std::copy_n(src->text(), count, pbs->takeBack(count));
}

void pbStringAppendChar(Ref<PbString>* dest, uint32_t ch) {
    PbString* pbs = withRoomAtEnd(dest, 1);
    // A code point that is not allowed goes the slow way too, where pbStringInsertChar refuses it.
    if (!pbs || !PB_CHAR_OK(ch)) return insertCharAtEnd(dest, ch);
    *pbs->takeBack(1) = ch;
}

void pbStringAppendLeading(Ref<PbString>* dest, PbString* src, int64_t count) {
    pbStringInsertLeading(dest, endOf(dest), src, count);
}

void pbStringAppendTrailing(Ref<PbString>* dest, PbString* src, int64_t count) {
    pbStringInsertTrailing(dest, endOf(dest), src, count);
}

void pbStringAppendInner(Ref<PbString>* dest, PbString* src, int64_t offset, int64_t count) {
    pbStringInsertInner(dest, endOf(dest), src, offset, count);
}

void pbStringAppendOuter(Ref<PbString>* dest, PbString* src, int64_t offset, int64_t count) {
    pbStringInsertOuter(dest, endOf(dest), src, offset, count);
}

void pbStringAppendChars(Ref<PbString>* dest, const uint32_t* chs, int64_t chsLength) {
    pbStringInsertChars(dest, endOf(dest), chs, chsLength);
}

void pbStringAppendCharRun(Ref<PbString>* dest, uint32_t ch, int64_t count) {
    pbStringInsertCharRun(dest, endOf(dest), ch, count);
}

void pbStringAppendCstr(Ref<PbString>* dest, const char* text, int64_t length) {
    pbStringInsertCstr(dest, endOf(dest), text, length);
}

void pbStringAppendWcstr(Ref<PbString>* dest, const wchar_t* text, int64_t length) {
    pbStringInsertWcstr(dest, endOf(dest), text, length);
}

void pbStringAppendObj(Ref<PbString>* dest, PbObj* obj) { pbStringInsertObj(dest, endOf(dest), obj); }

void pbStringSetCharAt(Ref<PbString>* pbs, int64_t idx, uint32_t ch) {
    PB_CHECK( pbs );
    PB_CHECK( *pbs );
    PB_CHECK( idx >= -1 );
    PB_CHECK( idx <= (*pbs)->length );
    PB_CHECK( PB_CHAR_OK( ch ) );
    // In a text of length 3, an idx of -1 inserts at 0 and an idx of 3 inserts at the end, while 0
    // to 2 overwrite. In an empty string, 0 and -1 both insert.
    if (idx == -1 || idx == (*pbs)->length) pbStringInsertChar(pbs, std::max(idx, int64_t(0)), ch);
    else pb::edit(pbs).text()[idx] = ch;
}

// If too many slots are free, lays the text out afresh as in a new string.
static void compact(PbString& pbs) {
    // Allowing twice the usual slack keeps a series of small deletions from copying the text each
    // time.
    bool isTight = pbs.fspace <= 2 * PB_STRING_FSPACE && pbs.bspace <= 2 * backSlack(pbs.length);
    if (pbs.isInline() || isTight) return;
    uint32_t* oldBlock = pbs.chars;
    uint32_t* old = pbs.text();
    // The old start is fetched beforehand, since layOut changes the fields from which text()
    // derives it. layOut does not free the former block, so that is done here, after the copy.
    std::copy_n(old, pbs.length, pbs.layOut(pbs.length));
    pbMemFree(oldBlock);
}

void pbStringDelInner(Ref<PbString>* pbs, int64_t offset, int64_t count) {
    PB_CHECK( pbs );
    checkRange(*pbs, offset, count);
    if (count == 0) return;
    // Handled before pb::edit, which would copy a shared text only for it to be thrown away.
    if (count == (*pbs)->length) {
        pbStringClear(pbs);
        return;
    }
    PbString& own = pb::edit(pbs);
    uint32_t* text = own.text();
    own.length -= count;
    if (offset == 0) {
        // Nothing is moved: the text simply begins count slots later.
        own.fspace += count;
    } else {
        own.bspace += count;
        // The length is already the new one, so length - offset is the size of the tail. Removing
        // 2 code points at offset 1 from "abcdef" moves 3 of them from index 3 to index 1, giving
        // "adef". The tail moves left, so a forward copy may overlap.
        std::copy_n(text + offset + count, own.length - offset, text + offset);
    }
    compact(own);
}

void pbStringDelOuter(Ref<PbString>* pbs, int64_t offset, int64_t count) {
    PB_CHECK( pbs );
    checkRange(*pbs, offset, count);
    if (count == 0) {
        pbStringClear(pbs);
        return;
    }
    // Nothing is to be removed, so a shared string need not be copied.
    if (count == (*pbs)->length) return;
    PbString& own = pb::edit(pbs);
    // No code point moves; only the borders do. Keeping 5 of 10 from offset 2 adds 2 free slots in
    // front and 3 behind. The length must be set last, as the sum for bspace needs the old one.
    own.fspace += offset;
    own.bspace += own.length - offset - count;
    own.length = count;
    compact(own);
}

void pbStringDelLeading(Ref<PbString>* pbs, int64_t count) {
    PB_CHECK( pbs );
    PB_CHECK( *pbs );
    // A negative count is caught by checkRange, which pbStringDelInner calls.
    PB_CHECK( count <= (*pbs)->length );
    pbStringDelInner(pbs, 0, count);
}

void pbStringDelTrailing(Ref<PbString>* pbs, int64_t count) {
    PB_CHECK( pbs );
    PB_CHECK( *pbs );
    PB_CHECK( count >= 0 );
    PB_CHECK( count <= (*pbs)->length );
    pbStringDelInner(pbs, (*pbs)->length - count, count);
}

// Gives up the reference instead of emptying the string. Other holders keep their text, and the
// free slots are not kept for later appending.
void pbStringClear(Ref<PbString>* pbs) {
    PB_CHECK( pbs );
    PB_CHECK( *pbs );
    *pbs = pbStringCreate();
}

void pbStringSanitize(Ref<PbString>* pbs) {
    PbString& own = PB_EDIT( pbs );
    // Source and destination are the same slots, which works because the result is never longer
    // than the text. Whatever it falls short by is added to bspace before the length is replaced:
    // 4 code points with one surrogate pair become 3, and one more slot is free.
    int64_t length = pbCharsSanitize(own.text(), own.length, own.text(), own.length);
    own.bspace += own.length - length;
    own.length = length;
    compact(own);
}
