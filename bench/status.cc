// What it costs to show a status item, to change a counter and to contribute to a rate, while nobody follows: on one
// thread and on 8 that share it. Beside it a number in a map under a lock, as such figures are mostly kept.
#include <cstdio>
#include <functional>
#include <map>
#include <mutex>
#include "cs/cs.h"
#include "measure.h"
#include "pb/pb.h"

static void measure(const char* what, const std::function<void(int64_t)>& step) {
    constexpr int steps = 500'000;
    for (int count : {1, 8}) {
        double seconds = bench::secondsOnThreads(count, [&](int) {
            for (int i = 0; i < steps; ++i) step(i);
        });
        printf("%-22s %d threads: %6.0f ns each, %6.2f million a second\n", what, count, seconds * 1e9 / steps,
               count * steps / seconds / 1e6);
    }
}

int main() {
    pbRuntimeStartup(PB_RUNTIME_FLAG_IMPLICIT_MODULE_PATH, -1, nullptr, "bench", nullptr, nullptr);
    if (!pbRuntimeTryLoadModulesCstr("cs", -1)) return 1;
    {
        Ref<CsStatusReporter> reporter = csStatusReporterCreate(nullptr);
        Ref<PbString> name = pb::string("csCalls");
        measure("status item", [&](int64_t i) { csStatusReporterSetItemInt(reporter, name, i); });

        Ref<CsCounter> counter = csCounterCreateCstr(reporter, "csCounter", -1);
        measure("counter", [&](int64_t) { csCounterModifyValue(counter, 1); });

        Ref<CsRate> rate = csRateCreateCstr(reporter, "csRate", -1);
        measure("rate", [&](int64_t) { csRateContribute(rate, 1); });
        Ref<CsRateLimits> limits = csRateLimitsCreate();
        csRateLimitsSetMaxSecond(&limits, PB_INT_MAX);
        measure("rate with limits", [&](int64_t) { csRateTryContributeWithLimits(rate, limits, 1); });

        std::mutex mutex;
        std::map<std::string, int64_t> figures = {{"calls", 0}, {"counter", 0}, {"rate", 0}};
        measure("map under a lock", [&](int64_t) {
            std::lock_guard lock(mutex);
            ++figures["counter"];
        });
    }
    pbRuntimeShutdown();
}
