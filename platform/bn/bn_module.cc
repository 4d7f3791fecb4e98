/*
 * Defines the descriptor of module bn, which names module pb.
 */
#include "bn/bn_module.h"

PB_MODULE(bn, "Big Integers", "0.0", "pb", "");
