// Makes the callbacks of a configurable type from the type's own functions:
//
//     static constexpr cs::Configurable<CsScheduler, CsSchedulerOptions> configurable = {
//         .create = csSchedulerCreate,
//         ...
//     };
//     void cs___SchedulerCsStartup() { backend = cs::createSortBackend<configurable>().obj; }
//
// The functions may be called by any thread (see cs_sort_backend.h). All but status must be given. Only create may
// return null, to refuse the options, and status, for an object that has none.
#pragma once
#include "cs/sort/cs_sort_backend.h"

namespace cs {
template <class T, class Options> struct Configurable {
    // The Store function of the options, which may take includeDefaults, or that and includePrivate.
    class StoreFunction {
        New<PbStore> (*plain)(Options*) = nullptr;
        New<PbStore> (*withDefaults)(Options*, int) = nullptr;
        New<PbStore> (*withBoth)(Options*, int, int) = nullptr;

    public:
        constexpr StoreFunction(decltype(plain) function) : plain(function) {}

        constexpr StoreFunction(decltype(withDefaults) function) : withDefaults(function) {}

        constexpr StoreFunction(decltype(withBoth) function) : withBoth(function) {}

        New<PbStore> operator()(Options* opt, int includeDefaults, int includePrivate) const {
            if (plain) return plain(opt);
            if (withDefaults) return withDefaults(opt, includeDefaults);
            return withBoth(opt, includeDefaults, includePrivate);
        }
    };

    using Record = T;

    New<T> (*create)(Options* opt, TrAnchor* optionalAnchor);
    New<Options> (*options)(T* object);
    void (*setOptions)(T* object, Options* opt);
    New<Options> (*defaultOptions)();
    New<Options> (*restore)(PbStore* config);
    StoreFunction store;
    void (*traceCompleteAnchor)(T* object, TrAnchor* anchor);
    New<CsStatus> (*status)(T* object) = [](T*) -> New<CsStatus> { return nullptr; };  // most types have none
};

// Registers the type's sort, for as long as the result is held. Static, because each file may have an object of the
// same name, and so callbacks of its own.
template <const auto& type> static New<CsSortBackend> createSortBackend() {
    using T = typename std::remove_cvref_t<decltype(type)>::Record;

    auto tryCreate = [](PbObj*, PbStore* optionalConfig, TrAnchor* optionalAnchor) {
        Ref opt = optionalConfig ? type.restore(optionalConfig) : type.defaultOptions();
        return New(reinterpret_cast<PbObj*>(type.create(opt, optionalAnchor).obj));
    };
    auto config = [](PbObj*, PbObj* object, int includeDefaults, int includePrivate) {
        return type.store(Ref(type.options(pb::from<T>(object))), includeDefaults, includePrivate);
    };
    auto setConfig = [](PbObj*, PbObj* object, PbStore* config) {
        type.setOptions(pb::from<T>(object), Ref(type.restore(config)));
    };
    auto normalizeConfig = [](PbObj*, PbStore* config, int includeDefaults, int includePrivate) {
        return type.store(Ref(type.restore(config)), includeDefaults, includePrivate);
    };
    auto traceCompleteAnchor = [](PbObj*, PbObj* object, TrAnchor* anchor) {
        type.traceCompleteAnchor(pb::from<T>(object), anchor);
    };
    auto status = [](PbObj*, PbObj* object) { return type.status(pb::from<T>(object)); };
    return csSortBackendCreate(pb::sortOf<T>(), tryCreate, config, setConfig, normalizeConfig, status,
                               traceCompleteAnchor, nullptr);
}
}  // namespace cs
