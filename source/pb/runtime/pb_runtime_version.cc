#include "pb/runtime/pb_runtime_version.h"
#include <string_view>
#include "pb/base/text/pb_format.h"
#include "pb/base/text/pb_string.h"
#include "pb/base/time/pb_time.h"
#include "pb/base/value/pb_vector.h"
#include "pb/object/pb_module.h"
#include "pb/object/pb_module_version.h"

const char* pb___RuntimeVersionProductNameCstr() { return pb___module_record.productName; }

const char* pb___RuntimeVersionProductFriendlyNameCstr() { return pb___module_record.productFriendlyName; }

const char* pb___RuntimeVersionProductBuildTimeCstr() { return pb___module_record.productBuildTime; }

const char* pb___RuntimeVersionProductVendorNameCstr() { return pb___module_record.productVendorName; }

const char* pb___RuntimeVersionProductCopyrightCstr() { return pb___module_record.productCopyright; }

static New<PbString> stringOf(const char* text) { return text ? pbStringCreateFromCstr(text, -1) : nullptr; }

New<PbString> pbRuntimeVersionProductName() { return stringOf(pb___module_record.productName); }

New<PbString> pbRuntimeVersionProductFriendlyName() { return stringOf(pb___module_record.productFriendlyName); }

New<PbString> pbRuntimeVersionProductVendorName() { return stringOf(pb___module_record.productVendorName); }

New<PbString> pbRuntimeVersionProductCopyright() { return stringOf(pb___module_record.productCopyright); }

int64_t pbRuntimeVersionProductVersionMajor() { return pb___module_record.productVersionMajor; }

int64_t pbRuntimeVersionProductVersionMinor() { return pb___module_record.productVersionMinor; }

int64_t pbRuntimeVersionProductVersionRelease() { return pb___module_record.productVersionRelease; }

New<PbString> pbRuntimeVersionProductVersion() {
    return pbStringCreateFromFormatCstr("%i.%i.%i", -1, pbRuntimeVersionProductVersionMajor(),
                                        pbRuntimeVersionProductVersionMinor(), pbRuntimeVersionProductVersionRelease());
}

New<PbTime> pbRuntimeVersionProductBuildTime() {
    Ref<PbTime> tm = pbTimeTryCreateFromString(Ref(stringOf(pb___module_record.productBuildTime)));
    PB_CHECK( tm );
    return tm;
}

// Each is null when the host gave none.
static char* identifierText;
static char* friendlyNameText;
static char* versionText;

const char* pb___RuntimeVersionApplicationIdentifierCstr() { return identifierText; }

const char* pb___RuntimeVersionApplicationFriendlyNameCstr() { return friendlyNameText; }

const char* pb___RuntimeVersionApplicationVersionCstr() { return versionText; }

New<PbString> pbRuntimeVersionApplicationIdentifier() { return stringOf(identifierText); }

New<PbString> pbRuntimeVersionApplicationFriendlyName() { return stringOf(friendlyNameText); }

New<PbString> pbRuntimeVersionApplicationVersion() { return stringOf(versionText); }

int pbRuntimeVersionApplicationHasIdentifier() { return identifierText != nullptr; }

int pbRuntimeVersionApplicationHasFriendlyName() { return friendlyNameText != nullptr; }

int pbRuntimeVersionApplicationHasVersion() { return versionText != nullptr; }

void pb___RuntimeVersionStartup(const char* identifier, const char* friendlyName, const char* version) {
    auto copy = [](const char* text) { return text ? pbMemDupCstr(text, -1) : nullptr; };
    identifierText = copy(identifier);
    friendlyNameText = copy(friendlyName);
    versionText = copy(version);
}

void pb___RuntimeVersionShutdown() {
    for (char** text : {&identifierText, &friendlyNameText, &versionText}) {
        pbMemFree(*text);
        *text = nullptr;
    }
}

constexpr int64_t maxNameLength = 32;
constexpr int64_t maxPlainTextLength = 100;

int pbRuntimeValidateProductName(PbString* productName) {
    PB_CHECK( productName );
    int64_t length = pbStringLength(productName);
    const uint32_t* chs = pbStringBacking(productName);
    if (length < 1 || length > maxNameLength || pb::isDigit(chs[0])) return false;
    for (int64_t i = 0; i < length; ++i)
        if (!pb::isLower(chs[i]) && !pb::isDigit(chs[i])) return false;
    return true;
}

// Letters, digits, some signs and single blanks between them.
static bool isPlainText(PbString* pbs, std::string_view signs) {
    int64_t length = pbStringLength(pbs);
    if (length < 1 || length > maxPlainTextLength) return false;
    uint32_t before = ' ';
    for (uint32_t ch : pb::chars(pbs)) {
        bool isLetterOrDigit = pb::isLower(ch) || pb::isUpper(ch) || pb::isDigit(ch);
        bool isSign = ch < 0x80 && signs.find(char(ch)) != signs.npos;
        bool isSingleBlank = ch == ' ' && before != ' ';
        if (!isLetterOrDigit && !isSign && !isSingleBlank) return false;
        before = ch;
    }
    return before != ' ';
}

int pbRuntimeValidateProductFriendlyName(PbString* productFriendlyName) {
    PB_CHECK( productFriendlyName );
    return isPlainText(productFriendlyName, "");
}

int pbRuntimeValidateProductVendorName(PbString* productVendorName) {
    PB_CHECK( productVendorName );
    return isPlainText(productVendorName, "-");
}

int pbRuntimeValidateProductCopyright(PbString* productCopyright) {
    PB_CHECK( productCopyright );
    return isPlainText(productCopyright, "(),-.:;@");
}

int pbRuntimeValidateProductVersion(PbString* productVersion) {
    PB_CHECK( productVersion );
    Ref<PbVector> parts = pbStringSplitChar(productVersion, '.', -1);
    for (PbString* part : pb::elements<PbString>(parts)) {
        int64_t value;
        if (!pb::isInt(part, -1, &value) || value < 0) return false;
    }
    return pbVectorLength(parts) == 3;
}

int pbRuntimeValidateModuleName(PbString* moduleName) { return pbModuleNameOk(moduleName); }
