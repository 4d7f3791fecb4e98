// The names that are being looked up in order to answer somebody. Strangers choose these names, and the name servers
// may be theirs: silent ones would keep all threads that look up names. So there are at most 16 names in all, and 2 for
// each asker, or 1 while half of the places are taken. Many answers may wait for the same name. The registry's monitor
// guards it.
#pragma once
#include <vector>
#include "pb/object/pb_object.h"

struct InDnsQueryAddresses;
struct InStack;
struct TrAnchor;

namespace siptp {
class AnswerLookups {
    struct Entry {
        uint64_t asker;
        int64_t begin;
        Ref<InDnsQueryAddresses> query;
        int64_t waitingBytes;
    };

    std::vector<Entry> entries;

    bool hasRoomFor(uint64_t asker) const;

public:
    // Null when it would be one too many, or too much waits for the name.
    Ref<InDnsQueryAddresses> tryLookUp(uint64_t asker, int64_t answerSize, InStack* stack, PbString* name,
                                       TrAnchor* optionalAnchor);
};
}  // namespace siptp
