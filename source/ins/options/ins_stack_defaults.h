// The set of defaults that the options of a stack start from.
#pragma once
#include "pb/object/pb_object.h"

enum : int64_t {
    INS_STACK_DEFAULTS_STANDARD,
    INS_STACK_DEFAULTS_DTLS_SRTP,  // a generated identity, and no validation: the fingerprints go by the signalling
};

constexpr bool INS_STACK_DEFAULTS_OK(int64_t dflt) {
    return dflt == INS_STACK_DEFAULTS_STANDARD || dflt == INS_STACK_DEFAULTS_DTLS_SRTP;
}

extern "C" {
int64_t insStackDefaultsFromString(PbString* pbs);     // -1 for an unknown name
New<PbString> insStackDefaultsToString(int64_t dflt);  // an invalid value ends the process

void ins___StackDefaultsStartup();
void ins___StackDefaultsShutdown();
}
