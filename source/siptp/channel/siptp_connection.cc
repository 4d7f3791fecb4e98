#include "siptp/channel/siptp_connection.h"
#include "cry/cry.h"

bool siptp::areAddressesOnly(CryX509Sans* sans) {
    for (CryX509San* san : pb::elements<CryX509San>(cryX509SansSansVector(sans)))
        if (!cryX509SanIsIpAddress(san)) return false;
    return true;
}
