// Module tr: diagnostics of a running system, as text for people and for grep.
#pragma once
#include "tr/tr_anchor.h"
#include "tr/tr_mark.h"
#include "tr/tr_module.h"
#include "tr/tr_property_value.h"
#include "tr/tr_stream.h"
#include "tr/tr_system.h"
