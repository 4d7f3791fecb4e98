#include "pb/runtime/pb_runtime_components.h"
#include "pb/pb.h"

#define COMPONENT(Name) \
    { pb___##Name##Startup, pb___##Name##Shutdown }
static constexpr pb::Step components[] = {
    COMPONENT(Mem),
    COMPONENT(Unique),
    COMPONENT(Timestamp),
    COMPONENT(Obj),
    COMPONENT(StackTrace),
    COMPONENT(ExecEncapsulate),
    COMPONENT(String),
    COMPONENT(Buffer),
    COMPONENT(Vector),
    COMPONENT(Dict),
    COMPONENT(Generation),
    COMPONENT(FormatFlags),
    COMPONENT(Format),
    COMPONENT(BoxedNull),
    COMPONENT(BoxedBool),
    COMPONENT(StoreHints),
    COMPONENT(StoreValueHints),
    COMPONENT(StoreValue),
    COMPONENT(StoreEncoding),
    COMPONENT(Store),
    COMPONENT(StoreDecodeErrorCode),
    COMPONENT(Time),
    COMPONENT(Timezone),
    COMPONENT(Random),
    COMPONENT(RuntimeFlags),
    COMPONENT(RuntimePath),
    COMPONENT(RuntimeOs),
    COMPONENT(RuntimeHardware),
    COMPONENT(RuntimeVariant),
    COMPONENT(UnicodeNormalForm),
    COMPONENT(UnicodeGenc),
    COMPONENT(UnicodeCccv),
    COMPONENT(UnicodeCdmt),
    COMPONENT(UnicodeScript),
    COMPONENT(CharsetFlags),
    COMPONENT(Charset),
    COMPONENT(PathFlags),
    COMPONENT(PathDirectoryListFlags),
    COMPONENT(Path),
    COMPONENT(HeaderDecodeErrorCode),
    COMPONENT(MessageLevel),
    COMPONENT(NlfFlags),
    COMPONENT(RuntimeComputerName),
    COMPONENT(RuntimeComputerInfo),
    COMPONENT(RuntimeUserInformation),
    COMPONENT(JsonFlags),
    COMPONENT(JsonType),
    COMPONENT(JsonDecodeErrorCode),
    COMPONENT(JsonValue),
    COMPONENT(JsonOptions),
    COMPONENT(TagColor),
    COMPONENT(TagMatchType),
    COMPONENT(TagRewriteOperationType),
    COMPONENT(TagSet),
    COMPONENT(RuntimePlatform),
    COMPONENT(Abort),
    COMPONENT(ThreadPriority),
    COMPONENT(Thread),
    COMPONENT(Timer),
    COMPONENT(ProcessSystemMode),
    COMPONENT(ProcessPriority),
    COMPONENT(ProcessStatisticsFlags),
    COMPONENT(ProcessStatisticsDb),
    COMPONENT(ProcessSystem),
};

void pb___RuntimeComponentsStartup(const char* identifier, const char* friendlyName, const char* version) {
    pb___RuntimeVersionStartup(identifier, friendlyName, version);
    pb::startup<components>();
}

void pb___RuntimeComponentsShutdown() {
    pb::shutdown<components>();
    pb___RuntimeVersionShutdown();
}
