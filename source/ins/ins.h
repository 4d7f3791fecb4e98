// Module ins: TLS, DTLS and the keys for SRTP.
#pragma once
#include "ins/ins_module.h"
