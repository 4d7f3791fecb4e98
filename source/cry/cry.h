// Module cry: digests, keys, certificates and trust.
#pragma once
#include "cry/cry_module.h"
