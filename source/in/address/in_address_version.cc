#include "in/address/in_address_version.h"
#include "pb/base/value/pb_enum.h"

PB_DEFINE_ENUM(in, AddressVersion, version, IN_ADDRESS_VERSION_OK( version ), PB_NAME(IN_ADDRESS_VERSION_4),
               PB_NAME(IN_ADDRESS_VERSION_6));
