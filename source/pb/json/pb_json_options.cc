/*
 * Keeps all settings for reading and writing JSON in one object and defines their accessors,
 * mostly with macros. A default object made at startup is handed to everyone who creates options,
 * so creation works only between startup and shutdown. Setters go through an edit that copies a
 * shared object first, and those for flag words normalize the bits before keeping them. Storing
 * and restoring work from a single list of named fields.
 */
#include "pb/json/pb_json_options.h"
#include "pb/base/store/pb_store_fields.h"
#include "pb/base/value/pb_flagset.h"
#include "pb/charset/pb_charset.h"
#include "pb/io/pb_nlf_flags.h"
#include "pb/unicode/pb_unicode_normal_form.h"

// A new flag must be named here for its text form and also be allowed in pbJsonFlagsNormalize,
// which would otherwise drop it.
PB_DEFINE_FLAGS(pb, JsonFlags, PB_NAME(PB_JSON_FLAG_DECODE_LOCATIONS), PB_NAME(PB_JSON_FLAG_DECODE_NORMALIZE),
                PB_NAME(PB_JSON_FLAG_DECODE_ACCEPT_ANY_WHITESPACE), PB_NAME(PB_JSON_FLAG_DECODE_ACCEPT_ANY_HEXDIG),
                PB_NAME(PB_JSON_FLAG_ENCODE_SINGLE_LINE), PB_NAME(PB_JSON_FLAG_ENCODE_PACKED));

// PACKED is allowed only next to SINGLE_LINE: 32 alone gives 0, 48 stays 48, and an unknown bit
// such as 64 is removed.
int64_t pbJsonFlagsNormalize(int64_t flags) {
    int64_t allowed = PB_JSON_FLAG_DECODE_LOCATIONS | PB_JSON_FLAG_DECODE_NORMALIZE |
                      PB_JSON_FLAG_DECODE_ACCEPT_ANY_WHITESPACE | PB_JSON_FLAG_DECODE_ACCEPT_ANY_HEXDIG |
                      PB_JSON_FLAG_ENCODE_SINGLE_LINE;
    if (flags & PB_JSON_FLAG_ENCODE_SINGLE_LINE) allowed |= PB_JSON_FLAG_ENCODE_PACKED;
    return flags & allowed;
}

// The default for reading only. For writing, encodeNlfFlags starts with LF alone.
constexpr int64_t anyLineEnd = PB_NLF_FLAG_LF | PB_NLF_FLAG_CR | PB_NLF_FLAG_CRLF | PB_NLF_FLAG_NEL | PB_NLF_FLAG_VT |
                               PB_NLF_FLAG_FF | PB_NLF_FLAG_LS | PB_NLF_FLAG_PS;

// The initial values in braces are the defaults that a restored object keeps for absent settings.
struct PbJsonOptions : pb::Object<PbJsonOptions, pb___sort_PB_JSON_OPTIONS> {
    pb::Setting<int64_t> flags{0};
    pb::Setting<int64_t> decodeCharset{PB_CHARSET_UTF_8};
    pb::Setting<int64_t> decodeCharsetFlags{PB_CHARSET_FLAG_ABORT_ON_INVALID_CHARACTER};
    pb::Setting<int64_t> decodeMaxDepth{50};
    pb::Setting<int64_t> decodeNlfFlags{anyLineEnd};
    pb::Setting<int64_t> decodeUnicodeNormalForm{PB_UNICODE_NORMAL_FORM_C};
    pb::Setting<int64_t> encodeCharset{PB_CHARSET_UTF_8};
    pb::Setting<int64_t> encodeCharsetFlags{0};
    pb::Setting<Ref<PbString>> encodeIndent{pb::string("\t")};
    pb::Setting<int64_t> encodeNlfFlags{PB_NLF_FLAG_LF};

    // Passes each setting with its name in the store, so a renamed entry would no longer match
    // stores written before. Enumerations and flags come with a pair of functions to and from
    // text. A new setting needs a line here, or it is neither stored nor restored.
    void eachField(auto with) {
        with("flags", flags, pbJsonFlagsToString, pbJsonFlagsFromString);
        with("decodeCharset", decodeCharset, pbCharsetToString, pbCharsetFromString);
        with("decodeCharsetFlags", decodeCharsetFlags, pbCharsetFlagsToString, pbCharsetFlagsFromString);
        // The depth has no names, so a test takes the place of the function pair. It must agree
        // with the condition of the setter below, which also demands more than 0.
        with("decodeMaxDepth", decodeMaxDepth, [](int64_t maxDepth) { return maxDepth > 0; });
        with("decodeNlfFlags", decodeNlfFlags, pbNlfFlagsToString, pbNlfFlagsFromString);
        with("decodeUnicodeNormalForm", decodeUnicodeNormalForm, pbUnicodeNormalFormToString,
             pbUnicodeNormalFormFromString);
        with("encodeCharset", encodeCharset, pbCharsetToString, pbCharsetFromString);
        with("encodeCharsetFlags", encodeCharsetFlags, pbCharsetFlagsToString, pbCharsetFlagsFromString);
        with("encodeIndent", encodeIndent);
        with("encodeNlfFlags", encodeNlfFlags, pbNlfFlagsToString, pbNlfFlagsFromString);
    }
};

PB_DEFINE_TYPE(PbJsonOptions, pbJsonOptions, pb, PB_JSON_OPTIONS);

static PbJsonOptions* defaultOptions;

// The global pointer takes over the reference from make and holds it until shutdown drops it.
void pb___JsonOptionsStartup() { defaultOptions = pb::make<PbJsonOptions>().obj; }

void pb___JsonOptionsShutdown() { pb::drop(defaultOptions); }

// Allocates nothing: the caller gets one more reference to the common default object. That is
// sound only as long as every change goes through PB_EDIT, which makes a copy while others hold
// the object.
New<PbJsonOptions> pbJsonOptionsCreate() { return New(pb::retain(defaultOptions)); }

// Makes a separate object at once, where pbJsonOptionsCreate leaves the copying to the first
// change.
New<PbJsonOptions> pbJsonOptionsCreateFrom(PbJsonOptions* source) {
    PB_CHECK( source );
    return pb::make<PbJsonOptions>(*source);
}

New<PbStore> pbJsonOptionsStore(PbJsonOptions* opt, int storeDefaults) {
    PB_CHECK( opt );
    return pb::storeFields(opt, storeDefaults);
}

New<PbJsonOptions> pbJsonOptionsRestore(PbStore* store) { return pb::restoreFields<PbJsonOptions>(store); }

// The last argument is the condition that a new value must meet. For the indentation it is the
// pointer itself, so null is refused.
PB_SETTING(pbJsonOptions, opt, DecodeCharset, decodeCharset, charset, PB_CHARSET_OK( charset ));
PB_SETTING(pbJsonOptions, opt, DecodeMaxDepth, decodeMaxDepth, maxDepth, maxDepth > 0);
PB_SETTING(pbJsonOptions, opt, DecodeUnicodeNormalForm, decodeUnicodeNormalForm, nf, PB_UNICODE_NORMAL_FORM_OK( nf ));
PB_SETTING(pbJsonOptions, opt, EncodeCharset, encodeCharset, charset, PB_CHARSET_OK( charset ));
PB_SETTING(pbJsonOptions, opt, EncodeIndent, encodeIndent, indent, indent);

// The flag settings use separate macros for reading and for the default, because their setters
// below must normalize first.
PB_GET(pbJsonOptions, opt, Flags, flags);
PB_DEFAULT(pbJsonOptions, opt, Flags, flags);

void pbJsonOptionsSetFlags(Ref<PbJsonOptions>* opt, int64_t flags) {
    PB_EDIT( opt ).flags = pbJsonFlagsNormalize(flags);
}

PB_GET(pbJsonOptions, opt, DecodeCharsetFlags, decodeCharsetFlags);
PB_DEFAULT(pbJsonOptions, opt, DecodeCharsetFlags, decodeCharsetFlags);

void pbJsonOptionsSetDecodeCharsetFlags(Ref<PbJsonOptions>* opt, int64_t flags) {
    PB_EDIT( opt ).decodeCharsetFlags = pbCharsetFlagsNormalize(flags);
}

PB_GET(pbJsonOptions, opt, DecodeNlfFlags, decodeNlfFlags);
PB_DEFAULT(pbJsonOptions, opt, DecodeNlfFlags, decodeNlfFlags);

void pbJsonOptionsSetDecodeNlfFlags(Ref<PbJsonOptions>* opt, int64_t flags) {
    PB_EDIT( opt ).decodeNlfFlags = pbNlfFlagsNormalize(flags);
}

PB_GET(pbJsonOptions, opt, EncodeCharsetFlags, encodeCharsetFlags);
PB_DEFAULT(pbJsonOptions, opt, EncodeCharsetFlags, encodeCharsetFlags);

// Flags that are not 0 make pbJsonTryEncodeWithOptions take the way through a string and a
// conversion, even for UTF-8.
void pbJsonOptionsSetEncodeCharsetFlags(Ref<PbJsonOptions>* opt, int64_t flags) {
    PB_EDIT( opt ).encodeCharsetFlags = pbCharsetFlagsNormalize(flags);
}

PB_GET(pbJsonOptions, opt, EncodeNlfFlags, encodeNlfFlags);
PB_DEFAULT(pbJsonOptions, opt, EncodeNlfFlags, encodeNlfFlags);

// The writer turns these flags into the line end that it puts before each member, unless it writes
// a single line.
void pbJsonOptionsSetEncodeNlfFlags(Ref<PbJsonOptions>* opt, int64_t flags) {
    PB_EDIT( opt ).encodeNlfFlags = pbNlfFlagsNormalize(flags);
}
