// Looks for the reason why a component of this host got no answer from itself.
#pragma once
#include <string>

struct CryX509Stack;
struct SiptpLocation;

// The location is where the request went, with the names that the certificate there must have. Over TLS and WSS, both
// ends use the stack; null is one without a certificate. Waits for the certificate's validation. Never empty.
std::string whyUnreachable(SiptpLocation* location, CryX509Stack* optionalStack);
