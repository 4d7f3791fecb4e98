// How long a configuration of some megabytes takes to read and write as standard text, and how much memory; beside what
// most C++ programs use for JSON. Then how the cost of stores grows with their size.
#include <dlfcn.h>
#include <malloc.h>
#include <algorithm>
#include <cstdio>
#include "measure.h"
#include "pb/pb.h"
#if __has_include(<nlohmann/json.hpp>)
#include <nlohmann/json.hpp>
#endif

// The bytes of memory that the program holds now, and the most that it has held since measure() reset that.
static size_t live, most;

// Adds a word for the allocator's own header: on 64-bit glibc, malloc(20) has 24 usable bytes and
// counts as 32. Null counts as 0, so free(nullptr) changes nothing.
static size_t sizeOf(void* block) { return block ? malloc_usable_size(block) + sizeof(size_t) : 0; }

static void* counted(void* block) {
    live += sizeOf(block);
    most = std::max(most, live);
    return block;
}

// Defined in the program, this takes the place of the library's malloc, and dlsym(RTLD_NEXT) finds
// the one it hides. The static pointer makes that lookup happen once.
extern "C" void* malloc(size_t size) {
    static auto* next = reinterpret_cast<void* (*)(size_t)>(dlsym(RTLD_NEXT, "malloc"));
    return counted(next(size));
}

extern "C" void free(void* block) {
    static auto* next = reinterpret_cast<void (*)(void*)>(dlsym(RTLD_NEXT, "free"));
    // The size has to be read while the block still exists.
    live -= sizeOf(block);
    next(block);
}

extern "C" void* realloc(void* block, size_t size) {  // as if it always had to copy
    static auto* next = reinterpret_cast<void* (*)(void*, size_t)>(dlsym(RTLD_NEXT, "realloc"));
    size_t old = sizeOf(block);
    // The new size is added before the old one is taken off, so both count in the peak: growing 1
    // MB to 2 MB with 5 MB live lifts most to 7 and leaves live at 6.
    void* result = counted(next(block, size));
    live -= old;
    return result;
}

// The best of some runs, the memory that the result holds, and the most that was needed on the way.
template <class Run> static void measure(const char* name, size_t bytes, Run run) {
    // The timed runs have dropped their results before live is noted. One more run then keeps its
    // result until the line is printed, so live - before is what it holds, and most, reset to
    // live, shows the need on the way.
    double best = bench::bestSeconds(15, run);
    size_t before = live;
    most = live;
    auto result = run();
    printf("%-28s %6.1f ms %7.0f MB/s   result %6.1f MB, peak %6.1f MB\n", name, best * 1e3, double(bytes) / best / 1e6,
           double(live - before) / 1e6, double(most - before) / 1e6);
}

// Builds one store whose value "users" is an array of user stores. Everything in it follows from
// i, so each start gives the same text: user 6 is not enabled and has port 5066, weight 6 / 8 =
// 0.75 and the numbers 6000 to 6002.
static New<PbStore> configuration(int64_t users) {
    Ref<PbStore> all = pbStoreCreateArray();
    for (int64_t i = 0; i < users; ++i) {
        // limits starts as a second reference to the empty store in user. This counts on a put()
        // through one of them leaving the other as it was.
        Ref<PbStore> user = pbStoreCreate(), limits = user, numbers = pbStoreCreateArray();
        pb::put(&user, "name", Ref(pbStringCreateFromFormatCstr("user%i", -1, i)));
        pb::put(&user, "address", Ref(pbStringCreateFromFormatCstr("sip:user%i@gateway.example.net", -1, i)));
        pb::put(&user, "description", Ref(pb::string("Büro, 2nd floor, behind the \"green\" door")));
        pb::put(&user, "isEnabled", i % 3 != 0);
        pb::put(&user, "port", 5060 + i % 1000);
        pb::put(&user, "weight", double(i % 97) / 8);
        pb::put(&limits, "calls", i % 50);
        pb::put(&limits, "seconds", 3600);
        pb::put(&user, "limits", limits);
        for (int64_t n = 0; n < 3; ++n)
            pbStoreAppendValue(&numbers, Ref(pbStringCreateFromFormatCstr("+49 30 %i", -1, 1000 * i + n)));
        pb::put(&user, "numbers", numbers);
        pbStoreAppendStore(&all, user);
    }
    Ref<PbStore> store = pbStoreCreate();
    pb::put(&store, "users", all);
    return store;
}

// Prints the best of three runs, so that the cost of touching memory for the first time does not count.
static void growth(const char* name, auto run) {
    printf("%-28s", name);
    // Ten times as many each time: a cost that grows linearly goes from 2 ms to about 20 and then
    // 200 ms.
    for (int64_t count : {10'000, 100'000, 1'000'000}) {
        double best = bench::bestSeconds(3, [&] { run(count); });
        printf(" %8.2f ms for %i", best * 1e3, int(count));
    }
    printf("\n");
}

int main() {
    pbRuntimeStartup(0, -1, nullptr, "bench", nullptr, nullptr);
    {
        Ref<PbStore> store = configuration(12'000);
        auto measureEncoding = [&](const char* name, int64_t enc) {
            Ref<PbBuffer> text = pbStoreEncodeHeaderless(store, enc);
            size_t length = pb::bytes(text).size();
            printf("%s, %.1f MB\n", name, double(length) / 1e6);
            // The returned Ref owns the decoded store, which lets measure() hold it while it reads
            // live.
            measure("  read", length, [&] { return Ref(pbStoreDecodeHeaderless(text, nullptr, enc)); });
            measure("  write", length, [&] { return Ref(pbStoreEncodeHeaderless(store, enc)); });
        };
        measureEncoding("standard text", PB_STORE_ENCODING_HEADERLESS_STANDARD);
        measureEncoding("JSON", PB_STORE_ENCODING_HEADERLESS_JSON);

        Ref<PbBuffer> text = pbStoreEncodeHeaderless(store, PB_STORE_ENCODING_HEADERLESS_JSON);
        // value stays held after the decoding result goes at the end of the statement. The writing
        // below encodes it.
        Ref<PbJsonValue> value = pbJsonDecodeResultValue(Ref(pbJsonDecode(text, nullptr)));
        size_t length = pb::bytes(text).size();
        printf("JSON values, %.1f MB\n", double(length) / 1e6);
        measure("  read", length, [&] { return Ref(pbJsonDecode(text, nullptr)); });
        measure("  write", length, [&] { return Ref(pbJsonEncode(value)); });
#if __has_include(<nlohmann/json.hpp>)
        nlohmann::json json = nlohmann::json::parse(pb::bytes(text));
        printf("nlohmann::json\n");
        measure("  read", length, [&] { return nlohmann::json::parse(pb::bytes(text)); });
        // The rate is worked out from the length of the pb text, as for reading, not from the
        // length of this output.
        measure("  write", length, [&] { return json.dump(1, '\t'); });
#endif
    }
    growth("set by address, in order", [](int64_t count) {
        Ref<PbStore> store = pbStoreCreate();
        // Padding to seven digits makes the order of the texts that of the numbers: 0000009 comes
        // before 0000010, while "9" would come after "10".
        for (int64_t i = 0; i < count; ++i) pbStoreSetValueIntFormatCstr(&store, "%07i", -1, i, i);
    });
    growth("set by address, at random", [](int64_t count) {
        Ref<PbStore> store = pbStoreCreate();
        // 7919 has no factor in common with a power of ten, so each address is met exactly once,
        // in a scattered but repeatable order: for 10,000 it begins 0, 7919, 5838.
        for (int64_t i = 0; i < count; ++i) pbStoreSetValueIntFormatCstr(&store, "%07i", -1, i, i * 7919 % count);
    });
    growth("append, then read each", [](int64_t count) {
        Ref<PbStore> store = pbStoreCreateArray();
        for (int64_t i = 0; i < count; ++i) pbStoreAppendValueInt(&store, i);
        for (int64_t i = 0, value; i < count; ++i) pbStoreValueIntAt(store, &value, i);
    });
    growth("write and read a text", [](int64_t count) {
        Ref<PbStore> store = pbStoreCreate();
        // Here count is the length of a single value, not a number of values.
        pb::put(&store, "text", Ref(pb::string(std::string(size_t(count), 'x'))));
        Ref<PbBuffer> text = pbStoreEncodeHeaderless(store, PB_STORE_ENCODING_HEADERLESS_STANDARD);
        store = pbStoreTryDecode(text, nullptr, nullptr);
    });
    pbRuntimeShutdown();
}
