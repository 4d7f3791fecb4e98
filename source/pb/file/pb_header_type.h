// What both the header and the store header say of the data: its type, most often the name of a sort, and the version
// of the module that wrote it.
#pragma once
#include "pb/base/text/pb_name.h"
#include "pb/object/pb_module.h"
#include "pb/object/pb_module_version.h"
#include "pb/object/pb_record.h"
#include "pb/object/pb_sort.h"

namespace pb {
inline New<PbModuleVersion> moduleVersionOf(PbSort* sort) {
    if (!pbSortHasModule(sort)) return nullptr;
    return pbModuleVersion(pbSortModule(sort));
}
}  // namespace pb

#define PB_DEFINE_HEADER_TYPE(Header, name, self)                                                          \
    New<Header> name##CreateFrom(Header* source) {                                                         \
        PB_CHECK( source );                                                                                \
        return pb::make<Header>(*source);                                                                  \
    }                                                                                                      \
    New<Header> name##CreateFromSort(PbSort* sort, int withModuleVersion) {                                \
        Ref<Header> self = name##Create(Ref(pbSortName(sort)));                                            \
        if (withModuleVersion) name##UpdateModuleVersionFromSort(&self, sort);                             \
        return self;                                                                                       \
    }                                                                                                      \
    PB_FIELD(name, self, Type, type, type, pbNameOk( type, PB_TRUE ));                                     \
    void name##SetTypeFromSort(Header** self, PbSort* sort, int withModuleVersion) {                       \
        name##SetType(self, Ref(pbSortName(sort)));                                                        \
        if (withModuleVersion) name##UpdateModuleVersionFromSort(self, sort);                              \
    }                                                                                                      \
    int name##IsType(Header* self, PbString* type) {                                                       \
        PB_CHECK( self );                                                                                  \
        return pbStringEquals(self->type, type);                                                           \
    }                                                                                                      \
    int name##IsTypeSort(Header* self, PbSort* sort) { return name##IsType(self, Ref(pbSortName(sort))); } \
    PB_OPTIONAL(name, self, ModuleVersion, moduleVersion, ver, ver)                                        \
    void name##UpdateModuleVersionFromSort(Header** self, PbSort* sort) {                                  \
        PB_EDIT( self ).moduleVersion = pb::moduleVersionOf(sort);                                         \
    }                                                                                                      \
    static_assert(true)
