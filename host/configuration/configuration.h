// The stored configuration, which is taken whole or not at all: a file with a mistake changes nothing that runs.
//
// The main file is the operator's: when it was changed since the host read or wrote it, or was not taken whole, it is
// never written. The backup is the host's, and holds what ran last: a copy of the file that was applied, or what has
// come about since. An edit of it is copied before the host writes over it. But at a start, only a file that can't be
// read counts as edited. What is wrong is told on standard error. Module cs must be loaded.
#pragma once
#include <set>
#include <string>
#include "pb/pb.h"

class Configuration {
    struct Content {
        Ref<PbBuffer> bytes = {};     // null when there is no file, or for what could not be read again
        Ref<PbBuffer> settings = {};  // what it says; null when it is missing, empty or unreadable
    };

    // One of the two files, as the host saw it last.
    struct File {
        const bool isBackup;
        Content content = {};
        bool isRefused = false;

        std::string name() const;
        New<PbBuffer> presentBytes() const;  // null when there is none that can be read
        bool isEdited() const;               // whether somebody has changed it since the host saw it
        New<PbStore> read();                 // in the present form; null when it is missing, empty or unreadable
        int write(const Content& wanted);    // returns 0 or an errno value; leaving the file alone is no failure
    };

    File main = {.isBackup = false};
    File backup = {.isBackup = true};
    bool isBackupCopied = true;  // false while it has an edit that could not be copied
    bool isRunning = false;
    std::set<std::string> tolerated;  // mistakes in a file of another version that runs

    Content wanted;           // what the files are to hold
    int64_t version = 0;      // of module cs's configuration, for which that stands
    bool isNew = false;       // the main file lacks some of it, which would be lost
    std::string toldFailure;  // the last message that a file can't be written

    bool accept(File& file, PbStore* config, PbStore* optionalFormer);
    bool isBackupEdited() const;
    New<PbStore> readBackup();
    New<PbStore> choose();
    void takeOverWhatRuns();
    bool write(bool isAtEnd);

public:
    // Reads, judges and applies the file. When it is missing or refused, the backup serves: at the start, and later
    // whenever somebody has edited it. The function, if there is one, gives the objects for a configuration that has
    // none. False when there is nothing to run.
    bool apply(New<PbStore> (*firstObjects)());

    bool wasRefused() const { return main.isRefused; }

    // Writes both files, in the host's own form. False when something new can't be written to the main file. Leaving a
    // file alone is no failure.
    bool save();
    void saveIfNew();  // only what came about after applying, or could not be written before
};
