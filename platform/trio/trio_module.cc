#include "trio/trio_module.h"
#include "trio/trio_file_options.h"

static constexpr pb::Step steps[] = {
    {trio___VersionStartup, trio___VersionShutdown},
    {trio___FlagsStartup, trio___FlagsShutdown},
};
PB_MODULE(trio, "Trace Files", "0.0", "pb tr", "", pb::startup<steps>, nullptr, nullptr, pb::shutdown<steps>);
