/*
 * Keeps one TCP listener at a wanted place and makes a new one after a failure. moveTo() drops a
 * listener whose place has changed, open() checks the present one or makes one, and listen() hands
 * out its connections. Nothing here acts by itself: errors, waiting connections and the timer only
 * schedule the process, which has to call open() again.
 */
#include "inws/stack/inws_port.h"
#include "pb/base/sync/pb_alertable.h"
#include "pb/base/sync/pb_signalable.h"
#include "tr/tr_anchor.h"

namespace inws {
constexpr int64_t retryDelay = 5'000;  // milliseconds

Port::Port(TrStream* trace, PbProcess* process)
    : trace(trace),
      signalable(pbSignalableCreateWithProcess(process)),
      alertable(pbAlertableCreateWithProcess(process)),
      retry(pbTimerCreateWithProcess(process)) {}

void Port::moveTo(const Place& newPlace) {
    bool hasSameAddress = (newPlace.address <=> place.address) == 0;
    if (newPlace.inStack == place.inStack && hasSameAddress && newPlace.number == place.number) return;
    place = newPlace;
    listener = nullptr;
    hasFailed = false;
    // A retry still pending for the old place would keep open() from trying the new one.
    pbTimerUnschedule(retry);
}

// An error may pass, as when descriptors have run out. So the listener is closed only if it is still there 5 s later.
void Port::watchForError() {
    if (!inTcpChannelListenerError(listener)) {
        hasFailed = false;
        inTcpChannelListenerErrorAddSignalable(listener, signalable);
    } else if (!hasFailed) {
        hasFailed = true;
        tr::fail(trace, "[inws___StackImpProcessFunc()] inTcpChannelListenerError(): true, port %i", place.number);
        // Runs within these 5,000 ms change nothing while the error lasts. The first run after
        // them drops the listener, and open() makes another in the same call.
        pbTimerSchedule(retry, retryDelay);
    } else if (!pbTimerScheduled(retry)) {
        hasFailed = false;
        listener = nullptr;
    }
}

void Port::open() {
    if (listener) watchForError();
    if (listener || !place.address || place.number == -1 || pbTimerScheduled(retry)) return;

    Ref<TrAnchor> anchor = tr::anchor(trace, TR_ANCHOR_USES);
    listener = inTcpChannelListenerTryCreate(place.inStack, nullptr, nullptr, nullptr, place.number, tcpFlags, anchor);
    if (listener) {
        watchForError();
    } else {
        tr::fail(trace, "[inws___StackImpProcessFunc()] inTcpChannelListenerTryCreate(): null, port %i", place.number);
        pbTimerSchedule(retry, retryDelay);
    }
}

Ref<InTcpAddress> Port::address() const { return listener ? inTcpChannelListenerLocalAddress(listener) : nullptr; }

Ref<InTcpChannelProposal> Port::listen() const { return listener ? inTcpChannelListenerListen(listener) : nullptr; }

void Port::wakeToListen() const {
    // With a failed listener the retry timer schedules the process instead.
    if (listener && !hasFailed) inTcpChannelListenerListenAddAlertable(listener, alertable);
}
}  // namespace inws
