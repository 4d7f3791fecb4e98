// What vectors, dictionaries and buffers take for each element, beside those of the standard library.
#include <cstdio>
#include <deque>
#include <map>
#include <memory>
#include <string>
#include <vector>
#include "measure.h"
#include "pb/pb.h"

// Runs the same work on the library's containers and on their standard counterparts and prints
// nanoseconds an element. Texts, their string objects and one shared value are made once and serve
// all measurements. The dictionary and the map filled by the insertion tests stay behind for the
// lookups, so those must run later. This constant is both the number of steps in each piece of
// work and the divisor.
constexpr int n = 100'000;

static void measure(const char* name, auto work) {
    // The best of five runs counts. A run of 2 ms over 100,000 steps prints as 20 ns.
    printf("%-44s %6.1f ns\n", name, bench::bestSeconds(5, work) * 1e9 / n);
}

int main() {
    pbRuntimeStartup(0, -1, nullptr, "bench", nullptr, nullptr);
    {
        std::vector<std::string> texts;
        // Starting at 100,000 gives every number six digits, so the order of the texts is the
        // order of the numbers. The insertions in order and the hint at the map's end depend on
        // that.
        for (int i = 0; i < n; ++i) texts.push_back("key " + std::to_string(n + i));
        std::vector<Ref<PbString>> keys;
        for (const std::string& text : texts) keys.push_back(pb::string(text));
        // Borrowed from the first key without a reference of its own; the vector of keys keeps it
        // alive.
        PbObj* value = pbStringObj(keys[0]);

        measure("append to a vector", [&] {
            Ref<PbVector> vec = pbVectorCreate();
            for (int i = 0; i < n; ++i) pbVectorAppendObj(&vec, value);
        });
        // Copying this pointer counts a reference, as storing an object in a vector does.
        auto shared = std::make_shared<int>();
        measure("  std::vector<std::shared_ptr>", [&] {
            std::vector<std::shared_ptr<int>> vec;
            for (int i = 0; i < n; ++i) vec.push_back(shared);
        });
        measure("pass through a queue of 1000", [&] {
            Ref<PbVector> vec = pbVectorCreate();
            // Fills the queue to its constant length. These 1000 extra pushes are timed too and
            // add about one percent.
            for (int i = 0; i < 1000; ++i) pbVectorPush(&vec, value);
            for (int i = 0; i < n; ++i) {
                pbVectorPush(&vec, value);
                // Here unshift takes the first element off, as pop_front does below, and the
                // reference releases it at the end of the step.
                Ref<PbObj> first = pbVectorUnshift(&vec);
            }
        });
        measure("  std::deque<std::shared_ptr>", [&] {
            std::deque<std::shared_ptr<int>> deque(1000, shared);
            for (int i = 0; i < n; ++i) {
                deque.push_back(shared);
                deque.pop_front();
            }
        });

        Ref<PbDict> dict;
        measure("enter a string into a dictionary, in order", [&] {
            // A new dictionary in each run; otherwise all runs after the first would replace
            // entries and not add them.
            dict = pbDictCreate();
            for (int i = 0; i < n; ++i) pbDictSetStringKey(&dict, keys[size_t(i)], value);
        });
        std::map<std::string, std::shared_ptr<int>> map;
        measure("  std::map<std::string>", [&] {
            map.clear();
            // With the right hint an insertion takes constant time on average, so the map does not
            // search either.
            for (int i = 0; i < n; ++i) map.emplace_hint(map.end(), texts[size_t(i)], shared);
        });
        // Spreads the lookups over the whole range. 7919 shares no factor with 100,000, so each
        // index comes up exactly once: 0, 7919, 15838, and for i = 13 the product 102,947 wraps to
        // 2947.
        auto any = [](int i) { return size_t(i) * 7919 % n; };
        measure("find a string in it", [&] {
            for (int i = 0; i < n; ++i) Ref<PbObj> found = pbDictStringKey(dict, keys[any(i)]);
        });
        measure("find a text of C in it", [&] {
            for (int i = 0; i < n; ++i) Ref<PbObj> found = pbDictStringKeyCstr(dict, texts[any(i)].data(), -1);
        });
        measure("  std::map<std::string>", [&] {
            // The copied pointer matches the reference that the dictionary's lookup returns.
            for (int i = 0; i < n; ++i) auto found = map.find(texts[any(i)])->second;
        });
        Ref<PbDict> few = pbDictCreate();
        for (int i = 0; i < 20; ++i) pbDictSetStringKey(&few, keys[size_t(i)], value);
        measure("find a string among 20", [&] {
            // The remainder keeps the index within the 20 keys that were entered.
            for (int i = 0; i < n; ++i) Ref<PbObj> found = pbDictStringKey(few, keys[size_t(i) % 20]);
        });
        measure("find a text of C among 20", [&] {
            for (int i = 0; i < n; ++i) Ref<PbObj> found = pbDictStringKeyCstr(few, texts[size_t(i) % 20].data(), -1);
        });

        measure("append a byte to a buffer", [&] {
            Ref<PbBuffer> buf = pbBufferCreate();
            for (int i = 0; i < n; ++i) pbBufferAppendByte(&buf, i);
        });
        measure("  std::string", [&] {
            std::string text;
            for (int i = 0; i < n; ++i) text.push_back(char(i));
        });
    }
    pbRuntimeShutdown();
}
