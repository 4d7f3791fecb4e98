// The settings of a stack. Options are a value: any thread may read them, and a setter first replaces the caller's
// reference by a copy when others hold them too.
//
// XDefault tells whether a setting still has its default, SetXDefault gives it back. A getter beside a Has function
// returns null for what is absent. Null arguments and values outside of the given range end the process.
#pragma once
#include "ins/options/ins_stack_certificate_flags.h"
#include "ins/options/ins_stack_cry_x509_stack_fallback_mode.h"
#include "ins/options/ins_stack_defaults.h"
#include "ins/options/ins_stack_flags.h"
#include "ins/options/ins_stack_openssl_security_level.h"

struct CryX509Stack;
struct PbStore;

extern "C" {
PB_TYPE(InsStackOptions, insStackOptions, ins, INS_STACK_OPTIONS);
New<InsStackOptions> insStackOptionsCreate();
New<InsStackOptions> insStackOptionsCreateFrom(InsStackOptions* source);
New<PbStore> insStackOptionsStore(InsStackOptions* options, int includeDefaults);
New<InsStackOptions> insStackOptionsRestore(PbStore* store);  // ignores what is not valid

// INS_STACK_DEFAULTS_*. A change moves only the settings that still have their default.
int64_t insStackOptionsDefaults(InsStackOptions* options);
void insStackOptionsSetDefaults(Ref<InsStackOptions>* options, int64_t dflt);

// Where identity and trust come from: an X.509 stack that is given, which is not stored; else the configured one of a
// name, which must pass csObjectRecordNameOk; else one that the stack makes as the fallback mode says.
New<CryX509Stack> insStackOptionsCryX509Stack(InsStackOptions* options);
int insStackOptionsHasCryX509Stack(InsStackOptions* options);
void insStackOptionsSetCryX509Stack(Ref<InsStackOptions>* options, CryX509Stack* stack);
void insStackOptionsDelCryX509Stack(Ref<InsStackOptions>* options);
New<PbString> insStackOptionsCryX509StackName(InsStackOptions* options);
int insStackOptionsHasCryX509StackName(InsStackOptions* options);
void insStackOptionsSetCryX509StackName(Ref<InsStackOptions>* options, PbString* stackName);
void insStackOptionsDelCryX509StackName(Ref<InsStackOptions>* options);
int64_t insStackOptionsCryX509StackFallbackMode(InsStackOptions* options);
int insStackOptionsCryX509StackFallbackModeDefault(InsStackOptions* options);
void insStackOptionsSetCryX509StackFallbackMode(Ref<InsStackOptions>* options, int64_t fallbackMode);
void insStackOptionsSetCryX509StackFallbackModeDefault(Ref<InsStackOptions>* options);

// INS_STACK_FLAG_*. By default TLS 1.0 and 1.1 are disabled.
int64_t insStackOptionsFlags(InsStackOptions* options);
int insStackOptionsFlagsDefault(InsStackOptions* options);
void insStackOptionsSetFlags(Ref<InsStackOptions>* options, int64_t flags);
void insStackOptionsSetFlagsDefault(Ref<InsStackOptions>* options);

// INS_STACK_CERTIFICATE_FLAG_*.
int64_t insStackOptionsCertificateFlags(InsStackOptions* options);
int insStackOptionsCertificateFlagsDefault(InsStackOptions* options);
void insStackOptionsSetCertificateFlags(Ref<InsStackOptions>* options, int64_t flags);
void insStackOptionsSetCertificateFlagsDefault(Ref<InsStackOptions>* options);

// Whether a certificate may be used against its key usage, as a server's by a client. By default it may.
int insStackOptionsDisablePurposeVerification(InsStackOptions* options);
int insStackOptionsDisablePurposeVerificationDefault(InsStackOptions* options);
void insStackOptionsSetDisablePurposeVerification(Ref<InsStackOptions>* options, int disable);
void insStackOptionsSetDisablePurposeVerificationDefault(Ref<InsStackOptions>* options);

// The milliseconds, above 0, that a TLS channel has for connecting and for its handshake; 10000 by default. DTLS
// channels have no such limit.
int64_t insStackOptionsHandshakeTimeout(InsStackOptions* options);
int insStackOptionsHandshakeTimeoutDefault(InsStackOptions* options);
void insStackOptionsSetHandshakeTimeout(Ref<InsStackOptions>* options, int64_t handshakeTimeout);
void insStackOptionsSetHandshakeTimeoutDefault(Ref<InsStackOptions>* options);

// The bytes, above 0, to which DTLS cuts its handshake messages; 1400 by default.
int64_t insStackOptionsDtlsMaxDatagram(InsStackOptions* options);
int insStackOptionsDtlsMaxDatagramDefault(InsStackOptions* options);
void insStackOptionsSetDtlsMaxDatagram(Ref<InsStackOptions>* options, int64_t maxDatagram);
void insStackOptionsSetDtlsMaxDatagramDefault(Ref<InsStackOptions>* options);

// The milliseconds, above 0, after which a DTLS server channel asks for a new handshake; -1, the default, for never.
int64_t insStackOptionsDtlsRenegotiateInterval(InsStackOptions* options);
int insStackOptionsDtlsRenegotiateIntervalDefault(InsStackOptions* options);
void insStackOptionsSetDtlsRenegotiateInterval(Ref<InsStackOptions>* options, int64_t renegotiateInterval);
void insStackOptionsSetDtlsRenegotiateIntervalDefault(Ref<InsStackOptions>* options);
int insStackOptionsHasDtlsRenegotiateInterval(InsStackOptions* options);
void insStackOptionsDelDtlsRenegotiateInterval(Ref<InsStackOptions>* options);

// Whether each read, write and control call of OpenSSL on a DTLS connection is traced.
int insStackOptionsDtlsDebug(InsStackOptions* options);
void insStackOptionsSetDtlsDebug(Ref<InsStackOptions>* options, int debug);

// INS_STACK_OPENSSL_SECURITY_LEVEL_*.
int64_t insStackOptionsOpensslSecurityLevel(InsStackOptions* options);
int insStackOptionsOpensslSecurityLevelDefault(InsStackOptions* options);
void insStackOptionsSetOpensslSecurityLevel(Ref<InsStackOptions>* options, int64_t securityLevel);
void insStackOptionsSetOpensslSecurityLevelDefault(Ref<InsStackOptions>* options);

// The cipher suites below TLS 1.3, in the syntax of OpenSSL, in place of those that the flags choose.
New<PbString> insStackOptionsOpensslCipherList(InsStackOptions* options);
int insStackOptionsHasOpensslCipherList(InsStackOptions* options);
void insStackOptionsSetOpensslCipherList(Ref<InsStackOptions>* options, PbString* cipherList);
void insStackOptionsDelOpensslCipherList(Ref<InsStackOptions>* options);
}
