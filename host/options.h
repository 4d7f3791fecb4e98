// What the host program is asked to do: [OPTIONS] MODULES [call NAME ARGUMENTS]
#pragma once
#include <string>
#include <vector>

struct Options {
    bool once = false;      // end when all runs
    bool debug = false;     // tell how modules are loaded
    bool snapshot = false;  // tell what modules don't release when they are unloaded
    std::string trace;      // the file to trace to, if any
    std::string modules;    // separated by blanks
    bool isCall = false;
    std::vector<std::string> call;  // what a running host is to do, and its arguments
};

bool readOptions(int argc, char** argv, Options& options);  // false when something is wrong, which it has said
