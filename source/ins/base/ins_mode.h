// The side of a TLS or DTLS connection: the client begins the handshake.
#pragma once
#include "pb/object/pb_object.h"

enum : int64_t { INS_MODE_CLIENT, INS_MODE_SERVER };

constexpr bool INS_MODE_OK(int64_t mode) { return mode == INS_MODE_CLIENT || mode == INS_MODE_SERVER; }

extern "C" {
int64_t insModeFromString(PbString* pbs);     // -1 for an unknown name
New<PbString> insModeToString(int64_t mode);  // an invalid mode ends the process

void ins___ModeStartup();
void ins___ModeShutdown();
}
