// Decides, in a process of its own, whether the certificate of a peer is acceptable: first its path, then its subject
// alternative names. Any thread may call. A null argument ends the process, unless it is called optional.
//
// What is certain after a success:
//   nothing set            The path leads to a certificate that the stack trusts, and is valid now. ANY name passes:
//                          a client must set acceptable names.
//   acceptable names       One of them is among the certificate's alternative names. The subject is never read.
//   the stack's trusted    The same, for every peer of the stack and whatever the flags say.
//   names
//   DISABLE_VALIDATION     Nothing. Trusted names are still compared, but with a certificate that anyone can make.
//   LENIENT_IP_ADDRESS...  An address that the user typed in needs no match: any certificate passes that the stack
//                          trusts.
//   empty trust            Nobody passes.
// cry_x509_chain.h says what makes a path valid.
#pragma once
#include "cry/stack/cry_x509_policy.h"
#include "cry/stack/cry_x509_session.h"

extern "C" {
PB_TYPE(CryX509Validator, cryX509Validator, cry, CRY_X509_VALIDATOR);
PB_TYPE(CryX509ValidatorImp, cry___X509ValidatorImp, cry, CRY___X509_VALIDATOR_IMP);

// The extra certificates are the intermediate ones that the peer offers.
New<CryX509Validator> cryX509ValidatorCreate(CryX509Session* session, CryX509Policy* policy,
                                             CryX509Certificate* certificate,
                                             CryX509Certificates* optionalExtraCertificates, TrAnchor* optionalAnchor);

// For a path that the TLS library has validated against the session's trust. Both test only the names. A chain begins
// with the peer's certificate, and an empty one ends the process. PreValidated is for a resumed TLS session, whose
// chain is no longer known: the peer got its ticket before its names were tested, so they are tested again.
New<CryX509Validator> cry___X509ValidatorCreateWithCertificateChain(CryX509Session* session, CryX509Policy* policy,
                                                                    CryX509Certificates* chain,
                                                                    TrAnchor* optionalAnchor);
New<CryX509Validator> cry___X509ValidatorCreatePreValidated(CryX509Session* session, CryX509Policy* policy,
                                                            CryX509Certificate* certificate, TrAnchor* optionalAnchor);
void cryX509ValidatorTraceCompleteAnchor(CryX509Validator* validator, TrAnchor* anchor);

New<CryX509Session> cryX509ValidatorSession(CryX509Validator* validator);
New<CryX509Policy> cryX509ValidatorPolicy(CryX509Validator* validator);
New<CryX509Certificate> cryX509ValidatorCertificate(CryX509Validator* validator);
New<CryX509Certificates> cryX509ValidatorExtraCertificates(CryX509Validator* validator);  // never null

// Whether the certificate would pass with these as the acceptable names. It may be asked at any time, and says nothing
// about the path.
int cryX509ValidatorCheckSans(CryX509Validator* validator, CryX509Sans* sans);

// The end comes with success and with failure, and whoever learns of it can rely on cryX509ValidatorError. A signalable
// that is added later is signalled at once. A validator that is released before it has run signals nothing.
int cryX509ValidatorEnd(CryX509Validator* validator);
void cryX509ValidatorEndAddSignalable(CryX509Validator* validator, PbSignalable* signalable);
void cryX509ValidatorEndDelSignalable(CryX509Validator* validator, PbSignalable* signalable);
int cryX509ValidatorError(CryX509Validator* validator);
void cryX509ValidatorErrorAddSignalable(CryX509Validator* validator, PbSignalable* signalable);
void cryX509ValidatorErrorDelSignalable(CryX509Validator* validator, PbSignalable* signalable);

// The validated path, from the peer's certificate on. Null before the end, after a failure, and for PreValidated.
New<CryX509Certificates> cryX509ValidatorCertificateChain(CryX509Validator* validator);
int cryX509ValidatorHasCertificateChain(CryX509Validator* validator);
}
