#include "pb/runtime/pb_module.h"
#include <cstring>
#include "pb/base/pb_string.h"
#include "pb/runtime/pb_object_database.h"

static void pb___ModuleFreeFunc(PbObj*) { pb___Abort("module free", __FILE__, __LINE__, nullptr); }
static int64_t pb___ModuleCompareFunc(PbObj* a, PbObj* b) {
    if (a == b) return 0;
    int order = strcmp(pbModuleFrom(a)->moduleRecord->name, pbModuleFrom(b)->moduleRecord->name);
    if (order == 0) pb___Abort(nullptr, __FILE__, __LINE__, nullptr);  // a name stands for one module
    return order < 0 ? -1 : 1;
}
static New<PbString> pb___ModuleToStringFunc(PbObj* module) {
    return pbStringCreateFromCstr(pbModuleFrom(module)->moduleRecord->name, -1);
}

constinit PbSort pb___sort_PB_MODULE = {{PB___OBJ_TYPE_SORT}, &pb___module,           "PB_MODULE",
                                        pb___ModuleFreeFunc,  pb___ModuleCompareFunc, pb___ModuleToStringFunc};
PB_DEFINE_FAMILY(PbModule, pbModule, pb, PB_MODULE)
