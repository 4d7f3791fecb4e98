// Where a rule takes a value from: a status item of a module or of a configured object. Of module, module name, object
// and object name, the first that is set counts, even if it leads nowhere. The default value counts when there is no
// such item, or the item can't be read as the boolean or integer that the rule needs.
//
// A value: any thread may read it, and a function that changes it makes a copy first if others hold it too. What is not
// set reads as null. Setting an invalid name ends the process.
#pragma once
#include "pb/object/pb_module.h"

struct PbStore;

extern "C" {
PB_TYPE(CsConditionRuleOperand, csConditionRuleOperand, cs, CS_CONDITION_RULE_OPERAND);
New<CsConditionRuleOperand> csConditionRuleOperandCreate();
New<CsConditionRuleOperand> csConditionRuleOperandCreateFrom(CsConditionRuleOperand* source);

// A module or object that is given directly is not stored. Restore ignores invalid names.
New<PbStore> csConditionRuleOperandStore(CsConditionRuleOperand* opr);
New<CsConditionRuleOperand> csConditionRuleOperandRestore(PbStore* store);

New<PbModule> csConditionRuleOperandModule(CsConditionRuleOperand* opr);
int csConditionRuleOperandHasModule(CsConditionRuleOperand* opr);
void csConditionRuleOperandSetModule(Ref<CsConditionRuleOperand>* opr, PbModule* module);
void csConditionRuleOperandDelModule(Ref<CsConditionRuleOperand>* opr);
New<PbString> csConditionRuleOperandModuleName(CsConditionRuleOperand* opr);
int csConditionRuleOperandHasModuleName(CsConditionRuleOperand* opr);
void csConditionRuleOperandSetModuleName(Ref<CsConditionRuleOperand>* opr, PbString* moduleName);
void csConditionRuleOperandDelModuleName(Ref<CsConditionRuleOperand>* opr);
New<PbObj> csConditionRuleOperandObject(CsConditionRuleOperand* opr);
int csConditionRuleOperandHasObject(CsConditionRuleOperand* opr);
void csConditionRuleOperandSetObject(Ref<CsConditionRuleOperand>* opr, PbObj* object);
void csConditionRuleOperandDelObject(Ref<CsConditionRuleOperand>* opr);
New<PbString> csConditionRuleOperandObjectName(CsConditionRuleOperand* opr);
int csConditionRuleOperandHasObjectName(CsConditionRuleOperand* opr);
void csConditionRuleOperandSetObjectName(Ref<CsConditionRuleOperand>* opr, PbString* objectName);
void csConditionRuleOperandDelObjectName(Ref<CsConditionRuleOperand>* opr);

New<PbString> csConditionRuleOperandStatusItemName(CsConditionRuleOperand* opr);
int csConditionRuleOperandHasStatusItemName(CsConditionRuleOperand* opr);
void csConditionRuleOperandSetStatusItemName(Ref<CsConditionRuleOperand>* opr, PbString* statusItemName);
void csConditionRuleOperandDelStatusItemName(Ref<CsConditionRuleOperand>* opr);

// Never null, and empty at first. A text that is not a boolean or an integer, as needed, counts as false or 0.
New<PbString> csConditionRuleOperandDefaultValue(CsConditionRuleOperand* opr);
void csConditionRuleOperandSetDefaultValue(Ref<CsConditionRuleOperand>* opr, PbString* defaultValue);
}
