#include "openssl/openssl.h"

PB_MODULE(openssl, "OpenSSL", "0.0", "pb", "");
