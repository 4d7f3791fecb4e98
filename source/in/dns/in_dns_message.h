// A DNS message (RFC 1035): its header and four sections of records. A value: any thread may read it, and a setter
// copies it first when others hold it too. A number outside its range, an index without an element, and a section with
// an element of the wrong sort or with more than 65535 elements end the process.
#pragma once
#include "in/dns/in_dns_question_record.h"
#include "in/dns/in_dns_resource_record.h"

constexpr bool IN_DNS_OPERATION_OK(int64_t operation) { return operation >= 0 && operation <= 15; }

constexpr bool IN_DNS_RESPONSE_OK(int64_t response) { return response >= 0 && response <= 15; }

extern "C" {
PB_TYPE(InDnsMessage, inDnsMessage, in, IN_DNS_MESSAGE);
New<InDnsMessage> inDnsMessageCreate();  // a query with empty sections, and all else 0
New<InDnsMessage> inDnsMessageCreateFrom(InDnsMessage* source);

int64_t inDnsMessageId(InDnsMessage* msg);  // 0..65535
void inDnsMessageSetId(Ref<InDnsMessage>* msg, int64_t id);
int inDnsMessageIsQuery(InDnsMessage* msg);  // the opposite of the QR bit
void inDnsMessageSetQuery(Ref<InDnsMessage>* msg, int query);
int64_t inDnsMessageOperation(InDnsMessage* msg);  // OPCODE
void inDnsMessageSetOperation(Ref<InDnsMessage>* msg, int64_t operation);
int64_t inDnsMessageResponse(InDnsMessage* msg);  // RCODE
void inDnsMessageSetResponse(Ref<InDnsMessage>* msg, int64_t response);

int inDnsMessageAuthoritativeAnswer(InDnsMessage* msg);
void inDnsMessageSetAuthoritativeAnswer(Ref<InDnsMessage>* msg, int authoritativeAnswer);
int inDnsMessageTruncation(InDnsMessage* msg);
void inDnsMessageSetTruncation(Ref<InDnsMessage>* msg, int truncation);
int inDnsMessageRecursionDesired(InDnsMessage* msg);
void inDnsMessageSetRecursionDesired(Ref<InDnsMessage>* msg, int recursionDesired);
int inDnsMessageRecursionAvailable(InDnsMessage* msg);
void inDnsMessageSetRecursionAvailable(Ref<InDnsMessage>* msg, int recursionAvailable);

int64_t inDnsMessageQuestionLength(InDnsMessage* msg);
New<InDnsQuestionRecord> inDnsMessageQuestionRecordAt(InDnsMessage* msg, int64_t idx);
New<PbVector> inDnsMessageQuestionVector(InDnsMessage* msg);
void inDnsMessageSetQuestionVector(Ref<InDnsMessage>* msg, PbVector* questionVector);

int64_t inDnsMessageAnswerLength(InDnsMessage* msg);
New<InDnsResourceRecord> inDnsMessageAnswerResourceRecordAt(InDnsMessage* msg, int64_t idx);
New<PbVector> inDnsMessageAnswerVector(InDnsMessage* msg);
void inDnsMessageSetAnswerVector(Ref<InDnsMessage>* msg, PbVector* answerVector);

int64_t inDnsMessageAuthorityLength(InDnsMessage* msg);
New<InDnsResourceRecord> inDnsMessageAuthorityResourceRecordAt(InDnsMessage* msg, int64_t idx);
New<PbVector> inDnsMessageAuthorityVector(InDnsMessage* msg);
void inDnsMessageSetAuthorityVector(Ref<InDnsMessage>* msg, PbVector* authorityVector);

int64_t inDnsMessageAdditionalLength(InDnsMessage* msg);
New<InDnsResourceRecord> inDnsMessageAdditionalResourceRecordAt(InDnsMessage* msg, int64_t idx);
New<PbVector> inDnsMessageAdditionalVector(InDnsMessage* msg);
void inDnsMessageSetAdditionalVector(Ref<InDnsMessage>* msg, PbVector* additionalVector);
}
