// Parties (InEndpoint::party) that take many places in a short time. A connection that comes in costs its party a
// second, which it gets back with the place. Whoever owes more than a minute is a crowd, and gives way to others when
// all places are taken. So a stranger who connects a thousand times a second soon throws out nobody but himself,
// whereas an office that comes back after an outage pays with the places of its dead connections.
//
// Only those who owe most are remembered. The registry's monitor guards it.
#pragma once
#include <array>
#include "in/endpoint/in_endpoint.h"

namespace siptp {
struct Debtor {
    uint64_t party = 0;       // 0 for none
    InEndpoint lastSearched;  // these two are for FlowTable
    int64_t nextSearch = 0;
    int64_t begin = 0;  // since when it has been coming without a pause
    int64_t lastArrival = 0;
    int64_t paidUntil = 0;  // in the future while it owes
    int64_t places = 0;     // that it has taken since it is remembered, and not left

    bool isCrowd() const;
};

class Crowds {
    std::array<Debtor, 32> debtors;

    Debtor* find(const InEndpoint& remote);

public:
    Debtor& noteArrival(const InEndpoint& remote);  // of one who wants a place

    // Also for an attempt in vain, so that whoever goes on and on stays the largest crowd.
    static void charge(Debtor& debtor);

    // Of connections that have come in.
    void notePlaceTaken(const InEndpoint& remote);
    void notePlaceLeft(const InEndpoint& remote);

    Debtor* largest();  // the crowd that owes most, of those that have places; null when there is none
};
}  // namespace siptp
