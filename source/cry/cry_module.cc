#include "cry/cry.h"

// Living objects may use any of this, so it all stays until none is left.
static constexpr pb::Step steps[] = {
    {cry___GenerateStartup, cry___GenerateShutdown},
    {cry___AesModeStartup, cry___AesModeShutdown},
    {cry___AesOperationStartup, cry___AesOperationShutdown},
    {cry___HashAlgorithmStartup, cry___HashAlgorithmShutdown},
    {cry___HashDigestsStartup, cry___HashDigestsShutdown},
    {cry___MacStartup, cry___MacShutdown},
    {cry___PkeyEcNamedCurveStartup, cry___PkeyEcNamedCurveShutdown},
    {cry___PkeyTypeStartup, cry___PkeyTypeShutdown},
    {cry___UuidStringFlagsStartup, cry___UuidStringFlagsShutdown},
    {cry___UuidVariantStartup, cry___UuidVariantShutdown},
    {cry___UuidVersionStartup, cry___UuidVersionShutdown},
    {cry___VaultItemTypeStartup, cry___VaultItemTypeShutdown},
    {cry___VaultStartup, cry___VaultShutdown},
    {cry___X509SystemStartup, cry___X509SystemShutdown},
    {cry___X509StackIdentityModeStartup, cry___X509StackIdentityModeShutdown},
    {cry___X509StackTrustModeStartup, cry___X509StackTrustModeShutdown},
    {cry___X509PolicyFlagsStartup, cry___X509PolicyFlagsShutdown},
    {cry___X509ExtendedKeyUsageStartup, cry___X509ExtendedKeyUsageShutdown},
    {cry___X509KeyUsageStartup, cry___X509KeyUsageShutdown},
    {cry___X509NetscapeCertTypeStartup, cry___X509NetscapeCertTypeShutdown},
    {cry___X509SanTypeStartup, cry___X509SanTypeShutdown},
    {cry___X509TNAuthListEntryTypeStartup, cry___X509TNAuthListEntryTypeShutdown},
    {cry___X509StackCsStartup, cry___X509StackCsShutdown},
};

int cry___ModuleStartup() {
    pb::startup<steps>();
    cry___VaultLoad();  // without a file the vault is empty
    return PB_TRUE;
}

void cry___ModuleHalt() {
    cry___X509SystemHalt();
    cry___VaultHalt();
}

void cry___ModuleShutdown() {}

void cry___ModuleShutdownWait() { pb::shutdown<steps>(); }

PB_MODULE(cry, "Cryptography", "0.1", "bn cs in openssl pb rfc tr", "", cry___ModuleStartup, cry___ModuleHalt,
          cry___ModuleShutdown, cry___ModuleShutdownWait);
