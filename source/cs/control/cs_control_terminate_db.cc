// Every flow has a control, so the table is striped. No other lock is taken inside that of a stripe.
#include "cs/control/cs_control_terminate_db.h"
#include <unordered_map>
#include "pb/base/sync/pb_monitor.h"
#include "pb/base/sync/pb_signal.h"
#include "pb/base/text/pb_string.h"
#include "pb/base/value/pb_identifier.h"
#include "pb/sys/pb_small_mutex.h"
#include "tr/tr.h"

struct CsControlTerminateImp : pb::Object<CsControlTerminateImp, cs___sort_CS___CONTROL_TERMINATE_IMP> {
    Ref<TrStream> trs = tr::stream("CS_CONTROL_TERMINATE");
    Ref<PbIdentifier> identifier = pbIdentifierCreate();
    Ref<PbSignal> desired = pbSignalCreate();
};

PB_DEFINE_TYPE(CsControlTerminateImp, cs___ControlTerminateImp, cs, CS___CONTROL_TERMINATE_IMP);

New<CsControlTerminateImp> cs___ControlTerminateImpCreate(TrAnchor* optionalAnchor) {
    Ref<CsControlTerminateImp> imp = pb::make<CsControlTerminateImp>();
    if (optionalAnchor) trAnchorComplete(optionalAnchor, imp->trs);
    tr::set(imp->trs, "csControlTerminateIdentifier", imp->identifier);
    tr::set(imp->trs, "csControlTerminateDesired", false);
    // Comes last, because from here on another thread can find the control and ask it to end. If
    // the trace were set to false after that, it would hide the request.
    cs___ControlTerminateDbRegister(imp->identifier, imp);
    return imp;
}

void cs___ControlTerminateImpHalt(CsControlTerminateImp* imp) {
    PB_CHECK( imp );
    // A thread that found the control before this still holds its own reference, and may set the
    // signal afterwards without harm to memory.
    cs___ControlTerminateDbUnregister(imp->identifier);
}

void cs___ControlTerminateImpTraceCompleteAnchor(CsControlTerminateImp* imp, TrAnchor* anchor) {
    PB_CHECK( imp );
    trAnchorComplete(anchor, imp->trs);
}

PB_EVENT(cs___ControlTerminateImp, imp, Desired, desired);

void cs___ControlTerminateImpSetDesired(CsControlTerminateImp* imp) {
    PB_CHECK( imp );
    // Set before the signal, so that whoever the signal wakes finds the trace up to date.
    tr::set(imp->trs, "csControlTerminateDesired", true);
    pbSignalAssert(imp->desired);
}

namespace {
// Hash and equality go by the identifier and not by the address of its object, so a lookup works
// with an equal identifier from elsewhere.
struct IdentifierHash {
    size_t operator()(PbIdentifier* identifier) const noexcept { return pb___IdentifierHash(identifier); }
};

struct IdentifiersEqual {
    bool operator()(PbIdentifier* a, PbIdentifier* b) const { return pbIdentifierEquals(a, b); }
};

// The alignment also rounds up the size, so no two stripes share a 64-byte cache line, and locking
// one does not slow down threads at its neighbour.
struct alignas(64) Stripe {
    pb::SmallMutex mutex;
    std::unordered_map<Ref<PbIdentifier>, Ref<CsControlTerminateImp>, IdentifierHash, IdentifiersEqual> imps
        PB_GUARDED_BY(mutex);
};
}  // namespace

constexpr size_t stripeCount = 64;
// Valid only between startup and shutdown of the table; no function here checks for null.
static Stripe* stripes;

static Stripe& stripeOf(PbIdentifier* identifier) {
    PB_CHECK( identifier );
    // A hash of 130 gives stripe 2. Equal identifiers have equal hashes, so one lock covers all
    // that concerns an identifier.
    return stripes[pb___IdentifierHash(identifier) % stripeCount];
}

void cs___ControlTerminateDbStartup() { stripes = new Stripe[stripeCount]; }

void cs___ControlTerminateDbShutdown() { delete[] std::exchange(stripes, nullptr); }

void cs___ControlTerminateDbRegister(PbIdentifier* identifier, CsControlTerminateImp* terminateImp) {
    Stripe& stripe = stripeOf(identifier);
    PB_CHECK( terminateImp );
    Ref<CsControlTerminateImp> replaced;  // released after the lock
    std::lock_guard lock(stripe.mutex);
    // Locals are destroyed in reverse order, so the lock, declared later, is let go before the old
    // control is released.
    replaced = std::exchange(stripe.imps[identifier], terminateImp);
}

void cs___ControlTerminateDbUnregister(PbIdentifier* identifier) {
    Stripe& stripe = stripeOf(identifier);
    decltype(Stripe::imps)::node_type removed;  // released after the lock
    std::lock_guard lock(stripe.mutex);
    // The node takes key and control out together. For an unknown identifier it stays empty.
    removed = stripe.imps.extract(identifier);
}

static Ref<CsControlTerminateImp> find(PbIdentifier* identifier) {
    Stripe& stripe = stripeOf(identifier);
    std::lock_guard lock(stripe.mutex);
    auto found = stripe.imps.find(identifier);
    // The reference is taken under the lock. Otherwise Unregister on another thread could free the
    // control before the caller uses it.
    return found == stripe.imps.end() ? nullptr : found->second;
}

int cs___ControlTerminateDbTerminateSetDesired(PbIdentifier* identifier) {
    Ref<CsControlTerminateImp> imp = find(identifier);
    if (!imp) return PB_FALSE;
    // The lock of the stripe is no longer held, so whatever the signal wakes may use this table.
    cs___ControlTerminateImpSetDesired(imp);
    return PB_TRUE;
}
