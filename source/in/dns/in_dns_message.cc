#include "in/dns/in_dns_message.h"
#include "pb/object/pb_record.h"

struct InDnsMessage : pb::Object<InDnsMessage, in___sort_IN_DNS_MESSAGE> {
    int64_t id = 0;
    bool isQuery = true;
    int64_t operation = 0;
    int64_t response = 0;
    bool authoritativeAnswer = false;
    bool truncation = false;
    bool recursionDesired = false;
    bool recursionAvailable = false;
    Ref<PbVector> questions = pbVectorCreate();
    Ref<PbVector> answers = pbVectorCreate();
    Ref<PbVector> authorities = pbVectorCreate();
    Ref<PbVector> additionals = pbVectorCreate();
};

PB_DEFINE_TYPE(InDnsMessage, inDnsMessage, in, IN_DNS_MESSAGE);

New<InDnsMessage> inDnsMessageCreate() { return pb::make<InDnsMessage>(); }

New<InDnsMessage> inDnsMessageCreateFrom(InDnsMessage* source) {
    PB_CHECK( source );
    return pb::make<InDnsMessage>(*source);
}

PB_FIELD(inDnsMessage, msg, Id, id, id, id>=0 && id<=65535);
PB_GET(inDnsMessage, msg, IsQuery, isQuery);
PB_SET(inDnsMessage, msg, Query, isQuery, query);
PB_FIELD(inDnsMessage, msg, Operation, operation, operation, IN_DNS_OPERATION_OK( operation ));
PB_FIELD(inDnsMessage, msg, Response, response, response, IN_DNS_RESPONSE_OK( response ));
PB_FIELD(inDnsMessage, msg, AuthoritativeAnswer, authoritativeAnswer, authoritativeAnswer);
PB_FIELD(inDnsMessage, msg, Truncation, truncation, truncation);
PB_FIELD(inDnsMessage, msg, RecursionDesired, recursionDesired, recursionDesired);
PB_FIELD(inDnsMessage, msg, RecursionAvailable, recursionAvailable, recursionAvailable);

PB_GET(inDnsMessage, msg, QuestionVector, questions);

int64_t inDnsMessageQuestionLength(InDnsMessage* msg) { return pbVectorLength(Ref(inDnsMessageQuestionVector(msg))); }

New<InDnsQuestionRecord> inDnsMessageQuestionRecordAt(InDnsMessage* msg, int64_t idx) {
    PB_CHECK( msg );
    return pb::from<InDnsQuestionRecord>(pbVectorObjAt(msg->questions, idx));
}

void inDnsMessageSetQuestionVector(Ref<InDnsMessage>* msg, PbVector* questionVector) {
    PB_CHECK( pbVectorContainsOnly( questionVector, inDnsQuestionRecordSort() ) );
    PB_CHECK( pbVectorLength( questionVector ) <= 65535 );
    PB_EDIT( msg ).questions = questionVector;
}

PB_GET(inDnsMessage, msg, AnswerVector, answers);

int64_t inDnsMessageAnswerLength(InDnsMessage* msg) { return pbVectorLength(Ref(inDnsMessageAnswerVector(msg))); }

New<InDnsResourceRecord> inDnsMessageAnswerResourceRecordAt(InDnsMessage* msg, int64_t idx) {
    PB_CHECK( msg );
    return pb::from<InDnsResourceRecord>(pbVectorObjAt(msg->answers, idx));
}

void inDnsMessageSetAnswerVector(Ref<InDnsMessage>* msg, PbVector* answerVector) {
    PB_CHECK( pbVectorContainsOnly( answerVector, inDnsResourceRecordSort() ) );
    PB_CHECK( pbVectorLength( answerVector ) <= 65535 );
    PB_EDIT( msg ).answers = answerVector;
}

PB_GET(inDnsMessage, msg, AuthorityVector, authorities);

int64_t inDnsMessageAuthorityLength(InDnsMessage* msg) { return pbVectorLength(Ref(inDnsMessageAuthorityVector(msg))); }

New<InDnsResourceRecord> inDnsMessageAuthorityResourceRecordAt(InDnsMessage* msg, int64_t idx) {
    PB_CHECK( msg );
    return pb::from<InDnsResourceRecord>(pbVectorObjAt(msg->authorities, idx));
}

void inDnsMessageSetAuthorityVector(Ref<InDnsMessage>* msg, PbVector* authorityVector) {
    PB_CHECK( pbVectorContainsOnly( authorityVector, inDnsResourceRecordSort() ) );
    PB_CHECK( pbVectorLength( authorityVector ) <= 65535 );
    PB_EDIT( msg ).authorities = authorityVector;
}

PB_GET(inDnsMessage, msg, AdditionalVector, additionals);

int64_t inDnsMessageAdditionalLength(InDnsMessage* msg) {
    return pbVectorLength(Ref(inDnsMessageAdditionalVector(msg)));
}

New<InDnsResourceRecord> inDnsMessageAdditionalResourceRecordAt(InDnsMessage* msg, int64_t idx) {
    PB_CHECK( msg );
    return pb::from<InDnsResourceRecord>(pbVectorObjAt(msg->additionals, idx));
}

void inDnsMessageSetAdditionalVector(Ref<InDnsMessage>* msg, PbVector* additionalVector) {
    PB_CHECK( pbVectorContainsOnly( additionalVector, inDnsResourceRecordSort() ) );
    PB_CHECK( pbVectorLength( additionalVector ) <= 65535 );
    PB_EDIT( msg ).additionals = additionalVector;
}
