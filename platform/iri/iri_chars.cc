#include "iri/iri_chars.h"
#include "pb/sys/pb_abort.h"

int iri___CharIsUcschar(uint32_t ch) {
    if (ch < 0x10000)
        return (ch >= 0xA0 && ch <= 0xD7FF) || (ch >= 0xF900 && ch <= 0xFDCF) || (ch >= 0xFDF0 && ch <= 0xFFEF);
    bool isTag = ch >= 0xE0000 && ch < 0xE1000;
    return ch < 0xF0000 && (ch & 0xFFFF) <= 0xFFFD && !isTag;
}

int64_t iri___SkipPort(const uint32_t* chs, int64_t length) {
    PB_CHECK( length >= 0 );
    PB_CHECK( chs || length == 0 );
    int64_t count = 0;
    while (count < length && pb::isDigit(chs[count])) ++count;
    return count;
}
