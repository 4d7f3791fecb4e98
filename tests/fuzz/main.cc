// fuzz-decoders [seconds [seed [target]]]
// The seconds of processor time are shared among the targets.
#include <algorithm>
#include <cstdio>
#include <ctime>
#include <random>
#include "fuzz.h"
#include "pb/pb.h"

using fuzz::Target;

// Seconds of processor time, since others may keep the machine busy.
static double timeUsed() { return double(clock()) / CLOCKS_PER_SEC; }

// The list lives inside a function because fuzz::add runs from static initialisers of several
// files, in an order that is not fixed. The first call creates it.
static std::vector<Target>& targets() {
    static std::vector<Target> all;
    return all;
}

bool fuzz::add(Target target) {
    // A NUL can't be written in the literals given to split, as a view made from a literal ends
    // there.
    target.tokens.emplace_back(1, '\0');
    targets().push_back(std::move(target));
    return true;
}

std::vector<std::string> fuzz::split(std::string_view list) {
    // Starting with one empty part lets an empty beginning be written as a leading "|": "|GET /"
    // gives "" and "GET /".
    std::vector<std::string> parts(1);
    for (char ch : list) {
        if (ch == '|') parts.emplace_back();
        else parts.back() += ch;
    }
    return parts;
}

void fuzz::fail(const char* what, std::string_view data) {
    printf("%s:\n", what);
    fwrite(data.data(), 1, std::min<size_t>(data.size(), 2000), stdout);
    printf("\n");
    exit(1);
}

// Much of the same: a decoder that goes over it again and again would take minutes, one that goes deeper crash.
static void feedRepetitions(const Target& target) {
    for (const std::string& beginning : target.beginnings) {
        for (const std::string& token : target.tokens) {
            std::string data = beginning;
            while (data.size() < 100'000) data += token;
            double start = timeUsed();
            target.feed(data);
            // Shows the short pair, from which the long input can be made again.
            if (timeUsed() - start > 10) fuzz::fail("takes too long", beginning + token);
        }
    }
}

// Returns the number of inputs.
static long feedDamagedSamples(const Target& target, double seconds, unsigned seed) {
    std::vector<std::string> samples = target.samples();
    // Each target starts from the same seed, so with the same samples it gets the same inputs when
    // it is run alone. More time just continues the series.
    std::mt19937 random(seed);
    // The end must not be 0, hence the + 1 below and the need for at least one sample.
    auto below = [&](size_t end) { return random() % end; };
    long count = 0;
    for (double end = timeUsed() + seconds; timeUsed() < end; ++count) {
        std::string data = samples[below(samples.size())];
        for (size_t changes = 1 + below(4); changes; --changes) {
            size_t at = below(data.size() + 1);
            // The length is 0 to 40 and stays within the data: with 10 bytes and at = 7 it is 0 to
            // 3.
            size_t length = below(std::min<size_t>(data.size() - at, 40) + 1);
            switch (below(5)) {
                case 0: data.erase(at, length); break;
                case 1: data.insert(at, data.substr(below(data.size() + 1), length)); break;
                case 2: data.insert(at, target.tokens[below(target.tokens.size())]); break;
                // Here and in the other cases, at may equal the size, which string accepts as the
                // place behind the last byte; replacing there appends.
                case 3: data.replace(at, 1, 1, char(random())); break;
                default: data.replace(at, length, length, char(random()));
            }
        }
        target.feed(data);
    }
    return count;
}

int main(int argc, char** argv) {
    double seconds = argc > 1 ? atof(argv[1]) : 10;
    unsigned seed = argc > 2 ? unsigned(atol(argv[2])) : std::random_device()();
    if (argc > 3) std::erase_if(targets(), [&](const Target& target) { return target.name != std::string(argv[3]); });
    printf("seed %u\n", seed);
    // A crash would lose what is still buffered, and with it the seed needed to repeat the run.
    fflush(stdout);

    pbRuntimeStartup(PB_RUNTIME_FLAG_IMPLICIT_MODULE_PATH, -1, nullptr, "fuzz", nullptr, nullptr);
    if (targets().empty() || !pbRuntimeTryLoadModulesCstr("siptp", -1)) return 1;
    for (const Target& target : targets()) {
        feedRepetitions(target);
        // The share covers the damaged samples alone: 10 seconds for 4 targets are 2.5 each, and
        // the repetitions come on top.
        long count = feedDamagedSamples(target, seconds / double(targets().size()), seed);
        printf("%s: %ld inputs\n", target.name, count);
        fflush(stdout);
    }
    pbRuntimeShutdown();
}
