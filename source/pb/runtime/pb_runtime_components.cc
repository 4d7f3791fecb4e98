#include "pb/runtime/pb_runtime_components.h"
#include <iterator>

#define PB_COMPONENTS(X)                                                                                             \
    X(Mem)                                                                                                           \
    X(Unique)                                                                                                        \
    X(Timestamp) X(Obj) X(StackTrace) X(ExecEncapsulate) X(String) X(Buffer) X(Vector) X(Dict) X(Generation)         \
        X(FormatFlags) X(Format) X(BoxedNull) X(BoxedBool) X(StoreHints) X(StoreValueHints) X(StoreValue)            \
            X(StoreEncoding) X(Store) X(StoreDecodeErrorCode) X(Time) X(Timezone) X(Random) X(RuntimeFlags)          \
                X(RuntimePath) X(RuntimeOs) X(RuntimeHardware) X(RuntimeVariant) X(UnicodeNormalForm) X(UnicodeGenc) \
                    X(UnicodeCccv) X(UnicodeCdmt) X(UnicodeScript) X(CharsetFlags) X(Charset) X(PathFlags)           \
                        X(PathDirectoryListFlags) X(Path) X(HeaderDecodeErrorCode) X(MessageLevel) X(NlfFlags)       \
                            X(RuntimeComputerName) X(RuntimeComputerInfo) X(RuntimeUserInformation) X(JsonFlags)     \
                                X(JsonType) X(JsonDecodeErrorCode) X(JsonValue) X(JsonOptions) X(TagColor)           \
                                    X(TagMatchType) X(TagRewriteOperationType) X(TagSet) X(RuntimePlatform) X(Abort) \
                                        X(ThreadPriority) X(Thread) X(Timer) X(ProcessSystemMode) X(ProcessPriority) \
                                            X(ProcessStatisticsFlags) X(ProcessStatisticsDb) X(ProcessSystem)

extern "C" {
#define DECLARE(Name)                          \
    [[gnu::weak]] void pb___##Name##Startup(); \
    [[gnu::weak]] void pb___##Name##Shutdown();
PB_COMPONENTS(DECLARE)
[[gnu::weak]] void pb___RuntimeVersionStartup(const char* identifier, const char* friendlyName, const char* version);
[[gnu::weak]] void pb___RuntimeVersionShutdown();
}

struct Component {
    void (*startup)();
    void (*shutdown)();
};
#define ROW(Name) {pb___##Name##Startup, pb___##Name##Shutdown},
static const Component components[] = {PB_COMPONENTS(ROW)};

void pb___RuntimeComponentsStartup(const char* identifier, const char* friendlyName, const char* version) {
    if (pb___RuntimeVersionStartup) pb___RuntimeVersionStartup(identifier, friendlyName, version);
    for (const Component& component : components)
        if (component.startup) component.startup();
}
void pb___RuntimeComponentsShutdown() {
    for (auto component = std::rbegin(components); component != std::rend(components); ++component)
        if (component->shutdown) component->shutdown();
    if (pb___RuntimeVersionShutdown) pb___RuntimeVersionShutdown();
}
