#include "in/in.h"

PB_MODULE(in, "Internetworking", "20.0", "cs iri pb rfc tr unix", "");
