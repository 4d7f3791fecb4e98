/*
 * Keeps a tel IRI as separate texts and turns it into its written form and back. Reading runs one
 * cursor over the whole text: the prefix, the number, then a parameter behind each ";", which goes
 * to its own field or, failing that, unchanged to otherParameters. The named fields hold plain
 * text; escapes and the ASCII form of a domain name are made on writing.
 */
#include "sipbn/iri/sipbn_tel_iri.h"
#include <algorithm>
#include "in/name/in_dns_idna.h"
#include "iri/iri_pct.h"
#include "pb/object/pb_record.h"
#include "sipbn/iri/sipbn_tel_text.h"
#include "sipsn/sipsn.h"

using namespace sipbn;

// The number is never null in a finished IRI: sipbnTelIriCreate tests it before the object exists,
// and sipbnTelIriEncode relies on that.
struct SipbnTelIri : pb::Object<SipbnTelIri, sipbn___sort_SIPBN_TEL_IRI> {
    Ref<PbString> number;
    Ref<PbString> isub;
    Ref<PbString> ext;
    Ref<PbString> phoneContext;
    Ref<PbString> tgrp;
    Ref<PbString> trunkContext;
    Ref<PbString> otherParameters;  // as they were written, divided by ";"

    // Fields are compared in the order of their declaration, so moving one changes how IRIs sort.
    auto operator<=>(const SipbnTelIri&) const = default;

    New<PbString> toString() const { return sipbnTelIriEncode(const_cast<SipbnTelIri*>(this)); }
};

PB_DEFINE_TYPE(SipbnTelIri, sipbnTelIri, sipbn, SIPBN_TEL_IRI);

New<SipbnTelIri> sipbnTelIriCreate(PbString* number) {
    PB_CHECK( sipbnTelIriNumberOk( number ) );
    Ref<SipbnTelIri> iri = pb::make<SipbnTelIri>();
    iri->number = number;
    return iri;
}

New<SipbnTelIri> sipbnTelIriCreateFrom(SipbnTelIri* source) {
    PB_CHECK( source );
    return pb::make<SipbnTelIri>(*source);
}

PB_FIELD(sipbnTelIri, iri, Number, number, number, sipbnTelIriNumberOk( number ));
PB_OPTIONAL(sipbnTelIri, iri, IsubParameter, isub, isub, sipbnTelIriIsubOk( isub ));
PB_OPTIONAL(sipbnTelIri, iri, ExtParameter, ext, ext, sipbnTelIriExtOk( ext ));
PB_OPTIONAL(sipbnTelIri, iri, PhoneContextParameter, phoneContext, phoneContext,
            sipbnTelIriPhoneContextOk( phoneContext ));
PB_OPTIONAL(sipbnTelIri, iri, TgrpParameter, tgrp, tgrp, sipbnTelIriTgrpOk( tgrp ));
PB_OPTIONAL(sipbnTelIri, iri, TrunkContextParameter, trunkContext, trunkContext,
            sipbnTelIriTrunkContextOk( trunkContext ));
// There is no setter: the text comes from the decoder, so the encoder can write it without
// escaping it.
PB_PRESENCE(sipbnTelIri, iri, OtherParameters, otherParameters);

// What a field may hold

int sipbnTelIriNumberOk(PbString* number) {
    PB_CHECK( number );
    Cursor cursor(pb::chars(number));
    // The number must reach the end of the text. "12a" passes, as "a" is a hexadecimal digit, but
    // "+12a" stops before the "a" and fails.
    return !takeNumber(cursor).empty() && cursor.isAtEnd();
}

int sipbnTelIriIsubOk(PbString* isub) {
    PB_CHECK( isub );
    return pbStringLength(isub) > 0;
}

int sipbnTelIriExtOk(PbString* ext) {
    PB_CHECK( ext );
    return pbStringLength(ext) > 0 && std::ranges::all_of(pb::chars(ext), isPhoneDigit);
}

int sipbnTelIriPhoneContextOk(PbString* phoneContext) {
    PB_CHECK( phoneContext );
    return isContext(phoneContext);
}

int sipbnTelIriTgrpOk(PbString* tgrp) {
    PB_CHECK( tgrp );
    return pbStringLength(tgrp) > 0;
}

int sipbnTelIriTrunkContextOk(PbString* trunkContext) { return sipbnTelIriPhoneContextOk(trunkContext); }

New<PbString> sipbnTelIriRemoveVisualSeparators(PbString* pbs) {
    PB_CHECK( pbs );
    Ref<PbString> result = pbStringCreate();
    for (uint32_t ch : pb::chars(pbs))
        if (!isVisualSeparator(ch)) pbStringAppendChar(&result, ch);
    return result;
}

// Writing

New<PbString> sipbnTelIriEncode(SipbnTelIri* iri) {
    PB_CHECK( iri );
    Ref<PbString> text = pb::string("tel:");
    pbStringAppend(&text, iri->number);
    // ";" is not among the characters of the classifier, so a subaddress "a;b" is written as
    // "a%3Bb" and can't begin another parameter.
    if (iri->isub) appendParameter(&text, ";isub=", Ref(iri___PctEncodeWithClassifier(iri->isub, isTelParameterChar)));
    appendParameter(&text, ";ext=", iri->ext);
    appendContext(&text, ";phone-context=", iri->phoneContext);
    appendTrunkGroup(&text, iri->tgrp, iri->trunkContext);
    appendParameter(&text, ";", iri->otherParameters);
    return text;
}

// Reading. The value of a parameter is null when there is none that its field may hold.

static New<PbString> readEscapedValue(Cursor& cursor) {
    return unescapeNonEmpty(cursor.takeEscapedWhile(isTelParameterChar));
}

static New<PbString> readExtension(Cursor& cursor) {
    Chars digits = cursor.takeWhile(isPhoneDigit);
    return digits.empty() ? nullptr : stringOf(digits);
}

static New<PbString> readContext(Cursor& cursor) {
    Chars number = takeGlobalNumber(cursor);
    if (!number.empty()) return stringOf(number);

    Ref<PbString> name = stringOf(cursor.takeScanned(sipsn___SkipHostname));
    // Tested before the conversion, so that only a valid domain name reaches it.
    // "xn--bcher-kva.example" is then held as "bücher.example", and appendContext writes the ASCII
    // form again.
    if (!isContext(name)) return nullptr;
    name = inDnsIdnaDomainNameToUnicode(name);
    if (!isContext(name)) return nullptr;  // an "xn--" label can stand for anything
    return name;
}

// A null value leaves the field alone. So "ext=1;ext=2" ends with 2, while "ext=1;ext=x" keeps 1
// and puts "ext=x" among the other parameters.
static bool setValue(Ref<PbString> value, Ref<PbString>& field) {
    if (!value) return false;
    field = std::move(value);
    return true;
}

// False, with the cursor anywhere, for an unknown name and for a value that its field can't hold.
static bool readKnownParameter(Cursor& cursor, SipbnTelIri& iri) {
    if (cursor.acceptWord("isub=")) return setValue(readEscapedValue(cursor), iri.isub);
    if (cursor.acceptWord("ext=")) return setValue(readExtension(cursor), iri.ext);
    if (cursor.acceptWord("phone-context=")) return setValue(readContext(cursor), iri.phoneContext);
    if (cursor.acceptWord("tgrp=")) return setValue(readEscapedValue(cursor), iri.tgrp);
    if (cursor.acceptWord("trunk-context=")) return setValue(readContext(cursor), iri.trunkContext);
    return false;
}

static bool readParameter(Cursor& cursor, SipbnTelIri& iri) {
    Cursor start = cursor;
    if (readKnownParameter(cursor, iri)) return true;
    // The failed attempt may have moved past the name. Without going back, "ext=x" would be kept
    // as "x".
    cursor = start;
    return readOtherParameter(cursor, iri.otherParameters);
}

New<SipbnTelIri> sipbnTelIriTryDecode(PbString* pbs) {
    PB_CHECK( pbs );
    Cursor cursor(pb::chars(pbs));
    if (!sipsnIriOk(pbs) || !cursor.acceptWord("tel:")) return nullptr;
    Chars number = takeNumber(cursor);
    if (number.empty()) return nullptr;

    // What takeNumber took passes sipbnTelIriNumberOk, which asks the same function, so the check
    // in sipbnTelIriCreate can't end the process here.
    Ref<SipbnTelIri> iri = sipbnTelIriCreate(Ref(stringOf(number)));
    while (cursor.accept(';'))
        if (!readParameter(cursor, *iri)) return nullptr;
    // Whatever a parameter leaves unread refuses the whole text: in "tel:12;ext=3x" the extension
    // ends before "x", which is neither ";" nor the end.
    if (!cursor.isAtEnd()) return nullptr;
    return iri;
}
