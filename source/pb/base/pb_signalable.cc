#include "pb/base/pb_signalable.h"

struct PbSignalable : pb::Object<PbSignalable, pb___sort_PB_SIGNALABLE> {
    Ref<PbProcess> process;
};
PB_DEFINE_TYPE(PbSignalable, pbSignalable, pb, PB_SIGNALABLE);

New<PbSignalable> pbSignalableCreateWithProcess(PbProcess* process) {
    PB_CHECK( process );
    Ref<PbSignalable> signalable = pb::make<PbSignalable>();
    signalable->process = process;
    return signalable;
}
void pb___SignalableNotify(PbSignalable* signalable) { pbProcessSchedule(signalable->process); }
