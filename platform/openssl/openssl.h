// Module openssl: the name by which others depend on OpenSSL, which starts itself.
#pragma once
#include "pb/object/pb_module.h"

extern "C" {
PbModule* opensslModule();
}
