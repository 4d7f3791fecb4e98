#include "pb/base/store/pb_store_reading.h"
#include <map>
#include <memory>
#include <set>
#include "pb/base/store/pb_store_members.h"
#include "pb/base/text/pb_string.h"
#include "pb/io/pb_message.h"

namespace {
struct Notes {
    std::set<std::string, std::less<>> asked;
    std::map<std::string, std::string, std::less<>> refused;  // with the reason, which may be empty
};

struct Reading {
    std::map<PbStore*, Notes> stores;
    std::string reason;
};
}  // namespace

[[gnu::tls_model("initial-exec")]] static constinit thread_local Reading* reading;

void pb::noteQuestion(PbStore* store, std::string_view address) {
    if (!reading) return;
    reading->stores[store].asked.emplace(address);
    reading->reason.clear();
}

void pb___StoreReadingResult(PbStore* store, PbString* address, int isTaken) {
    if (!reading || (isTaken && reading->reason.empty())) return;
    reading->stores[store].refused[pb::text(address)] = std::exchange(reading->reason, {});
}

void pb___StoreReadingResultCstr(PbStore* store, const char* address, int64_t length, int isTaken) {
    if (reading) pb___StoreReadingResult(store, Ref(pbStringCreateFromCstr(address, length)), isTaken);
}

void pb___StoreReadingExplain(const char* reason) {
    if (reading) reading->reason = reason;
}

// Appends what is wrong with the members. Whoever refused the store may not have asked for all of them.
static void complain(const Reading& reading, PbStore* store, const std::string& prefix, bool isRefused,
                     Ref<PbVector>* messages) {
    auto found = reading.stores.find(store);
    const Notes none;
    const Notes& notes = found == reading.stores.end() ? none : found->second;
    for (int64_t i = 0; i < pbStoreLength(store); ++i) {
        const pb::StoreMember& member = store->members[size_t(i)];
        std::string address = pb::text(Ref(pbStoreAddressAt(store, i)));
        std::string name = prefix + address;
        auto add = [&](const std::string& what) {
            Ref<PbLocation> location = (member.nested ? member.nested->place : member.value.place).get();
            Ref<PbMessage> message = pbMessageCreate(PB_MESSAGE_LEVEL_ERROR, location, Ref(pb::string(name + what)));
            pbVectorAppendObj(messages, pbMessageObj(message));
        };

        bool isList = notes.asked.empty();  // its reader goes through all members
        if (!isList && !notes.asked.contains(address)) {
            if (!isRefused) add(" is unknown");
            continue;
        }
        auto refusal = notes.refused.find(address);
        int64_t lengthBefore = pbVectorLength(*messages);
        if (member.nested) complain(reading, member.nested, name + '.', refusal != notes.refused.end(), messages);
        if (refusal == notes.refused.end() || pbVectorLength(*messages) > lengthBefore) continue;
        add(refusal->second.empty() ? " is not valid" : " is not valid: " + refusal->second);
    }
}

void pb___StoreReadingBegin() {
    delete reading;
    reading = new Reading;
}

New<PbVector> pb___StoreReadingEnd(PbStore* store) {
    PB_CHECK( store );
    std::unique_ptr<Reading> ended(std::exchange(reading, nullptr));
    Ref<PbVector> messages = pbVectorCreate();
    if (ended) complain(*ended, store, "", false, &messages);
    return messages;
}
