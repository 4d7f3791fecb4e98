#include "siptp/registry/siptp_crowds.h"
#include <algorithm>
#include <utility>
#include "pb/exec/pb_timer.h"

// In milliseconds.
constexpr int64_t costOfPlace = 1000;
constexpr int64_t usualDebt = 60 * costOfPlace;
constexpr int64_t largestDebt = 3600 * costOfPlace;
constexpr int64_t pauseBetweenCrowds = 1000;

namespace siptp {
bool Debtor::isCrowd() const { return paidUntil > pbTimestamp() + usualDebt; }

Debtor* Crowds::find(const InEndpoint& remote) {
    auto found = std::ranges::find(debtors, remote.party(), &Debtor::party);
    return found == debtors.end() ? nullptr : &*found;
}

Debtor& Crowds::noteArrival(const InEndpoint& remote) {
    int64_t now = pbTimestamp();
    Debtor* debtor = find(remote);
    if (!debtor) {
        debtor = &*std::ranges::min_element(debtors, {}, &Debtor::paidUntil);
        *debtor = {.party = remote.party(), .lastSearched = remote};
    }
    if (now - std::exchange(debtor->lastArrival, now) > pauseBetweenCrowds) debtor->begin = now;
    return *debtor;
}

void Crowds::charge(Debtor& debtor) {
    int64_t now = pbTimestamp();
    debtor.paidUntil = std::min(std::max(debtor.paidUntil, now) + costOfPlace, now + largestDebt);
}

void Crowds::notePlaceTaken(const InEndpoint& remote) {
    Debtor& debtor = noteArrival(remote);
    charge(debtor);
    ++debtor.places;
}

void Crowds::notePlaceLeft(const InEndpoint& remote) {
    Debtor* debtor = find(remote);
    if (!debtor || debtor->places == 0) return;
    debtor->paidUntil -= costOfPlace;
    --debtor->places;
}

Debtor* Crowds::largest() {
    Debtor* largest = nullptr;
    for (Debtor& debtor : debtors)
        if (debtor.places > 0 && (!largest || debtor.paidUntil > largest->paidUntil)) largest = &debtor;
    return largest && largest->isCrowd() ? largest : nullptr;
}
}  // namespace siptp
