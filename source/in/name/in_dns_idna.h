// Domain names, which may hold any Unicode characters (IDNA2003, RFC 3490): which texts are valid, and the conversion
// between their Unicode form and the ASCII form that DNS carries. Any thread may call.
//
// A name is one or more labels, separated by U+002E, U+3002, U+FF0E or U+FF61; one of these may follow the last label.
// A label is valid when it has an ASCII form of 1 to 63 characters. Any ASCII character may occur, so the text of an IP
// address is a valid name too: test for an address first. The length of a whole name is not limited here.
//
// The ...Ok and ...Try functions take any text. All others end the process when they get an invalid label or name.
#pragma once
#include "pb/base/text/pb_string.h"
#include "pb/base/value/pb_vector.h"

extern "C" {
// These don't look for separators in a label, and never bring one into it: a label that nameprep would give a full stop
// is invalid, and one that decodes to a text with a separator keeps its ASCII form. An ASCII label keeps its capitals.
int inDnsIdnaLabelOk(PbString* idnLabel);
New<PbString> inDnsIdnaLabelToAscii(PbString* idnLabel);
New<PbString> inDnsIdnaLabelToUnicode(PbString* adnLabel);  // the label itself unless it is a proper "xn--" label

// The conversions join the labels with U+002E and drop a closing separator. Their results are valid names.
int inDnsIdnaDomainNameOk(PbString* maybeIdn);
New<PbString> inDnsIdnaDomainNameToAscii(PbString* idn);
New<PbString> inDnsIdnaDomainNameToUnicode(PbString* adn);

// Whether DNS takes the two for the same name: their ASCII forms differ in nothing but the case of letters.
int inDnsIdnaDomainNameEquals(PbString* idnA, PbString* idnB);

// The same with the two flags of RFC 3490, for which the functions above pass true and false. allowUnassigned admits
// code points that Unicode 3.2 did not have. useStd3AsciiRules admits no ASCII but letters, digits and inner hyphens.
int in___DnsIdnaLabelOk(PbString* idnLabel, int allowUnassigned, int useStd3AsciiRules);
New<PbString> in___DnsIdnaLabelTryToAscii(PbString* idnLabel, int allowUnassigned, int useStd3AsciiRules);
New<PbString> in___DnsIdnaLabelToUnicode(PbString* adnLabel, int allowUnassigned, int useStd3AsciiRules);
int in___DnsIdnaDomainNameOk(PbString* maybeIdn, int allowUnassigned, int useStd3AsciiRules);
New<PbString> in___DnsIdnaDomainNameToAscii(PbString* idn, int allowUnassigned, int useStd3AsciiRules);
New<PbString> in___DnsIdnaDomainNameToUnicode(PbString* adn, int allowUnassigned, int useStd3AsciiRules);

// The labels as they are written, or null for an invalid name.
New<PbVector> in___DnsIdnaLabelsTrySplit(PbString* maybeIdn, int allowUnassigned, int useStd3AsciiRules);

// The texts of the elements, joined with U+002E and not tested. An empty vector ends the process.
New<PbString> in___DnsIdnaLabelsCompose(PbVector* idnLabels);
}
