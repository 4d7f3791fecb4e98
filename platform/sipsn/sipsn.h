// Module sipsn: the syntax of SIP messages.
#pragma once
#include "sipsn/sipsn_module.h"
