// The syntax of telephone numbers and their parameters, for the module's own files. A tel IRI has it, and so has the
// user part of a SIP IRI with a trunk group.
#pragma once
#include "sipbn/iri/sipbn_iri_text.h"

namespace sipbn {
constexpr bool isVisualSeparator(uint32_t ch) { return ch == '-' || ch == '.' || ch == '(' || ch == ')'; }

constexpr bool isPhoneDigit(uint32_t ch) { return pb::isDigit(ch) || isVisualSeparator(ch); }

// What stands in the value of a parameter without an escape.
int isTelParameterChar(uint32_t ch);

// These take the longest number at the cursor, or nothing.
Chars takeGlobalNumber(Cursor& cursor);
Chars takeNumber(Cursor& cursor);  // global or local

// A phone context or trunk context. A domain name as such may hold "@", ";" and "?", and a context is written without
// escapes. So it must be a host name as well, or it could change the host and the parameters of an IRI.
bool isContext(PbString* text);

// These append nothing for null.
void appendContext(Ref<PbString>* text, std::string_view prefix, PbString* context);
void appendTrunkGroup(Ref<PbString>* text, PbString* tgrp, PbString* trunkContext);
}  // namespace sipbn
