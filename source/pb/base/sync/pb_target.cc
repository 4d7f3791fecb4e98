#include "pb/base/sync/pb_target.h"
#include "pb/base/sync/pb_alert.h"
#include "pb/base/sync/pb_barrier.h"
#include "pb/base/sync/pb_signal.h"
#include "pb/exec/pb_process.h"

namespace pb {
Target::Target(PbProcess* process) : obj(pbProcessObj(process)) {
    PB_CHECK( process );
    action = [](const Target& t) { pbProcessSchedule(pbProcessFrom(t.obj)); };
}

Target::Target(PbBarrier* barrier) : obj(pbBarrierObj(barrier)) {
    PB_CHECK( barrier );
    action = [](const Target& t) { pbBarrierUnblock(pbBarrierFrom(t.obj)); };
}

Target::Target(PbSignal* signal) : obj(pbSignalObj(signal)) {
    PB_CHECK( signal );
    action = [](const Target& t) { pbSignalAssert(pbSignalFrom(t.obj)); };
}

Target::Target(PbAlert* alert) : obj(pbAlertObj(alert)) {
    PB_CHECK( alert );
    action = [](const Target& t) { pbAlertSet(pbAlertFrom(t.obj)); };
}

Target::Target(PbEventQueue* eventQueue, PbObj* event) : obj(pbEventQueueObj(eventQueue)), event(event) {
    PB_CHECK( eventQueue );
    PB_CHECK( event );
    action = [](const Target& t) { pbEventQueueWriteEvent(pbEventQueueFrom(t.obj), t.event); };
}

Target::Target(PbEventQueueImp* queue, PbObj* event) : obj(pb___EventQueueImpObj(queue)), event(event) {
    PB_CHECK( event );
    action = [](const Target& t) { pb___EventQueueImpWriteEvent(pb___EventQueueImpFrom(t.obj), t.event); };
}

Target::Target(void (*signalFunc)(PbObj*), PbObj* argument) : obj(argument), func(signalFunc) {
    PB_CHECK( signalFunc );
    action = [](const Target& t) { t.func(t.obj); };
}

Target Target::withWeakQueue(PbEventQueue* eventQueue, PbObj* event) {
    PB_CHECK( eventQueue );
    return Target(Ref(pb___EventQueueImp(eventQueue)), event);
}

void Target::halt() {
    action = nullptr;
    replace(obj, nullptr);
    replace(event, nullptr);
}
}  // namespace pb
