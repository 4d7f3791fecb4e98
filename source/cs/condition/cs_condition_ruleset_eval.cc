#include "cs/condition/cs_condition_ruleset_eval.h"
#include <algorithm>
#include <deque>
#include <vector>
#include "cs/module/cs_module_table.h"
#include "cs/object/cs_object.h"
#include "cs/object/cs_object_observer.h"
#include "cs/status/cs_status.h"
#include "pb/base/sync/pb_alert.h"
#include "pb/base/sync/pb_signalable.h"
#include "pb/base/text/pb_format.h"
#include "pb/base/text/pb_string.h"

static bool readWhole(PbString* text, bool& value) {
    int truth = false;
    int64_t count = 0;
    if (!pbStringScanBool(text, 0, -1, PB_TRUE, &truth, &count) || count != pbStringLength(text)) return false;
    value = truth;
    return true;
}

static bool readWhole(PbString* text, int64_t& value) { return pb::isInt(text, -1, &value); }

template <class T> static bool readItem(CsStatusItem* item, T& value) {
    switch (csStatusItemType(item)) {
        case CS_STATUS_ITEM_TYPE_BOOL: value = csStatusItemBoolValue(item); return true;
        case CS_STATUS_ITEM_TYPE_INT: value = T(csStatusItemIntValue(item)); return true;
        case CS_STATUS_ITEM_TYPE_STRING: return readWhole(Ref(csStatusItemStringValue(item)), value);
        default: return false;
    }
}

namespace {
// A module or object whose status is read. For an operand that has only a default value, all fields are null.
struct Source {
    Ref<PbModule> module;
    Ref<PbString> name;  // of an object
    Ref<CsObjectObserver> observer;
    Ref<PbObj> object;
    Ref<CsStatus> status;

    bool isSameAs(const Source& other) const {
        return module == other.module && (name <=> other.name) == 0 && (name || object == other.object);
    }

    void update(PbSignalable* signalable);
    void drop(PbSignalable* signalable);
};

struct Operand {
    Source* source = nullptr;
    Ref<PbString> itemName;
    Ref<PbString> defaultValue = pbStringCreate();

    template <class T> T value() const {
        T value{};
        Ref<CsStatusItem> item;
        if (source && source->status && itemName)
            item = csStatusItemsItem(Ref(csStatusItems(source->status)), itemName);
        if (item && readItem(item, value)) return value;
        return readWhole(defaultValue, value) ? value : T{};
    }
};

struct Rule {
    int64_t op;
    Operand a;
    Operand b;

    bool isTrue() const;
};
}  // namespace

void Source::update(PbSignalable* signalable) {
    if (observer) {
        csObjectObserverUpdateAddSignalable(observer, signalable);
        Ref<PbObj> found = csObjectObserverObject(observer);
        if (found != object) drop(signalable);
        object = found;
    }
    if (status && csStatusEnd(status)) drop(signalable);
    if (!status && module) status = csModuleStatusByModule(module);
    if (!status && object) status = csObjectStatus(object);
}

void Source::drop(PbSignalable* signalable) {
    if (status) csStatusUpdateDelSignalable(status, signalable);
    status = nullptr;
}

bool Rule::isTrue() const {
    if (op == CS_CONDITION_RULE_OPERATOR_BOOL_EQ) return a.value<bool>() == b.value<bool>();
    if (op == CS_CONDITION_RULE_OPERATOR_BOOL_NEQ) return a.value<bool>() != b.value<bool>();
    int64_t x = a.value<int64_t>();
    int64_t y = b.value<int64_t>();
    switch (op) {
        case CS_CONDITION_RULE_OPERATOR_INT_LT: return x < y;
        case CS_CONDITION_RULE_OPERATOR_INT_LTEQ: return x <= y;
        case CS_CONDITION_RULE_OPERATOR_INT_EQ: return x == y;
        case CS_CONDITION_RULE_OPERATOR_INT_NEQ: return x != y;
        case CS_CONDITION_RULE_OPERATOR_INT_GTEQ: return x >= y;
        default: return x > y;
    }
}

struct CsConditionRulesetEval : pb::Object<CsConditionRulesetEval, cs___sort_CS___CONDITION_RULESET_EVAL> {
    Ref<CsConditionRuleset> ruleset;
    std::deque<Source> sources;  // a deque, because operands point to its elements
    std::vector<Rule> rules;
    Ref<PbAlert> outOfDate = pbAlertCreate();
    Ref<PbSignalable> signalable = pbSignalableCreateWithAlert(outOfDate);
    bool value = false;

    explicit CsConditionRulesetEval(CsConditionRuleset* ruleset);

    ~CsConditionRulesetEval() {
        for (Source& source : sources) source.drop(signalable);
    }

    Operand operandOf(CsConditionRuleOperand* opr);
    Source* sourceOf(CsConditionRuleOperand* opr);
    bool evaluate() const;
};

PB_DEFINE_TYPE(CsConditionRulesetEval, cs___ConditionRulesetEval, cs, CS___CONDITION_RULESET_EVAL);

CsConditionRulesetEval::CsConditionRulesetEval(CsConditionRuleset* ruleset) : ruleset(ruleset) {
    for (int64_t i = 0; i < csConditionRulesetRulesLength(ruleset); ++i) {
        Ref<CsConditionRule> rule = csConditionRulesetRuleAt(ruleset, i);
        rules.push_back({csConditionRuleOperator(rule), operandOf(Ref(csConditionRuleOperandA(rule))),
                         operandOf(Ref(csConditionRuleOperandB(rule)))});
    }
}

Operand CsConditionRulesetEval::operandOf(CsConditionRuleOperand* opr) {
    if (!opr) return {};
    return {sourceOf(opr), csConditionRuleOperandStatusItemName(opr), csConditionRuleOperandDefaultValue(opr)};
}

static New<PbModule> moduleOf(PbString* moduleName) {
    Ref<CsModuleRecord> rec = cs___ModuleTableRecordByModuleName(moduleName);
    return rec ? cs___ModuleRecordModule(rec) : nullptr;
}

// The first that is given counts, even when it leads nowhere.
Source* CsConditionRulesetEval::sourceOf(CsConditionRuleOperand* opr) {
    Source source;
    if (csConditionRuleOperandHasModule(opr)) source.module = csConditionRuleOperandModule(opr);
    else if (csConditionRuleOperandHasModuleName(opr))
        source.module = moduleOf(Ref(csConditionRuleOperandModuleName(opr)));
    else if (csConditionRuleOperandHasObject(opr)) source.object = csConditionRuleOperandObject(opr);
    else source.name = csConditionRuleOperandObjectName(opr);

    for (Source& known : sources)
        if (known.isSameAs(source)) return &known;
    if (source.name) {
        source.observer = csObjectObserverCreate();
        csObjectObserverSetObservedName(source.observer, source.name);
    }
    return &sources.emplace_back(std::move(source));
}

bool CsConditionRulesetEval::evaluate() const {
    auto isTrue = [](const Rule& rule) { return rule.isTrue(); };
    switch (csConditionRulesetOperator(ruleset)) {
        case CS_CONDITION_RULESET_OPERATOR_AND: return std::ranges::all_of(rules, isTrue);
        case CS_CONDITION_RULESET_OPERATOR_OR: return std::ranges::any_of(rules, isTrue);
        case CS_CONDITION_RULESET_OPERATOR_NAND: return !std::ranges::all_of(rules, isTrue);
        case CS_CONDITION_RULESET_OPERATOR_NOR: return std::ranges::none_of(rules, isTrue);
        default: return std::ranges::count_if(rules, isTrue) == 1;
    }
}

New<CsConditionRulesetEval> cs___ConditionRulesetEvalCreate(CsConditionRuleset* rs) {
    PB_CHECK( rs );
    Ref<CsConditionRulesetEval> eval = pb::make<CsConditionRulesetEval>(rs);
    cs___ConditionRulesetEvalUpdate(eval);
    return eval;
}

New<CsConditionRuleset> cs___ConditionRulesetEvalRuleset(CsConditionRulesetEval* eval) {
    PB_CHECK( eval );
    return eval->ruleset;
}

int cs___ConditionRulesetEvalOutOfDate(CsConditionRulesetEval* eval) {
    PB_CHECK( eval );
    return pbAlertIsSet(eval->outOfDate);
}

void cs___ConditionRulesetEvalOutOfDateAddAlertable(CsConditionRulesetEval* eval, PbAlertable* alertable) {
    PB_CHECK( eval );
    pbAlertAddAlertable(eval->outOfDate, alertable);
}

void cs___ConditionRulesetEvalOutOfDateDelAlertable(CsConditionRulesetEval* eval, PbAlertable* alertable) {
    PB_CHECK( eval );
    pbAlertDelAlertable(eval->outOfDate, alertable);
}

int cs___ConditionRulesetEvalUpdate(CsConditionRulesetEval* eval) {
    PB_CHECK( eval );
    pbAlertUnset(eval->outOfDate);  // first: what changes from here on sets it again
    for (Source& source : eval->sources) source.update(eval->signalable);

    // A loop of its own, because two sources may share a status, and one may just have unregistered from it.
    for (Source& source : eval->sources)
        if (source.status) csStatusUpdateAddSignalable(source.status, eval->signalable);
    eval->value = eval->evaluate();
    return eval->value;
}

int cs___ConditionRulesetEvalValue(CsConditionRulesetEval* eval) {
    PB_CHECK( eval );
    return eval->value;
}
