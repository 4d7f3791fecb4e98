/*
 * Forks a shell in a process group of its own, feeds it through a socket pair and collects its
 * output in a memory file. The waiting methods poll that file or the process until a limit.
 */
#include "support/program.h"
#include <fcntl.h>
#include <gtest/gtest.h>
#include <signal.h>
#include <sys/mman.h>
#include <sys/prctl.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

// In the child, which may only make calls that are safe after a fork among threads.
[[noreturn]] static void becomeShell(const char* command, int input, int output) {
    setpgid(0, 0);
    prctl(PR_SET_PDEATHSIG, SIGKILL);
    // A blocked signal would stay blocked across exec, and the command would not get it.
    sigset_t none;
    sigemptyset(&none);
    sigprocmask(SIG_SETMASK, &none, nullptr);
    dup2(input, STDIN_FILENO);
    dup2(output, STDOUT_FILENO);
    dup2(output, STDERR_FILENO);
    close_range(3, ~0u, 0);
    execl("/bin/sh", "sh", "-c", command, nullptr);
    _exit(127);
}

Program::Program(const std::string& command) {
    int ends[2];
    PB_CHECK( socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, ends) == 0 );
    collected = memfd_create("output", MFD_CLOEXEC);
    fcntl(collected, F_SETFL, O_APPEND);
    pid = fork();
    PB_CHECK( pid >= 0 );
    if (pid == 0) becomeShell(command.c_str(), ends[1], collected);
    // Parent and child both set the group, so it exists before either goes on.
    setpgid(pid, pid);  // whichever of the two comes first
    close(ends[1]);
    input = ends[0];
}

Program::~Program() {
    if (!hasEnded) {
        // The negative number reaches the whole group, including children of the shell.
        kill(-pid, SIGKILL);
        waitpid(pid, nullptr, 0);
    }
    close(input);
    close(collected);
}

// If the program has gone, this fails quietly instead of raising SIGPIPE in the test.
void Program::write(std::string_view bytes) { send(input, bytes.data(), bytes.size(), MSG_NOSIGNAL); }

void Program::closeInput() { shutdown(input, SHUT_WR); }

void Program::signal(int number) {
    if (!hasEnded) kill(pid, number);
}

std::string Program::output() const {
    std::string all;
    char block[16384];
    for (;;) {
        // pread leaves alone the file offset, which the writing program shares.
        ssize_t count = pread(collected, block, sizeof block, off_t(all.size()));
        if (count <= 0) return all;
        all.append(block, size_t(count));
    }
}

bool Program::waitForOutput(std::string_view part, std::chrono::milliseconds limit) const {
    return eventually([&] { return output().find(part) != std::string::npos; }, limit);
}

int Program::waitForEnd(std::chrono::milliseconds limit) {
    // A process can be reaped only once, so its end is remembered for later calls.
    if (!hasEnded) hasEnded = eventually([&] { return waitpid(pid, &status, WNOHANG) == pid; }, limit);
    if (!hasEnded) return -1;
    // A program killed by SIGKILL, number 9, gives 137.
    return WIFEXITED(status) ? WEXITSTATUS(status) : 128 + WTERMSIG(status);
}

std::string outputOf(const std::string& command) {
    Program program(command);
    // A command that reads its input to the end would otherwise never finish.
    program.closeInput();
    int exitCode = program.waitForEnd();
    EXPECT_EQ(exitCode, 0) << command << '\n' << program.output();
    return program.output();
}
