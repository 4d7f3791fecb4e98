#include "host.h"

TEST_F(Host, KeepsTheConfigurationAndSaysWhatIsWrong) {
    writeFile(main,
              "modules { in { version \"3.0\" } }\n"
              "objects { a { sort IN_STACK }\n b { sort lower }\n c { sort CS_STUB } }\n");
    Result result = run("--once cs");
    EXPECT_EQ(result.exitCode, 0);
    EXPECT_EQ(result.errors,
              "module in is not loaded: its settings are kept\n"
              "object a can't be made: its settings are kept\n"
              "object b has no valid entry: it is dropped\n");
    EXPECT_EQ(countOf(contentOf(backup), "\"3.0\""), 1);
    EXPECT_EQ(countOf(contentOf(backup), "IN_STACK"), 1);
    EXPECT_EQ(run("--once in").errors, "") << "now the object can be made";
}

TEST_F(Host, LeavesUnreadableFilesAlone) {
    ASSERT_EQ(run("--once cs").exitCode, 0);
    std::string whole = contentOf(main);

    writeFile(backup, "damaged {");
    Result result = run("--once cs");
    EXPECT_EQ(result.exitCode, 0);
    EXPECT_TRUE(result.errors.starts_with(backup.string() + " can't be read\n")) << result.errors;
    EXPECT_EQ(contentOf(backup), "damaged {") << "somebody may still mend it";

    std::string cutOff = whole.substr(0, whole.find("\nsorts") + 1);
    writeFile(main, cutOff);
    writeFile(backup, whole);
    result = run("--once cs");
    EXPECT_EQ(result.exitCode, 1);
    EXPECT_EQ(result.errors, main.string() + " can't be read\n");
    EXPECT_EQ(contentOf(main), cutOff);

    std::filesystem::remove(backup);
    for (const char* damaged : {"damaged {", "objects {\n a=1\n"}) {  // the second passes for the oldest form
        writeFile(main, damaged);
        EXPECT_EQ(run("--once").exitCode, 1) << damaged;
        EXPECT_EQ(contentOf(main), damaged);
    }
}

TEST_F(Host, SavesWhatIsNewWhileItRuns) {
    auto obstacle = main.string() + ".unfinished";
    std::filesystem::create_directory(obstacle);
    start("cs");
    EXPECT_EQ(errors(), "the configuration can't be saved\n");
    std::filesystem::remove(obstacle);
    EXPECT_TRUE(eventually([&] { return std::filesystem::exists(backup); }));
    EXPECT_EQ(countOf(contentOf(main), "systemIdentifier"), 1);
}

TEST_F(Host, AppliesAnEditAtTheSignalAndNeverOverwritesOne) {
    start();
    std::string edited = replaced(contentOf(main), "5060", "5070\ntlsport 5071\nflowMaxIdleTime soon");
    writeFile(main, edited);
    std::string screen = applyAnew();
    EXPECT_EQ(countOf(screen, "127.0.0.1:5070  200 OK"), 2) << screen;
    EXPECT_EQ(countOf(screen, "200 OK"), 5) << screen;
    EXPECT_EQ(errors(), "object sip: setting flowMaxIdleTime is dropped\nobject sip: setting tlsport is dropped\n");
    EXPECT_TRUE(askOverUdp(optionsRequest("UDP"), 5070).starts_with("SIP/2.0 200 OK"));
    EXPECT_FALSE(Socket::connect(5060).isOpen());

    edited = replaced(edited, "5070", "5080");
    writeFile(main, edited);
    EXPECT_EQ(stop(), 0);
    EXPECT_EQ(contentOf(main), edited);
    EXPECT_EQ(countOf(contentOf(backup), "NO_FLOWS"), 0);
}

TEST_F(Host, GoesOnRunningBesideABrokenFile) {
    start();
    std::string broken = replaced(contentOf(main), "maxFlows ", "maxFlows ] ");
    int line = countOf(broken.substr(0, broken.find("maxFlows")), "\n") + 1;
    writeFile(main, broken);
    EXPECT_EQ(countOf(applyAnew(), "200 OK"), 5);
    std::string complaint = errors();
    EXPECT_TRUE(complaint.starts_with(main.string() + " can't be read\n")) << complaint;
    EXPECT_EQ(countOf(complaint.substr(complaint.rfind(".qjconfig")), std::to_string(line)), 1) << complaint;
    EXPECT_EQ(stop(), 0);
    EXPECT_EQ(errors(), complaint);
    EXPECT_EQ(contentOf(main), broken);

    Result result = run("--once");
    EXPECT_EQ(countOf(result.output, "200 OK"), 5) << "the backup serves";
    EXPECT_EQ(result.exitCode, 1);
}
