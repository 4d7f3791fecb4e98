// Module in: addresses, interfaces, DNS, TCP and UDP.
#pragma once
#include "in/address/in_address.h"
#include "in/address/in_address_sockaddr.h"
#include "in/address/in_address_version.h"
#include "in/address/in_network.h"
#include "in/dns/in_dns_options.h"
#include "in/in_module.h"
#include "in/name/in_dns_idna.h"
#include "in/name/in_dns_punycode.h"
