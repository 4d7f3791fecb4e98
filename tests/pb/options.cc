/*
 * Checks the reader of command lines and the switch that picks a tool by its first argument.
 * definition() sets up the options that most tests share, wordsOf() splits a line into arguments,
 * and read() runs a sequence to its end and writes the results as one text to compare. Each step
 * of a sequence returns the id of an option or a negative code for an error, and reading goes on
 * after an error.
 */
#include <gtest/gtest.h>
#include "pb/pb.h"

// These ids are the numbers at the front of the expected texts, so changing the order changes the
// tables below.
enum : int64_t { VERBOSE, VERSION, VALUE, OUTPUT, QUIET, RESET, FILE_NAME = 9 };

static Ref<PbOptDef> definition() {
    Ref<PbOptDef> def = pbOptDefCreate();
    pbOptDefSetShortOpt(&def, 'v', VERBOSE);
    pbOptDefSetLongOptCstr(&def, "verbose", -1, VERBOSE);
    pbOptDefSetLongOptCstr(&def, "version", -1, VERSION);
    pbOptDefSetLongOptCstr(&def, "value", -1, VALUE);
    pbOptDefSetShortOpt(&def, 'o', OUTPUT);
    pbOptDefSetShortOpt(&def, 'q', QUIET);
    pbOptDefSetLongOptCstr(&def, "reset", -1, RESET);
    for (int64_t id : {VERSION, VALUE, OUTPUT}) pbOptDefSetFlags(&def, id, PB_OPT_FLAG_ARGUMENT);
    pbOptDefSetFlags(&def, VERBOSE, PB_OPT_FLAG_ONCE);
    pbOptDefSetFlags(&def, QUIET, PB_OPT_FLAG_IGNORE);
    pbOptDefSetFlags(&def, RESET, PB_OPT_FLAG_NO_ABBREV);
    // Arguments that aren't options come back under this id; without it they are errors, as the
    // empty definition shows below.
    pbOptDefSetArgOnly(&def, FILE_NAME);
    return def;
}

static Ref<PbVector> wordsOf(const char* line) {
    // An empty line means no arguments at all, not one empty argument.
    return *line ? pbStringSplitChar(Ref(pb::string(line)), ' ', -1) : pbVectorCreate();
}

// What a command line gives: "0 -v; 9 file; -1 -x: option undefined"
static std::string read(PbOptDef* def, PbVector* argv) {
    Ref<PbOptSeq> seq = pbOptSeqCreate(def, argv);
    std::string result;
    while (pbOptSeqHasNext(seq)) {
        result += (result.empty() ? "" : "; ") + std::to_string(pbOptSeqNext(seq));
        // These describe the step that pbOptSeqNext has just taken, so they have to be read after
        // it and before the next one.
        Ref<PbString> opt = pbOptSeqOpt(seq);
        Ref<PbString> arg = pbOptSeqArgString(seq);
        Ref<PbString> error = pbOptSeqError(seq);
        if (error) result += " " + pb::text(error);
        else if (opt) result += " " + pb::text(opt);
        // An error text already names the option, so the argument is left out.
        if (arg && !error) result += " " + pb::text(arg);
    }
    return result;
}

TEST(Options, AreReadInOrder) {
    Ref<PbOptDef> def = definition();

    // A long option may be shortened while it stays unique: "--verb" is verbose, but "--ver" could
    // also be version. Its argument starts after the first "=", so "--vers=3=4" gives "3=4", or
    // else is the next word, even one like "-v".
    struct {
        // In a group of short options each character counts by itself, a dash included, unless an
        // option with an argument takes the rest, as in "-ofile". A single "-" is a plain
        // argument. The first "--" ends the options and isn't reported, a second one is an
        // argument. Ignored options are skipped; if nothing follows them, the step returns -8
        // without an error text.
        const char *line, *expected;
    } cases[] = {
        {"", ""},
        {"-v file", "0 -v; 9 file"},
        {"--verb", "0 --verb"},
        {"--ver", "-2 --ver: ambiguous"},
        {"--vers=3=4", "1 --vers 3=4"},
        {"--version -v", "1 --version -v"},
        {"--version", "-3 --version: argument missing"},
        {"--verbose=1", "-4 --verbose: argument disallowed"},
        {"--=x", "-1 --: option undefined"},
        {"--rese", "-6 --rese: abbreviated option disallowed"},
        {"-x", "-1 -x: option undefined"},
        {"-vv", "0 -v; -5 -v: multiple options disallowed"},
        {"-v-reset",
         "0 -v; -1 --: option undefined; -1 -r: option undefined; -1 -e: option undefined; "
         "-1 -s: option undefined; -1 -e: option undefined; -1 -t: option undefined"},
        {"-v-", "0 -v; -1 --: option undefined"},
        {"-ofile", "3 -o file"},
        {"-vo file", "0 -v; 3 -o file"},
        {"-o", "-4 -o: argument missing"},
        {"- x", "9 -; 9 x"},
        {"-- -v", "9 -v"},
        {"-v --", "0 -v"},
        {"-- x --", "9 x; 9 --"},
        {"-qv", "0 -v"},
        {"-q", "-8"},
    };

    for (auto& row : cases) EXPECT_EQ(read(def, wordsOf(row.line)), row.expected) << row.line;
    EXPECT_EQ(read(Ref(pbOptDefCreate()), wordsOf("x")), "-7 non-option argument disallowed");
    EXPECT_EQ(pb::text(Ref(pbOptFlagsToString(PB_OPT_FLAG_ARGUMENT | PB_OPT_FLAG_ONCE))), "ARGUMENT|ONCE");
}

TEST(Options, MayFollowArgumentsThatAreNoText) {
    Ref<PbOptDef> def = definition();
    // With reordering, plain arguments come after the options.
    pbOptDefSetReorder(&def, true);
    const std::pair<const char*, const char*> cases[] = {
        {"-v", "0 -v; 9 7"},
        {"-vo file", "0 -v; 3 -o file; 9 7"},
        {"-v -- -q x", "0 -v; 9 7; 9 -q; 9 x"},
        {"--", "9 7"},
    };
    for (auto [line, expected] : cases) {
        Ref<PbVector> argv = wordsOf(line);
        // The number goes in front of the words, yet is expected after the options. It is no
        // string, so the reader must pass it over without looking for a dash in it.
        pbVectorPrependObj(&argv, pbBoxedIntObj(Ref(pbBoxedIntCreate(7))));
        EXPECT_EQ(read(def, argv), expected) << line;
    }
}

TEST(Options, ConvertArguments) {
    auto sequence = [](PbObj* obj) {
        Ref<PbOptSeq> seq = pbOptSeqCreate(definition(), Ref(pbVectorCreateFromObj(obj)));
        // Moves on to the only argument, since the conversions below work on the current step.
        pbOptSeqNext(seq);
        return seq;
    };
    Ref<PbOptSeq> hex = sequence(pbStringObj(Ref(pb::string("0x1F"))));
    Ref<PbOptSeq> word = sequence(pbStringObj(Ref(pb::string("TRUE"))));
    Ref<PbOptSeq> real = sequence(pbBoxedRealObj(Ref(pbBoxedRealCreate(2.5))));
    EXPECT_EQ(pbOptSeqArgInt(hex), 31);
    // The flag decides whether a number may stand for a truth value: 0x1F is refused without it
    // and counts as true with it.
    EXPECT_FALSE(pbOptSeqArgIsBool(hex, false));
    EXPECT_TRUE(pbOptSeqArgBool(hex, true));
    EXPECT_TRUE(pbOptSeqArgBool(word, false));
    EXPECT_FALSE(pbOptSeqArgIsInt(word));
    EXPECT_EQ(pbOptSeqArgReal(real), 2.5);
    EXPECT_FALSE(pbOptSeqArgIsInt(real));
}

TEST(ToolSwitch, ChoosesByAbbreviation) {
    // Static, so that the lambda below can use it without a capture and still be passed as a
    // function pointer.
    static std::string written;
    auto write = [](PbObj*, PbMessage* message) -> int {
        written += pb::text(Ref(pbMessageToString(message))) + "\n";
        return true;
    };
    Ref<PbMessageSink> out = pb___MessageSinkCreate(
        write, [](PbObj*) -> int { return true; }, nullptr);
    Ref<PbToolSwitch> ts = pbToolSwitchCreate();
    // Records how many arguments arrive: "sta a b" gives 2, so the name of the tool has been taken
    // off.
    auto count = [](PbVector* argv, PbMessageSink*, void* userData) -> int {
        *static_cast<int64_t*>(userData) = pbVectorLength(argv);
        return true;
    };
    pbToolSwitchSetToolCstr(&ts, "start", -1, count);
    // A tool without a function can be chosen too, and running it counts as success.
    pbToolSwitchSetToolCstr(&ts, "stop", -1, nullptr);
    int64_t given = -1;
    auto run = [&](const char* line) {
        written.clear();
        return pbToolSwitchRunTool(ts, wordsOf(line), out, &given) ? "done" : written;
    };
    EXPECT_EQ(run("sta a b"), "done");
    EXPECT_EQ(given, 2);
    EXPECT_EQ(run("stop"), "done");
    // Both start and stop begin with "st". A failed choice writes the error and then the list of
    // tools.
    EXPECT_EQ(run("st"), "error: st: ambiguous\n<start, stop>\n");
    EXPECT_EQ(run("x"), "error: x: invalid argument\n<start, stop>\n");
    EXPECT_EQ(run(""), "error: missing argument\n<start, stop>\n");
}
