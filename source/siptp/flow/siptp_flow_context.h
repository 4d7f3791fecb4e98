// What the flows of one component share with each other and with their registry. Flows may outlive the registry, so it
// lives in a std::shared_ptr. A flow that belongs to no component has a context of its own, without a registry.
//
// Any thread may call. The mutex guards the changed flows; no other lock of this module is taken inside it.
#pragma once
#include <array>
#include "pb/base/sync/pb_signalable.h"
#include "siptp/base/siptp_workers.h"
#include "siptp/flow/siptp_backlog.h"
#include "siptp/flow/siptp_receive_queue.h"
#include "siptp/location/siptp_own_name.h"

namespace siptp {
class FlowContext {
    std::mutex mutex;
    std::vector<Ref<SiptpFlowImp>> changed;
    bool isClosed = false;
    std::atomic<int64_t> presentSecond = 0;
    std::atomic<int64_t> dropsInPresentSecond = 0;
    std::array<std::atomic<int64_t>, 100> lastSecondOfGroup = {};  // of remote hosts, by their hash

public:
    struct Registry {
        Ref<TrStream> trace;
        Ref<PbSignalable> collectChanged;

        // Wakes every flow. It stands for them all on the signals that they share, which so don't grow with them.
        Ref<PbSignalable> wakeAll;
    };

    const std::optional<Registry> registry;
    ReceiveQueue queue;
    Backlog backlog;
    OwnNames ownNames;

    // The worker that asked for messages last. It has the most to do, so new flows read and write on the others.
    std::atomic<int64_t> takerWorker = noWorker;

    explicit FlowContext(std::optional<Registry> registry = std::nullopt) : registry(std::move(registry)) {}

    // Tells of something that no flow has taken: a "packet", a "message", a "connection". Strangers decide how often
    // that happens, and must not fill the disk: so each second shows only the first hundred, and then one for each of a
    // hundred groups of hosts, lest a flood hide whom else it keeps out. Only for flows of a registry.
    void traceDropped(const char* reason, const char* what, SiptpAddress* remote);

    // For the registry: flows that have opened or begun to close, whose peer is lost or back, that have got their first
    // holder or lost the last, or that have ended. Only an end wakes it, and a large number: whoever wants a new flow
    // next would have to wait until it has looked at them all.
    void addChanged(SiptpFlowImp* imp);
    std::vector<Ref<SiptpFlowImp>> takeChanged();

    // For the end of the registry: drops all that waits for it, and keeps nothing from now on.
    void close();
};
}  // namespace siptp
