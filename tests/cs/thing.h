// A configurable object that keeps its settings, and follows another object when they name one.
#pragma once
#include "cs/cs.h"
#include "support/probe.h"
#include "support/values.h"
#include "tr/tr.h"

extern "C" {
extern PbModule test___module;
PB_TYPE(TestThing, testThing, test, TEST_THING);
}

struct TestThing : pb::Object<TestThing, test___sort_TEST_THING> {
    Ref<PbStore> config = pbStoreCreate();
    Ref<CsObjectObserver> followed = csObjectObserverCreate();
    Ref<PbObj> foundAtFirst;

    void configure(PbStore* fresh) {
        config = fresh;
        csObjectObserverConfigure(followed, Ref(pbStoreValueCstr(fresh, "follows", -1)), nullptr);
    }
};

// The text of a store in one line.
inline std::string flat(PbStore* store) {
    std::istringstream words(shown(store));
    std::string text;
    for (std::string word; words >> word;) text += (text.empty() ? "" : " ") + word;
    return text;
}

inline New<PbObj> thing(const char* config = "") {
    Ref<TestThing> thing = pb::make<TestThing>();
    thing->configure(store(config));
    return New(testThingObj(New<TestThing>(std::move(thing)).obj));
}

inline New<CsObjectRecord> record(const char* name, PbObj* object) { return csObjectRecordCreate(text(name), object); }

// The member "secret" is private; settings with "refuse" make no object.
inline New<CsSortBackend> registerThings() {
    auto withoutSecret = [](Ref<PbStore> config) -> New<PbStore> {
        pbStoreDelCstr(&config, "secret", -1);
        return config;
    };
    static auto show = withoutSecret;
    auto tryCreate = [](PbObj*, PbStore* config, TrAnchor*) -> New<PbObj> {
        if (config && pbStoreHasAddressCstr(config, "refuse", -1)) return nullptr;
        Ref<PbObj> object = thing();
        if (config) testThingFrom(object)->configure(config);
        testThingFrom(object)->foundAtFirst = csObjectObserverObject(testThingFrom(object)->followed);
        return object;
    };
    auto config = [](PbObj*, PbObj* object, int, int includePrivate) -> New<PbStore> {
        Ref<PbStore> config = testThingFrom(object)->config;
        return includePrivate ? config : Ref(show(config));
    };
    auto setConfig = [](PbObj*, PbObj* object, PbStore* config) { testThingFrom(object)->configure(config); };
    auto normalize = [](PbObj*, PbStore* config, int, int includePrivate) -> New<PbStore> {
        return includePrivate ? Ref(config) : Ref(show(config));
    };
    return csSortBackendCreate(testThingSort(), tryCreate, config, setConfig, normalize, nullptr, nullptr, nullptr);
}

// What a trace file begins with: the state of all streams.
inline std::string traced() {
    FILE* file = tmpfile();
    tr___SystemOpen(fileno(file), PB_FALSE);
    tr___SystemClose(fileno(file));
    std::string text(size_t(lseek(fileno(file), 0, SEEK_END)), '\0');
    if (pread(fileno(file), text.data(), text.size(), 0) < 0) text.clear();
    fclose(file);
    return text;
}
