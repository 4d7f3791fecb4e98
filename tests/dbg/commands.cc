// The five commands, between two real processes: a host that runs, and `host call`.
#include <sys/socket.h>
#include <sys/un.h>
#include <csignal>
#include <optional>
#include "dbg/dbg.h"
#include "support/files.h"
#include "support/pattern.h"
#include "support/program.h"
#include "support/socket.h"
#include "support/values.h"

namespace {
struct Outcome {
    int exitCode;
    std::string output;
};

// Holds the connection along with the payload, since the answer has to go back over it.
struct Request {
    Socket connection;
    std::string payload;
};

// A request or an answer of module ipc begins with two numbers of four bytes.
std::string lengthBytes(size_t length) { return {0, 0, char(length >> 8), char(length)}; }

// Reads only the two low bytes, as lengthBytes fills only those: 300 travels as 0, 0, 1, 44 and
// comes back as 1 << 8 | 44. Lengths from 65536 on don't fit. Without the casts a byte above 127
// would turn negative where char is signed. With fewer than four bytes received, at() throws.
size_t lengthOf(const std::string& bytes) { return size_t(uint8_t(bytes.at(2)) << 8 | uint8_t(bytes.at(3))); }

// A file that can't be opened gives no lines, so that at() in the caller throws and the test
// fails.
std::vector<std::string> linesOf(const std::filesystem::path& path) {
    std::ifstream file(path);
    std::vector<std::string> lines;
    for (std::string line; std::getline(file, line);) lines.push_back(line);
    return lines;
}

// Gives each test a data directory of its own, where the server's socket lies. A test either lets
// a real client call a real server, or plays the server itself on the same socket path, to look at
// a request or to send a prepared answer.
class Commands : public testing::Test {
protected:
    // Members are destroyed in reverse order, so server goes before the directory its process
    // uses.
    Directory directory{"dbg"};
    std::string file = directory / "output";
    std::optional<Program> server;

    // Finds host beside the test's own executable, whatever the working directory is. With exec it
    // takes the place of the shell, so that the id and the signals of a Program belong to host
    // itself. The arguments go in unquoted: callers quote their paths and may add redirections.
    std::string host(const std::string& arguments) const {
        auto program = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "host";
        return "QJ_MAROVEX_DATA_PATH=" + shellWord(directory) + " exec " + shellWord(program) + ' ' + arguments;
    }

    void startServer(const std::string& options = "") {
        server.emplace(host(options + " dbg"));
        // A failed ASSERT_TRUE leaves only this function, so the test itself goes on even if the
        // server didn't start.
        ASSERT_TRUE(server->waitForOutput("Ctrl-C ends"));
    }

    Outcome call(const std::string& command) const {
        Program client(host("dbg call " + command));
        int exitCode = client.waitForEnd();
        return {exitCode, client.output()};
    }

    // Any output counts as a failure, even with exit code 0. Commands that are expected to print
    // something are checked through call.
    void expectSuccess(const std::string& command) const {
        Outcome outcome = call(command);
        EXPECT_EQ(outcome.exitCode, 0) << command;
        EXPECT_EQ(outcome.output, "") << command;
    }

    void expectFailure(const std::string& command, const std::string& complaint) const {
        Outcome outcome = call(command);
        EXPECT_EQ(outcome.exitCode, 1) << command;
        EXPECT_NE(outcome.output.find(complaint), std::string::npos) << command << " says " << outcome.output;
    }

    // Each entry in the fd directory is a link to the open file, so this sees the real
    // descriptors. It looks for a part of the listing: a path that another open path begins with
    // would be found as well.
    bool serverHasOpen(const std::string& path) const {
        return outputOf("ls -l /proc/" + std::to_string(server->id()) + "/fd").find(path) != std::string::npos;
    }

    // Binds or connects a socket to the place where clients look for the server.
    Socket ipcSocket(int (*attach)(int, const sockaddr*, socklen_t)) const {
        // Closed on exec, or host processes started later would inherit the socket and keep it
        // open.
        Socket result(socket(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0));
        // The initialiser fills sun_path with zeros and copy, which adds no null byte, leaves the
        // last one alone. So even a path that had to be cut ends properly.
        sockaddr_un address = {AF_UNIX, {}};
        (directory / "ipc.sock").string().copy(address.sun_path, sizeof address.sun_path - 1);
        EXPECT_EQ(attach(result.descriptor(), reinterpret_cast<sockaddr*>(&address), sizeof address), 0);
        return result;
    }

    // Plays the server until the client's request has arrived.
    Request awaitRequest(std::optional<Program>& client, const std::string& command) const {
        // The file of an earlier socket may still be there, and bind fails on a path that exists.
        std::filesystem::remove(directory / "ipc.sock");
        Socket listener = ipcSocket(bind);
        // Has to come before the client starts, or its first connect would be refused. There is
        // room for two, as both connections may arrive before the first accept.
        listen(listener.descriptor(), 2);
        client.emplace(host("dbg call " + command));
        listener.accept();  // a client first connects only to see that a server is there

        Socket connection = listener.accept();
        // The length of the name comes first, then that of the payload, so the two reads must stay
        // separate statements in this order.
        size_t nameLength = lengthOf(connection.receive(4));
        size_t payloadLength = lengthOf(connection.receive(4));
        // Name and payload follow each other without a separator. For dbgAbort the first 8 bytes
        // are the name and are cut off.
        std::string payload = connection.receive(nameLength + payloadLength).substr(nameLength);
        return {std::move(connection), payload};
    }

    Outcome callAndAnswer(const std::string& command, std::string_view payload) const {
        std::optional<Program> client;
        Request request = awaitRequest(client, command);
        // An answer has 1 where a request has the length of the name, which marks success. Then
        // come the length of the payload and the payload.
        request.connection.send(lengthBytes(1) + lengthBytes(payload.size()) + std::string(payload));
        int exitCode = client->waitForEnd();
        return {exitCode, client->output()};
    }
};

// Makes the binary form in which stores travel between client and server. The bytes are copied,
// since the buffer is released at the end of the expression.
std::string encoded(PbStore* store) { return std::string(pb::bytes(Ref(pbStoreLegacyBinaryEncodeToBuffer(store)))); }
}  // namespace

TEST_F(Commands, AbortEndsTheServer) {
    startServer();
    expectSuccess("dbgAbort");
    // An end by a signal is reported as in a shell, as 128 plus its number: 134 for SIGABRT, which
    // is 6.
    EXPECT_EQ(server->waitForEnd(), 128 + SIGABRT);
    EXPECT_TRUE(server->waitForOutput("Process aborted via IPC."));
}

TEST_F(Commands, ClientsGiveUpOnASilentServer) {
    std::optional<Program> client;
    Request request = awaitRequest(client, "dbgAbort");
    // For dbgAbort a missing answer is no failure, as a server that aborts may not get to send
    // one.
    EXPECT_EQ(client->waitForEnd(), 0) << "after a second";

    request = awaitRequest(client, "dbgStatistics");
    // Other commands go on waiting. The interrupted client must end by itself with 1, where a
    // death by the signal would give 128 + 2 = 130.
    client->signal(SIGINT);
    EXPECT_EQ(client->waitForEnd(), 1);
    EXPECT_EQ(client->output(), "");
}

TEST_F(Commands, MalformedRequestsGetNoGoodAnswer) {
    startServer();
    // Writes the request without a client, so that its payload can be damaged. Only the first four
    // bytes of the answer are read, as they tell success from failure.
    auto succeeds = [&](const std::string& name, const std::string& payload) {
        Socket connection = ipcSocket(connect);
        connection.send(lengthBytes(name.size()) + lengthBytes(payload.size()) + name + payload);
        return connection.receive(4) == lengthBytes(1);
    };
    std::string emptyStore = encoded(store(""));
    // Each payload is sent once as it should be, which proves that name and payload are accepted,
    // and once with a byte too many, which must be refused. dbgTraceStop comes last and ends the
    // trace that dbgTraceStart began.
    for (auto [name, payload] : {std::pair<std::string, std::string>{"dbgProcesses", emptyStore},
                                 {"dbgStatistics", ""},
                                 {"dbgTraceStart", encoded(store("filename \"" + file + '"'))},
                                 {"dbgTraceStop", ""}}) {
        EXPECT_TRUE(succeeds(name, payload)) << name;
        EXPECT_FALSE(succeeds(name, payload + "x")) << name;
    }
}

TEST_F(Commands, WrongArgumentsAndUnwritableFilesAreReported) {
    startServer();
    // The two kinds of path reach different errors: /missing/x can't even be opened, as its
    // directory doesn't exist, while /dev/full opens and then fails each write for lack of space.
    const std::pair<std::string, std::string> cases[] = {
        {"dbgProcesses", "[dbg___ExecuteProcesses()] --output-file/-o is required"},
        {"dbgProcesses -o x --json --csv", "[dbg___ExecuteProcesses()] --csv: conflicting formats"},
        {"dbgProcesses -o x -o y", "[dbg___ExecuteProcesses()] "},
        {"dbgProcesses -o /missing/x", "[dbg___ExecuteProcessesTryWriteStore()] pbPathFileWriteBuffer(): false"},
        {"dbgProcesses -o /missing/x --json", "[dbg___ExecuteProcessesTryWriteJson()] pbPathFileWriteBuffer(): false"},
        {"dbgProcesses -o /missing/x --csv", "[dbg___ExecuteProcessesTryWriteCsv()] pbFileOpenLineSink(): null"},
        {"dbgProcesses -o /dev/full --csv -a", "[dbg___ExecuteProcessesTryWriteCsvAll()] pbLineSinkError(): true"},
        {"dbgTraceStart --filename /dev/full", "the server can't write the file: No space left on device"},
        {"dbgTraceStart --version nine", "--version: invalid version 'nine'"},
        {"dbgTraceStart --colour", "--colour"},
    };
    for (const auto& [command, complaint] : cases) expectFailure(command, complaint);
}

TEST_F(Commands, EmptyReportsSayWhatIsMissing) {
    startServer();
    for (auto [command, missing] : {std::pair<std::string, std::string>{"dbgStatistics", "--snapshot"},
                                    {"dbgProcesses -o " + shellWord(file), "pb_process.qjstore"}}) {
        // The shell applies redirections from left to right: stderr goes where stdout went, and
        // then stdout alone is thrown away. Only the warnings are left in the output.
        Outcome outcome = call(command + " 2>&1 >/dev/null");
        EXPECT_EQ(outcome.exitCode, 0) << command;
        EXPECT_TRUE(hasPattern(outcome.output, "^warning: .*" + missing)) << outcome.output;
    }
}

TEST_F(Commands, ProcessesAreWrittenAsStoreJsonAndCsvWhileAllWorkersHang) {
    // Must be there before the server starts. Without this file dbgProcesses only warns, as in the
    // test above.
    writeFile(directory / "pb_process.qjstore", "serverLowPriorityDomainOptions {\nmaintainStatistics true\n}\n");
    startServer("testipc");
    // Comes before the reports, which the server must answer all the same.
    ASSERT_EQ(Program(host("testipc call blockWorkers")).waitForEnd(), 0);
    expectSuccess("dbgProcesses --output-file " + shellWord(file));
    Ref<PbProcessStatisticsResult> result = pbProcessStatisticsResultRestore(store(contentOf(file)));
    ASSERT_GT(pbProcessStatisticsResultFamiliesLength(result), 0);
    Ref<PbProcessStatisticsFamily> family = pbProcessStatisticsResultFamilyAt(result, 0);
    // Without --all the family is reported, but none of its processes.
    EXPECT_EQ(pbProcessStatisticsFamilyProcessesLength(family), 0);
    std::string name = printed(pbProcessStatisticsFamilyName(family));

    expectSuccess("dbgProcesses --json --all -o " + shellWord(file));
    // json.tool prints no document if the file isn't valid JSON, so the searches below check the
    // syntax too.
    std::string json = outputOf("python3 -m json.tool " + shellWord(file));
    EXPECT_NE(json.find(name), std::string::npos);
    EXPECT_NE(json.find("\"processes\""), std::string::npos);

    // The same format twice is no conflict, unlike --json with --csv. The first line is the
    // header, so the family is in the second.
    expectSuccess("dbgProcesses --csv --csv -o " + shellWord(file));
    EXPECT_TRUE(linesOf(file).at(1).starts_with(name + ", "));
}

TEST_F(Commands, ProcessesAsksForWhatItsOptionsSay) {
    // The flags are sums of bits. With -o, -a adds 896 to 55; with -r it adds 1920 to 127. The
    // difference is 1024, a bit that is set only if both are given.
    for (auto [options, flags] : {std::pair{"-o x", 55}, {"-o x -a", 951}, {"-r", 127}, {"-r -a", 2047}}) {
        std::optional<Program> client;
        Request request = awaitRequest(client, std::string("dbgProcesses ") + options);
        Ref<PbStore> query = pbStoreLegacyBinaryTryDecodeFromBuffer(Ref(pb::buffer(request.payload)));
        EXPECT_EQ(pbProcessStatisticsQueryFlags(Ref(pbProcessStatisticsQueryRestore(query))), flags) << options;
    }
}

TEST_F(Commands, CsvHasEachFigureInItsColumnAndZeroForWhatIsMissing) {
    Ref<PbProcessStatisticsFamily> family = pbProcessStatisticsFamilyCreate(text("testRun"));
    // All figures differ, so that a swapped column shows. Totals stand before maxima here and
    // after them in the file. The averages come from the 10 executions: 200 / 10 = 20 and 400 / 10
    // = 40.
    Ref<PbProcessStatisticsGroup> group = pb___ProcessStatisticsGroupCreate(1, 10, 200, 30, 400, 50);
    pbProcessStatisticsFamilySetGroupCurrentSinceReset(&family, group);
    auto addProcess = [&](char digit, Ref<PbProcessStatisticsInterval> interval) {
        Ref<PbIdentifier> id = pbIdentifierTryCreateFromString(text(std::string(32, digit)));
        Ref<PbProcessStatistics> process =
            pb___ProcessStatisticsCreate(id, text("PB"), 3, 0, 0, -1, -1, nullptr, interval);
        pbProcessStatisticsFamilySetProcess(&family, process);
    };
    // From 1000 to 3000 is an interval of 2000. With 10 executions the column exec_sec must say 5,
    // so times count in thousandths of a second.
    addProcess('1', pb___ProcessStatisticsIntervalCreate(1000, 3000, 10, 200, 30, 400, 50));
    // Without an interval there is nothing to divide by, and each figure must be 0.
    addProcess('2', nullptr);
    Ref<PbProcessStatisticsResult> result = pbProcessStatisticsResultCreate();
    pbProcessStatisticsResultSetFamily(&result, family);
    std::string answer = encoded(Ref(pbProcessStatisticsResultStore(result)));

    EXPECT_EQ(callAndAnswer("dbgProcesses --csv -o " + shellWord(file), answer).exitCode, 0);
    EXPECT_EQ(contentOf(file),
              "name, P_count, P_exec, P_lat_max, P_lat_tot, P_lat_avg, P_rt_max, P_rt_tot, P_rt_avg, "
              "C_count, C_exec, C_lat_max, C_lat_tot, C_lat_avg, C_rt_max, C_rt_tot, C_rt_avg\n"
              "testRun, 0, 0, 0, 0, 0, 0, 0, 0, 1, 10, 30, 200, 20, 50, 400, 40\n");

    EXPECT_EQ(callAndAnswer("dbgProcesses --csv --all -o " + shellWord(file), answer).exitCode, 0);
    EXPECT_EQ(contentOf(file),
              "name, identifier, domain, thread_hint, interval, exec_tot, exec_sec, lat_max, lat_tot, lat_avg, "
              "rt_max, rt_tot, rt_avg\n"
              "testRun, 11111111111111111111111111111111, PB, 3, 2000, 10, 5, 30, 200, 20, 50, 400, 40\n"
              "testRun, 22222222222222222222222222222222, PB, 3, 0, 0, 0, 0, 0, 0, 0, 0, 0\n");

    EXPECT_EQ(callAndAnswer("dbgProcesses --reset", answer).exitCode, 0);
    Outcome outcome = callAndAnswer("dbgProcesses --reset", answer + "x");
    EXPECT_EQ(outcome.exitCode, 1);
    EXPECT_EQ(outcome.output, "error: [dbg___ExecuteProcessesTryQuery()] pbStoreBinaryTryDecodeFromBuffer(): null\n");
}

TEST_F(Commands, StatisticsCountTheServersObjects) {
    startServer("--snapshot");
    Outcome outcome = call("dbgStatistics");
    EXPECT_EQ(outcome.exitCode, 0);
    EXPECT_TRUE(hasPattern(outcome.output, "\nObjects        : [1-9]")) << outcome.output;
    // One object for each of the five commands, so another command would change this number.
    EXPECT_TRUE(hasPattern(outcome.output, "\n +5 +[1-9][0-9]+ +0 IPC_FUNCTION\n")) << outcome.output;
}

TEST_F(Commands, StatisticsArePrintedAsATable) {
    // The answer has pb before cs, but the table must be in the order of names. Figures that are
    // left out, such as the allocation size of cs, are printed as 0.
    std::string answer = encoded(
        store("objects 3;objectSize 400;allocationSize 50;modules {;"
              "0 {;name pb;objects 2;objectSize 300;allocationSize 50;sorts {;0 {;name PB_STRING;objects 2;};};};"
              "1 {;name cs;objects 1;objectSize 100;};}"));
    // The round brackets matter: braces would make a string of two characters, the one with code
    // 76 and a dash.
    std::string rule(76, '-');
    EXPECT_EQ(callAndAnswer("dbgStatistics", answer).output,
              "\nObjects        : 3\nObject Size    : 400\nAllocation Size: 50\n"
              "\n             Object Allocation\n Objects       Size       Size Module\n" +
                  rule +
                  "\n       1        100          0 cs\n       2        300         50 pb\n"
                  "\n             Object Allocation\n Objects       Size       Size Sort\n" +
                  rule + "\n       2          0          0 PB_STRING\n");

    Outcome outcome = callAndAnswer("dbgStatistics", answer + "x");
    EXPECT_EQ(outcome.exitCode, 1);
    EXPECT_EQ(outcome.output, "error: pbStoreBinaryTryDecodeFromBuffer(): null\n");
}

TEST_F(Commands, OneTraceFileIsOpenAtATime) {
    startServer();
    std::string first = directory / "first.txt";
    std::string second = directory / "second.txt";
    // Stopping is no error when no trace runs.
    expectSuccess("dbgTraceStop");
    expectSuccess("dbgTraceStart --filename " + first);
    EXPECT_TRUE(serverHasOpen(first));

    // A second start takes the place of the first trace and must close its file.
    expectSuccess("dbgTraceStart --version TRIO_VERSION_TEXT --flags TRIO_FLAG_HIGH_VOLUME --filename " + second);
    EXPECT_FALSE(serverHasOpen(first));
    EXPECT_NE(contentOf(second).find("TRIO_FLAG_HIGH_VOLUME"), std::string::npos);

    expectFailure("dbgTraceStart --filename /missing/trace.txt", "ipcClientRequestError(): true");
    EXPECT_TRUE(serverHasOpen(second)) << "a start that fails must leave the running trace alone";
    expectSuccess("dbgTraceStop");
    EXPECT_FALSE(serverHasOpen(second));

    expectSuccess("dbgTraceStart --filename " + first);
    server->signal(SIGTERM);
    EXPECT_EQ(server->waitForEnd(), 0) << "shutdown closes the file, or module trio would wait for it";
}
