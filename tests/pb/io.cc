/*
 * Checks the streams, from byte and character sinks and sources up to lines, and the locations and
 * messages that refer to them. Back ends are small lambdas that log their calls, fail, or break
 * their contract on purpose, so the tests see what reaches them and what the front end holds back.
 * Sinks and sources remember an error, and later calls then fail without asking the back end. Line
 * ends are chosen by a set of flags, which readers, writers and location maps share.
 */
#include <gtest/gtest.h>
#include "pb/pb.h"
#include "support/values.h"

using pb::buffer;

// A back end that logs what is asked of it, and fails when its budget of calls is spent.
static std::string calls;
static int budget;

// The call is logged before the budget is spent, so the one that fails shows up in the log too.
// With a budget of 1 the first call succeeds and the second fails.
static int note(std::string call) {
    calls += call + ";";
    return budget-- > 0;
}

// Log and budget are shared by all such sinks, and a new sink resets them. An older one must be
// freed first, or its closing flush would land in the new log.
static New<PbByteSink> loggingByteSink(int newBudget) {
    calls.clear();
    budget = newBudget;
    return pb___ByteSinkCreate(
        [](PbObj*, const uint8_t* bytes, int64_t count) {
            return note({bytes, bytes + count});
        },
        [](PbObj*) { return note("flush"); }, nullptr);
}

TEST(Sink, Ranges) {
    Ref<PbBuffer> buf = buffer("abcdef");
    Ref<PbByteSink> bs = loggingByteSink(100);
    EXPECT_TRUE(pbByteSinkWrite(bs, buf));
    EXPECT_TRUE(pbByteSinkWriteLeading(bs, buf, 2));
    EXPECT_TRUE(pbByteSinkWriteTrailing(bs, buf, 2));
    EXPECT_TRUE(pbByteSinkWriteInner(bs, buf, 2, 2));
    EXPECT_TRUE(pbByteSinkWriteInner(bs, nullptr, 0, 0));
    // Outer means all but the given range, so leaving out "cd" takes two writes, "ab" and "ef".
    // Ranges that come out empty, like the null buffer above and the next call, never reach the
    // back end.
    EXPECT_TRUE(pbByteSinkWriteOuter(bs, buf, 2, 2));
    EXPECT_TRUE(pbByteSinkWriteOuter(bs, buf, 0, 6));
    EXPECT_EQ(calls, "abcdef;ab;ef;cd;ab;ef;");
    EXPECT_DEATH(pbByteSinkWriteInner(bs, buf, 5, 2), "byteOffset \\+ byteCount <= pbBufferLength\\( buf \\)");

    Ref<PbString> text = pb::string("abcdef");
    Ref<PbStringCharSink> scs = pbStringCharSinkCreate();
    Ref<PbCharSink> cs = pbStringCharSinkCharSink(scs);
    pbCharSinkWriteTrailing(cs, text, 2);
    pbCharSinkWriteOuter(cs, text, 1, 4);
    pbCharSinkWriteFormatCstr(cs, "%i%c", -1, int64_t(5), '!');
    EXPECT_EQ(pb::text(Ref(pbStringCharSinkString(scs))), "efaf5!");
}

TEST(Sink, ErrorIsSticky) {
    Ref<PbByteSink> bs = loggingByteSink(1);
    EXPECT_TRUE(pbByteSinkWrite(bs, Ref(buffer("a"))));
    EXPECT_FALSE(pbByteSinkWrite(bs, Ref(buffer("b"))));
    EXPECT_TRUE(pbByteSinkError(bs));
    EXPECT_FALSE(pbByteSinkWrite(bs, Ref(buffer("c"))));
    EXPECT_FALSE(pbByteSinkFlush(bs));
    // Freeing the sink before looking at the log shows that after an error not even the closing
    // flush is tried.
    bs = nullptr;
    EXPECT_EQ(calls, "a;b;");

    bs = loggingByteSink(1);
    bs = nullptr;
    EXPECT_EQ(calls, "flush;") << "a good sink is flushed when it is freed";
}

TEST(Source, Bytes) {
    Ref<PbBufferByteSource> bbs = pbBufferByteSourceCreate(Ref(buffer(std::string(3000, 'x') + "abcdef")));
    Ref<PbByteSource> bs = pbBufferByteSourceByteSource(bbs);
    Ref<PbBuffer> buf = buffer("<");
    EXPECT_EQ(pbByteSourceSkip(bs, 500), 500);
    // Reading appends to the buffer, so the "<" stays in front and the length becomes 1 + 2500.
    EXPECT_EQ(pbByteSourceRead(bs, &buf, 2500), 2500);
    EXPECT_EQ(pbBufferLength(buf), 2501);
    uint8_t bytes[10];
    EXPECT_EQ(pbByteSourceReadBytes(bs, bytes, 6), 6);
    EXPECT_EQ(std::string(bytes, bytes + 6), "abcdef");
    EXPECT_FALSE(pbByteSourceEnd(bs)) << "nobody asked for more than there is";
    // The end is found only by a read that asks for more than is left. With -1 it takes all there
    // is, here nothing.
    EXPECT_EQ(pbByteSourceRead(bs, &buf, -1), 0);
    EXPECT_TRUE(pbByteSourceEnd(bs));
    EXPECT_FALSE(pbByteSourceError(bs));

    // Delivers one byte and fails in the same call. The byte still counts as read, and the source
    // is then both at its end and in error.
    auto fail = [](PbObj*, uint8_t* to, int64_t, int64_t* count) {
        to[(*count)++] = 'y';
        return 0;
    };
    bs = pb___ByteSourceCreate(fail, nullptr, nullptr);
    EXPECT_EQ(pbByteSourceRead(bs, &buf, -1), 1);
    EXPECT_TRUE(pbByteSourceEnd(bs));
    EXPECT_TRUE(pbByteSourceError(bs));
    // Claims one byte more than it was allowed to store. The count is nonzero and so also reports
    // success, which leaves the check of the count to catch it.
    auto tooMuch = [](PbObj*, uint8_t*, int64_t max, int64_t* count) { return int(*count = max + 1); };
    bs = pb___ByteSourceCreate(tooMuch, nullptr, nullptr);
    EXPECT_DEATH(pbByteSourceSkip(bs, -1), "bytesRead <= bytesToRead");
}

TEST(Nlf, Lines) {
    std::string half(1023, 'x');  // of a CR LF that the reader's buffer cuts in two

    // Only flagged line ends split the text. CR LF is one end if its own flag is set, otherwise
    // each half counts by itself. A line end closes a line without opening another, so "\n" is one
    // empty line and an empty text has none. A CR at the cut must wait for the next character, and
    // goes back into the line if no LF follows.
    struct {
        std::string text;
        int64_t flags;
        std::vector<std::string> lines;
    } cases[] = {
        {"a\r\nb", PB_NLF_FLAGS_ALL, {"a", "b"}},
        {"a\r\nb", PB_NLF_FLAG_LF | PB_NLF_FLAG_CR, {"a", "", "b"}},
        {"a\rb\n\r", PB_NLF_FLAG_CRLF, {"a\rb\n\r"}},
        {"a\r\r\n\r", PB_NLF_FLAG_CRLF | PB_NLF_FLAG_CR, {"a", "", ""}},
        {"a\xC2\x85"
         "b\vc\fd\xE2\x80\xA8"
         "e\xE2\x80\xA9",
         PB_NLF_FLAGS_ALL,
         {"a", "b", "c", "d", "e"}},
        {"\n", PB_NLF_FLAG_LF, {""}},
        {"", PB_NLF_FLAGS_ALL, {}},
        {half + "\r\nb", PB_NLF_FLAG_CRLF, {half, "b"}},
        {half + "\rb", PB_NLF_FLAG_CRLF, {half + "\rb"}},
        {half + "\r", PB_NLF_FLAG_CRLF, {half + "\r"}},
        {half + half + half + "\r\n", PB_NLF_FLAGS_ALL, {half + half + half}},
    };

    for (auto& c : cases) {
        Ref<PbNlfLineSource> nls = pbNlfLineSourceCreateFromString(Ref(pb::string(c.text)), c.flags);
        Ref<PbLineSource> ls = pbNlfLineSourceLineSource(nls);
        Ref<PbVector> vec = pbLineSourceReadLines(ls, -1);
        std::vector<std::string> lines;
        for (PbString* line : pb::elements<PbString>(vec)) lines.push_back(pb::text(line));
        EXPECT_EQ(lines, c.lines) << c.text << " " << c.flags;
        EXPECT_EQ(pbLineSourceLinesRead(ls), int64_t(c.lines.size()));
    }
}

TEST(Nlf, Writing) {
    // With several flags set, one line end is picked for writing: LF out of all, and CR ahead of
    // CR LF. Without flags the lines run together, though they are still counted.
    struct {
        int64_t flags;
        std::string text;
    } cases[] = {{PB_NLF_FLAGS_ALL, "a\nb\n"},
                 {PB_NLF_FLAG_CR | PB_NLF_FLAG_CRLF, "a\rb\r"},
                 {PB_NLF_FLAG_CRLF, "a\r\nb\r\n"},
                 {PB_NLF_FLAG_PS,
                  "a\xE2\x80\xA9"
                  "b\xE2\x80\xA9"},
                 {0, "ab"}};

    for (auto& c : cases) {
        Ref<PbStringCharSink> scs = pbStringCharSinkCreate();
        Ref<PbNlfLineSink> nls = pbNlfLineSinkCreate(Ref(pbStringCharSinkCharSink(scs)), c.flags);
        Ref<PbLineSink> ls = pbNlfLineSinkLineSink(nls);
        EXPECT_TRUE(pbLineSinkWriteCstr(ls, "a", -1));
        EXPECT_TRUE(pbLineSinkWriteCstr(ls, "b", -1));
        EXPECT_EQ(pbLineSinkLinesWritten(ls), 2);
        EXPECT_EQ(pb::text(Ref(pbStringCharSinkString(scs))), c.text);
    }
}

TEST(Nlf, InUtf8) {
    // These are 8 bytes: "ab", the three of U+2028, CR LF, and a C2 that could begin U+0085 but is
    // cut off.
    auto* bytes = reinterpret_cast<const uint8_t*>("ab\xE2\x80\xA8\r\n\xC2");
    int64_t flag = -1;
    EXPECT_EQ(pb___NlfFlagsSkipUtf8BytesNonNlf(bytes, 8, PB_NLF_FLAGS_ALL), 2);
    EXPECT_EQ(pb___NlfFlagsSkipUtf8BytesNonNlf(bytes, 4, PB_NLF_FLAGS_ALL), 4) << "a line end that is cut off is none";
    EXPECT_EQ(pb___NlfFlagsSkipUtf8BytesNlf(bytes + 2, 6, PB_NLF_FLAGS_ALL, &flag), 3);
    EXPECT_EQ(flag, PB_NLF_FLAG_LS);
    EXPECT_EQ(pb___NlfFlagsSkipUtf8BytesNlf(bytes + 5, 3, PB_NLF_FLAGS_ALL, &flag), 2);
    EXPECT_EQ(flag, PB_NLF_FLAG_CRLF);
    // An incomplete sequence is no line end, and the flag is set to 0 instead of keeping CR LF
    // from the call before.
    EXPECT_EQ(pb___NlfFlagsSkipUtf8BytesNlf(bytes + 7, 1, PB_NLF_FLAGS_ALL, &flag), 0);
    EXPECT_EQ(flag, 0);
}

TEST(Location, Text) {
    Ref<PbLocation> loc = pbLocationCreate();
    EXPECT_EQ(printed(loc), "");
    pbLocationSetColumn(&loc, 7);
    EXPECT_EQ(printed(loc), "");
    // There is no line yet to count from. A column alone is not printed either, and shows up once
    // the line is set.
    EXPECT_FALSE(pbLocationIncrementLine(&loc, 1));
    pbLocationSetLine(&loc, 3);
    EXPECT_EQ(printed(loc), "(3,7)");
    pbLocationSetPath(&loc, Ref(pbPathTryDecodeCstr("/etc/x.json", -1)));
    EXPECT_EQ(printed(loc), "/etc/x.json(3,7)");
    pbLocationSetDescription(&loc, Ref(pb::string("config")));
    EXPECT_EQ(printed(loc), "config:/etc/x.json(3,7)");
    EXPECT_FALSE(pbLocationIncrementLine(&loc, PB_INT_MAX)) << "too large is unknown";
    EXPECT_EQ(printed(loc), "config:/etc/x.json");
}

TEST(Location, OfParser) {
    const uint32_t text[] = {'a', 'b', '\r', '\n', 'c', 'd'};
    Ref<PbLocation> base = pbLocationCreateWithLineOffsetAndColumn(nullptr, 9, 5);

    struct {
        PbLocation* base;
        int64_t index;
        std::string place;
    } cases[] = {{nullptr, 0, "(1,1)"}, {nullptr, 3, "(1,4)"}, {nullptr, 4, "(2,1)"},
                 {nullptr, 6, "(2,3)"}, {base, 0, "(10,5)"},   {base, 5, "(11,2)"}};

    for (auto& c : cases) {
        Ref<PbParserLocationMap> map = pbParserLocationMapCreate(c.base, PB_NLF_FLAGS_ALL, text, 6);
        Ref<PbLocation> loc = pbParserLocationMapLookup(map, text + c.index);
        EXPECT_EQ(printed(loc), c.place);
    }
    Ref<PbParserLocationMap> empty = pbParserLocationMapCreate(base, PB_NLF_FLAGS_ALL, nullptr, 0);
    EXPECT_EQ(printed(pbParserLocationMapLookupIndex(empty, 0)), "(10,5)");
    // The index may equal the length, even in an empty text where that is 0, but may not go beyond
    // it.
    EXPECT_DEATH(Ref(pbParserLocationMapLookupIndex(empty, 1)), "idx <= map->length");
}

TEST(Message, TextAndSink) {
    // Being static, the list can be used in the lambda without a capture, which would keep it from
    // converting to a function pointer.
    static std::vector<std::string> written;
    auto write = [](PbObj*, PbMessage* msg) {
        written.push_back(pb::text(Ref(pbMessageToString(msg))));
        return int(written.back() != "error: fatal");
    };
    Ref<PbMessageSink> ms = pb___MessageSinkCreate(
        write, [](PbObj*) { return 1; }, nullptr);
    Ref<PbLocation> loc = pbLocationCreateWithLineOffsetAndColumn(nullptr, 2, -1);
    EXPECT_TRUE(pbMessageSinkWriteCstr(ms, PB_MESSAGE_LEVEL_DECORATIVE, nullptr, "", -1));
    EXPECT_EQ(pbMessageSinkLevel(ms), PB_MESSAGE_LEVEL_NORMAL);
    EXPECT_TRUE(pbMessageSinkWriteCstr(ms, PB_MESSAGE_LEVEL_NORMAL, loc, "", -1));
    EXPECT_TRUE(pbMessageSinkWriteFormatCstr(ms, PB_MESSAGE_LEVEL_WARNING, loc, "%lc value", -1, "bad"));
    EXPECT_EQ(pbMessageSinkLevel(ms), PB_MESSAGE_LEVEL_WARNING);

    Ref<PbVector> fatal = pbVectorCreate();
    for (const char* text : {"fatal", "worse"})
        pbVectorAppendObj(&fatal, pbMessageObj(Ref(pbMessageCreateCstr(PB_MESSAGE_LEVEL_ERROR, nullptr, text, -1))));
    EXPECT_FALSE(pbMessageSinkWriteMessages(ms, fatal));
    // Writing the vector stops at the first message that fails, so "worse" is never tried. The
    // failed message is in this list because the back end logs before it refuses. It is missing
    // from the count of written messages, yet it raises the level to error.
    EXPECT_EQ(written, (std::vector<std::string>{"", "(3)", "(3): warning: bad value", "error: fatal"}));
    EXPECT_EQ(pbMessageSinkMessagesWritten(ms), 3);
    EXPECT_EQ(pbMessageSinkLevel(ms), PB_MESSAGE_LEVEL_ERROR);
}
