// What the texts in a message may be. Every text that a getter of this module hands out passes the test of its kind, so
// it may be given to any setter of that kind. Any thread may call. A null text ends the process.
#pragma once
#include "pb/base/text/pb_string.h"

extern "C" {
int sipsnVersionIsSip(PbString* version);   // "SIP/" digits "." digits; the case of the letters does not count
int sipsnTransportOk(PbString* transport);  // a token
int sipsnBranchOk(PbString* branch);        // a token
int sipsnEpidOk(PbString* epid);            // 1 to 16 letters and digits

// A scheme, ":", and at least one of: an unreserved or reserved character, "[", "]", "#", "%" with two digits, a letter
// beyond ASCII. The last kind is sent percent-encoded, and the domain of a sip or sips IRI in its ASCII form.
int sipsnIriOk(PbString* iri);

// Anything but CR and LF.
int sipsnDisplayNameOk(PbString* displayName);
int sipsnReasonPhraseOk(PbString* reasonPhrase);
int sipsnReasonTextOk(PbString* text);

// These two end the process on a text that fails its test.
New<PbString> sipsn___DisplayNameEncode(PbString* displayName);    // a token, else a quoted string
New<PbString> sipsn___ReasonPhraseEncode(PbString* reasonPhrase);  // %HH for "%" and what a status line can't hold

// Never null. An escape that would give CR, LF or broken UTF-8 stays as it is written, so a text that passes
// sipsnReasonTextOk gives a phrase that passes sipsnReasonPhraseOk.
New<PbString> sipsn___ReasonPhraseDecode(PbString* text);
}

namespace sipsn {  // for this module only
// As pb::string, but the usual version and the usual methods are made once and then shared.
New<PbString> versionOrMethod(std::string_view text);
}  // namespace sipsn
