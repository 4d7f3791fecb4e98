// Has a host that runs with the same data directory do what modules offer.
#pragma once
#include <signal.h>
#include <string>
#include <vector>

// The words are a name and its arguments. One of the stop signals, which must be blocked, breaks the call off.
// False when it fails, which has been said on standard error.
bool callRunningHost(const std::vector<std::string>& words, const sigset_t& stop);
