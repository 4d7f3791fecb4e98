#include "in/interface/in_nw_address_type.h"
#include "pb/base/value/pb_enum.h"

PB_DEFINE_ENUM(in, NwAddressType, at, IN_NW_ADDRESS_TYPE_OK( at ), PB_NAME(IN_NW_ADDRESS_TYPE_MAC));
