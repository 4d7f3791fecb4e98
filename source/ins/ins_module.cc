#include "ins/ins.h"

PB_MODULE(ins, "Secure Internetworking", "2.0", "cry cs in openssl pb rfc tr", "");
