/*
 * Turns the arguments into Options with the runtime's own option parser, so the runtime is up just
 * while they are read. Problems travel up as texts, empty for success, and readOptions prints
 * them. The word call ends the parsing: what follows belongs to the call.
 */
#include "options.h"
#include <cstdio>
#include "pb/pb.h"

// Ties each definition below to its case in readWords; WORD stands for an argument that is no
// option.
enum : int64_t { HELP, ONCE, DEBUG, SNAPSHOT, TRACE, WORD };

static New<PbOptDef> definition() {
    Ref<PbOptDef> def = pbOptDefCreate();
    pbOptDefSetLongOptCstr(&def, "help", -1, HELP);
    pbOptDefSetLongOptCstr(&def, "once", -1, ONCE);
    pbOptDefSetLongOptCstr(&def, "debug", -1, DEBUG);
    pbOptDefSetLongOptCstr(&def, "snapshot", -1, SNAPSHOT);
    pbOptDefSetLongOptCstr(&def, "trace", -1, TRACE);
    pbOptDefSetFlags(&def, TRACE, PB_OPT_FLAG_ARGUMENT);
    pbOptDefSetArgOnly(&def, WORD);
    return def;
}

// Returns what is wrong, or nothing.
static std::string readCall(PbOptSeq* seq, Options& options) {
    // Taken unparsed: "call x --once" fills call with x and --once, and options.once stays false.
    for (PbString* word : pb::elements<PbString>(pbOptSeqRemainingArgv(seq))) {
        options.call.push_back(pb::text(word));
        if (options.call.back() == "--help") options.help = true;
    }
    return options.call.empty() ? "call needs a name" : "";
}

// Returns what is wrong, or nothing.
static std::string readWords(PbOptSeq* seq, Options& options) {
    while (pbOptSeqHasNext(seq)) {
        int64_t id = pbOptSeqNext(seq);
        if (Ref<PbString> error = pbOptSeqError(seq)) return pb::text(error);
        Ref<PbString> arg = pbOptSeqArgString(seq);
        switch (id) {
            case HELP: options.help = true; break;
            case ONCE: options.once = true; break;
            case DEBUG: options.debug = true; break;
            case SNAPSHOT: options.snapshot = true; break;
            case TRACE: options.trace = pb::text(arg); break;
            case WORD:
                if (pb::text(arg) == "call") return readCall(seq, options);
                // One quoted argument may hold several names: "siptp dbg" gives two modules.
                for (PbString* name : pb::elements<PbString>(pbStringSplitWhitespace(arg, -1))) {
                    if (!pbModuleNameOk(name)) return "'" + pb::text(name) + "' is not the name of a module";
                    options.modules.push_back(pb::text(name));
                }
        }
    }
    return "";
}

static std::string readArguments(int argc, char** argv, Options& options) {
    Ref<PbVector> words = pbVectorCreate();
    for (int i = 1; i < argc; ++i) pbVectorAppendString(&words, Ref(pb::string(argv[i])));
    return readWords(Ref(pbOptSeqCreate(Ref(definition()), words)), options);
}

std::optional<Options> readOptions(int argc, char** argv) {
    Options options;
    pbRuntimeStartup(PB_RUNTIME_FLAG_MINIMAL, -1, nullptr, nullptr, nullptr, nullptr);  // how to start is yet unknown
    std::string wrong = readArguments(argc, argv, options);
    // The host starts it again with flags that depend on these options, so it must be down by
    // then. What is kept is in std::string and outlives it.
    pbRuntimeShutdown();
    if (!wrong.empty()) {
        // So that "; see --help" doesn't follow a full stop.
        if (wrong.ends_with('.')) wrong.pop_back();
        fprintf(stderr, "%s; see --help\n", wrong.c_str());
        return std::nullopt;
    }
    // Holds for a call, too, when no modules are named before it.
    if (options.modules.empty()) options.modules = {"siptp", "dbg"};
    return options;
}

void printHelp() {
    // help.txt must be a string literal: fputs relies on the zero at its end.
    constexpr std::string_view text =
#include "help.txt"
        ;
    fputs(text.data() + 1, stdout);  // behind the first line's end
}
