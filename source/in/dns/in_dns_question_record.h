// A question of a DNS message. A value: any thread may read it, and a setter copies it first when others hold it too.
// An invalid domain name, and a type or class outside 0..65535, end the process.
#pragma once
#include "in/dns/in_dns_record_type.h"
#include "pb/object/pb_object.h"

extern "C" {
PB_TYPE(InDnsQuestionRecord, inDnsQuestionRecord, in, IN_DNS_QUESTION_RECORD);
New<InDnsQuestionRecord> inDnsQuestionRecordCreate(PbString* optionalIdn, int64_t qtype, int64_t qclass);
New<InDnsQuestionRecord> inDnsQuestionRecordCreateFrom(InDnsQuestionRecord* source);

New<PbString> inDnsQuestionRecordName(InDnsQuestionRecord* qr);  // null for the root
int inDnsQuestionRecordHasName(InDnsQuestionRecord* qr);
void inDnsQuestionRecordSetName(Ref<InDnsQuestionRecord>* qr, PbString* idn);
void inDnsQuestionRecordDelName(Ref<InDnsQuestionRecord>* qr);

int64_t inDnsQuestionRecordType(InDnsQuestionRecord* qr);
void inDnsQuestionRecordSetType(Ref<InDnsQuestionRecord>* qr, int64_t qtype);
int64_t inDnsQuestionRecordClass(InDnsQuestionRecord* qr);
void inDnsQuestionRecordSetClass(Ref<InDnsQuestionRecord>* qr, int64_t qclass);
}
