// Tells the operator, on standard error, what a configuration asks for and did not get.
#pragma once

struct PbStore;

// To be called when the configuration has been applied.
void complainOfWhatIsNotApplied(PbStore* config);
