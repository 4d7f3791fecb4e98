#include "inws/inws.h"

PB_MODULE(inws, "WebSocket Connections", "0.0", "cry cs in ins pb rfc sipsn tr", "");
