/*
 * Checks trace files as module trio creates them from options: where they lie, who may read them,
 * which of several gets the records, and what happens when writing fails. The options are changed
 * in place and reused, so each trioFileCreate() sees the filename set last. A TrioFile traces as
 * long as a reference to it is held, and assigning nullptr ends it. Records are made through the
 * streams of module tr.
 */
#include <fcntl.h>
#include <sys/resource.h>
#include <sys/stat.h>
#include "pb/pb.h"
#include "support/files.h"
#include "support/values.h"
#include "tr/tr.h"
#include "trio/trio.h"

TEST(TraceFile, OptionsSurviveTheirStore) {
    Ref<TrioFileOptions> opt = trioFileOptionsCreate();
    // With PB_FALSE the defaults are left out, so untouched options give an empty store.
    EXPECT_EQ(pbStoreLength(Ref(trioFileOptionsStore(opt, PB_FALSE))), 0);
    trioFileOptionsSetFilename(&opt, text("calls.txt"));
    trioFileOptionsSetVersion(&opt, trioVersionFromString(text("TRIO_VERSION_TEXT")));
    trioFileOptionsSetFlags(&opt, trioFlagsFromString(text("TRIO_FLAG_HIGH_VOLUME")));
    Ref<PbStore> store = trioFileOptionsStore(opt, PB_FALSE);
    EXPECT_EQ(shown(store),
              "filename \"calls.txt\"\nflags    \"TRIO_FLAG_HIGH_VOLUME\"\nversion  \"TRIO_VERSION_TEXT\"\n");

    opt = trioFileOptionsRestore(store);
    EXPECT_EQ(pb::text(Ref(trioFileOptionsFilename(opt))), "calls.txt");
    EXPECT_EQ(trioFileOptionsFlags(opt), TRIO_FLAG_HIGH_VOLUME);
    // A name that no version has must lead to the default and not to a failure.
    pbStoreSetValueCstr(&store, "version", -1, text("TRIO_VERSION_UNKNOWN"));
    EXPECT_TRUE(trioFileOptionsVersionDefault(Ref(trioFileOptionsRestore(store))));
}

TEST(TraceFile, TakesOverAndEnds) {
    Ref<TrStream> trs = trStreamCreateCstr("STREAM", -1);
    Ref<TrioFileOptions> opt = trioFileOptionsCreate();
    // No filename is set in the options at first, so this is where the file is expected by
    // default.
    const std::string directory = dataPath() + "trace/";
    const std::string path = directory + "trace-" + std::to_string(getpid()) + ".txt";
    const std::string otherPath = testing::TempDir() + "trace " + std::to_string(getpid());

    std::filesystem::create_directories(directory);
    Ref<TrioFile> file = trioFileCreate(opt, Ref(trAnchorCreate(trs, 10)));
    ASSERT_TRUE(file);
    struct stat status;
    EXPECT_EQ(stat(path.c_str(), &status), 0);
    EXPECT_EQ(status.st_mode & 0777, 0600u);
    trStreamTextCstr(trs, "first", -1);

    // Neither a missing directory nor the name of a directory can be opened. Creation gives null,
    // and the file that is already tracing goes on undisturbed.
    trioFileOptionsSetFilename(&opt, text(directory + "missing/trace.txt"));
    EXPECT_FALSE(Ref(trioFileCreate(opt, nullptr)));
    trioFileOptionsSetFilename(&opt, text(".."));
    EXPECT_FALSE(Ref(trioFileCreate(opt, nullptr)));
    trStreamTextCstr(trs, "still first", -1);

    trioFileOptionsSetFilename(&opt, text(otherPath));
    Ref<TrioFile> other = trioFileCreate(opt, nullptr);
    trStreamTextCstr(trs, "second", -1);
    // When the newest file ends, the older one that is still held gets the records again.
    other = nullptr;
    trStreamTextCstr(trs, "first again", -1);
    // Opened a second time under the same path, the file must keep what it has: "second" and
    // "second again" are both looked for below.
    other = trioFileCreate(opt, nullptr);
    file = nullptr;
    trStreamTextCstr(trs, "second again", -1);
    other = nullptr;
    EXPECT_FALSE(trSystemAcceptsMessages());

    std::string first = contentOf(path), second = contentOf(otherPath);
    EXPECT_TRUE(first.starts_with("test-trio, process " + std::to_string(getpid()) + ", times in UTC\n"));
    for (const char* part :
         {" creates TRIO_FILE#", " configuration =\n\tflags   \"\"\n", " first\n", " still first\n", " first again\n"})
        EXPECT_NE(first.find(part), first.npos) << part;
    EXPECT_EQ(first.find("second"), first.npos);
    for (const char* part : {" second\n", " second again\n"}) EXPECT_NE(second.find(part), second.npos) << part;
    EXPECT_EQ(second.find("first"), second.npos);
    EXPECT_TRUE(second.ends_with(" ends\n"));
    std::filesystem::remove(path);
    std::filesystem::remove(otherPath);
}

TEST(TraceFile, IsAtItsLimit) {
    // Runs in the child process of EXPECT_EXIT, as the limit can't be raised again and would hit
    // the other tests. Writing beyond 1000 bytes raises SIGXFSZ, which by default ends a process;
    // exit code 1 is the returned true and shows that the child lived on.
    auto writeMuch = [] {
        const rlimit limit = {1000, 1000};
        setrlimit(RLIMIT_FSIZE, &limit);
        Ref<TrioFileOptions> opt = trioFileOptionsCreate();
        trioFileOptionsSetFilename(&opt, text(testing::TempDir() + "trace-limit-" + std::to_string(getpid())));
        Ref<TrioFile> file = trioFileCreate(opt, nullptr);
        trStreamTextCstr(Ref(trStreamCreateCstr("STREAM", -1)), std::string(2000, 'x').c_str(), -1);
        std::filesystem::remove(printed(trioFileOptionsFilename(opt)));
        return file != nullptr;
    };
    EXPECT_EXIT(_exit(writeMuch()), testing::ExitedWithCode(1), "");
}

TEST(TraceFile, PipeWithoutReader) {
    const std::string path = testing::TempDir() + "trace-pipe-" + std::to_string(getpid());
    ASSERT_EQ(mkfifo(path.c_str(), 0600), 0);
    Ref<TrioFileOptions> opt = trioFileOptionsCreate();
    trioFileOptionsSetFilename(&opt, text(path));
    // A pipe without a reader must be refused at once; a blocking open would wait here for a
    // reader that doesn't come.
    EXPECT_FALSE(Ref(trioFileCreate(opt, nullptr)));

    int reader = open(path.c_str(), O_RDONLY | O_NONBLOCK);
    Ref<TrioFile> file = trioFileCreate(opt, nullptr);
    ASSERT_TRUE(file);
    // From here on a write meets a pipe without a reader, which by default ends the program with
    // SIGPIPE. The test is passed by getting beyond the next line.
    close(reader);
    trStreamTextCstr(Ref(trStreamCreateCstr("STREAM", -1)), "unheard", -1);
    std::filesystem::remove(path);
}
