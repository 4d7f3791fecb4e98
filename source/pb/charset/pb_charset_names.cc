// The names of the character sets. Start-up builds the tables; afterwards they are only read.
#include <sstream>
#include "pb/base/value/pb_boxed.h"
#include "pb/base/value/pb_dict.h"
#include "pb/base/value/pb_enum.h"
#include "pb/charset/pb_charset.h"

// Leads from the text of a constant to its number and back.
static PbEnum* constantNames;
static PbDict* charsetsByIanaName;  // the keys are case-folded, and include the aliases
// Leads from a charset number to its registered name in the original spelling, which the
// case-folded keys above no longer show.
static PbDict* ianaNames;
// Leads from a code page to a boxed charset number. The next table is its inverse, and one
// function fills both.
static PbDict* charsetsByCodePage;
static PbDict* codePages;

// One row of start-up data. The registering functions build pb objects from it, and lookups use
// those objects, not the rows.
struct Charset {
    int64_t value;
    const char* name;
    const char* ianaName;
    int64_t codePage;  // -1 when there is none
    // Separated by white space, so no alias can contain any.
    const char* aliases;
};

// The # operator turns the constant itself into its name, so the text that pbCharsetFromString
// accepts cannot drift from the enum. This works because the constants are enumerators: the
// preprocessor does not replace them by numbers.
#define ROW(value, ianaName, codePage, aliases) \
    { value, #value, ianaName, codePage, aliases }
// Each row carries its own number, so no lookup depends on the position of a row. Every constant
// needs a row, because pbCharsetToString and pbCharsetToIanaName check only the range of the
// number and then expect to find an entry. An alias belongs in one row only, since a key leads to
// a single charset.
static constexpr Charset charsets[] = {
    ROW(PB_CHARSET_ASCII, "US-ASCII", 20127,
        "ANSI_X3.4-1968 iso-ir-6 ANSI_X3.4-1986 ISO_646.irv:1991 ASCII ISO646-US us IBM367 cp367 367 csASCII "
        "ISO-10646-UCS-Basic csUnicodeASCII cp20127 20127"),
    ROW(PB_CHARSET_ISO_8859_1, "ISO-8859-1", 28591,
        "ISO_8859-1:1987 iso-ir-100 ISO_8859-1 latin1 l1 IBM819 CP819 819 csISOLatin1 ISO-10646-Unicode-Latin1 "
        "csUnicodeLatin1 ISO-10646 cp28591 28591"),
    ROW(PB_CHARSET_ISO_8859_2, "ISO-8859-2", 28592,
        "ISO_8859-2:1987 iso-ir-101 ISO_8859-2 latin2 l2 csISOLatin2 cp28592 28592"),
    ROW(PB_CHARSET_ISO_8859_3, "ISO-8859-3", 28593,
        "ISO_8859-3:1988 iso-ir-109 ISO_8859-3 latin3 l3 csISOLatin3 cp28593 28593"),
    ROW(PB_CHARSET_ISO_8859_4, "ISO-8859-4", 28594,
        "ISO_8859-4:1988 iso-ir-110 ISO_8859-4 latin4 l4 csISOLatin4 cp28594 28594"),
    ROW(PB_CHARSET_ISO_8859_5, "ISO-8859-5", 28595,
        "ISO_8859-5:1988 iso-ir-144 ISO_8859-5 cyrillic csISOLatinCyrillic cp28595 28595"),
    ROW(PB_CHARSET_ISO_8859_6, "ISO-8859-6", 28596,
        "ISO_8859-6:1987 iso-ir-127 ISO_8859-6 ECMA-114 ASMO-708 arabic csISOLatinArabic cp28596 28596"),
    ROW(PB_CHARSET_ISO_8859_7, "ISO-8859-7", 28597,
        "ISO_8859-7:1987 iso-ir-126 ISO_8859-7 ELOT_928 ECMA-118 greek greek8 csISOLatinGreek cp28597 28597"),
    ROW(PB_CHARSET_ISO_8859_8, "ISO-8859-8", 28598,
        "ISO_8859-8:1988 iso-ir-138 ISO_8859-8 hebrew csISOLatinHebrew cp28598 28598"),
    ROW(PB_CHARSET_ISO_8859_9, "ISO-8859-9", 28599,
        "ISO_8859-9:1989 iso-ir-148 ISO_8859-9 latin5 l5 csISOLatin5 cp28599 28599"),
    ROW(PB_CHARSET_ISO_8859_10, "ISO-8859-10", -1, "ISO_8859-10:1992 iso-ir-157 ISO_8859-10 latin6 l6 csISOLatin6"),
    ROW(PB_CHARSET_ISO_8859_11, "ISO-8859-11", -1, "ISO_8859-11"),
    ROW(PB_CHARSET_ISO_8859_13, "ISO-8859-13", 28603, "ISO_8859-13 latin7 l7 csISOLatin7 cp28603 28603"),
    ROW(PB_CHARSET_ISO_8859_14, "ISO-8859-14", -1,
        "ISO_8859-14:1998 iso-ir-199 ISO_8859-14 iso-celtic latin8 l8 csISOLatin8"),
    ROW(PB_CHARSET_ISO_8859_15, "ISO-8859-15", 28605, "ISO_8859-15 Latin-9 latin9 l9 csISOLatin9 cp28605 28605"),
    ROW(PB_CHARSET_ISO_8859_16, "ISO-8859-16", -1, "ISO_8859-16:2001 iso-ir-226 ISO_8859-16 latin10 l10 csISOLatin10"),
    ROW(PB_CHARSET_KOI_8R, "KOI8-R", 20866, "csKOI8R cp20866 20866"),
    ROW(PB_CHARSET_MSFT_CP037, "IBM037", 37, "cp037 ebcdic-cp-us ebcdic-cp-ca ebcdic-cp-wt ebcdic-cp-nl csIBM037 037"),
    ROW(PB_CHARSET_MSFT_CP437, "IBM437", 437, "cp437 437 csPC8CodePage437"),
    ROW(PB_CHARSET_MSFT_CP500, "IBM500", 500, "cp500 ebcdic-cp-be ebcdic-cp-ch csIBM500 500"),
    ROW(PB_CHARSET_MSFT_CP850, "IBM850", 850, "cp850 850 csPC850Multilingual"),
    ROW(PB_CHARSET_MSFT_CP852, "IBM852", 852, "cp852 852 csPCp852"),
    ROW(PB_CHARSET_MSFT_CP855, "IBM855", 855, "cp855 855 csIBM855"),
    ROW(PB_CHARSET_MSFT_CP857, "IBM857", 857, "cp857 857 csIBM857"),
    ROW(PB_CHARSET_MSFT_CP860, "IBM860", 860, "cp860 860 csIBM860"),
    ROW(PB_CHARSET_MSFT_CP861, "IBM861", 861, "cp861 861 csIBM861"),
    ROW(PB_CHARSET_MSFT_CP862, "IBM862", 862, "cp862 862 csPC862LatinHebrew"),
    ROW(PB_CHARSET_MSFT_CP863, "IBM863", 863, "cp863 863 csIBM863"),
    ROW(PB_CHARSET_MSFT_CP864, "IBM864", 864, "cp864 864 csIBM864"),
    ROW(PB_CHARSET_MSFT_CP865, "IBM865", 865, "cp865 865 csIBM865"),
    ROW(PB_CHARSET_MSFT_CP866, "IBM866", 866, "cp866 866 csIBM866"),
    ROW(PB_CHARSET_MSFT_CP869, "IBM869", 869, "cp869 869 cp-gr csIBM869"),
    ROW(PB_CHARSET_MSFT_CP874, "cp874", 874, "874"),
    ROW(PB_CHARSET_MSFT_CP875, "cp875", 875, "875"),
    ROW(PB_CHARSET_MSFT_CP1026, "IBM1026", 1026, "cp1026 csIBM1026 1026"),
    ROW(PB_CHARSET_MSFT_CP1250, "windows-1250", 1250, "cp1250 1250"),
    ROW(PB_CHARSET_MSFT_CP1251, "windows-1251", 1251, "cp1251 1251"),
    ROW(PB_CHARSET_MSFT_CP1252, "windows-1252", 1252, "cp1252 1252"),
    ROW(PB_CHARSET_MSFT_CP1253, "windows-1253", 1253, "cp1253 1253"),
    ROW(PB_CHARSET_MSFT_CP1254, "windows-1254", 1254, "cp1254 1254"),
    ROW(PB_CHARSET_MSFT_CP1255, "windows-1255", 1255, "cp1255 1255"),
    ROW(PB_CHARSET_MSFT_CP1256, "windows-1256", 1256, "cp1256 1256"),
    ROW(PB_CHARSET_MSFT_CP1257, "windows-1257", 1257, "cp1257 1257"),
    ROW(PB_CHARSET_MSFT_CP1258, "windows-1258", 1258, "cp1258 1258"),
    ROW(PB_CHARSET_UTF_8, "UTF-8", 65001, "cp65001 65001"),
    ROW(PB_CHARSET_UTF_16, "UTF-16", -1, ""),
    ROW(PB_CHARSET_UTF_16_BE, "UTF-16BE", 1201, "ISO-10646-UCS-2 csUCS2 csUnicode cp1201 1201"),
    ROW(PB_CHARSET_UTF_16_LE, "UTF-16LE", 1200, "cp1200 1200"),
    ROW(PB_CHARSET_UTF_32, "UTF-32", -1, ""),
    ROW(PB_CHARSET_UTF_32_BE, "UTF-32BE", -1, "ISO-10646-UCS-4 csUCS4"),
    ROW(PB_CHARSET_UTF_32_LE, "UTF-32LE", -1, ""),
};

// All five tables must exist before the loop, as the registering functions write straight into
// them. The variables keep the references that the create calls hand over, until shutdown drops
// them.
void pb___CharsetStartup() {
    constantNames = pbEnumCreate().obj;
    charsetsByIanaName = pbDictCreate().obj;
    ianaNames = pbDictCreate().obj;
    charsetsByCodePage = pbDictCreate().obj;
    codePages = pbDictCreate().obj;
    for (const Charset& charset : charsets) {
        pb___CharsetRegisterCharset(charset.value, charset.name, charset.ianaName);
        std::istringstream aliases(charset.aliases);
        // The row of KOI8-R, for instance, gives three aliases here: csKOI8R, cp20866 and 20866.
        // The registered name is not among them, because pb___CharsetRegisterCharset has already
        // filed it.
        for (std::string alias; aliases >> alias;) pb___CharsetRegisterAlias(charset.value, alias.c_str());
        // Without this test, -1 would be stored as if it were a code page. A charset that is
        // skipped has no entry in either table, and that is how a lookup comes to return -1 for
        // it.
        if (charset.codePage != -1) pb___CharsetRegisterWindowsCodePage(charset.value, charset.codePage);
    }
}

// Gives up the references that start-up stored. No lookup may be running or follow, because
// lookups use the tables without a lock and without a test for null.
void pb___CharsetShutdown() {
    pb::drop(constantNames);
    pb::drop(charsetsByIanaName);
    pb::drop(ianaNames);
    pb::drop(charsetsByCodePage);
    pb::drop(codePages);
}

// Taking a Ref lets a caller pass a newly created box directly. The temporary Ref lives until the
// end of the caller's whole expression, so the box still exists while the dictionary stores it.
static PbObj* boxed(const Ref<PbBoxedInt>& value) { return pbBoxedIntObj(value); }

// Turns the result of a dictionary lookup into a number, with null, for a missing key, becoming
// -1. That cannot be mistaken for a result, since charsets are numbered from 0 and no negative
// code page is stored by start-up.
static int64_t unboxed(const Ref<PbObj>& value) { return value ? pbBoxedIntValue(pbBoxedIntFrom(value)) : -1; }

void pb___CharsetRegisterCharset(int64_t charset, const char* name, const char* ianaName) {
    pbEnumSetEnumerantCstr(pb::refOf(constantNames), name, -1, charset);
    Ref<PbString> iana = pbStringCreateFromCstr(ianaName, -1);
    // This keeps the spelling as given, so PB_CHARSET_KOI_8R comes back as "KOI8-R".
    pbDictSetIntKey(pb::refOf(ianaNames), charset, pbStringObj(iana));
    // The registered name is filed like an alias, so pbCharsetFromIanaName needs to search only
    // one table.
    pb___CharsetRegisterAlias(charset, ianaName);
}

// The key is folded in the same way as the name in pbCharsetFromIanaName. If the two differed,
// names would no longer be found: "csKOI8R" is stored as "cskoi8r", and "CSKOI8R" is looked up in
// that form.
void pb___CharsetRegisterAlias(int64_t charset, const char* alias) {
    Ref<PbString> folded = pbStringCreateFromCstr(alias, -1);
    pbStringToCaseFold(&folded);
    pbDictSetStringKey(pb::refOf(charsetsByIanaName), folded, boxed(pbBoxedIntCreate(charset)));
}

// Fills both directions, so that UTF-8 leads to 65001 and 65001 leads back to UTF-8.
void pb___CharsetRegisterWindowsCodePage(int64_t charset, int64_t cp) {
    pbDictSetIntKey(pb::refOf(charsetsByCodePage), cp, boxed(pbBoxedIntCreate(charset)));
    pbDictSetIntKey(pb::refOf(codePages), charset, boxed(pbBoxedIntCreate(cp)));
}

int64_t pbCharsetFromString(PbString* name) {
    PB_CHECK( name );
    // The name is passed on without folding, unlike a registered name.
    return pbEnumParse(constantNames, name);
}

New<PbString> pbCharsetToString(int64_t cs) {
    PB_CHECK( PB_CHARSET_OK( cs ) );
    return pbEnumGenerate(constantNames, cs);
}

int64_t pbCharsetFromIanaName(PbString* name) {
    PB_CHECK( name );
    // Folding puts its result in the variable it is given, so it works on a reference held here
    // and not on the caller's pointer.
    Ref<PbString> folded = name;
    pbStringToCaseFold(&folded);
    return unboxed(pbDictStringKey(charsetsByIanaName, folded));
}

New<PbString> pbCharsetToIanaName(int64_t cs) {
    PB_CHECK( PB_CHARSET_OK( cs ) );
    // The inner Ref holds the object found until the outer one has taken a reference of its own to
    // the same string.
    return Ref<PbString>(pbStringFrom(Ref(pbDictIntKey(ianaNames, cs))));
}

int64_t pbCharsetFromWindowsCodePage(int64_t cp) {
    PB_CHECK( cp >= 0 );
    // 1252 gives PB_CHARSET_MSFT_CP1252, while a number that no row names, such as 1, gives -1.
    return unboxed(pbDictIntKey(charsetsByCodePage, cp));
}

int64_t pbCharsetToWindowsCodePage(int64_t cs) {
    PB_CHECK( PB_CHARSET_OK( cs ) );
    // PB_CHARSET_ISO_8859_10, which start-up registers without a code page, gives -1.
    return unboxed(pbDictIntKey(codePages, cs));
}
