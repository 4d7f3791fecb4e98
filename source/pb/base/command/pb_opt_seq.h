// Reads a command line one option at a time. It understands -a, -abc, -ovalue, -o value, --name, --name=value, --name
// value, abbreviations of long names, and "--", after which everything is a plain argument.
//
// A sequence changes as it is read, so only one thread may use it at a time. A null argument ends the process. Nothing
// that the user has typed does: that gives a negative code and an error text.
#pragma once
#include "pb/base/command/pb_opt_def.h"

struct PbVector;

extern "C" {
PB_TYPE(PbOptSeq, pbOptSeq, pb, PB_OPT_SEQ);

// argv is without the program's name. Its elements may be of any sort; only strings can be options.
New<PbOptSeq> pbOptSeqCreate(PbOptDef* def, PbVector* argv);
int pbOptSeqHasNext(PbOptSeq* seq);

// Reads the next option or plain argument and returns its id. It ends the process unless HasNext is true. Reading may
// go on after an error. The negative codes are:
//     -1  the option is not defined
//     -2  the abbreviation fits several options
//     -3  a long option lacks its argument
//     -4  a short option lacks its argument, or a long one has an argument that it does not take
//     -5  an option with PB_OPT_FLAG_ONCE came again
//     -6  an option with PB_OPT_FLAG_NO_ABBREV was abbreviated
//     -7  a plain argument, and the definition has no id for those
//     -8  only ignored options were left; this is no error and has no text
int64_t pbOptSeqNext(PbOptSeq* seq);

// What the last pbOptSeqNext has found. Id and IdSecondary both repeat its result.
int64_t pbOptSeqId(PbOptSeq* seq);
int64_t pbOptSeqIdSecondary(PbOptSeq* seq);
int pbOptSeqHasOpt(PbOptSeq* seq);
New<PbString> pbOptSeqOpt(PbOptSeq* seq);  // as typed, without "=value"; null for a plain argument
int pbOptSeqHasError(PbOptSeq* seq);
New<PbString> pbOptSeqError(PbOptSeq* seq);          // a text for the user; null without an error
New<PbVector> pbOptSeqRemainingArgv(PbOptSeq* seq);  // what has not been read yet

// The option's argument, or the plain argument; null when there is none.
int pbOptSeqHasArg(PbOptSeq* seq);
New<PbObj> pbOptSeqArgObj(PbOptSeq* seq);
New<PbString> pbOptSeqArgString(PbOptSeq* seq);

// The argument as a number or a truth value. It may be a boxed value, or a string that is one such value and nothing
// else. A real counts as an integer if it is whole. With numbersAllowed, a number is a truth value too: true unless it
// is 0. When the Is function says no, the other one returns 0.
int pbOptSeqArgIsInt(PbOptSeq* seq);
int64_t pbOptSeqArgInt(PbOptSeq* seq);
int pbOptSeqArgIsReal(PbOptSeq* seq);
double pbOptSeqArgReal(PbOptSeq* seq);
int pbOptSeqArgIsBool(PbOptSeq* seq, int numbersAllowed);
int pbOptSeqArgBool(PbOptSeq* seq, int numbersAllowed);
}
