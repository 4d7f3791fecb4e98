// Module bn: integers of any size.
#pragma once
#include "bn/bn_int.h"
#include "bn/bn_module.h"
