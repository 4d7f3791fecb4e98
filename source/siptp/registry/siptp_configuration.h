// The options that are in effect in a component, and the objects that they lead to. All but the options may be null.
#pragma once
#include "siptp/base/siptp_options.h"

struct InAddress;
struct InNwInterface;

namespace siptp {
struct Configuration {
    Ref<SiptpOptions> options;
    Ref<InStack> inStack = {};
    Ref<InAddress> inStackAddress = {};
    Ref<InNwInterface> primaryInterface = {};
    Ref<InQosStack> inQosStack = {};
    Ref<InMapStack> inMapStack = {};
    Ref<InFilter> inFilter = {};
    Ref<InsStack> insStack = {};
    Ref<InwsStack> inwsStack = {};

    bool hasAnyFlag(int64_t flags) const { return siptpOptionsFlags(options) & flags; }
};
}  // namespace siptp
