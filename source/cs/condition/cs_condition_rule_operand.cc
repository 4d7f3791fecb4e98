#include "cs/condition/cs_condition_rule_operand.h"
#include "cs/object/cs_object_record.h"
#include "pb/base/store/pb_store.h"
#include "pb/base/text/pb_name.h"
#include "pb/base/text/pb_string.h"

struct CsConditionRuleOperand : pb::Object<CsConditionRuleOperand, cs___sort_CS_CONDITION_RULE_OPERAND> {
    Ref<PbModule> module;
    Ref<PbString> moduleName;
    Ref<PbObj> object;
    Ref<PbString> objectName;
    Ref<PbString> statusItemName;
    Ref<PbString> defaultValue = pbStringCreate();
};

PB_DEFINE_TYPE(CsConditionRuleOperand, csConditionRuleOperand, cs, CS_CONDITION_RULE_OPERAND);

New<CsConditionRuleOperand> csConditionRuleOperandCreate() { return pb::make<CsConditionRuleOperand>(); }

New<CsConditionRuleOperand> csConditionRuleOperandCreateFrom(CsConditionRuleOperand* source) {
    PB_CHECK( source );
    return pb::make<CsConditionRuleOperand>(*source);
}

New<PbStore> csConditionRuleOperandStore(CsConditionRuleOperand* opr) {
    PB_CHECK( opr );
    Ref<PbStore> store = pbStoreCreate();
    pb::put(&store, "moduleName", opr->moduleName);
    pb::put(&store, "objectName", opr->objectName);
    pb::put(&store, "statusItemName", opr->statusItemName);
    pb::put(&store, "defaultValue", opr->defaultValue);
    return store;
}

New<CsConditionRuleOperand> csConditionRuleOperandRestore(PbStore* store) {
    PB_CHECK( store );
    Ref<CsConditionRuleOperand> opr = csConditionRuleOperandCreate();
    pb::take(store, "moduleName", opr->moduleName, pbModuleNameOk);
    pb::take(store, "objectName", opr->objectName, [](PbString* name) { return csObjectRecordNameOk(name); });
    pb::take(store, "statusItemName", opr->statusItemName,
             [](PbString* name) { return pbNameCamelCaseOk(name, PB_TRUE); });
    pb::take(store, "defaultValue", opr->defaultValue);
    return opr;
}

PB_OPTIONAL(csConditionRuleOperand, opr, Module, module, module, module);
PB_OPTIONAL(csConditionRuleOperand, opr, ModuleName, moduleName, moduleName, pbModuleNameOk( moduleName ));
PB_OPTIONAL(csConditionRuleOperand, opr, Object, object, object, object);
PB_OPTIONAL(csConditionRuleOperand, opr, ObjectName, objectName, objectName, csObjectRecordNameOk( objectName ));
PB_GET(csConditionRuleOperand, opr, StatusItemName, statusItemName);
PB_PRESENCE(csConditionRuleOperand, opr, StatusItemName, statusItemName);

void csConditionRuleOperandSetStatusItemName(Ref<CsConditionRuleOperand>* opr, PbString* statusItemName) {
    PB_CHECK( pbNameCamelCaseOk( statusItemName, PB_TRUE ) );
    PB_EDIT( opr ).statusItemName = statusItemName;
}

PB_FIELD(csConditionRuleOperand, opr, DefaultValue, defaultValue, defaultValue, defaultValue);
