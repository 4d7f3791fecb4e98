// How long a line of text takes: by snprintf into a buffer, from which a block or a string is made, and by the format
// language.
#include <cstdio>
#include <cstring>
#include "measure.h"
#include "pb/pb.h"

// The nanoseconds for one line, in the best of many rounds.
template <class Line> static double measure(Line line) {
    constexpr int n = 20'000;
    double seconds = bench::bestSeconds(50, [&] {
        for (int i = 0; i < n; ++i) line(i);
    });
    return seconds * 1e9 / n;
}

template <class... Args> static int print(char (&buffer)[200], const char* fmt, Args... args) {
    return snprintf(buffer, sizeof buffer, fmt, args...);
}

// The format for snprintf, that of ours, and what they print.
template <class... Args> static void compare(const char* name, const char* cFormat, const char* fmt, Args... args) {
    char buffer[200];
    double block = measure([&](long i) {
        print(buffer, cFormat, args..., i);
        free(strdup(buffer));
    });
    double string = measure([&](long i) {
        int length = print(buffer, cFormat, args..., i);
        Ref<PbString> line = pbStringCreateFromCstr(buffer, length);
    });
    double own = measure([&](long i) { Ref<PbString> line = pb::format(fmt, args..., i); });
    printf("%-9s snprintf and a block %4.0f ns, snprintf and a string %4.0f ns, pb::format %4.0f ns\n", name, block,
           string, own);
}

int main() {
    pbRuntimeStartup(0, -1, nullptr, "bench", nullptr, nullptr);
    const char* host = "proxy.example.com";
    compare("integers", "received %li of %li bytes from port %li", "received %i of %i bytes from port %i", 1200L,
            1500L);
    compare("texts", "%s: cannot connect to %s:%li", "%lc: cannot connect to %lc:%i", host, host);
    compare("reals", "load %.2f, %f after %li", "load %.2r, %r after %i", 0.57, 3.14159);
    pbRuntimeShutdown();
}
