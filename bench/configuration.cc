// What a configuration costs whose objects each follow another one by name: applied to an empty system, applied again,
// without every second object, read from the disk and written to it; for each object, as their number grows.
#include <cstdio>
#include "cs/cs.h"
#include "measure.h"
#include "pb/pb.h"

extern "C" {
// The sort declared here is the one that configurations name in their "sort" entry, so the text
// there must match.
PB_TYPE(BenchLine, benchLine, bench, BENCH_LINE);
}

// An object that keeps its configuration and, through the observer, follows another object whose
// name the configuration gives. This makes the cost of resolving names part of each measurement.
struct BenchLine : pb::Object<BenchLine, bench___sort_BENCH_LINE> {
    Ref<PbStore> config = pbStoreCreate();
    Ref<CsObjectObserver> stack = csObjectObserverCreate();

    void configure(PbStore* fresh) {
        // The store is kept as it came, so the backend can hand it back when configurations are
        // gathered.
        config = fresh;
        csObjectObserverConfigure(stack, Ref(pbStoreValueCstr(fresh, "stackName", -1)), nullptr);
    }
};

PB_MODULE(bench, "Benchmark", "1.0", "cs", "");
PB_DEFINE_TYPE(BenchLine, benchLine, bench, BENCH_LINE);

// Connects the sort with the configuration system through three callbacks: create, read the
// configuration and set it. The caller owns the backend and holds it for as long as lines are to
// be configured.
static New<CsSortBackend> registerLines() {
    auto tryCreate = [](PbObj*, PbStore* config, TrAnchor*) {
        Ref<BenchLine> line = pb::make<BenchLine>();
        if (config) line->configure(config);
        // The local reference ends with this function, so the caller gets one of its own.
        return New(pb::retain(benchLineObj(line)));
    };
    auto config = [](PbObj*, PbObj* line, int, int) -> New<PbStore> { return benchLineFrom(line)->config; };
    auto setConfig = [](PbObj*, PbObj* line, PbStore* config) { benchLineFrom(line)->configure(config); };
    return csSortBackendCreate(benchLineSort(), tryCreate, config, setConfig, nullptr, nullptr, nullptr, nullptr);
}

static New<PbStore> configuration(int n, int step) {
    Ref<PbStore> objects = pbStoreCreate(), result = pbStoreCreate();
    for (int i = 0; i < n; i += step) {
        Ref<PbStore> config = pbStoreCreate(), entry = pbStoreCreate();
        pbStoreSetValueCstr(&config, "stackName", -1,
                            Ref(pbStringCreateFromFormatCstr("line-%08i", -1, int64_t(i / 2))));
        pb::put(&entry, "sort", Ref(pb::string("BENCH_LINE")));
        pb::put(&entry, "config", config);
        pbStoreSetStoreFormatCstr(&objects, "line-%08i", -1, entry, int64_t(i));
    }
    pb::put(&result, "objects", objects);
    return result;
}

template <class Work> static void measure(const char* what, int n, Work work) {
    // Runs the work once and not in several rounds, because each step starts from the state that
    // the one before it left.
    double seconds = bench::seconds(work);
    // Divides by n even where only half of the objects are applied. For 1000 objects, 5 ms are 5
    // us each.
    printf("  %-22s %8.1f ms, %5.2f us each\n", what, seconds * 1e3, seconds * 1e6 / n);
}

int main() {
    pbRuntimeStartup(PB_RUNTIME_FLAG_IMPLICIT_MODULE_PATH, -1, nullptr, "bench", nullptr, nullptr);
    pbRuntimeTryLoadModulesCstr("cs", -1);
    Ref<CsSortBackend> backend = registerLines();
    Ref<PbPath> path = pbPathTryDecodeCstr("/tmp/bench-configuration", -1);
    for (int n : {1000, 10000, 100000}) {
        printf("%d objects\n", n);
        Ref<PbStore> all = configuration(n, 1), half = configuration(n, 2);
        // From here on the order matters: this one creates all objects, the next meets them
        // unchanged, the third leaves out the odd ones, and the fourth has to bring those back.
        measure("apply", n, [&] { csConfigSetConfig(all); });
        measure("apply again", n, [&] { csConfigSetConfig(all); });
        measure("apply half", n, [&] { csConfigSetConfig(half); });
        measure("apply all", n, [&] { csConfigSetConfig(all); });
        measure("gather", n, [] { csConfigGather(); });
        measure("write", n, [&] { cs___ConfigStoreSaveToFile(Ref(csConfigConfig(nullptr)), path); });
        // Reads the file that the step before has written.
        measure("read", n, [&] { Ref<PbStore> read = cs___ConfigStoreLoadFromFile(path); });
        measure("update", n, [&] {
            Ref<CsUpdate> update = csUpdateCreate(all);
            csUpdateTableUpdate(&update);
        });
        // Looks up each object by the name under which the configuration lists it, so making that
        // name's string is included.
        measure("find by name", n, [&] {
            Ref<PbStore> objects = pbStoreStoreCstr(all, "objects", -1);
            for (int i = 0; i < n; ++i)
                Ref<PbObj> line = csObjectTableLookupObjectByName(Ref(pbStoreAddressAt(objects, i)));
        });
        // Takes the objects away again, so the next, larger size also starts from an empty system.
        measure("apply nothing", n, [&] { csConfigSetConfig(Ref(pbStoreCreate())); });
    }
    pbPathFileDelete(path);
    // The variable would outlive the shutdown, so the backend is released by hand while the
    // runtime is still up.
    backend = nullptr;
    pbRuntimeShutdown();
}
