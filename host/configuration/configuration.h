// The stored configuration, which is taken whole or not at all: a file with a mistake changes nothing that runs.
//
// Its files are the operator's. One that was changed since the host read or wrote it, or that the host did not take
// whole, is never written. What is wrong is told on standard error. Module cs must be loaded.
#pragma once
#include <optional>
#include <set>
#include <string>
#include "pb/pb.h"

class Configuration {
    // One of the two files, as the host saw it last.
    struct File {
        const bool isBackup;
        std::optional<std::string> content = {};  // none when there is no file
        std::string settings = {};                // what it says, or nothing when it is missing or unreadable
        bool isRefused = false;

        std::string name() const;
        std::optional<std::string> presentContent() const;
        New<PbStore> read();  // in the present form; null when it is missing, empty or unreadable
    };

    File main = {.isBackup = false};
    File backup = {.isBackup = true};
    bool isRunning = false;
    std::set<std::string> tolerated;  // mistakes in a file of another version that runs
    int64_t savedVersion = 0;         // of module cs's configuration
    int64_t refusedVersion = 0;       // that could not be written to both files, which has been said

    bool accept(File& file, PbStore* config, PbStore* optionalFormer);
    New<PbStore> choose();
    std::string write(File& file, PbStore* config, const std::string& settings) const;

public:
    // Reads, judges and applies the file. At the start, the backup serves when it is missing or refused. The function,
    // if there is one, gives the objects for a configuration that has none. False when there is nothing to run.
    bool apply(New<PbStore> (*firstObjects)());

    bool wasRefused() const { return main.isRefused; }

    // Writes the backup and, when that is due, the main file. False when something new can't be written to the latter.
    // Leaving a file alone is no failure.
    bool save(bool isMainDue = true);
    void saveIfNew();  // only what came about after applying
};
