#include "complaints.h"
#include <cstdio>
#include "cs/cs.h"
#include "pb/pb.h"

// An empty store when there is none.
static Ref<PbStore> partOf(PbStore* store, const char* key) { return pb::orEmpty(pbStoreStoreCstr(store, key, -1)); }

// Whether a member says what the object has anyway. Not every type stores such a setting again.
template <class Member> static bool isDefault(const Member& given, PbStore* withDefaults) {
    if (given.store) return pbStoreLength(given.store) == 0;
    Ref<PbString> value = pbStoreValue(withDefaults, given.address);
    return value && pbStringEquals(value, given.value);
}

// Compares the settings that were given with those that the object keeps. The prefix names the stores above them.
static void complainOfDroppedSettings(const std::string& object, const std::string& prefix, PbStore* given,
                                      PbStore* kept, PbStore* withDefaults) {
    for (const auto& member : pb::members(given)) {
        std::string name = prefix + pb::text(member.address);
        Ref<PbStore> keptStore = pbStoreStore(kept, member.address);
        if (member.store && keptStore) {
            if (pbStoreHints(keptStore) & PB_STORE_HINT_ARRAY) continue;  // the entries of a list have no names
            Ref<PbStore> defaults = pb::orEmpty(pbStoreStore(withDefaults, member.address));
            complainOfDroppedSettings(object, name + '.', member.store, keptStore, defaults);
        } else if (!pbStoreHasAddress(kept, member.address) && !isDefault(member, withDefaults)) {
            fprintf(stderr, "object %s: setting %s is dropped\n", object.c_str(), name.c_str());
        }
    }
}

static void complainOfObject(PbString* address, PbStore* optionalEntry) {
    std::string name = pb::text(address);
    Ref<PbObj> object = csObjectRecordNameOk(address) ? csObjectTableLookupObjectByName(address) : nullptr;
    if (!object || !optionalEntry) {
        fprintf(stderr, "object %s has no valid entry: it is dropped\n", name.c_str());
        return;
    }
    if (cs___ObjectIsFallback(object)) {
        fprintf(stderr, "object %s can't be made: its settings are kept\n", name.c_str());
        return;
    }
    Ref<PbString> sortName = pbStoreValueCstr(optionalEntry, "sort", -1);
    if (!sortName) return;  // an empty entry leaves the object as it is
    Ref<PbStore> given = cs___ObjectUnwrapConfig(sortName, partOf(optionalEntry, "config"));
    Ref<PbStore> kept = csObjectConfig(object, PB_FALSE, PB_TRUE);
    complainOfDroppedSettings(name, "", given, kept, Ref(csObjectConfig(object, PB_TRUE, PB_TRUE)));
}

void complainOfWhatIsNotApplied(PbStore* config) {
    for (const auto& module : pb::members(partOf(config, "modules"))) {
        if (!pbModuleNameOk(module.address) || pbRuntimeModule(module.address)) continue;
        fprintf(stderr, "module %s is not loaded: its settings are kept\n", pb::text(module.address).c_str());
    }
    for (const auto& object : pb::members(partOf(config, "objects"))) complainOfObject(object.address, object.store);
}
