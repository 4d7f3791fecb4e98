// What strings cost, beside the nearest functions of the standard library.
#include <strings.h>
#include <cstdio>
#include <cstring>
#include <string>
#include <vector>
#include "measure.h"
#include "pb/pb.h"

using bench::keep;

// The nanoseconds of one of n calls, in the best of several rounds.
static double measure(int64_t n, auto call) {
    // Each of the 7 rounds runs the whole loop of n calls, and the best round counts, as it was
    // disturbed least. A round of 0.05 s with 1,000,000 calls comes to 50 ns a call.
    double seconds = bench::bestSeconds(7, [&] {
        for (int64_t i = 0; i < n; ++i) call();
    });
    return seconds * 1e9 / double(n);
}

static void print(const std::string& what, double own, const char* other, double theirs, const char* unit = "ns") {
    printf("%-30s %6.2f %-6s %-22s %6.2f %s\n", what.c_str(), own, unit, other, theirs, unit);
}

static void create() {
    std::string text(40, 'x');
    std::u32string wide(40, 'x');
    // The result is a temporary in both lambdas, so that its release is part of the figure, too.
    double own = measure(1'000'000, [&] { keep(Ref(pb::string(text))); });
    print("create 40 code points", own, "u32string", measure(1'000'000, [&] { keep(std::u32string(wide)); }));
}

static void append(int64_t n) {
    // One call here is the whole loop, so measure yields the time for all n characters and print
    // gets it divided by n. Making and freeing the string and moving it as it grows are spread
    // over the n.
    double own = measure(1, [n] {
        Ref<PbString> pbs = pbStringCreate();
        for (int64_t i = 0; i < n; ++i) pbStringAppendChar(&pbs, 'x');
    });
    double theirs = measure(1, [n] {
        std::u32string text;
        for (int64_t i = 0; i < n; ++i) text.push_back('x');
        keep(text);
    });
    print("append 1 of " + std::to_string(n), own / double(n), "u32string::push_back", theirs / double(n));
}

static void convert() {
    constexpr int64_t length = 1 << 20;
    std::string bytes(length, 'x');
    std::vector<uint32_t> chs(length), copy(length);
    // Bytes per nanosecond are the same number as GB/s: 4,194,304 bytes in 400,000 ns give 10.5.
    auto copying = [](auto& dest, auto& source, size_t size) {
        return double(size) / measure(100, [&, size] {
                   memcpy(dest.data(), source.data(), size);
                   keep(dest);
               });
    };
    double from = measure(100, [&] { pbCharsConvertFromCstr(chs.data(), length, bytes.data(), length); });
    // Both rates count the 4 bytes of each code point, not the one byte of ASCII, so that they can
    // be compared.
    print("1 MB of ASCII to code points", length * 4 / from, "memcpy", copying(copy, chs, length * 4), "GB/s");
    double to = measure(100, [&] { pbCharsConvertToCstr(bytes.data(), length, chs.data(), length, 0); });
    print("and back", length * 4 / to, "memcpy", copying(copy, chs, length * 4), "GB/s");
}

static void compareCaseFold() {
    // No character is equal as it stands, yet the strings match, so both functions have to fold to
    // the very end.
    std::string small(40, 'x'), large(40, 'X');
    Ref<PbString> a = pb::string(small), b = pb::string(large);
    double own = measure(1'000'000, [&] { keep(pbStringEqualsCaseFold(a, b)); });
    double theirs = measure(1'000'000, [&] { keep(strcasecmp(small.c_str(), large.c_str())); });
    print("40 letters alike but for case", own, "strcasecmp", theirs);
}

int main() {
    pb___StringStartup();
    create();
    for (int64_t n : {1'000, 60'000, 10'000'000}) append(n);
    convert();
    compareCaseFold();
}
