#include "siptp/flow/siptp_connection_sender.h"
#include "siptp/channel/siptp_sender.h"
#include "siptp/flow/siptp_flow_imp.h"

using siptp::WriteOrder;
using siptp::WritePart;

namespace {
// The sender follows the pointer to the order only when the connection is stuck: that lies in another core's cache.
struct Entry {
    SiptpFlowImp* flow;
    WriteOrder* order;  // the entry holds a reference to its owner
    size_t size;
    int64_t origin;  // the worker that gets the order back
};

class ConnectionSender : public siptp::Sender<Entry> {
    const int64_t worker;

    // Neighbouring messages of one connection become one write.
    void write(siptp::Block<Entry>& block) override {
        std::string_view rest = block.bytes;
        std::vector<WritePart> parts;
        for (auto entry = block.entries.begin(); entry != block.entries.end();) {
            SiptpFlowImp* flow = entry->flow;
            size_t size = 0;
            parts.clear();
            do {
                parts.push_back({entry->order, entry->size});
                size += entry->size;
            } while (++entry != block.entries.end() && entry->flow == flow && flow->isStream());
            flow->write(rest.substr(0, size), parts);
            rest.remove_prefix(size);
        }
        giveBack(block.entries);
    }

    // The worker that made the messages also ends and frees them, which it does much faster than this one could.
    static void giveBack(const std::vector<Entry>& entries) {
        for (auto entry = entries.begin(); entry != entries.end();) {
            int64_t origin = entry->origin;
            std::vector<WriteOrder*> orders;
            for (; entry != entries.end() && entry->origin == origin; ++entry) orders.push_back(entry->order);
            siptp::runOn(origin, [orders = std::move(orders)] {
                for (WriteOrder* order : orders) {
                    Ref<PbObj> owner = New(order->owner);
                    order->onReturn(owner);
                }
            });
        }
    }

public:
    explicit ConnectionSender(int64_t worker) : worker(worker) {}

    bool writeOrHandOver(SiptpFlowImp* flow, WriteOrder& order, bool isCallerBusy) {
        std::string_view bytes = pb::bytes(order.bytes);
        if (!isCallerBusy && isIdle()) {
            WritePart part = {&order, bytes.size()};
            flow->write(bytes, {&part, 1});
            return true;
        }
        int64_t origin = pb___ProcessSystemThisWorker();
        pb::retain(order.owner);
        add({flow, &order, bytes.size(), origin == siptp::noWorker ? worker : origin}, bytes, worker);
        return false;
    }
};
}  // namespace

static std::vector<std::shared_ptr<ConnectionSender>>* senders;  // by worker

void siptp::startConnectionSenders() {
    senders = new std::vector<std::shared_ptr<ConnectionSender>>;
    for (int64_t worker = 0; worker < pb___ProcessSystemWorkerCount(); ++worker)
        senders->push_back(std::make_shared<ConnectionSender>(worker));
}

void siptp::stopConnectionSenders() { delete senders; }

bool siptp::writeOrHandOver(SiptpFlowImp* flow, WriteOrder& order, bool isCallerBusy) {
    return (*senders)[size_t(flow->worker)]->writeOrHandOver(flow, order, isCallerBusy);
}

void siptp::finishWrites(SiptpFlowImp* flow) { (*senders)[size_t(flow->worker)]->finish(); }
