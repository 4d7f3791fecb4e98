#include "dbg/dbg_process_report.h"

namespace {
// The file that is written, and where failures go. Their messages name the step that has failed.
struct Output {
    PbPath* path;
    PbMessageSink* messages;
    const char* step;

    void complain(const char* failure) const {
        Ref<PbLocation> location = pbLocationCreateWithPath(path);
        pbMessageSinkWriteFormatCstr(messages, PB_MESSAGE_LEVEL_ERROR, location, "[%lc()] %lc", -1, step, failure);
    }

    bool tryWriteBuffer(PbBuffer* content) const {
        bool isWritten = pbPathFileWriteBuffer(path, content);
        if (!isWritten) complain("pbPathFileWriteBuffer(): false");
        return isWritten;
    }

    bool tryWriteLines(PbVector* lines) const {
        Ref<PbLineSink> sink = pbPathFileOpenLineSink(path, PB_CHARSET_UTF_8, 0, PB_NLF_FLAG_LF);
        if (!sink) {
            complain("pbFileOpenLineSink(): null");
            return false;
        }
        pbLineSinkWriteLines(sink, lines);
        pbLineSinkFlush(sink);
        if (pbLineSinkError(sink)) complain("pbLineSinkError(): true");
        return !pbLineSinkError(sink);
    }
};
}  // namespace

bool dbg::tryWriteStore(PbProcessStatisticsResult* result, PbPath* path, PbMessageSink* out) {
    Ref<PbStore> store = pbProcessStatisticsResultStore(result);
    Ref<PbBuffer> content = pbStoreEncodeHeaderless(store, PB_STORE_ENCODING_HEADERLESS_STANDARD);
    return Output{path, out, "dbg___ExecuteProcessesTryWriteStore"}.tryWriteBuffer(content);
}

bool dbg::tryWriteJson(PbProcessStatisticsResult* result, PbPath* path, PbMessageSink* out) {
    Ref<PbStore> store = pbProcessStatisticsResultStore(result);
    Ref<PbBuffer> content = pbJsonEncode(Ref(pbJsonConvertFromStore(store)));
    return Output{path, out, "dbg___ExecuteProcessesTryWriteJson"}.tryWriteBuffer(content);
}

static void appendColumns(Ref<PbString>* line, std::initializer_list<int64_t> figures) {
    for (int64_t figure : figures) pbStringAppendFormatCstr(line, ", %i", -1, figure);
}

static void appendGroup(Ref<PbString>* line, Ref<PbProcessStatisticsGroup> group) {
    if (!group) group = pbProcessStatisticsGroupCreate();
    appendColumns(line, {pbProcessStatisticsGroupCount(group), pbProcessStatisticsGroupExecutions(group)});
    appendColumns(line, {pbProcessStatisticsGroupLatencyMax(group), pbProcessStatisticsGroupLatencyTotal(group),
                         pbProcessStatisticsGroupLatencyAverage(group)});
    appendColumns(line, {pbProcessStatisticsGroupRuntimeMax(group), pbProcessStatisticsGroupRuntimeTotal(group),
                         pbProcessStatisticsGroupRuntimeAverage(group)});
}

static void appendInterval(Ref<PbString>* line, Ref<PbProcessStatisticsInterval> interval) {
    if (!interval) interval = pb___ProcessStatisticsIntervalCreate(0, 0, 0, 0, 0, 0, 0);
    int64_t duration = pbTimestampDiff(pbProcessStatisticsIntervalEndTimestamp(interval),
                                       pbProcessStatisticsIntervalBeginTimestamp(interval));
    appendColumns(line, {duration, pbProcessStatisticsIntervalExecutions(interval),
                         pbProcessStatisticsIntervalExecutionsPerSecond(interval)});
    appendColumns(line,
                  {pbProcessStatisticsIntervalLatencyMax(interval), pbProcessStatisticsIntervalLatencyTotal(interval),
                   pbProcessStatisticsIntervalLatencyAverage(interval)});
    appendColumns(line,
                  {pbProcessStatisticsIntervalRuntimeMax(interval), pbProcessStatisticsIntervalRuntimeTotal(interval),
                   pbProcessStatisticsIntervalRuntimeAverage(interval)});
}

static New<PbString> familyLine(PbProcessStatisticsFamily* family) {
    Ref<PbString> line = pbProcessStatisticsFamilyName(family);
    appendGroup(&line, pbProcessStatisticsFamilyGroupPastSinceReset(family));
    appendGroup(&line, pbProcessStatisticsFamilyGroupCurrentSinceReset(family));
    return line;
}

static New<PbString> processLine(PbProcessStatisticsFamily* family, PbProcessStatistics* process) {
    Ref<PbString> line = pbProcessStatisticsFamilyName(family);
    pbStringAppendFormatCstr(&line, ", %~o, %~s, %i", -1, pbProcessStatisticsIdentifier(process).obj,
                             pbProcessStatisticsDomainName(process).obj, pbProcessStatisticsThreadHint(process));
    appendInterval(&line, pbProcessStatisticsIntervalSinceReset(process));
    return line;
}

static pb::Elements<PbProcessStatisticsFamily> familiesOf(PbProcessStatisticsResult* result) {
    return pb::elements<PbProcessStatisticsFamily>(pbProcessStatisticsResultFamiliesVector(result));
}

bool dbg::tryWriteFamiliesCsv(PbProcessStatisticsResult* result, PbPath* path, PbMessageSink* out) {
    constexpr char heading[] =
        "name, P_count, P_exec, P_lat_max, P_lat_tot, P_lat_avg, P_rt_max, P_rt_tot, P_rt_avg, "
        "C_count, C_exec, C_lat_max, C_lat_tot, C_lat_avg, C_rt_max, C_rt_tot, C_rt_avg";
    Ref<PbVector> lines = pbVectorCreate();
    pbVectorAppendStringCstr(&lines, heading, -1);
    for (PbProcessStatisticsFamily* family : familiesOf(result)) pbVectorAppendString(&lines, Ref(familyLine(family)));
    return Output{path, out, "dbg___ExecuteProcessesTryWriteCsv"}.tryWriteLines(lines);
}

bool dbg::tryWriteProcessesCsv(PbProcessStatisticsResult* result, PbPath* path, PbMessageSink* out) {
    constexpr char heading[] =
        "name, identifier, domain, thread_hint, interval, exec_tot, exec_sec, lat_max, lat_tot, lat_avg, "
        "rt_max, rt_tot, rt_avg";
    Ref<PbVector> lines = pbVectorCreate();
    pbVectorAppendStringCstr(&lines, heading, -1);
    for (PbProcessStatisticsFamily* family : familiesOf(result)) {
        Ref<PbVector> processes = pbProcessStatisticsFamilyProcessesVector(family);
        for (PbProcessStatistics* process : pb::elements<PbProcessStatistics>(processes))
            pbVectorAppendString(&lines, Ref(processLine(family, process)));
    }
    return Output{path, out, "dbg___ExecuteProcessesTryWriteCsvAll"}.tryWriteLines(lines);
}
