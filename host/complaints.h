// Tells the operator, on standard error, what a configuration asks for and did not get.
#pragma once

struct PbStore;

// To be called when the configuration has been applied. Returns whether all that it says was taken, be it applied or
// kept until that is possible.
bool complainOfWhatIsNotApplied(PbStore* config);
