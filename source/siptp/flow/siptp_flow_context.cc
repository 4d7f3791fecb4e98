#include "siptp/flow/siptp_flow_context.h"
#include "siptp/flow/siptp_flow_imp.h"
#include "tr/tr.h"

constexpr int64_t dropsShownInASecond = 100;

namespace siptp {
void FlowContext::traceDropped(const char* reason, const char* what, SiptpAddress* remote) {
    constexpr const char* function = "siptp___ComponentFlowsProcessFunc";
    if (!trSystemAcceptsMessages()) return;
    int64_t second = pbTimestamp() / 1000;
    if (presentSecond.exchange(second) != second) dropsInPresentSecond = 0;
    int64_t number = ++dropsInPresentSecond;
    if (number <= dropsShownInASecond)
        tr::message(registry->trace, TR_MESSAGE_FAILURE, nullptr, "[%lc()] %lc, dropping %lc from %o", function, reason,
                    what, remote);
    else if (number == dropsShownInASecond + 1)
        tr::message(registry->trace, TR_MESSAGE_FAILURE, nullptr, "[%lc()] what else this second drops is not shown",
                    function);
}

void FlowContext::addChanged(SiptpFlowImp* imp) {
    if (!registry) return;
    {
        std::lock_guard lock(mutex);
        if (isClosed) return;
        changed.emplace_back(imp);
    }
    if (imp->end.isSet()) pb___SignalableSignal(registry->collectChanged);
}

std::vector<Ref<SiptpFlowImp>> FlowContext::takeChanged() {
    std::lock_guard lock(mutex);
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
