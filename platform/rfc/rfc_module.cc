/*
 * Defines the descriptor of module rfc for the runtime's loader.
 */
#include "rfc/rfc_module.h"

PB_MODULE(rfc, "Encodings and String Preparation", "0.0", "pb", "");
