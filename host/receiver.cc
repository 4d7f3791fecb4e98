/*
 * Takes messages from the component in a process of the runtime, shows them to the observer, if
 * any, and sends the answers. Each run ends by arming the alertable that brings the next one. The
 * observer can be replaced meanwhile, so it is called under the mutex.
 */
#include "receiver.h"
#include "answer.h"

// A process shares its thread with others, so a run does a bounded amount of work.
constexpr int messagesInRun = 64;

Receiver::Receiver(SiptpComponent* component) : ownComponent(component) {
    auto func = [](PbObj* self) { static_cast<Receiver*>(pb___BoxedPointerValue(pb___BoxedPointerFrom(self)))->run(); };
    Ref<PbBoxedPointer> self = pb___BoxedPointerCreate(this, nullptr);
    process =
        pbProcessCreate(PB_PROCESS_PRIORITY_LOW, func, pb___BoxedPointerObj(self), Ref(pb::string("hostReceiver")));
    alertable = pbAlertableCreateWithProcess(process);
    // The first run must be asked for, as only a run arms the alertable.
    pbProcessSchedule(process);
}

Receiver::~Receiver() {
    // A run may be under way and uses this object, so the members must stay until the process has
    // ended.
    pbProcessHalt(process);
    Ref<PbSignal> end = pbSignalCreate();
    Ref<PbSignalable> signalable = pbSignalableCreateWithSignal(end);
    pbProcessEndAddSignalable(process, signalable);
    pbSignalWait(end);
}

void Receiver::setObserver(Observer newObserver) {
    // take holds the mutex while it calls the observer, so the old one is no longer running when
    // this returns.
    std::lock_guard lock(mutex);
    observer = std::move(newObserver);
    isObserved = observer != nullptr;
}

void Receiver::run() {
    for (int i = 0; i < messagesInRun; ++i) {
        Ref<SiptpMessageIncoming> incoming = siptpComponentReceive(ownComponent);
        if (!incoming) break;
        take(incoming);
    }
    // With 100 waiting, this run takes 64 and the next one 36.
    siptpComponentReceiveAddAlertable(ownComponent, alertable);  // acts at once when more is waiting
}

void Receiver::take(SiptpMessageIncoming* incoming) {
    if (isObserved) {
        // The test above spares the lock when nobody observes. The observer may have gone since,
        // so it is tested again.
        std::lock_guard lock(mutex);
        if (observer) observer(incoming);
    }
    Ref<SipsnMessage> response = answerTo(Ref(siptpMessageIncomingMessage(incoming)));
    if (!response) return;

    // Releasing an outgoing message does not stop it.
    Ref<SiptpFlow> requestFlow = siptpMessageIncomingFlow(incoming);
    Ref<SiptpMessageOutgoing> outgoing = siptpMessageOutgoingCreate(
        ownComponent, response, PB_FALSE, nullptr, requestFlow, nullptr, nullptr, nullptr, nullptr, nullptr);
}
