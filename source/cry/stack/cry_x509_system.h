// The certificates that the operating system trusts. They are read when the module starts, and again every 12 hours, or
// every minute while there are none. Any thread may call.
#pragma once
#include "cry/x509/cry_x509_certificates.h"
#include "pb/base/sync/pb_signalable.h"

extern "C" {
void cry___X509SystemStartup();
void cry___X509SystemHalt();
void cry___X509SystemShutdown();

// Never null. Empty when the system has no list that can be read, and once the module is halted.
New<CryX509Certificates> cryX509SystemTrustedCertificates();

// Signalled once, when the list has changed. Register before reading.
void cryX509SystemTrustedCertificatesAddSignalable(PbSignalable* signalable);
void cryX509SystemTrustedCertificatesDelSignalable(PbSignalable* signalable);

// Load reads "/etc/ssl/certs/ca-bundle.crt" or, where that is missing, "/etc/ssl/certs/ca-certificates.crt", and leaves
// out what is no certificate. Reload makes the result the present list.
New<CryX509Certificates> cry___X509SystemPlatformTrustedCertificatesLoad();
void cry___X509SystemTrustedCertificatesReload();
}
