/*
 * Defines the type that the header declares for probes.
 */
#include "support/probe.h"

PB_DEFINE_TYPE(TestProbe, testProbe, test, TEST_PROBE);
