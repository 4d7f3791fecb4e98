/*
 * Tells whether a certificate's names are all IP addresses; an empty list passes.
 */
#include "siptp/channel/siptp_connection.h"
#include "cry/cry.h"

bool siptp::areAddressesOnly(CryX509Sans* sans) {
    for (CryX509San* san : pb::elements<CryX509San>(cryX509SansVector(sans)))
        if (cryX509SanType(san) != CRY_X509_SAN_TYPE_IP_ADDRESS) return false;
    return true;
}
