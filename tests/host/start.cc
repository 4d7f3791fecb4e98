#include <sys/stat.h>
#include <thread>
#include "host.h"

using namespace std::chrono_literals;

TEST_F(Host, FirstStartCarriesSipOverFiveTransports) {
    auto trace = directory / "trace.txt";
    Result result = run("--once --trace " + shellWord(trace));
    EXPECT_EQ(result.exitCode, 0);
    EXPECT_EQ(result.errors, "");
    for (const char* row : {"udp  127.0.0.1:5060", "tcp  127.0.0.1:5060", "tls  127.0.0.1:5061", "ws   127.0.0.1:5062",
                            "wss  127.0.0.1:5063"})
        EXPECT_EQ(countOf(result.output, std::string("  ") + row + "  200 OK in "), 1) << result.output;
    EXPECT_LE(countOf(result.output, "\n"), 24);

    EXPECT_EQ(std::filesystem::status(main).permissions(), std::filesystem::perms(0600));
    EXPECT_GT(countOf(contentOf(main), "PRIVATE KEY"), 0);
    EXPECT_EQ(countOf(contentOf(trace), "PRIVATE KEY"), 0);
    for (char digit : std::string("0123456789"))  // a failure follows the number of its stream, random payload does not
        EXPECT_EQ(countOf(contentOf(trace), digit + std::string(" ! ")), 0) << "a healthy start has no failures";

    std::string saved = contentOf(main);
    EXPECT_EQ(run("--once").exitCode, 0);
    EXPECT_EQ(contentOf(main), saved) << "the second start keeps the key";
}

TEST_F(Host, SaysWhyATransportFails) {
    run("--once");
    std::string other = contentOf(main);
    std::filesystem::remove(main);
    std::filesystem::remove(backup);
    run("--once");
    std::string own = contentOf(main);
    auto withPartOfOther = [&](const std::string& begin, const std::string& end) {
        return replaced(own, partOf(own, begin, end), partOf(other, begin, end));
    };
    auto reasonFor = [](const std::string& screen, const std::string& row) {
        size_t at = screen.find("  failed\n", screen.find("\n  " + row));
        return at == screen.npos ? screen : partOf(screen.substr(at + 9), "", "\n");
    };

    // A file of another version runs with its mistakes.
    writeFile(main, replaced(withPartOfOther("privateKey [", "]"), "\"4.", "\"3."));
    std::string screen = run("--once").output;
    EXPECT_EQ(countOf(screen, "200 OK"), 3) << screen;
    EXPECT_EQ(reasonFor(screen, "tls "), "       key and certificate don't match");
    EXPECT_EQ(reasonFor(screen, "wss "), "       key and certificate don't match");

    writeFile(main, own);
    start();
    std::string untrusted = withPartOfOther("identity {", "trustMode");
    writeFile(main, replaced(untrusted, "inwsStackName         \"ws\"", "inwsStackName net"));
    screen = applyAnew();
    EXPECT_EQ(reasonFor(screen, "tls "), "       the certificate is not trusted here");
    EXPECT_EQ(reasonFor(screen, "ws "), "       no object net of sort INWS_STACK");

    writeFile(main, replaced(own, "overrideHost          \"localhost\"", "overrideHost \"example.test\""));
    EXPECT_EQ(reasonFor(applyAnew(), "tls "), "       the certificate doesn't name example.test");
}

TEST_F(Host, JudgesEachComponentByItsOwnPortsAndFilter) {
    start();
    std::string own = contentOf(main);
    std::string filter =
        "peers {\nsort IN_FILTER\nconfig {\nentries [\n{\nhost 192.0.2.1\nflags IN_FILTER_ENTRY_FLAG_ADDRESS\n}\n"
        "]\n}\n}\n";
    auto expectFailures = [&](const std::string& settings, const std::string& reason) {
        std::string trunk = "trunk {\nsort SIPTP_COMPONENT\nconfig {\ninStackName net\noverrideHost localhost\n" +
                            settings + "\n}\n}\n";
        writeFile(main, replaced(own, "objects {\n", "objects {\n" + filter + trunk));
        std::string screen = applyAnew();
        EXPECT_EQ(countOf(screen, "200 OK"), 5) << screen;
        EXPECT_EQ(countOf(screen, "  failed\n       " + reason + "\n"), 2) << screen;
    };
    expectFailures("port 5060", "another transport of this host has the port");
    expectFailures("port 5070\ninFilterName net", "no object net of sort IN_FILTER");
    expectFailures("port 5070\ninFilterName peers", "the filter does not admit this machine's own address");
}

TEST_F(Host, ReachesItselfAfterAnAnswerToItself) {
    start();
    Socket client = Socket::udp();
    client.sendTo(replaced(optionsRequest("UDP"), "127.0.0.1:9;branch=z9hG4bK1;rport",
                           "127.0.0.1:5060;branch=z9hG4bK1;maddr=127.0.0.1"),
                  5060);
    client.sendTo(optionsRequest("UDP"), 5060);
    ASSERT_TRUE(client.isReadable());
    std::string screen = applyAnew();
    EXPECT_EQ(countOf(screen, "200 OK"), 5) << screen;
}

TEST_F(Host, TakesAPortWhenItComesFree) {
    Socket other = Socket::listen(5061);
    start();
    EXPECT_EQ(countOf(running->output(), "tls  127.0.0.1:5061  failed\n       address already in use\n"), 1)
        << running->output();
    EXPECT_EQ(countOf(running->output(), "200 OK"), 4) << running->output();
    other = Socket();
    EXPECT_TRUE(eventually([] { return Socket::connect(5061).isOpen(); }));
    EXPECT_EQ(stop(), 0);
    EXPECT_EQ(countOf(errors(), "--trace FILE"), 1);
}

TEST_F(Host, OutlivesTheReaderOfItsScreen) {
    std::string pipe = shellWord(directory / "pipe");
    running = std::make_unique<Program>("mkfifo " + pipe + "; { sed /Ctrl-C/q " + pipe + "; echo gone; } & " +
                                        command("", "errors") + " >" + pipe);
    ASSERT_TRUE(running->waitForOutput("gone")) << running->output() << errors();
    running->signal(SIGUSR1);  // shows the screen anew
    EXPECT_EQ(stop(), 0) << errors();
}

TEST_F(Host, SecondHostDisturbsNothing) {
    start();
    std::string saved = contentOf(main);
    Result second = run("--once");
    EXPECT_EQ(second.exitCode, 1);
    EXPECT_EQ(countOf(second.output, "failed\n       address already in use\n"), 5)
        << "the first one's answers don't count\n"
        << second.output;
    EXPECT_EQ(contentOf(main), saved);
    EXPECT_EQ(run("call dbgStatistics").exitCode, 0);
    EXPECT_EQ(run("call dbgAbort --help").output, run("--help").output);
    EXPECT_EQ(run("call nobodyKnowsThis").exitCode, 1);
}

// In a checkout whose programs only say that they run.
TEST_F(Host, IsNotBuiltForACall) {
    auto makeProgram = [this](const char* name, const char* output) {
        std::filesystem::create_directories((directory / name).parent_path());
        writeFile(directory / name, std::string("#!/bin/sh\necho ") + output + '\n');
        std::filesystem::permissions(directory / name, std::filesystem::perms::all);
    };
    std::filesystem::copy_file("run", directory / "run");
    makeProgram(".ci/build", "build");
    std::string run = shellWord(directory / "run") + ' ';

    Program early(run + "dbg call dbgAbort 2>&1");
    EXPECT_EQ(early.waitForEnd(), 1);
    EXPECT_EQ(early.output(), "no host has been built here yet; ./run builds and starts one\n");

    makeProgram("build/release/bin/host", "\"host $*\"");
    EXPECT_EQ(outputOf(run + "dbg call dbgAbort 2>&1"), "host dbg call dbgAbort\n");
    EXPECT_EQ(outputOf(run + "--once 2>&1"), "build\nhost --once\n");
}

TEST_F(Host, WrongWordsMakeNoConfiguration) {
    for (const char* words : {"--wrong", "--trace", "call", "Capital"}) {
        Result result = run(words);
        EXPECT_EQ(result.exitCode, 2) << words;
        EXPECT_EQ(countOf(result.errors, "\n"), 1) << result.errors;
        EXPECT_TRUE(result.errors.ends_with("--help\n")) << result.errors;
    }
    Result help = run("--help");
    EXPECT_EQ(help.exitCode, 0);
    EXPECT_EQ(countOf(help.output, "  dbg"), 5);

    Result call = run("call dbgStatistics");
    EXPECT_EQ(call.exitCode, 1);
    EXPECT_EQ(call.errors, "no server that you may call is running in " + directory.string() + "/\n");
    EXPECT_FALSE(std::filesystem::exists(main));
    for (const char* name : {"abort", "storage", "temp", "trace"})
        EXPECT_FALSE(std::filesystem::exists(directory / name)) << "root may have called, and the host is another user";

    Program atHome("exec env -u QJ_MAROVEX_DATA_PATH HOME=" + shellWord(directory / "") + ' ' + programPath() +
                   " call dbgStatistics 2>&1");
    EXPECT_EQ(atHome.waitForEnd(), 1);
    EXPECT_EQ(countOf(atHome.output(), "no server that you may call is running in " + directory.string() + "/"), 1)
        << atHome.output();
    EXPECT_FALSE(std::filesystem::exists(directory / ".opt"));
}

TEST_F(Host, KeepsNoKeysInTheRootDirectory) {
    Program program("exec env -u HOME -u QJ_MAROVEX_DATA_PATH " + programPath() + " --once 2>&1");
    EXPECT_EQ(program.waitForEnd(), 1);
    EXPECT_EQ(countOf(program.output(), "QJ_MAROVEX_DATA_PATH"), 1) << program.output();
    EXPECT_EQ(countOf(program.output(), "\n"), 1);

    // A service runs in the root directory.
    Program service("cd / && exec env HOME=" + shellWord(directory / "") + " QJ_MAROVEX_DATA_PATH= " + programPath() +
                    " --once cs");
    EXPECT_EQ(service.waitForEnd(), 0);
    EXPECT_TRUE(std::filesystem::exists(directory / ".opt/kestralon/marovex/cs.qjconfig")) << service.output();
}

TEST_F(Host, SurvivesTheSignalWithoutAFreeDescriptor) {
    running = std::make_unique<Program>("ulimit -n 300; " + command("", "errors"));
    ASSERT_TRUE(waitForScreens(1)) << running->output() << errors();
    std::vector<Socket> clients;
    std::string screen;
    EXPECT_TRUE(eventually([&] {
        for (int i = 0; i < 300; ++i) clients.push_back(Socket::connect(5060));
        screen = applyAnew();
        return countOf(screen, "  failed\n       too many open files\n") > 0;
    }));
    EXPECT_EQ(countOf(screen, "no answer"), 0) << screen;
    clients.clear();
    EXPECT_EQ(countOf(applyAnew(), "200 OK"), 5);
}

TEST_F(Host, EndsInTimeUnderAFloodAndWithPeersThatStall) {
    start();
    std::vector<Socket> stalling;
    for (int port : {5060, 5061, 5062, 5063}) {
        stalling.push_back(Socket::connect(port));
        stalling.push_back(Socket::connect(port));
        stalling.back().send("\x16\x03\x01");  // a beginning, for TLS and for the others
    }
    stalling.push_back(Socket::connect(5060));
    stalling.back().send(optionsRequest("TCP"));
    ASSERT_TRUE(stalling.back().isReadable());

    Socket flooder = Socket::udp();
    std::jthread flood([&](std::stop_token token) {
        std::string request = optionsRequest("UDP");
        for (int i = 0; i < 20'000'000 && !token.stop_requested(); ++i) flooder.sendTo(request, 5060);
    });
    ASSERT_TRUE(flooder.isReadable());
    EXPECT_EQ(stop(5s), 0);
    EXPECT_EQ(errors(), "");

    flood = {};
    EXPECT_EQ(run("--once").exitCode, 0) << "it can start again at once";
}
