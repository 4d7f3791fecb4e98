// Reads a command line, without the program's name, under a definition of its options. User input never aborts: what is
// wrong gives a negative code and a text that says so.
#pragma once
#include "pb/base/command/pb_opt_def.h"

struct PbVector;

extern "C" {
PB_TYPE(PbOptSeq, pbOptSeq, pb, PB_OPT_SEQ);
New<PbOptSeq> pbOptSeqCreate(PbOptDef* def, PbVector* argv);
int pbOptSeqHasNext(PbOptSeq* seq);
// The id of the next option or argument, or:
//     -1 undefined, -2 ambiguous, -3 or -4 without its argument or with one that it doesn't take, -5 given twice,
//     -6 abbreviated, -7 an argument that is no option; -8, without a text: only ignored options were left
int64_t pbOptSeqNext(PbOptSeq* seq);
int64_t pbOptSeqId(PbOptSeq* seq);  // the last result, as the next one
int64_t pbOptSeqIdSecondary(PbOptSeq* seq);
int pbOptSeqHasOpt(PbOptSeq* seq);
New<PbString> pbOptSeqOpt(PbOptSeq* seq);  // the option as written, without a value
int pbOptSeqHasError(PbOptSeq* seq);
New<PbString> pbOptSeqError(PbOptSeq* seq);
New<PbVector> pbOptSeqRemainingArgv(PbOptSeq* seq);

int pbOptSeqHasArg(PbOptSeq* seq);
New<PbObj> pbOptSeqArgObj(PbOptSeq* seq);
New<PbString> pbOptSeqArgString(PbOptSeq* seq);
int pbOptSeqArgIsInt(PbOptSeq* seq);
int64_t pbOptSeqArgInt(PbOptSeq* seq);  // 0 when it is none
int pbOptSeqArgIsReal(PbOptSeq* seq);
double pbOptSeqArgReal(PbOptSeq* seq);
int pbOptSeqArgIsBool(PbOptSeq* seq, int numbersAllowed);
int pbOptSeqArgBool(PbOptSeq* seq, int numbersAllowed);
}
