#include "siptp/flow/siptp_flow_context.h"
#include "siptp/flow/siptp_flow_imp.h"
#include "tr/tr.h"

constexpr int64_t dropsShownInASecond = 100;

// The registry looks at so many in less than a millisecond.
constexpr size_t mostChangedThatWait = 1000;

namespace siptp {
void FlowContext::traceDropped(const char* reason, const char* what, SiptpAddress* remote) {
    constexpr const char* function = "siptp___ComponentFlowsProcessFunc";
    if (!trSystemAcceptsMessages()) return;

    // pbTimestamp() differs from thread to thread, and so each would begin a second of its own anew.
    int64_t second = pb___Timestamp() / 1000;
    if (presentSecond.exchange(second) != second) dropsInPresentSecond = 0;
    int64_t number = ++dropsInPresentSecond;

    InEndpoint host = endpointOf(remote);
    host.port = 0;
    size_t group = std::hash<InEndpoint>()(host) % lastSecondOfGroup.size();
    bool isFirstOfGroup = lastSecondOfGroup[group].exchange(second) != second;
    if (number <= dropsShownInASecond || isFirstOfGroup)
        tr::message(registry->trace, TR_MESSAGE_FAILURE, nullptr, "[%lc()] %lc, dropping %lc from %o", function, reason,
                    what, remote);
    if (number == dropsShownInASecond)
        tr::message(registry->trace, TR_MESSAGE_FAILURE, nullptr,
                    "[%lc()] of what else this second drops, only new addresses are shown", function);
}

void FlowContext::addChanged(SiptpFlowImp* imp) {
    if (!imp->entry) return;
    bool areMany = false;
    if (!imp->isChangeNoted.exchange(true)) {
        std::lock_guard lock(mutex);
        if (isClosed) return;
        changed.emplace_back(imp);
        areMany = changed.size() % mostChangedThatWait == 0;
    }
    if (areMany || imp->end.isSet()) pb___SignalableSignal(registry->collectChanged);
}

std::vector<Ref<SiptpFlowImp>> FlowContext::takeChanged() {
    std::lock_guard lock(mutex);
    for (SiptpFlowImp* imp : changed) imp->isChangeNoted = false;
    return std::exchange(changed, {});
}

void FlowContext::close() {
    {
        std::lock_guard lock(mutex);
        isClosed = true;
    }
    takeChanged();
    queue.close();
    while (std::optional<ReceiveQueue::Message> message = queue.take())
        message->flow->imp->removeWaiting(message->bytes);
}
}  // namespace siptp
