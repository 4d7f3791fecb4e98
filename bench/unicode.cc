// Unicode lookups, normal forms and single-byte charsets beside ICU and iconv, in nanoseconds for a code point. The
// inline lookups are those of the string functions; the others are called as any module calls them.
#include <unicode/uchar.h>
#include <unicode/ucnv.h>
#include <unicode/unorm2.h>
#include <unicode/uscript.h>
#include <cstdio>
#include <functional>
#include <string>
#include <vector>
#include "measure.h"
#include "pb/pb.h"
#include "pb/unicode/pb_unicode_lookup.h"

// The texts differ in script and in how much there is to normalize: the Vietnamese one mixes
// letters followed by combining marks with ready-made ones, so composing and decomposing both find
// work. Without a charset, a sample skips encoding and decoding.
static const struct {
    const char* name;
    std::u16string text;
    const char* charset = nullptr;  // a single-byte one
} samples[] = {
    {"ASCII", u"The quick brown fox jumps over the lazy dog, 3 times in 10 minutes. ", "US-ASCII"},
    {"German", u"Zw\u00f6lf Boxk\u00e4mpfer jagen Viktor quer \u00fcber den gro\u00dfen Sylter Deich, 3 Mal. ",
     "ISO-8859-1"},
    {"Russian",
     u"\u0421\u044a\u0435\u0448\u044c \u0435\u0449\u0451 \u044d\u0442\u0438\u0445 \u043c\u044f\u0433\u043a"
     u"\u0438\u0445 \u0431\u0443\u043b\u043e\u043a, \u0434\u0430 \u0432\u044b\u043f\u0435\u0439 \u0447\u0430"
     u"\u044e. ",
     "windows-1251"},
    {"Chinese",
     u"\u4eba\u4eba\u751f\u800c\u81ea\u7531\uff0c\u5728\u5c0a\u4e25\u548c\u6743\u5229\u4e0a\u4e00\u5f8b"
     u"\u5e73\u7b49\u3002\u4ed6\u4eec\u8d4b\u6709\u7406\u6027\u548c\u826f\u5fc3\u3002"},
    {"Vietnamese",
     u"Ta\u0302\u0301t ca\u0309 mo\u0323i ngu\u031bo\u031b\u0300i sinh ra \u0111e\u0302\u0300u d\u01b0"
     u"\u01a1\u0323c tu\u031b\u0323 do va\u0300 bi\u0300nh d\u0103\u0309ng. "},
};

// The nanoseconds for one of the count things that a run does, in the best of several rounds.
static double measure(size_t count, const std::function<void()>& run) {
    // A round is 10 runs, so that it is long enough for the clock. With 2000 code points, a round
    // of 100 us comes to 5 ns each.
    constexpr int runs = 10;
    double seconds = bench::bestSeconds(30, [&] {
        for (int i = 0; i < runs; ++i) run();
    });
    return seconds * 1e9 / double(count * runs);
}

// Every result ends up here. A write to a volatile has to take place, so the compiler can't drop
// the work that led to it.
static volatile int64_t sink;

// The lookup is a template parameter so that it can be inlined into the loop. The std::function of
// measure is called once for the whole text and hardly counts.
template <class Lookup> double measureLookup(const std::vector<uint32_t>& chs, Lookup lookup) {
    return measure(chs.size(), [&] {
        int64_t sum = 0;
        for (uint32_t ch : chs) sum += int64_t(lookup(ch));
        sink = sum;
    });
}

// An empty mapping means that the character stays as it is. Of a longer mapping only the first
// code point is used, as the sum takes one number for each lookup.
static uint32_t first(pb::unicode::Mapping mapping, uint32_t ch) { return mapping.empty() ? ch : mapping[0]; }

int main() {
    pbRuntimeStartup(0, -1, nullptr, "bench", nullptr, nullptr);
    namespace in = pb::unicode;
    for (auto& sample : samples) {
        std::u16string text16;
        while (text16.size() < 2000) text16 += sample.text;
        // Without surrogates, one UTF-16 unit is one code point. So chs and text16 have the same
        // length, and chs.size() is the right divisor for ICU's figures, too.
        std::vector<uint32_t> chs(text16.begin(), text16.end());  // all in the first plane
        printf("\n%-12s %9s %9s %9s\n", sample.name, "inline", "called", "ICU");

// Each expression becomes the body of a lambda of its own, with ch as its parameter. The lambdas
// capture nothing, so an expression can't use local variables unless they are static.
#define LOOKUP(name, inlineForm, function, icu)                                                           \
    printf("%-12s %9.2f %9.2f %9.2f\n", name, measureLookup(chs, [](uint32_t ch) { return inlineForm; }), \
           measureLookup(chs, [](uint32_t ch) { return function; }),                                      \
           measureLookup(chs, [](uint32_t ch) { return icu; }))
        UErrorCode error = U_ZERO_ERROR;
        // Static because the lambda in LOOKUP, which has no captures, takes its address.
        static UErrorCode scriptError = U_ZERO_ERROR;
        LOOKUP("category", in::category(ch), pbUnicodeGenc(ch), u_charType(UChar32(ch)));
        LOOKUP("script", in::script(ch), pbUnicodeScript(ch), uscript_getScript(UChar32(ch), &scriptError));
        LOOKUP("class", in::combiningClass(ch), pbUnicodeCccv(ch), u_getCombiningClass(UChar32(ch)));
        LOOKUP("white space", in::isWhiteSpace(ch), pbUnicodeIsWhiteSpace(ch), u_isUWhiteSpace(UChar32(ch)));
        LOOKUP("digit", in::decimalDigit(ch), pbUnicodeDecimalDigitValue(ch), u_charDigitValue(UChar32(ch)));
        // The called form yields a pointer, which can't be summed, so the comparison adds 1 or 0
        // instead.
        LOOKUP("upper case", first(in::upperCase(ch), ch), pb___UnicodeUpperCaseDbLookup(ch, nullptr) != nullptr,
               u_toupper(UChar32(ch)));
        LOOKUP("lower case", first(in::lowerCase(ch), ch), pb___UnicodeLowerCaseDbLookup(ch, nullptr) != nullptr,
               u_tolower(UChar32(ch)));
        LOOKUP("case folding", first(in::caseFold(ch), ch), pb___UnicodeCaseFoldDbLookup(ch, nullptr) != nullptr,
               u_foldCase(UChar32(ch), U_FOLD_CASE_DEFAULT));

        Ref<PbString> text = pbStringCreateFromCharsCopy(chs.data(), int64_t(chs.size()));
        // Has room for forms that are longer than the text, and is used again for decoding. If it
        // were too small, error would be set, and ICU's functions return at once when they are
        // given a failure, which would spoil the later figures.
        std::vector<UChar> dest(text16.size() * 4);
        const UNormalizer2* icuForms[] = {unorm2_getNFCInstance(&error), unorm2_getNFKCInstance(&error),
                                          unorm2_getNFDInstance(&error), unorm2_getNFKDInstance(&error)};
        const char* names[] = {"NFC", "NFKC", "NFD", "NFKD"};
        // The number is the form for pbStringNormalize and also the index of ICU's normalizer and
        // of the name, so both tables have to keep its order.
        for (int64_t form = 0; form < 4; ++form)
            printf("%-12s %9s %9.2f %9.2f\n", names[form], "",
                   measure(chs.size(),
                           [&] {
                               // A second reference, as the call changes the variable it is given
                               // and text is needed unchanged for the next run. Releasing the
                               // result is timed as well, while ICU writes into the same buffer
                               // each time.
                               Ref<PbString> normalized = text;
                               pbStringNormalize(&normalized, form);
                               sink = pbStringLength(normalized);
                           }),
                   measure(chs.size(), [&] {
                       sink = unorm2_normalize(icuForms[form], text16.data(), int32_t(text16.size()), dest.data(),
                                               int32_t(dest.size()), &error);
                   }));

        if (!sample.charset) continue;
        int64_t charset = pbCharsetFromIanaName(Ref(pb::string(sample.charset)));
        // Made once, outside the timing, and then the source for both decoders.
        Ref<PbBuffer> bytes = pbCharsetConvertStringToBuffer(charset, text);
        auto* source = reinterpret_cast<const char*>(pbBufferBacking(bytes));
        // Opened only once for each sample, so that finding the charset is not part of ICU's
        // figures.
        UConverter* converter = ucnv_open(sample.charset, &error);
        std::vector<char> destBytes(text16.size() * 2);
        printf("%-12s %9s %9.2f %9.2f\n", "encoding", "",
               measure(chs.size(), [&] { sink = pbBufferLength(Ref(pbCharsetConvertStringToBuffer(charset, text))); }),
               measure(chs.size(), [&] {
                   sink = ucnv_fromUChars(converter, destBytes.data(), int32_t(destBytes.size()), text16.data(),
                                          int32_t(text16.size()), &error);
               }));
        printf("%-12s %9s %9.2f %9.2f\n", "decoding", "",
               measure(chs.size(), [&] { sink = pbStringLength(Ref(pbCharsetConvertBufferToString(charset, bytes))); }),
               measure(chs.size(), [&] {
                   // The number of UTF-16 units serves as the number of bytes, which holds only
                   // because the charset has one byte for each character.
                   sink = ucnv_toUChars(converter, dest.data(), int32_t(dest.size()), source, int32_t(text16.size()),
                                        &error);
               }));
        ucnv_close(converter);
    }
    pbRuntimeShutdown();
}
