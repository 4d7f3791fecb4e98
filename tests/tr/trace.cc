/*
 * Checks the text that module tr writes for streams, by comparing whole trace files with the
 * expected lines. A File hands its descriptor to the trace system while it lives, and text() reads
 * the result back in a form that doesn't depend on time or on how many streams came before. The
 * streams themselves outlive files, so several tests change them while no file is open and then
 * look at the state with which the next one begins. The trace system is shared by the whole
 * process, which is why some tests call closeAll() first.
 */
#include <fcntl.h>
#include <gtest/gtest.h>
#include <unistd.h>
#include <atomic>
#include <cstring>
#include <fstream>
#include <thread>
#include "pb/pb.h"
#include "support/pattern.h"
#include "support/values.h"
#include "tr/tr.h"

// A trace file that is open as long as the object lives. Its text has no times, and the streams are numbered from 1 in
// the order in which they appear.
class File {
    // The process number keeps test programs that run side by side apart, the counter keeps files
    // of the same program apart.
    std::string path = testing::TempDir() + "trace-" + std::to_string(getpid()) + "-" + std::to_string(++files);
    int descriptor = open(path.c_str(), O_WRONLY | O_CREAT | O_APPEND, 0600);
    static inline int files = 0;

public:
    File(bool highVolume = false) { tr___SystemOpen(descriptor, highVolume); }

    // The trace system has to let go of the descriptor before it is closed, or records could land
    // in whatever gets the same number next.
    ~File() {
        tr___SystemClose(descriptor);
        close(descriptor);
        unlink(path.c_str());
    }

    // Makes the trace comparable. The time at the start of a record is cut off by the length of a
    // sample, 27 characters; lines that begin with a tab continue a record and have none. Then
    // each number after a '#' is replaced by its place in the list of numbers seen so far: #57,
    // #60, #57 become #1, #2, #1.
    std::string text() const {
        std::ifstream file(path);
        std::string result;
        std::vector<std::string> numbers;
        for (std::string line; std::getline(file, line); result += line + '\n') {
            if (!line.starts_with('\t')) line.erase(0, strlen("2026-04-15 16:04:59.123456 "));
            // When no '#' is left, find() returns npos, and npos + 1 wraps around to 0, which ends
            // the loop. Otherwise i is the first digit.
            for (size_t i = 0; (i = line.find('#', i) + 1) > 0;) {
                std::string number = line.substr(i, line.find_first_not_of("0123456789", i) - i);
                auto known = std::find(numbers.begin(), numbers.end(), number);
                if (known == numbers.end()) known = numbers.insert(known, number);
                line.replace(i, number.size(), std::to_string(known - numbers.begin() + 1));
            }
        }
        return result;
    }
};

// Opens a file and ends it at once. After that BeginsWithTheStateOfAllStreams expects the system
// to accept no messages.
static void closeAll() { File takesOver; }

static New<TrStream> stream(const char* name) { return trStreamCreateCstr(name, -1); }

TEST(Trace, TellsAStory) {
    File file(true);
    {
        // They are released in reverse, which gives the order of the "ends" lines. The inner block
        // makes that happen before the text is read. COMPONENT gets number 1 because the first
        // record begins with it.
        Ref<TrStream> component = stream("COMPONENT"), stack = stream("STACK"), flow = stream("FLOW");
        trAnchorComplete(Ref(trAnchorCreate(component, 10)), flow);
        Ref<TrAnchor> anchor = trAnchorCreateWithAnnotationFormatCstr(flow, 18, "%lc%i", -1, "stack", int64_t(1));
        // Completing an anchor twice gives one line, and a null anchor gives none. Kinds 10 and 18
        // are shown as words, while 99 has no word and appears as the number.
        trAnchorComplete(anchor, stack);
        trAnchorComplete(anchor, stack);
        trAnchorComplete(nullptr, stack);
        trAnchorComplete(Ref(trAnchorCreateWithAnnotation(stack, 99, text("back"))), flow);

        trStreamSetPropertyCstrString(flow, "transport", -1, text("UDP"));
        trStreamSetPropertyCstrString(flow, "transport", -1, text("TCP"));
        trStreamDelPropertyCstr(flow, "transport", -1);
        // The second deletion finds nothing and leaves no record.
        trStreamDelPropertyCstr(flow, "transport", -1);
        trStreamSetProperty(flow, text("isUp"), Ref(trPropertyValueCreateBool(1)));
        trStreamSetPropertyCstrInt(flow, "port", 4, -5060);
        // "%~s" takes over the reference it is given, so the string is passed as a bare pointer
        // that nobody here releases.
        trStreamSetPropertyCstrStringFormatCstr(flow, "peer", -1, "%~s:%i", -1, pb::string("host").obj, int64_t(5060));
        Ref<PbStore> store = pbStoreCreate();
        pbStoreSetValueIntCstr(&store, "a", -1, 1);
        // The line break must come out escaped, as \00000A, so that the value stays on its line.
        pbStoreSetValueCstr(&store, "b", -1, text("x\ny"));
        trStreamSetConfiguration(flow, store);
        trStreamSetPayloadTypeCstr(flow, "PB_BUFFER", -1);
        Ref<TrMark> mark = trMarkCreate();
        // Set before and after the scrub, the mark appears in the text once.
        trStreamSetExplicitMark(flow, mark);
        tr___SystemMarkScrub(mark);
        trStreamSetExplicitMark(flow, mark);

        // A payload that is readable text, é included, is shown as lines behind a tab. The
        // carriage returns vanish, and the empty line at the end of the header remains as a lone
        // tab.
        trStreamMessageCstr(flow, 1, Ref(pb::buffer("OPTIONS sip:é SIP/2.0\r\nVia: x\r\n\r\n")), "Received", -1);
        // The explicit length keeps the zero byte in the payload. Bytes that aren't text turn the
        // whole payload into a dump of 16 bytes a line, so 17 bytes need a second line for the
        // '!'.
        trStreamMessageFormatCstr(flow, 0, Ref(pb::buffer({"hello, wor\0ld\xFF\x7F~!", 17})), "%i bytes", -1,
                                  int64_t(17));
        trStreamMessageCstr(flow, 1, nullptr, "Nothing", -1);
        trStreamMessageCstr(flow, TR_MESSAGE_FAILURE, Ref(pb::buffer("hello")), "Refused", -1);
        trStreamMessageCstr(flow, TR_MESSAGE_DROPPED, nullptr, "Too long", -1);
        // While a stream is notable, its texts carry a '!'. The call itself leaves no line in an
        // open file, and after trStreamDelNotable() the sign is gone.
        trStreamSetNotable(flow);
        trStreamTextFormatCstr(flow, "[f()] %s", -1, text("open(): false").operator PbString*());
        trStreamDelNotable(flow);
        // A length of 5 cuts the text to "It is"; -1 elsewhere means up to the terminating zero.
        trStreamTextCstr(flow, "It is up again", 5);
    }
    EXPECT_EQ(file.text(), R"(COMPONENT#1 creates FLOW#2
FLOW#2 on STACK#3 (stack1)
STACK#3 99 FLOW#2 (back)
FLOW#2 transport = UDP
FLOW#2 transport = TCP
FLOW#2 transport deleted
FLOW#2 isUp = true
FLOW#2 port = -5060
FLOW#2 peer = host:5060
FLOW#2 configuration =
	a 1
	b "x\00000Ay"
FLOW#2 payloadType = PB_BUFFER
FLOW#2 mark 1
FLOW#2 Received
	OPTIONS sip:é SIP/2.0
	Via: x
	
FLOW#2 17 bytes
	00000000: 6865 6c6c 6f2c 2077 6f72 006c 64ff 7f7e  hello, wor.ld..~
	00000010: 21                                       !
FLOW#2 Nothing
FLOW#2 ! Refused
	hello
FLOW#2 ! dropping: Too long
FLOW#2 ! [f()] open(): false
FLOW#2 It is
FLOW#2 ends
STACK#3 ends
COMPONENT#1 ends
)");
}

TEST(Trace, HasAShortFormForEachCall) {
    File file;
    {
        Ref<TrStream> owner = tr::stream("OWNER");
        Ref<TrStream> flow = tr::stream("FLOW", tr::anchor(owner, TR_ANCHOR_CREATES, "second"));
        EXPECT_EQ(tr::anchor(nullptr, TR_ANCHOR_USES), nullptr);
        Ref<PbString> host = text("host");
        // Without arguments the text isn't a format, so its percent signs stay as they are.
        tr::line(flow, "100% of %s");
        tr::line(flow, "%s, %~s, %i, %b", host, pb::string("given"), 7, true);
        tr::set(flow, "isOwned", true);
        tr::set(flow, "mtu", int64_t(1500));
        tr::set(flow, "host", host);
        // Setting a null string deletes the property.
        tr::set(flow, "host", Ref<PbString>());
        tr::set(flow, "boxed", pbBoxedIntCreate(5));
        tr::unset(flow, "boxed");
        tr::fail(flow, "closed");
    }
    EXPECT_EQ(file.text(), R"(OWNER#1 creates FLOW#2 (second)
FLOW#2 100% of %s
FLOW#2 host, given, 7, true
FLOW#2 isOwned = true
FLOW#2 mtu = 1500
FLOW#2 host = host
FLOW#2 host deleted
FLOW#2 boxed = 5
FLOW#2 boxed deleted
FLOW#2 ! closed
FLOW#2 ends
OWNER#1 ends
)");
}

TEST(Trace, BeginsWithTheStateOfAllStreams) {
    closeAll();
    Ref<TrStream> stack = stream("STACK"), flow = stream("FLOW");
    Ref<TrMark> mark = trMarkCreate();
    trAnchorComplete(Ref(trAnchorCreate(flow, 18)), stack);
    trStreamSetPropertyCstrString(flow, "peer", -1, text("old"));
    trStreamSetPropertyCstrString(flow, "peer", -1, text("new"));
    trStreamSetPropertyCstrString(flow, "gone", -1, text("x"));
    // A buffer replaces the string of the same name, and the state below shows neither.
    trStreamSetPropertyCstrBuffer(flow, "gone", -1, Ref(pb::buffer("bytes")));
    trStreamSetExplicitMark(flow, mark);
    tr___SystemMarkScrub(mark);
    trStreamSetNotable(flow);
    trStreamTextCstr(flow, "unheard", -1);
    EXPECT_FALSE(trSystemAcceptsMessages());
    EXPECT_FALSE(trSystemAcceptsHighVolumeMessages());

    // The state holds the latest value and no earlier one, no scrubbed mark and no text from
    // before the file. That the stream is notable is spelled out here, as the call was made
    // unheard.
    const std::string state = "FLOW#1 on STACK#2\nFLOW#1 peer = new\nFLOW#1 ! notable\n";
    auto first = std::make_unique<File>(true);
    EXPECT_TRUE(trSystemAcceptsHighVolumeMessages());
    // The newer file takes over, and its setting decides about high volume: the message "too much"
    // reaches neither file. Ending the older one then leaves the newer in charge.
    auto second = std::make_unique<File>();
    EXPECT_TRUE(trSystemAcceptsMessages());
    EXPECT_FALSE(trSystemAcceptsHighVolumeMessages());
    trStreamMessageCstr(flow, 1, nullptr, "too much", -1);
    EXPECT_EQ(first->text(), state);
    first.reset();
    trStreamTextCstr(flow, "heard", -1);
    EXPECT_EQ(second->text(), state + "FLOW#1 ! heard\n");
    second.reset();
    EXPECT_FALSE(trSystemAcceptsMessages());
}

TEST(Trace, SaysThatRecordsAreLost) {
    int pipe[2];
    // Without O_NONBLOCK a full pipe would stall the writer, and this thread is the reader too.
    ASSERT_EQ(pipe2(pipe, O_NONBLOCK | O_CLOEXEC), 0);
    int capacity = fcntl(pipe[1], F_GETPIPE_SZ);
    std::string received(size_t(2 * capacity), '\0');
    auto receive = [&] {
        return received.substr(0, size_t(std::max<ssize_t>(read(pipe[0], received.data(), received.size()), 0)));
    };
    tr___SystemOpen(pipe[1], PB_FALSE);
    // Empties the pipe of the state that opening has written, so that the capacity is free for the
    // next record.
    receive();

    Ref<TrStream> trs = stream("STREAM");
    // With its time and name the record is longer than the pipe, so it is torn off among the x's,
    // and the next finds no room at all. Once there is room again, a line break ends the torn
    // line, then comes the notice of the loss, then the new record.
    trStreamTextCstr(trs, std::string(size_t(capacity), 'x').c_str(), -1);
    trStreamTextCstr(trs, "lost", -1);
    EXPECT_TRUE(receive().ends_with("xx"));
    trStreamTextCstr(trs, "heard", -1);
    std::string after = receive();
    EXPECT_TRUE(hasPattern(after, "^\n[-0-9]+ [0-9:.]+ records are lost\n[^\n]* heard\n$")) << after;

    tr___SystemClose(pipe[1]);
    close(pipe[0]);
    close(pipe[1]);
}

TEST(Trace, ReleasesWhatAFormatIsGiven) {
    closeAll();
    Ref<TrStream> trs = stream("STREAM");
    Ref<PbString> argument = text("argument");
    for (bool isOpen : {false, true}) {
        std::optional<File> file;
        if (isOpen) file.emplace();
        // The extra reference has to be used up whether a file is open or not, and also by the
        // message, which a file without high volume doesn't show. The count is then back at 1.
        trStreamTextFormatCstr(trs, "%~s", -1, pbStringRetain(argument).obj);
        trStreamMessageFormatCstr(trs, 1, nullptr, "%~s", 3, pbStringRetain(argument).obj);
        EXPECT_EQ(pbStringObj(argument)->retainCount, 1);
    }
}

TEST(Trace, IsSafeToShow) {
    // A line break inside a value is followed by a tab, so nothing given can pass for a record of
    // its own. Control characters, which could steer a terminal, become '?': a lone carriage
    // return, and also U+009B, whose two bytes give one sign. Tabs and other UTF-8 stay.
    const std::pair<std::string, std::string> cases[] = {
        {"a\n2026-04-15 FORGED ends\r\nb", "a\n\t2026-04-15 FORGED ends\n\tb"},
        {"\x1b[2J \r \b \x7f \xc2\x9b \t", "?[2J ? ? ? ? \t"},
        {"é € 😀", "é € 😀"},
    };
    Ref<TrStream> trs = stream("STREAM");
    for (const auto& [given, shown] : cases) {
        File file;
        trStreamTextCstr(trs, given.data(), int64_t(given.size()));
        trStreamSetPropertyCstrString(trs, "name", -1, Ref(pb::string(given)));
        EXPECT_EQ(file.text(), "STREAM#1 " + shown + "\nSTREAM#1 name = " + shown + "\n");
        // Otherwise the next file would begin with this property as part of the state.
        trStreamDelPropertyCstr(trs, "name", -1);
    }
}

// Streams come, change and go on all threads, while files are opened and closed.
TEST(Trace, Threads) {
    std::atomic<bool> isOver = false;
    Ref<TrStream> shared = stream("SHARED");
    {
        std::vector<std::jthread> threads;
        for (int t = 0; t < 8; ++t)
            threads.emplace_back([&] {
                while (!isOver) {
                    Ref<TrStream> one = stream("ONE"), other = stream("OTHER");
                    trAnchorComplete(Ref(trAnchorCreate(one, 9)), other);
                    trAnchorComplete(Ref(trAnchorCreate(other, 9)), one);
                    trAnchorComplete(Ref(trAnchorCreate(shared, 10)), one);
                    // The plus turns each Ref into a bare pointer, so that both have the one type
                    // the list needs.
                    for (TrStream* trs : {+one, +shared}) {
                        trStreamSetPropertyCstrString(trs, "string", -1,
                                                      text("a text that fills the whole allocation"));
                        trStreamSetConfiguration(trs, Ref(pbStoreCreate()));
                        trStreamSetExplicitMark(trs, Ref(trMarkCreate()));
                        trStreamSetNotable(trs);
                        trStreamTextFormatCstr(trs, "%~s", -1, pb::string("text").obj);
                    }
                    trStreamDelPropertyCstr(shared, "string", -1);
                }
            });
        for (int i = 0; i < 100; ++i) {
            File first;
            File second(true);
        }
        // Has to come before the closing brace, where the threads are joined and would otherwise
        // run on for good.
        isOver = true;
    }
    File file;
    trStreamTextCstr(shared, "is all that is left", -1);
    std::string text = file.text();
    EXPECT_EQ(text.find("ONE"), text.npos);
    EXPECT_TRUE(text.ends_with("SHARED#1 ! is all that is left\n"));
}

TEST(Trace, KeepsNamesAndObjectsForALaterFile) {
    closeAll();
    for (int i = 0; i < 3000; ++i) Ref(stream(("MANY_" + std::to_string(i)).c_str()));  // more than are shared
    // The variable is overwritten after each call with a text of the same length. Had the trace
    // kept the pointer instead of the characters, the file would show "port" or "gone" in the
    // wrong place.
    std::string name = "FLOW";
    Ref<TrStream> flow = stream(name.c_str());
    name = "port";
    tr___StreamSetPropertyCstrObj(flow, name.c_str(), -1, pbBoxedIntObj(Ref(pbBoxedIntCreate(5060))));
    name = "gone";
    EXPECT_EQ(File().text(), "FLOW#1 port = 5060\n");
}
