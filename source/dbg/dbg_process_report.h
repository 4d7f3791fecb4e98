// Process statistics as files, for the module's own use. When a file can't be written, these say so and return false.
#pragma once
#include "pb/pb.h"

namespace dbg {
// All that the result holds.
bool tryWriteStore(PbProcessStatisticsResult* result, PbPath* path, PbMessageSink* out);
bool tryWriteJson(PbProcessStatisticsResult* result, PbPath* path, PbMessageSink* out);

// The figures since the last reset, a line for each family or for each process. Those that the result lacks, as it may
// when another version has sent it, are written as 0.
bool tryWriteFamiliesCsv(PbProcessStatisticsResult* result, PbPath* path, PbMessageSink* out);
bool tryWriteProcessesCsv(PbProcessStatisticsResult* result, PbPath* path, PbMessageSink* out);
}  // namespace dbg
