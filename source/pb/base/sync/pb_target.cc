#include "pb/base/sync/pb_target.h"
#include "pb/base/sync/pb_alert.h"
#include "pb/base/sync/pb_barrier.h"
#include "pb/base/sync/pb_signal.h"
#include "pb/exec/pb_process.h"

namespace pb {
Target::Target(PbProcess* process)
    : action([](const Target& t) { pbProcessSchedule(pbProcessFrom(t.obj)); }), obj(pbProcessObj(process)) {}

Target::Target(PbBarrier* barrier)
    : action([](const Target& t) { pbBarrierUnblock(pbBarrierFrom(t.obj)); }), obj(pbBarrierObj(barrier)) {}

Target::Target(PbSignal* signal)
    : action([](const Target& t) { pbSignalAssert(pbSignalFrom(t.obj)); }), obj(pbSignalObj(signal)) {}

Target::Target(PbAlert* alert)
    : action([](const Target& t) { pbAlertSet(pbAlertFrom(t.obj)); }), obj(pbAlertObj(alert)) {}

Target::Target(PbEventQueue* queue, PbObj* event)
    : action([](const Target& t) { pbEventQueueWriteEvent(pbEventQueueFrom(t.obj), t.event); }),
      obj(pbEventQueueObj(queue)),
      event(event) {}

Target::Target(PbEventQueueImp* queue, PbObj* event)
    : action([](const Target& t) { pb___EventQueueImpWriteEvent(pb___EventQueueImpFrom(t.obj), t.event); }),
      obj(pb___EventQueueImpObj(queue)),
      event(event) {}

Target::Target(void (*func)(PbObj*), PbObj* argument)
    : action([](const Target& t) { t.func(t.obj); }), obj(argument), func(func) {}

void Target::halt() {
    action = nullptr;
    replace(obj, nullptr);
    replace(event, nullptr);
}
}  // namespace pb
