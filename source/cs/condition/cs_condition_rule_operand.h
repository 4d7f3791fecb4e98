// Where a rule takes a value from: a status item of a module or of a configured object, given directly or by name. The
// first that is set counts, in this order. Without any, or when there is no such item, the default value counts.
#pragma once
#include "pb/object/pb_module.h"

struct PbStore;

extern "C" {
PB_TYPE(CsConditionRuleOperand, csConditionRuleOperand, cs, CS_CONDITION_RULE_OPERAND);
New<CsConditionRuleOperand> csConditionRuleOperandCreate();
New<CsConditionRuleOperand> csConditionRuleOperandCreateFrom(CsConditionRuleOperand* source);
New<PbStore> csConditionRuleOperandStore(CsConditionRuleOperand* opr);  // without what is given directly
New<CsConditionRuleOperand> csConditionRuleOperandRestore(PbStore* store);

New<PbModule> csConditionRuleOperandModule(CsConditionRuleOperand* opr);
int csConditionRuleOperandHasModule(CsConditionRuleOperand* opr);
void csConditionRuleOperandSetModule(CsConditionRuleOperand** opr, PbModule* module);
void csConditionRuleOperandDelModule(CsConditionRuleOperand** opr);
New<PbString> csConditionRuleOperandModuleName(CsConditionRuleOperand* opr);
int csConditionRuleOperandHasModuleName(CsConditionRuleOperand* opr);
void csConditionRuleOperandSetModuleName(CsConditionRuleOperand** opr, PbString* moduleName);
void csConditionRuleOperandDelModuleName(CsConditionRuleOperand** opr);
New<PbObj> csConditionRuleOperandObject(CsConditionRuleOperand* opr);
int csConditionRuleOperandHasObject(CsConditionRuleOperand* opr);
void csConditionRuleOperandSetObject(CsConditionRuleOperand** opr, PbObj* object);
void csConditionRuleOperandDelObject(CsConditionRuleOperand** opr);
New<PbString> csConditionRuleOperandObjectName(CsConditionRuleOperand* opr);
int csConditionRuleOperandHasObjectName(CsConditionRuleOperand* opr);
void csConditionRuleOperandSetObjectName(CsConditionRuleOperand** opr, PbString* objectName);
void csConditionRuleOperandDelObjectName(CsConditionRuleOperand** opr);
New<PbString> csConditionRuleOperandStatusItemName(CsConditionRuleOperand* opr);
int csConditionRuleOperandHasStatusItemName(CsConditionRuleOperand* opr);
void csConditionRuleOperandSetStatusItemName(CsConditionRuleOperand** opr, PbString* statusItemName);
void csConditionRuleOperandDelStatusItemName(CsConditionRuleOperand** opr);
New<PbString> csConditionRuleOperandDefaultValue(CsConditionRuleOperand* opr);
void csConditionRuleOperandSetDefaultValue(CsConditionRuleOperand** opr, PbString* defaultValue);
}
