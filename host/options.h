// What the host program is asked to do: [OPTIONS] [MODULES] [call NAME ARGUMENTS]
#pragma once
#include <optional>
#include <string>
#include <vector>

struct Options {
    bool help = false;
    bool once = false;      // end when all runs
    bool debug = false;     // tell how modules are loaded
    bool snapshot = false;  // tell what modules don't release when they are unloaded
    std::string trace;      // the file to trace to, if any
    std::vector<std::string> modules;
    std::vector<std::string> call;  // what a running host is to do, and its arguments; empty without "call"
};

// None when something is wrong, which has been said on standard error. The runtime must not be running.
std::optional<Options> readOptions(int argc, char** argv);

void printHelp();
