// Module tr: diagnostics of a running system, as text for people and for grep.
//
// In all its headers, a pointer argument must not be null unless a comment allows it; a null one ends the process. A
// length of -1 means that a text ends with a zero.
#pragma once
#include "tr/tr_anchor.h"
#include "tr/tr_mark.h"
#include "tr/tr_module.h"
#include "tr/tr_property_value.h"
#include "tr/tr_stream.h"
#include "tr/tr_system.h"
