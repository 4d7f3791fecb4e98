// Module siptp: SIP messages over UDP, TCP, TLS and WebSocket.
#pragma once
#include "siptp/siptp_module.h"
