#include "in/dns/in_dns_question_record.h"
#include "in/dns/in_dns_unchecked.h"
#include "in/name/in_dns_idna.h"
#include "pb/object/pb_record.h"

struct InDnsQuestionRecord : pb::Object<InDnsQuestionRecord, in___sort_IN_DNS_QUESTION_RECORD> {
    Ref<PbString> name;
    int64_t qtype = 0;
    int64_t qclass = 0;
};

PB_DEFINE_TYPE(InDnsQuestionRecord, inDnsQuestionRecord, in, IN_DNS_QUESTION_RECORD);

Ref<InDnsQuestionRecord> in::unchecked::createQuestion(PbString* optionalName, int64_t type, int64_t cls) {
    Ref<InDnsQuestionRecord> qr = pb::make<InDnsQuestionRecord>();
    qr->name = optionalName;
    qr->qtype = type;
    qr->qclass = cls;
    return qr;
}

New<InDnsQuestionRecord> inDnsQuestionRecordCreate(PbString* optionalIdn, int64_t qtype, int64_t qclass) {
    PB_CHECK( !optionalIdn || inDnsIdnaDomainNameOk( optionalIdn ) );
    PB_CHECK( IN_DNS_RECORD_TYPE_OK( qtype ) );
    PB_CHECK( IN_DNS_RECORD_CLASS_OK( qclass ) );
    return in::unchecked::createQuestion(optionalIdn, qtype, qclass);
}

New<InDnsQuestionRecord> inDnsQuestionRecordCreateFrom(InDnsQuestionRecord* source) {
    PB_CHECK( source );
    return pb::make<InDnsQuestionRecord>(*source);
}

PB_OPTIONAL(inDnsQuestionRecord, qr, Name, name, idn, inDnsIdnaDomainNameOk( idn ));
PB_FIELD(inDnsQuestionRecord, qr, Type, qtype, qtype, IN_DNS_RECORD_TYPE_OK( qtype ));
PB_FIELD(inDnsQuestionRecord, qr, Class, qclass, qclass, IN_DNS_RECORD_CLASS_OK( qclass ));
