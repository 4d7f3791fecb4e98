// Module sipbn: the values in SIP headers.
#pragma once
#include "sipbn/sipbn_module.h"
