#include "siptp/location/siptp_own_name.h"
#include "in/in.h"
#include "pb/exec/pb_timer.h"
#include "sipsn/sipsn.h"
#include "siptp/base/siptp_options.h"
#include "siptp/location/siptp_address.h"
#include "tr/tr.h"

// In milliseconds. It can be short, since the stack's own cache decides how often a name server is asked.
constexpr int64_t nameLifetime = 1000;

// A stack has one address at a time, and a mapping gives it a few more.
constexpr size_t mostAddresses = 16;

namespace siptp {
OwnName::OwnName(InAddress* address, PbString* optionalName)
    : address(address), addressAsHost(inAddressToHost(address)), name(optionalName) {}

Ref<PbString> OwnName::host() const { return name ? name : addressAsHost; }

Ref<PbString> OwnName::maddr(SiptpOptions* opt) const {
    if (siptpOptionsFlags(opt) & SIPTP_FLAG_IRI_OMIT_MADDR) return {};
    if (!isAmbiguous && !siptpOptionsHasOverrideHost(opt)) return {};
    return addressAsHost;
}

OwnNameLookup::OwnNameLookup(InStack* stack, InAddress* address, TrStream* trace)
    : stack(stack),
      result(address),
      reverse(inDnsQueryDomainNamesCreate(stack, address, tr::anchor(trace, TR_ANCHOR_USES))) {}

void OwnNameLookup::finishReverse(const NameAsker& asker) {
    Ref<InDnsQueryDomainNames> query = std::move(reverse);
    if (inDnsQueryDomainNamesError(query)) {
        tr::fail(asker.trace, asker.reverseFailure);
        return;
    }
    for (PbString* name : pb::elements<PbString>(inDnsQueryDomainNamesDomainNamesVector(query))) {
        if (!sipsnHostOk(name) || !inDnsIdnaDomainNameOk(name)) continue;
        if (Ref(inAddressTryCreateFromHost(name))) return;  // that is the answer for an address without a name
        result.name = name;
        forward = inDnsQueryAddressesCreate(stack, name, tr::anchor(asker.trace, TR_ANCHOR_USES));
        return;
    }
}

void OwnNameLookup::finishForward(const NameAsker& asker) {
    Ref<InDnsQueryAddresses> query = std::move(forward);
    if (inDnsQueryAddressesError(query)) tr::fail(asker.trace, asker.forwardFailure);
    int64_t count = inDnsQueryAddressesAddressesLength(query);
    if (count == 0) result.name = nullptr;
    else
        result.isAmbiguous = count > 1 || !inAddressEquals(Ref(inDnsQueryAddressesAddressAt(query, 0)), result.address);
}

std::optional<OwnName> OwnNameLookup::advance(const NameAsker& asker) {
    if (reverse && inDnsQueryDomainNamesEnd(reverse)) finishReverse(asker);
    if (forward && inDnsQueryAddressesEnd(forward)) finishForward(asker);
    if (reverse || forward) return std::nullopt;
    return result;
}

void OwnNameLookup::wakeWhenDue(PbSignalable* signalable) {
    if (reverse) inDnsQueryDomainNamesEndAddSignalable(reverse, signalable);
    else inDnsQueryAddressesEndAddSignalable(forward, signalable);
}

OwnNames::Entry& OwnNames::entryOf(InStack* stack, InAddress* address) {
    for (Entry& entry : entries)
        if (entry.stack == stack && inAddressEquals(entry.address, address)) return entry;
    if (entries.size() == mostAddresses) entries.erase(entries.begin());
    return entries.emplace_back(Entry{stack, address});
}

std::optional<OwnName> OwnNames::find(InStack* stack, InAddress* address, const NameAsker& asker) {
    pb::Guard guard(monitor);
    Entry& entry = entryOf(stack, address);
    int64_t now = pbTimestamp();
    if (entry.name && now - entry.knownSince < nameLifetime) return entry.name;

    if (!entry.lookup) entry.lookup.emplace(stack, address, asker.trace);
    if (std::optional<OwnName> fresh = entry.lookup->advance(asker)) {
        entry.name = fresh;
        entry.knownSince = now;
        entry.lookup.reset();
    } else if (!entry.name) {
        entry.lookup->wakeWhenDue(asker.signalable);
    }
    return entry.name;
}

OwnName OwnNames::unnamed(InAddress* address) {
    pb::Guard guard(monitor);
    if (!lastUnnamed || !inAddressEquals(lastUnnamed->address, address)) lastUnnamed.emplace(address);
    return *lastUnnamed;
}

Ref<SiptpAddress> OwnNames::sharedAddress(int64_t transport, InAddress* address, int64_t port) {
    Ref<SiptpAddress> wanted = siptpAddressCreate(transport, address, port);
    pb::Guard guard(monitor);
    if (transport >= std::ssize(lastAddresses)) lastAddresses.resize(size_t(transport) + 1);
    Ref<SiptpAddress>& last = lastAddresses[size_t(transport)];
    if (!last || !siptpAddressEquals(last, wanted)) last = wanted;
    return last;
}

void OwnNames::remember(InStack* stack, const OwnName& name) {
    pb::Guard guard(monitor);
    Entry& entry = entryOf(stack, name.address);
    entry.name = name;
    entry.knownSince = pbTimestamp();
}

void OwnNames::forgetOtherStacks(InStack* optionalStack) {
    pb::Guard guard(monitor);
    std::erase_if(entries, [=](const Entry& entry) { return entry.stack != optionalStack; });
}
}  // namespace siptp
