// Module trio: trace files, which are opened and closed while the system runs.
#pragma once
#include "trio/trio_file.h"
#include "trio/trio_file_options.h"
#include "trio/trio_module.h"
