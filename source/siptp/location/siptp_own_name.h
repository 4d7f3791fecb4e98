// The name by which peers are to know a local address: what DNS gives for it, if that name leads back to an address.
#pragma once
#include <optional>
#include <vector>
#include "pb/base/sync/pb_monitor.h"

struct InAddress;
struct InDnsQueryAddresses;
struct InDnsQueryDomainNames;
struct InStack;
struct PbSignalable;
struct SiptpAddress;
struct SiptpOptions;
struct TrStream;

namespace siptp {
struct OwnName {
    Ref<InAddress> address;
    Ref<PbString> addressAsHost;
    Ref<PbString> name;        // null when the address has none
    bool isAmbiguous = false;  // the name also, or only, leads to other addresses

    explicit OwnName(InAddress* address, PbString* optionalName = nullptr);

    // What an IRI or a Via shows. The maddr is null when the host needs none, or the options forbid it.
    Ref<PbString> host() const;
    Ref<PbString> maddr(SiptpOptions* opt) const;
};

// Who waits for a name: what wakes it, and where and in which words a failed look-up is told.
struct NameAsker {
    PbSignalable* signalable;
    TrStream* trace;
    const char* reverseFailure;
    const char* forwardFailure;
};

// One reverse and one forward look-up. It has no process: each call takes it as far as it can. For one thread at a
// time.
class OwnNameLookup {
    Ref<InStack> stack;
    OwnName result;
    Ref<InDnsQueryDomainNames> reverse;
    Ref<InDnsQueryAddresses> forward;

    void finishReverse(const NameAsker& asker);
    void finishForward(const NameAsker& asker);

public:
    OwnNameLookup(InStack* stack, InAddress* address, TrStream* trace);

    std::optional<OwnName> advance(const NameAsker& asker);  // nothing while it has to wait
    void wakeWhenDue(PbSignalable* signalable);              // after nothing: when it can go on
};

// The names of a component's few local addresses, so that a new flow need not wait for DNS. A name that has grown old
// is looked up anew, and serves until the new one is there. Any thread may call.
class OwnNames {
    struct Entry {
        Ref<InStack> stack;
        Ref<InAddress> address;
        std::optional<OwnName> name = {};
        int64_t knownSince = 0;
        std::optional<OwnNameLookup> lookup = {};
    };

    Ref<PbMonitor> monitor = pbMonitorCreate();  // inside it the locks of DNS queries are taken
    std::vector<Entry> entries PB_GUARDED_BY(monitor);
    std::optional<OwnName> lastUnnamed PB_GUARDED_BY(monitor);
    std::vector<Ref<SiptpAddress>> lastAddresses PB_GUARDED_BY(monitor);  // by transport

    Entry& entryOf(InStack* stack, InAddress* address) PB_REQUIRES(monitor);

public:
    // Nothing while the address has never had an answer. Then the asker is woken to ask again.
    std::optional<OwnName> find(InStack* stack, InAddress* address, const NameAsker& asker);

    OwnName unnamed(InAddress* address);  // as OwnName(address), but flows share its objects

    // As siptpAddressCreate, but the last object of each transport is used again: that of its listening port, mostly.
    Ref<SiptpAddress> sharedAddress(int64_t transport, InAddress* address, int64_t port);

    void remember(InStack* stack, const OwnName& name);
    void forgetOtherStacks(InStack* optionalStack);
};
}  // namespace siptp
