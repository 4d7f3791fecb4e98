#include "pb/runtime/pb_runtime_snapshot.h"
#include <algorithm>
#include <cstring>
#include <vector>
#include "pb/base/text/pb_string.h"
#include "pb/base/value/pb_vector.h"
#include "pb/object/pb_sort.h"
#include "pb/runtime/pb_object_database.h"
#include "pb/runtime/pb_runtime_platform.h"
#include "pb/runtime/pb_runtime_print.h"
#include "pb/runtime/pb_runtime_version.h"

static void printRule() { pb___RuntimePrintFormatCstr("%90.45m", -1); }

void pb::printSnapshotHeader() {
    printRule();
    pb___RuntimePrintFormatCstr("Product   : %lc", -1, pb___RuntimeVersionProductNameCstr());
    pb___RuntimePrintFormatCstr("Friendly  : %lc", -1, pb___RuntimeVersionProductFriendlyNameCstr());
    pb___RuntimePrintFormatCstr("Version   : %~s", -1, pbRuntimeVersionProductVersion());
    pb___RuntimePrintFormatCstr("OS        : %~s", -1, pbRuntimeOsFriendlyName(pbRuntimeOs()));
    pb___RuntimePrintFormatCstr("Hardware  : %~s", -1, pbRuntimeHardwareFriendlyName(pbRuntimeHardware()));
    pb___RuntimePrintFormatCstr("Variant   : %~s", -1, pbRuntimeVariantFriendlyName(pbRuntimeVariant()));
    pb___RuntimePrintFormatCstr("Build Time: %lc", -1, pb___RuntimeVersionProductBuildTimeCstr());
}

struct Living {
    PbSort* sort;
    int64_t count;
};

static void printSorts(const std::vector<Living>& sorts) {
    int64_t width = 0;
    for (const Living& row : sorts) width = std::max(width, int64_t(strlen(row.sort->name)));
    for (const Living& row : sorts) pb___RuntimePrintFormatCstr("%~-*s %i", -1, width, pbSortName(row.sort), row.count);
}

// Prints the sort and reference count of an object and, if the flags ask for them, its text between quotes and its log.
static void printObject(PbObj* obj, int64_t count, const char* quote, int64_t flags) {
    PbSort* sort = pbObjSort(obj);
    if (flags & PB_RUNTIME_FLAG_SNAPSHOT_OBJECT_TOSTRING && sort->toStringFunc)
        pb___RuntimePrintFormatCstr("%~s (%i) %lc%o%lc", -1, pbSortName(sort), count, quote, obj, quote);
    else pb___RuntimePrintFormatCstr("%~s (%i)", -1, pbSortName(sort), count);
    Ref<PbVector> log = flags & PB_RUNTIME_FLAG_SNAPSHOT_OBJECT_LOG ? pb___ObjLog(obj) : nullptr;
    if (!log) return;
    for (PbObj* line : pb::elements(log)) pb___RuntimePrintFormatCstr("%1m%o", -1, line);
}

void pb::printSnapshot(PbModule* module) {
    int64_t flags = pbRuntimeFlags();
    printRule();
    if (flags & PB_RUNTIME_FLAG_SNAPSHOT_SORT) {
        std::vector<Living> sorts;
        Ref<PbVector> living = pbModuleSnapshotSorts(module);
        for (PbSort* sort : pb::elements<PbSort>(living)) sorts.push_back({sort, pbSortObjects(sort)});
        printSorts(sorts);
        if (flags & PB_RUNTIME_FLAG_SNAPSHOT_OBJECT) pb___RuntimePrintCstr("", -1);
    }
    if (!(flags & PB_RUNTIME_FLAG_SNAPSHOT_OBJECT)) return;
    for (PbObj* obj : pb::elements(pbModuleSnapshotObjects(module)))
        printObject(obj, obj->retainCount - 1, "", flags);  // without the snapshot's own reference
}

// The object database is off by now, so its lists stay as the shutdown has left them: objects made here are not
// entered.
void pb::printLeaks(int64_t flags) {
    PbSort* first = pbModule()->sortsFirst;
    printSnapshotHeader();
    printRule();
    if (flags & PB_RUNTIME_FLAG_SNAPSHOT_SORT) {
        std::vector<Living> sorts;
        for (PbSort* sort = first; sort; sort = sort->sortsNext) {
            int64_t count = 0;
            for (PbObj* obj = sort->objectsFirst; obj; obj = obj->odbNext) ++count;
            sorts.push_back({sort, count});
        }
        printSorts(sorts);
        if (flags & PB_RUNTIME_FLAG_SNAPSHOT_OBJECT) pb___RuntimePrintCstr("", -1);
    }
    if (!(flags & PB_RUNTIME_FLAG_SNAPSHOT_OBJECT)) return;
    for (PbSort* sort = first; sort; sort = sort->sortsNext)
        for (PbObj* obj = sort->objectsFirst; obj; obj = obj->odbNext) {
            PB_CHECK_AS("PB___RETAIN_COUNT_VALUE( obj->retainCount )", obj->retainCount != 0);
            printObject(obj, obj->retainCount, "\"", flags);
        }
}
