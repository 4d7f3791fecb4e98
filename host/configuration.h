// The stored configuration. Its files are the operator's: one that was changed since the host read or wrote it, or that
// the host can't read, is never written. What is wrong is told on standard error. Module cs must be loaded.
#pragma once
#include <optional>
#include <string>
#include "pb/pb.h"

class Configuration {
    // One of the two files, as the host saw it last.
    struct File {
        const bool isBackup;
        std::optional<std::string> content = {};  // none when there is no file
        bool isUnreadable = false;

        std::optional<std::string> presentContent() const;
        void look();
        New<PbStore> load() const;  // null when it is missing or unreadable
        bool isOurs() const;
    };

    File main = {.isBackup = false};
    File backup = {.isBackup = true};
    bool isRunning = false;
    int64_t savedVersion = 0;    // of module cs's configuration
    int64_t refusedVersion = 0;  // that could not be saved, which has been said
    std::string settingsOnDisk;

public:
    // Loads, updates and applies the files. The function, if there is one, gives the objects for a configuration that
    // has none. When the main file is unreadable, what runs goes on running, and at the start the backup serves.
    // False when there is nothing to run, because neither can be read.
    bool apply(New<PbStore> (*firstObjects)());

    bool wasReadable() const { return !main.isUnreadable; }

    // False when writing fails. Leaving a file alone is no failure.
    bool save();
    void saveIfNew();  // only what came about after applying
};
