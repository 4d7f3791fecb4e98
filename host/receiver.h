// The process that takes the messages of one transport component and answers them. It works for as long as this object
// lives, which is made and destroyed on a thread that may wait.
#pragma once
#include <atomic>
#include <functional>
#include <mutex>
#include "pb/pb.h"
#include "siptp/siptp.h"

class Receiver {
public:
    // Sees each message before it is answered, on the receiver's thread.
    using Observer = std::function<void(SiptpMessageIncoming*)>;

    explicit Receiver(SiptpComponent* component);
    Receiver(const Receiver&) = delete;
    ~Receiver();

    SiptpComponent* component() const { return ownComponent; }

    // Null for none. When this returns, the former observer is no longer called.
    void setObserver(Observer newObserver);

private:
    const Ref<SiptpComponent> ownComponent;
    Ref<PbProcess> process;
    Ref<PbAlertable> alertable;

    std::atomic<bool> isObserved = false;
    std::mutex mutex;  // guards the observer, and is held while it is called
    Observer observer;

    void run();
    void take(SiptpMessageIncoming* incoming);
};
