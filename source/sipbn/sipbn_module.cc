#include "sipbn/sipbn.h"

PB_MODULE(sipbn, "SIP Bindings", "2.1", "cry in iri isdn mime pb rfc sipsn tr", "");
