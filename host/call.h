// Has a host that runs with the same data directory do what modules offer.
#pragma once
#include <signal.h>
#include <string>
#include <vector>

bool callRunningHost(const std::vector<std::string>& words, const sigset_t& stop);
