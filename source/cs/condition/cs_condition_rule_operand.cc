#include "cs/condition/cs_condition_rule_operand.h"
#include "cs/object/cs_object_record.h"
#include "pb/base/store/pb_store_fields.h"
#include "pb/base/text/pb_name.h"
#include "pb/base/text/pb_string.h"

struct CsConditionRuleOperand : pb::Object<CsConditionRuleOperand, cs___sort_CS_CONDITION_RULE_OPERAND> {
    Ref<PbModule> module;
    Ref<PbString> moduleName;
    Ref<PbObj> object;
    Ref<PbString> objectName;
    Ref<PbString> statusItemName;
    Ref<PbString> defaultValue = pbStringCreate();

    void eachField(auto with) {
        with("moduleName", moduleName, pbModuleNameOk);
        with("objectName", objectName, [](PbString* name) { return csObjectRecordNameOk(name); });
        with("statusItemName", statusItemName, [](PbString* name) { return pbNameCamelCaseOk(name, PB_TRUE); });
        with("defaultValue", defaultValue);
    }
};

PB_DEFINE_TYPE(CsConditionRuleOperand, csConditionRuleOperand, cs, CS_CONDITION_RULE_OPERAND);

New<CsConditionRuleOperand> csConditionRuleOperandCreate() { return pb::make<CsConditionRuleOperand>(); }

New<CsConditionRuleOperand> csConditionRuleOperandCreateFrom(CsConditionRuleOperand* source) {
    PB_CHECK( source );
    return pb::make<CsConditionRuleOperand>(*source);
}

New<PbStore> csConditionRuleOperandStore(CsConditionRuleOperand* opr) {
    PB_CHECK( opr );
    return pb::storeFields(opr);
}

New<CsConditionRuleOperand> csConditionRuleOperandRestore(PbStore* store) {
    return pb::restoreFields<CsConditionRuleOperand>(store);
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
