/*
 * Defines the descriptor with its title, version and the modules in, iri and pb.
 */
#include "sipsn/sipsn_module.h"

PB_MODULE(sipsn, "SIP Syntax", "0.0", "in iri pb", "");
