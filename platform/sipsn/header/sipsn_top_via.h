// Reads and rewrites the first Via of a message in its bytes, which every received message needs. The grammar is that
// of sipsnHeaderViaTryDecodeViaAt. The threads and contracts are those of a message.
#pragma once
#include "sipsn/message/sipsn_message.h"
#include "sipsn/value/sipsn_via_view.h"

// What becomes of the rport parameter, where no port is given for it.
constexpr int64_t SIPSN_RPORT_KEEP = -1;
constexpr int64_t SIPSN_RPORT_DELETE = 0;

extern "C" {
// False when the message has no Via or the first does not decode; sipsn_header_via.h tells which. The view must be new,
// and lends the message's bytes until that is changed or released.
int sipsn___MessageTryScanTopVia(SipsnMessage* message, SipsnViaView* via);

// Sets "received" in the Via that was just scanned from this message, and sets, keeps or deletes "rport". Everything
// else stays as it is written. The address has 4 or 16 bytes. The view is invalid afterwards.
void sipsn___MessageSpliceTopVia(Ref<SipsnMessage>* message, const SipsnViaView* via, std::span<const uint8_t> received,
                                 int64_t rport);
}
