// Gigabytes of encoded text a second, decoded into a string and encoded again, beside iconv and ICU on the same
// texts. Ours makes its result anew each time, the others have their memory ready. ICU's strings are UTF-16.
#include <iconv.h>
#ifdef HAS_ICU
#include <unicode/ucnv.h>
#endif
#include <algorithm>
#include <cstdio>
#include <string>
#include <vector>
#include "measure.h"
#include "pb/pb.h"

// Converts texts between their encoded form and strings three ways and prints gigabytes a second
// for each. For every text and charset, main encodes the text once, then times decoding of that
// buffer and encoding back to it by the library, by iconv over UTF-32 and by ICU over UTF-16. Both
// directions are rated by the encoded size, so ASCII in UTF-32LE counts four bytes a character and
// in UTF-8 one. Each rate takes the best of 50 runs.
static double rate(size_t bytes, auto run) { return double(bytes) / bench::bestSeconds(50, run) / 1e9; }

struct Iconv {
    iconv_t converter;
    std::vector<char> result;

    // A text is little over 1 MiB in UTF-8, so even pure ASCII widened to UTF-32 takes about 4 MiB
    // and fits into these 8 MiB.
    Iconv(const char* to, const char* from) : converter(iconv_open(to, from)), result(8 << 20) {}

    ~Iconv() { iconv_close(converter); }

    size_t operator()(const void* text, size_t size) {
        // iconv moves the pointers and lowers the sizes that it is given. Working on local copies
        // lets each call start again at the front of the same result.
        char *in = static_cast<char*>(const_cast<void*>(text)), *out = result.data();
        size_t room = result.size();
        iconv(converter, &in, &size, &out, &room);
        // What is no longer free has been written, so this is the output's length in bytes.
        return result.size() - room;
    }
};

struct Icu {
#ifdef HAS_ICU
    // Must stay ahead of the converter: members are initialised in this order, and ucnv_open
    // writes its status here. ICU calls return at once when they are handed a code that already
    // holds a failure.
    UErrorCode error = U_ZERO_ERROR;
    UConverter* converter;
    std::vector<char> bytes;
    std::vector<UChar> units;

    explicit Icu(const char* charset) : converter(ucnv_open(charset, &error)), bytes(8 << 20), units(4 << 20) {}

    ~Icu() { ucnv_close(converter); }

    void decode(PbBuffer* buf) {
        ucnv_toUChars(converter, units.data(), int32_t(units.size()),
                      reinterpret_cast<const char*>(pbBufferBacking(buf)), int32_t(pbBufferLength(buf)), &error);
    }

    void encode(PbBuffer* utf16) {
        // Lengths on the UTF-16 side count units of two bytes, so the buffer's length in bytes is
        // halved.
        ucnv_fromUChars(converter, bytes.data(), int32_t(bytes.size()),
                        reinterpret_cast<const UChar*>(pbBufferBacking(utf16)), int32_t(pbBufferLength(utf16) / 2),
                        &error);
    }
#else
    // Without ICU these members do nothing, and the ICU columns then show the time of an empty
    // call.
    explicit Icu(const char*) {}

    void decode(PbBuffer*) {}

    void encode(PbBuffer*) {}
#endif
};

int main() {
    pbRuntimeStartup(0, -1, nullptr, "bench", nullptr, nullptr);

    struct {
        const char* name;
        const char* text;
        // The charset that holds this text in one byte a character, or -1 if the text has none
        // here; the loop then skips that row.
        int64_t singleByte;
    } texts[] = {
        {"ASCII", "The quick brown fox jumps over the lazy dog, and then it sleeps for a while. ", PB_CHARSET_ASCII},
        {"German", "Der Störenfried ärgert die Bürger der großen Stadt, über fünf Tage und Nächte lang. ",
         PB_CHARSET_ISO_8859_1},
        {"Russian", "Широкая электрификация южных губерний даст мощный толчок подъёму хозяйства. ",
         PB_CHARSET_MSFT_CP1251},
        {"Chinese", "人人生而自由，在尊严和权利上一律平等。他们赋有理性和良心。", -1},
        {"Vietnamese", "Tất cả mọi người sinh ra đều được tự do và bình đẳng về nhân phẩm. ", -1},
    };

    printf("%-11s %-12s %8s %8s %8s   %8s %8s %8s\n", "", "", "decode", "iconv", "ICU", "encode", "iconv", "ICU");
    for (auto& text : texts) {
        std::string utf8;
        while (utf8.size() < 1 << 20) utf8 += text.text;
        Ref<PbString> pbs = pb::string(utf8);
        // ICU encodes from UTF-16, so this form is prepared once for each text, outside the
        // timing.
        Ref<PbBuffer> utf16 = pbCharsetConvertStringToBuffer(PB_CHARSET_UTF_16_LE, pbs);
        for (int64_t charset : {int64_t(PB_CHARSET_UTF_8), int64_t(PB_CHARSET_UTF_16_LE), int64_t(PB_CHARSET_UTF_32_LE),
                                text.singleByte}) {
            if (charset == -1) continue;
            // The same name opens the converters of iconv and ICU, so all three work on one
            // charset.
            std::string name = pb::text(Ref(pbCharsetToIanaName(charset)));
            Ref<PbBuffer> buf = pbCharsetConvertStringToBuffer(charset, pbs);
            auto size = size_t(pbBufferLength(buf));
            // The target comes first and the source second, as for iconv_open.
            Iconv decode("UTF-32LE", name.c_str()), encode(name.c_str(), "UTF-32LE");
            Icu icu(name.c_str());
            printf("%-11s %-12s %8.2f %8.2f %8.2f   %8.2f %8.2f %8.2f\n", text.name, name.c_str(),
                   rate(size, [&] { Ref(pbCharsetConvertBufferToString(charset, buf)); }),
                   rate(size, [&] { decode(pbBufferBacking(buf), size); }), rate(size, [&] { icu.decode(buf); }),
                   rate(size, [&] { Ref(pbCharsetConvertStringToBuffer(charset, pbs)); }),
                   rate(size, [&] { encode(pbStringBacking(pbs), size_t(pbStringLength(pbs)) * sizeof(uint32_t)); }),
                   rate(size, [&] { icu.encode(utf16); }));
        }
    }
    pbRuntimeShutdown();
}
