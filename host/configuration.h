// The stored configuration. Its files are the operator's: one that was changed since the host read or wrote it, or that
// the host can't read, is never written. Nor is any that exists while the host can't take all that was given. What is
// wrong is told on standard error. Module cs must be loaded.
#pragma once
#include <optional>
#include <string>
#include "pb/pb.h"

class Configuration {
    // One of the two files, as the host saw it last.
    struct File {
        const bool isBackup;
        std::optional<std::string> content = {};  // none when there is no file
        std::string settings = {};                // what it says, or nothing when it is missing or unreadable
        bool isUnreadable = false;

        std::string name() const;
        std::optional<std::string> presentContent() const;
        New<PbStore> read();  // null when it is missing, empty or unreadable
    };

    File main = {.isBackup = false};
    File backup = {.isBackup = true};
    bool isRunning = false;
    bool isAllTaken = true;
    int64_t savedVersion = 0;    // of module cs's configuration
    int64_t refusedVersion = 0;  // that could not be written to both files, which has been said

    bool write(File& file, PbStore* config, const std::string& settings) const;

public:
    // Loads, updates and applies the files. The function, if there is one, gives the objects for a configuration that
    // has none. When the main file is unreadable, what runs goes on running, and at the start the backup serves.
    // False when there is nothing to run, because neither can be read.
    bool apply(New<PbStore> (*firstObjects)());

    bool wasReadable() const { return !main.isUnreadable; }

    // Writes the backup and, when that is due, the main file. False when something new can't be written to the latter.
    // Leaving a file alone is no failure.
    bool save(bool isMainDue = true);
    void saveIfNew();  // only what came about after applying
};
