#include "cry/cry.h"

PB_MODULE(cry, "Cryptography", "0.1", "bn cs in openssl pb rfc tr", "");
