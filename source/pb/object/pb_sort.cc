#include "pb/object/pb_sort.h"
#include <cstring>
#include "pb/base/text/pb_name.h"
#include "pb/base/text/pb_string.h"
#include "pb/object/pb_module.h"
#include "pb/runtime/pb_object_database.h"

static void pb___SortFreeFunc(PbObj*) { pb___Abort("sort free", __FILE__, __LINE__, nullptr); }

static int64_t pb___SortCompareFunc(PbObj* a, PbObj* b) {
    auto* sortA = static_cast<PbSort*>(a);
    auto* sortB = static_cast<PbSort*>(b);
    if (sortA == sortB) return 0;
    PB_CHECK( sortA->name );
    PB_CHECK( sortB->name );
    int order = strcmp(sortA->name, sortB->name);
    if (order == 0) pb___Abort(nullptr, __FILE__, __LINE__, nullptr);  // two sorts with the same name
    return order < 0 ? -1 : 1;
}

static New<PbString> pb___SortToStringFunc(PbObj* sort) { return pbSortName(static_cast<PbSort*>(sort)); }

constinit PbSort pb___sort_PB_SORT = {{PB___OBJ_TYPE_SORT}, &pb___module,         "PB_SORT",
                                      pb___SortFreeFunc,    pb___SortCompareFunc, pb___SortToStringFunc};
PB_DEFINE_FAMILY(PbSort, pbSort, pb, PB_SORT)

PbModule* pbSortModule(PbSort* sort) {
    PB_CHECK( sort );
    return sort->module;
}

int pbSortHasModule(PbSort* sort) {
    PB_CHECK( sort );
    return sort->module != nullptr;
}

New<PbString> pbSortName(PbSort* sort) {
    PB_CHECK( sort );
    PB_CHECK( sort->name );
    Ref<PbString> pbs = pbStringCreateFromCstr(sort->name, -1);
    PB_CHECK( pbNameUpperCaseOk( pbs, PB_TRUE ) );
    return pbs;
}
