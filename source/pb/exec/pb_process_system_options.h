// The options of the system's three possible process domains, as the file pb_process.qjstore holds them. They are read
// once, when the runtime starts. None of the three is ever null; in new options they set nothing.
//
// A value: any thread may read it, and a setter first copies one that is shared. A null argument aborts the program.
#pragma once
#include "pb/exec/pb_process_domain_options.h"

extern "C" {
PB_TYPE(PbProcessSystemOptions, pbProcessSystemOptions, pb, PB_PROCESS_SYSTEM_OPTIONS);
New<PbProcessSystemOptions> pbProcessSystemOptionsCreate();
New<PbProcessSystemOptions> pbProcessSystemOptionsCreateFrom(PbProcessSystemOptions* source);
New<PbStore> pbProcessSystemOptionsStore(PbProcessSystemOptions* opt);
New<PbProcessSystemOptions> pbProcessSystemOptionsRestore(PbStore* store);

New<PbProcessDomainOptions> pbProcessSystemOptionsToolDomainOptions(PbProcessSystemOptions* opt);
void pbProcessSystemOptionsToolSetDomainOptions(Ref<PbProcessSystemOptions>* opt,
                                                PbProcessDomainOptions* domainOptions);
New<PbProcessDomainOptions> pbProcessSystemOptionsServerLowPriorityDomainOptions(PbProcessSystemOptions* opt);
void pbProcessSystemOptionsServerSetLowPriorityDomainOptions(Ref<PbProcessSystemOptions>* opt,
                                                             PbProcessDomainOptions* domainOptions);
New<PbProcessDomainOptions> pbProcessSystemOptionsServerHighPriorityDomainOptions(PbProcessSystemOptions* opt);
void pbProcessSystemOptionsServerSetHighPriorityDomainOptions(Ref<PbProcessSystemOptions>* opt,
                                                              PbProcessDomainOptions* domainOptions);
}
