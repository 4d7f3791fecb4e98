#include "options.h"
#include <cstdio>
#include "pb/pb.h"

enum : int64_t { ONCE, DEBUG, SNAPSHOT, TRACE, WORD };

static New<PbOptDef> definition() {
    Ref<PbOptDef> def = pbOptDefCreate();
    pbOptDefSetLongOptCstr(&def, "once", -1, ONCE);
    pbOptDefSetLongOptCstr(&def, "debug", -1, DEBUG);
    pbOptDefSetLongOptCstr(&def, "snapshot", -1, SNAPSHOT);
    pbOptDefSetLongOptCstr(&def, "trace", -1, TRACE);
    pbOptDefSetFlags(&def, TRACE, PB_OPT_FLAG_ARGUMENT);
    pbOptDefSetArgOnly(&def, WORD);
    return def;
}

static void readCall(PbVector* argv, Options& options) {
    options.isCall = true;
    for (int64_t i = 0; i < pbVectorLength(argv); ++i) options.call.push_back(pb::text(Ref(pb::stringAt(argv, i))));
}

static bool readWords(PbOptSeq* seq, Options& options) {
    while (!options.isCall && pbOptSeqHasNext(seq)) {
        int64_t id = pbOptSeqNext(seq);
        Ref<PbString> arg = pbOptSeqArgString(seq), error = pbOptSeqError(seq);
        if (error) return fprintf(stderr, "%s\n", pb::text(error).c_str()), false;
        std::string text = arg ? pb::text(arg) : "";
        switch (id) {
            case ONCE: options.once = true; break;
            case DEBUG: options.debug = true; break;
            case SNAPSHOT: options.snapshot = true; break;
            case TRACE: options.trace = text; break;
            default:
                if (text == "call") readCall(Ref(pbOptSeqRemainingArgv(seq)), options);
                else options.modules += (options.modules.empty() ? "" : " ") + text;
        }
    }
    return true;
}

bool readOptions(int argc, char** argv, Options& options) {
    pbRuntimeStartup(PB_RUNTIME_FLAG_MINIMAL, -1, nullptr, nullptr, nullptr, nullptr);  // how to start is yet unknown
    bool isRead;
    {
        Ref<PbVector> words = pbVectorCreate();
        for (int i = 1; i < argc; ++i) pbVectorAppendString(&words, Ref(pb::string(argv[i])));
        isRead = readWords(Ref(pbOptSeqCreate(Ref(definition()), words)), options);
    }
    pbRuntimeShutdown();
    return isRead;
}
