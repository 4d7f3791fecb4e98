/*
 * Checks names against two styles: capitals with underscores, as in PB_TRUE, and camel case, as in
 * pbNameOk. Three underscores in a row mark a private name, which passes just when the caller
 * allows it; pbNamePrivate finds such a name by checking it without that permission.
 */
#include "pb/base/text/pb_name.h"
#include <algorithm>
#include "pb/base/text/pb_string.h"

constexpr int64_t privateMarkLength = 3;  // "___"

static int64_t underscores(const uint32_t* ch, const uint32_t* end) {
    return std::find_if(ch, end, [](uint32_t next) { return next != '_'; }) - ch;
}

int pbNameUpperCaseOk(PbString* pbs, int allowPrivate) {
    PB_CHECK( pbs );
    const uint32_t* ch = pbStringBacking(pbs);
    const uint32_t* end = ch + pbStringLength(pbs);
    if (ch == end || !pb::isUpper(*ch)) return false;
    int separators = 0;
    while (ch < end) {
        if (pb::isUpper(*ch) || pb::isDigit(*ch)) {
            ++ch;
            continue;
        }
        // 0 for a character that is no underscore, which is refused below.
        int64_t length = underscores(ch, end);
        ++separators;
        // The mark may be the first or second separator: "PB_A___B" passes, "PB_A_B___C" does not.
        bool isPrivate = separators <= 2 && length == privateMarkLength;
        if (length != 1 && !(isPrivate && allowPrivate)) return false;
        ch += length;
        if (ch == end) return false;
    }
    return true;
}

int pbNameCamelCaseOk(PbString* pbs, int allowPrivate) {
    PB_CHECK( pbs );
    const uint32_t* ch = pbStringBacking(pbs);
    const uint32_t* end = ch + pbStringLength(pbs);
    if (ch == end || !pb::isLower(*ch)) return false;
    int capitals = 0;
    bool isPrivate = false;
    while (ch < end) {
        if (pb::isUpper(*ch) || pb::isLower(*ch) || pb::isDigit(*ch)) {
            if (pb::isUpper(*ch)) ++capitals;
            ++ch;
            continue;
        }
        // A single underscore is refused too. The mark may follow one capital at most:
        // "pbFormat___X" passes, "pbFormatFlags___X" does not.
        if (!allowPrivate || isPrivate || capitals > 1 || underscores(ch, end) != privateMarkLength) return false;
        isPrivate = true;
        ch += privateMarkLength;
        if (ch == end || !pb::isUpper(*ch)) return false;
    }
    return true;
}

int pbNameOk(PbString* pbs, int allowPrivate) {
    return pbNameUpperCaseOk(pbs, allowPrivate) || pbNameCamelCaseOk(pbs, allowPrivate);
}

int pbNamePrivate(PbString* pbs) {
    PB_CHECK( pbNameOk( pbs, PB_TRUE ) );
    return !pbNameOk(pbs, PB_FALSE);
}
