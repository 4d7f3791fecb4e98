#include "siptp/siptp.h"

PB_MODULE(siptp, "SIP Transport Layer", "6.1", "cry cs in ins inws pb rfc sipbn sipsn tr", "");
