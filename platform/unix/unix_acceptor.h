// Takes the connections of one listening socket, also when the process has run out of descriptors. Any thread may call.
#pragma once
#include "pb/base/sync/pb_alert.h"
#include "pb/exec/pb_timer.h"
#include "pb/sys/pb_small_mutex.h"

namespace unix {
class Acceptor {
    const int listener;
    const Ref<PbTimer> retry;  // sets the listener's alert
    pb::SmallMutex mutex;      // no other lock is taken inside it but the timer's
    int reserve PB_GUARDED_BY(mutex) = -1;

    int acceptNow() const;
    void refill() PB_REQUIRES(mutex);
    void turnAway() PB_REQUIRES(mutex);

public:
    Acceptor(int listener, PbAlert* readable);
    ~Acceptor();

    // The descriptor of the next connection, or -1 and errno. A connection for which no descriptor is free is closed,
    // with EMFILE or ENFILE; or it has to wait, with EAGAIN, and the alert is set a little later.
    int accept();
};
}  // namespace unix
