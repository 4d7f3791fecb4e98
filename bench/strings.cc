// What strings cost, beside the nearest functions of the standard library.
#include <strings.h>
#include <chrono>
#include <cstdio>
#include <cstring>
#include <string>
#include "pb/pb.h"

// The time of one of n calls, in the best of several rounds.
static double measure(int64_t n, auto call) {
    double best = 1e9;
    for (int round = 0; round < 7; ++round) {
        auto begin = std::chrono::steady_clock::now();
        for (int64_t i = 0; i < n; ++i) call();
        std::chrono::duration<double, std::nano> time = std::chrono::steady_clock::now() - begin;
        best = std::min(best, time.count() / double(n));
    }
    return best;
}
template <class T> static void keep(const T& value) { asm volatile("" : : "r"(&value) : "memory"); }
static void print(const char* name, double own, const char* other, double theirs, const char* unit = "ns") {
    printf("%-34s %8.2f %-8s %-26s %8.2f %s\n", name, own, unit, other, theirs, unit);
}

int main() {
    pb___StringStartup();
    std::string word(40, 'x'), mega(1 << 20, 'x');
    std::u32string wide(word.begin(), word.end()), wideMega(mega.begin(), mega.end());

    print("create 40 code points", measure(1'000'000, [&] { keep(Ref(pb::string(word))); }), "u32string",
          measure(1'000'000, [&] { keep(std::u32string(wide)); }));

    for (int64_t n : {1'000, 60'000, 10'000'000})
        print(("append 1 of " + std::to_string(n)).c_str(),
              measure(1,
                      [&] {
                          Ref<PbString> pbs = pbStringCreate();
                          for (int64_t i = 0; i < n; ++i) pbStringAppendChar(&pbs, 'x');
                      }) /
                  double(n),
              "u32string::push_back", measure(1, [&] {
                                          std::u32string text;
                                          for (int64_t i = 0; i < n; ++i) text.push_back('x');
                                          keep(text);
                                      }) / double(n));

    // Gigabytes written in a second.
    std::u32string chs(mega.size(), 0);
    auto* dest = reinterpret_cast<uint32_t*>(chs.data());
    double bytes = double(mega.size()) * 4;
    print("1 MB of ASCII to code points",
          bytes / measure(100, [&] { pbCharsConvertFromCstr(dest, 1 << 20, mega.data(), 1 << 20); }), "memcpy",
          bytes / measure(100,
                          [&] {
                              memcpy(dest, wideMega.data(), size_t(bytes));
                              keep(chs);
                          }),
          "GB/s");
    std::string back(mega.size(), 0);
    print("1 MB of ASCII from code points",
          bytes / 4 / measure(100, [&] { pbCharsConvertToCstr(back.data(), 1 << 20, dest, 1 << 20, 0); }), "memcpy",
          bytes / 4 /
              measure(100,
                      [&] {
                          memcpy(back.data(), mega.data(), mega.size());
                          keep(back);
                      }),
          "GB/s");
    std::string german;
    while (german.size() < 1 << 20)
        german +=
            "Gr\xC3\xBC\xC3\x9F"
            "e aus M\xC3\xBCnchen, ";
    print("1 MB of German to code points",
          double(german.size()) /
              measure(20, [&] { pbCharsConvertFromCstr(dest, 1 << 20, german.data(), int64_t(german.size())); }),
          "", 0, "GB/s");

    Ref<PbString> a = pb::string(word), b = pb::string(std::string(40, 'X'));
    std::string upper(40, 'X');
    print("40 letters alike but for case", measure(1'000'000, [&] { keep(pbStringEqualsCaseFold(a, b)); }),
          "strcasecmp", measure(1'000'000, [&] { keep(strcasecmp(word.c_str(), upper.c_str())); }));
    print("the same against a text of C", measure(1'000'000, [&] { keep(pbStringEqualsCaseFoldCstr(a, "XXXX", -1)); }),
          "strcasecmp", measure(1'000'000, [&] { keep(strcasecmp(word.c_str(), "XXXX")); }));
    print("find the last of 1 M",
          measure(100,
                  [&] {
                      Ref<PbString> pbs = pbStringCreateFromCharsCopy(dest, 1000);
                      keep(pbStringFindChar(pbs, 0, 'y'));
                  }),
          "", 0);
}
