/*
 * Hands the runtime the functions that start and stop the poll thread.
 */
#include "unix/unix_module.h"
#include "unix/unix_watch.h"

PB_MODULE(unix, "Socket Descriptors", "0.0", "pb", "", unix::startup, nullptr, nullptr, unix::shutdownWait);
