// Other programs as the far end of a test.
#pragma once
#include <sys/types.h>
#include <chrono>
#include <string>
#include "support/waiting.h"

// A shell command that runs beside the test. It is killed, with its children, when this object goes or the test dies.
// Its standard input stays open until closeInput; its standard output and error are collected together.
class Program {
    pid_t pid;
    int input;
    int collected;  // a file without a name, so that the program never waits for a reader
    int status = -1;
    bool hasEnded = false;

public:
    explicit Program(const std::string& command);
    Program(const Program&) = delete;
    ~Program();

    void write(std::string_view bytes);
    void closeInput();
    void signal(int number);  // begin the command with "exec", or the shell gets it

    pid_t id() const { return pid; }

    std::string output() const;  // all that it has written so far
    bool waitForOutput(std::string_view part, std::chrono::milliseconds limit = patience) const;

    // The exit code; 128 plus the number of a signal that ended it; -1 when it still runs after the limit.
    int waitForEnd(std::chrono::milliseconds limit = patience);
};

// Runs a shell command to its end and returns what it wrote. An exit code other than 0 fails the test.
std::string outputOf(const std::string& command);
