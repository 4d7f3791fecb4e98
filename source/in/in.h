// Module in: addresses, interfaces, DNS, TCP and UDP.
#pragma once
#include "in/dns/in_dns_options.h"
#include "in/in_module.h"
#include "in/name/in_dns_idna.h"
#include "in/name/in_dns_punycode.h"
