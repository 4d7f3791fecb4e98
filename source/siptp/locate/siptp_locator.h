// What the three locators share. Each does its work under the outcome's monitor: first in its creator's call, and then
// in a process, if it has to wait. Inside that monitor those of other locators are entered, and the locks of queries.
#pragma once
#include "siptp/base/siptp_lazy_process.h"
#include "siptp/base/siptp_outcome.h"

struct PbVector;
struct SiptpComponent;
struct SiptpLocateHost;
struct TrAnchor;
struct TrStream;

namespace siptp {
class Locator {
    Ref<PbVector> found;
    bool isHalted = false;

public:
    const Ref<TrStream> trace;
    const Ref<SiptpComponent> component;
    Outcome outcome;
    LazyProcess process;

    Locator(const char* name, SiptpComponent* component, TrAnchor* optionalAnchor, LazyProcess process);

    // These are called under the monitor.
    bool isAtWork() const { return !isHalted && !outcome.isOver(); }

    bool hasEnded(SiptpLocateHost* optionalOther);  // true for null; if not, the process runs when it has
    void succeed(PbVector* locations);
    void fail(const char* text);

    // These enter it.
    New<PbVector> locations();
    void halt(const char* text);
};
}  // namespace siptp
