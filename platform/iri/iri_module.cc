#include "iri/iri_module.h"

PB_MODULE(iri, "Internationalized Resource Identifiers", "0.0", "pb", "");
