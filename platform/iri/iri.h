// Module iri: the syntax of internationalized resource identifiers (RFC 3987). Any thread may call its functions. A
// null string ends the process.
#pragma once
#include "iri/iri_chars.h"
#include "iri/iri_gens.h"
#include "iri/iri_module.h"
#include "iri/iri_pct.h"
