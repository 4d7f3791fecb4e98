/*
 * Finds telephone numbers at a cursor, tests contexts, and writes contexts and trunk groups. A
 * number that isn't there leaves the cursor where it was, so a caller can try something else at
 * the same place. Contexts are written without escapes, so appendContext relies on isContext
 * having passed them before.
 */
#include "sipbn/iri/sipbn_tel_text.h"
#include <algorithm>
#include "in/name/in_dns_idna.h"
#include "iri/iri_pct.h"
#include "sipsn/sipsn.h"

namespace sipbn {
// A trunk group also stands in the user part of a SIP IRI, where a plain ":" would begin the
// password. So "a:b" is written as "a%3Ab".
static int isTgrpChar(uint32_t ch) {
    return sipsn___CharIsUnreserved(ch) || ch == '$' || ch == '&' || ch == '+' || ch == '/';
}

int isTelParameterChar(uint32_t ch) { return isTgrpChar(ch) || ch == ':' || ch == '[' || ch == ']'; }

static bool isLocalDigit(uint32_t ch) { return sipsn___CharIsHexdig(ch) || ch == '*' || ch == '#'; }

// Moves over digits and separators. False when there is no digit among them.
static bool skipDigits(Cursor& cursor, bool (*isDigit)(uint32_t)) {
    Chars run = cursor.takeWhile([isDigit](uint32_t ch) { return isDigit(ch) || isVisualSeparator(ch); });
    return std::ranges::any_of(run, isDigit);
}

Chars takeGlobalNumber(Cursor& cursor) {
    Cursor start = cursor;
    // In "+-" the sign and the separator are already passed when the digit turns out to be
    // missing. Going back makes the result empty.
    if (!cursor.accept('+') || !skipDigits(cursor, pb::isDigit)) cursor = start;
    return cursor.takenSince(start);
}

Chars takeNumber(Cursor& cursor) {
    if (cursor.isAt('+')) return takeGlobalNumber(cursor);
    Cursor start = cursor;
    if (!skipDigits(cursor, isLocalDigit)) cursor = start;
    return cursor.takenSince(start);
}

static bool isGlobalNumber(PbString* text) {
    Cursor cursor(pb::chars(text));
    return !takeGlobalNumber(cursor).empty() && cursor.isAtEnd();
}

static bool isHostName(PbString* text) {
    Cursor cursor(pb::chars(text));
    return !cursor.takeScanned(sipsn___SkipHostname).empty() && cursor.isAtEnd();
}

bool isContext(PbString* text) {
    if (isGlobalNumber(text)) return true;
    // The ASCII form is the one tested as a host name because it is the one that appendContext
    // writes.
    return inDnsIdnaDomainNameOk(text) && isHostName(Ref(inDnsIdnaDomainNameToAscii(text)));
}

void appendContext(Ref<PbString>* text, std::string_view prefix, PbString* context) {
    if (!context) return;
    if (isGlobalNumber(context)) appendParameter(text, prefix, context);
    else appendParameter(text, prefix, Ref(inDnsIdnaDomainNameToAscii(context)));
}

void appendTrunkGroup(Ref<PbString>* text, PbString* tgrp, PbString* trunkContext) {
    if (tgrp) appendParameter(text, ";tgrp=", Ref(iri___PctEncodeWithClassifier(tgrp, isTgrpChar)));
    appendContext(text, ";trunk-context=", trunkContext);
}
}  // namespace sipbn
