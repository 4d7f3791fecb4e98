// Module in: addresses, interfaces, DNS, TCP and UDP.
#pragma once
#include "in/in_module.h"
