#include "pb/runtime/pb_runtime_components.h"
#include "pb/pb.h"

static constexpr pb::Step components[] = {
    {pb___MemStartup, pb___MemShutdown},
    {pb___UniqueStartup, pb___UniqueShutdown},
    {pb___TimestampStartup, pb___TimestampShutdown},
    {pb___ObjStartup, pb___ObjShutdown},
    {pb___StackTraceStartup, pb___StackTraceShutdown},
    {pb___ExecEncapsulateStartup, pb___ExecEncapsulateShutdown},
    {pb___StringStartup, pb___StringShutdown},
    {pb___BufferStartup, pb___BufferShutdown},
    {pb___VectorStartup, pb___VectorShutdown},
    {pb___DictStartup, pb___DictShutdown},
    {pb___GenerationStartup, pb___GenerationShutdown},
    {pb___FormatFlagsStartup, pb___FormatFlagsShutdown},
    {pb___FormatStartup, pb___FormatShutdown},
    {pb___BoxedNullStartup, pb___BoxedNullShutdown},
    {pb___BoxedBoolStartup, pb___BoxedBoolShutdown},
    {pb___StoreHintsStartup, pb___StoreHintsShutdown},
    {pb___StoreValueHintsStartup, pb___StoreValueHintsShutdown},
    {pb___StoreValueStartup, pb___StoreValueShutdown},
    {pb___StoreEncodingStartup, pb___StoreEncodingShutdown},
    {pb___StoreStartup, pb___StoreShutdown},
    {pb___StoreDecodeErrorCodeStartup, pb___StoreDecodeErrorCodeShutdown},
    {pb___TimeStartup, pb___TimeShutdown},
    {pb___TimezoneStartup, pb___TimezoneShutdown},
    {pb___RandomStartup, pb___RandomShutdown},
    {pb___RuntimeFlagsStartup, pb___RuntimeFlagsShutdown},
    {pb___RuntimePathStartup, pb___RuntimePathShutdown},
    {pb___RuntimeOsStartup, pb___RuntimeOsShutdown},
    {pb___RuntimeHardwareStartup, pb___RuntimeHardwareShutdown},
    {pb___RuntimeVariantStartup, pb___RuntimeVariantShutdown},
    {pb___UnicodeNormalFormStartup, pb___UnicodeNormalFormShutdown},
    {pb___UnicodeGencStartup, pb___UnicodeGencShutdown},
    {pb___UnicodeCccvStartup, pb___UnicodeCccvShutdown},
    {pb___UnicodeCdmtStartup, pb___UnicodeCdmtShutdown},
    {pb___UnicodeScriptStartup, pb___UnicodeScriptShutdown},
    {pb___CharsetFlagsStartup, pb___CharsetFlagsShutdown},
    {pb___CharsetStartup, pb___CharsetShutdown},
    {pb___PathFlagsStartup, pb___PathFlagsShutdown},
    {pb___PathDirectoryListFlagsStartup, pb___PathDirectoryListFlagsShutdown},
    {pb___PathStartup, pb___PathShutdown},
    {pb___HeaderDecodeErrorCodeStartup, pb___HeaderDecodeErrorCodeShutdown},
    {pb___MessageLevelStartup, pb___MessageLevelShutdown},
    {pb___NlfFlagsStartup, pb___NlfFlagsShutdown},
    {pb___RuntimeComputerNameStartup, pb___RuntimeComputerNameShutdown},
    {pb___RuntimeComputerInfoStartup, pb___RuntimeComputerInfoShutdown},
    {pb___RuntimeUserInformationStartup, pb___RuntimeUserInformationShutdown},
    {pb___JsonFlagsStartup, pb___JsonFlagsShutdown},
    {pb___JsonTypeStartup, pb___JsonTypeShutdown},
    {pb___JsonDecodeErrorCodeStartup, pb___JsonDecodeErrorCodeShutdown},
    {pb___JsonValueStartup, pb___JsonValueShutdown},
    {pb___JsonOptionsStartup, pb___JsonOptionsShutdown},
    {pb___TagColorStartup, pb___TagColorShutdown},
    {pb___TagMatchTypeStartup, pb___TagMatchTypeShutdown},
    {pb___TagRewriteOperationTypeStartup, pb___TagRewriteOperationTypeShutdown},
    {pb___TagSetStartup, pb___TagSetShutdown},
    {pb___RuntimePlatformStartup, pb___RuntimePlatformShutdown},
    {pb___AbortStartup, pb___AbortShutdown},
    {pb___ThreadPriorityStartup, pb___ThreadPriorityShutdown},
    {pb___ProcessStatisticsDbStartup, pb___ProcessStatisticsDbShutdown},  // the last threads may still use it
    {pb___ThreadStartup, pb___ThreadShutdown},
    {pb___TimerStartup, pb___TimerShutdown},
    {pb___ProcessSystemModeStartup, pb___ProcessSystemModeShutdown},
    {pb___ProcessPriorityStartup, pb___ProcessPriorityShutdown},
    {pb___ProcessStatisticsFlagsStartup, pb___ProcessStatisticsFlagsShutdown},
    {pb___ProcessSystemStartup, pb___ProcessSystemShutdown},
};

void pb___RuntimeComponentsStartup(const char* identifier, const char* friendlyName, const char* version) {
    pb___RuntimeVersionStartup(identifier, friendlyName, version);
    pb::startup<components>();
}

void pb___RuntimeComponentsShutdown() {
    pb::shutdown<components>();
    pb___RuntimeVersionShutdown();
}
