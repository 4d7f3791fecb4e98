/*
 * Describes module tr to the runtime, with its title and version.
 */
#include "tr/tr_module.h"

PB_MODULE(tr, "Trace Streams", "0.0", "pb", "");
