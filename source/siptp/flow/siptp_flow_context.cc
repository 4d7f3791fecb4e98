#include "siptp/flow/siptp_flow_context.h"
#include "siptp/flow/siptp_flow_imp.h"
#include "tr/tr.h"

namespace siptp {
void FlowContext::Registry::traceDropped(const char* reason, const char* what, SiptpAddress* remote) const {
    tr::line(trace, "[siptp___ComponentFlowsProcessFunc()] %lc, dropping %lc from %o", reason, what, remote);
}

void FlowContext::addEnded(SiptpFlowImp* imp) {
    if (!registry) return;
    {
        std::lock_guard lock(mutex);
        if (isClosed) return;
        ended.emplace_back(imp);
    }
    pb___SignalableSignal(registry->collectEnded);
}

std::vector<Ref<SiptpFlowImp>> FlowContext::takeEnded() {
    std::lock_guard lock(mutex);
    return std::exchange(ended, {});
}

void FlowContext::close() {
    {
        std::lock_guard lock(mutex);
        isClosed = true;
    }
    takeEnded();
    queue.close();
    while (std::optional<ReceiveQueue::Message> message = queue.take())
        message->flow->imp->removeWaiting(message->bytes);
}
}  // namespace siptp
