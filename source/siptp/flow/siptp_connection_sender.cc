#include "siptp/flow/siptp_connection_sender.h"
#include "siptp/channel/siptp_sender.h"
#include "siptp/flow/siptp_flow_imp.h"

using siptp::Write;
using siptp::WritePart;

namespace {
// The sender follows the pointer to the write only when the connection is stuck: that lies in another core's cache.
struct Entry {
    SiptpFlowImp* flow;
    Write* write;  // the entry holds a reference to its owner
    size_t size;
    int64_t origin;  // the worker that gets the write back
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
                parts.push_back({entry->write, entry->size});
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
            std::vector<Write*> writes;
            for (; entry != entries.end() && entry->origin == origin; ++entry) writes.push_back(entry->write);
            siptp::runOn(origin, [writes = std::move(writes)] {
                for (Write* write : writes) {
                    Ref<PbObj> owner = New(write->owner);
                    write->onReturn(owner);
                }
            });
        }
    }

public:
    explicit ConnectionSender(int64_t worker) : worker(worker) {}

    bool writeOrHandOver(SiptpFlowImp* flow, Write& write, bool isCallerBusy) {
        std::string_view bytes = pb::bytes(write.bytes);
        if (!isCallerBusy && isIdle()) {
            WritePart part = {&write, bytes.size()};
            flow->write(bytes, {&part, 1});
            return true;
        }
        int64_t origin = pb___ProcessSystemThisWorker();
        pb::retain(write.owner);
        add({flow, &write, bytes.size(), origin == siptp::noWorker ? worker : origin}, bytes, worker);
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

bool siptp::writeOrHandOver(SiptpFlowImp* flow, Write& write, bool isCallerBusy) {
    return (*senders)[size_t(flow->worker)]->writeOrHandOver(flow, write, isCallerBusy);
}

void siptp::finishWrites(SiptpFlowImp* flow) { (*senders)[size_t(flow->worker)]->finish(); }
