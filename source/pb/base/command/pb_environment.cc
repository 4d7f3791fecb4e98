#include "pb/base/command/pb_environment.h"
#include <algorithm>
#include <vector>
#include "pb/base/store/pb_store.h"
#include "pb/base/text/pb_format.h"
#include "pb/base/value/pb_vector.h"

namespace {
struct Variable {
    Ref<PbString> key;  // the case-folded name
    Ref<PbString> name;
    Ref<PbString> value;
};
}  // namespace

struct PbEnvironment : pb::Object<PbEnvironment, pb___sort_PB_ENVIRONMENT> {
    std::vector<Variable> variables;  // in the order of their keys

    // The index of the variable with this key, or the one at which it would be inserted.
    int64_t placeOf(const Ref<PbString>& key) const {
        auto isBefore = [](const Ref<PbString>& one, const Ref<PbString>& other) { return one < other; };
        return std::ranges::lower_bound(variables, key, isBefore, &Variable::key) - variables.begin();
    }

    bool isAt(int64_t place, PbString* key) const {
        return place < int64_t(variables.size()) && pbStringEquals(variables[size_t(place)].key, key);
    }
};

PB_DEFINE_TYPE(PbEnvironment, pbEnvironment, pb, PB_ENVIRONMENT);

static Ref<PbString> keyOf(PbString* name) {
    PB_CHECK( name );
    Ref<PbString> key = name;
    pbStringToCaseFold(&key);
    return key;
}

// The index of the variable, or -1.
static int64_t find(PbEnvironment* env, PbString* name) {
    PB_CHECK( env );
    Ref<PbString> key = keyOf(name);
    int64_t place = env->placeOf(key);
    return env->isAt(place, key) ? place : -1;
}

static void checkIndex(PbEnvironment* env, int64_t idx) {
    PB_CHECK( env );
    PB_CHECK( idx >= 0 );
    PB_CHECK( idx < pbEnvironmentVariablesLength( env ) );
}

static const Variable& at(PbEnvironment* env, int64_t idx) {
    checkIndex(env, idx);
    return env->variables[size_t(idx)];
}

New<PbEnvironment> pbEnvironmentCreate() { return pb::make<PbEnvironment>(); }

New<PbEnvironment> pbEnvironmentCreateFrom(PbEnvironment* source) {
    PB_CHECK( source );
    return pb::make<PbEnvironment>(*source);
}

int64_t pbEnvironmentVariablesLength(PbEnvironment* env) {
    PB_CHECK( env );
    return int64_t(env->variables.size());
}

New<PbString> pbEnvironmentVariableNameAt(PbEnvironment* env, int64_t idx) { return at(env, idx).name; }

New<PbString> pbEnvironmentVariableValueAt(PbEnvironment* env, int64_t idx) { return at(env, idx).value; }

New<PbString> pbEnvironmentVariable(PbEnvironment* env, PbString* name) {
    int64_t idx = find(env, name);
    return idx == -1 ? New<PbString>(nullptr) : pbEnvironmentVariableValueAt(env, idx);
}

int pbEnvironmentHasVariable(PbEnvironment* env, PbString* name) { return find(env, name) != -1; }

void pbEnvironmentSetVariable(Ref<PbEnvironment>* env, PbString* name, PbString* value) {
    PB_CHECK( value );
    Variable variable = {keyOf(name), name, value};
    PbEnvironment& edited = PB_EDIT( env );
    int64_t place = edited.placeOf(variable.key);
    if (edited.isAt(place, variable.key)) edited.variables[size_t(place)] = variable;
    else edited.variables.insert(edited.variables.begin() + place, variable);
}

void pbEnvironmentSetVariableValueAt(Ref<PbEnvironment>* env, int64_t idx, PbString* value) {
    PB_CHECK( value );
    PB_CHECK( env );
    checkIndex(*env, idx);
    PB_EDIT( env ).variables[size_t(idx)].value = value;
}

void pbEnvironmentDelVariable(Ref<PbEnvironment>* env, PbString* name) {
    PB_CHECK( env );
    int64_t idx = find(*env, name);
    if (idx != -1) pbEnvironmentDelVariableAt(env, idx);
}

void pbEnvironmentDelVariableAt(Ref<PbEnvironment>* env, int64_t idx) {
    PB_CHECK( env );
    checkIndex(*env, idx);
    auto& variables = PB_EDIT( env ).variables;
    variables.erase(variables.begin() + idx);
}

void pbEnvironmentClearVariables(Ref<PbEnvironment>* env) { PB_EDIT( env ).variables.clear(); }

void pbEnvironmentInclude(Ref<PbEnvironment>* env, PbEnvironment* source) {
    PB_CHECK( source );
    Ref<PbEnvironment> held = source;  // if this is *env, the second reference makes the edit copy it
    for (const Variable& variable : held->variables) pbEnvironmentSetVariable(env, variable.name, variable.value);
}

void pbEnvironmentCopyVariable(Ref<PbEnvironment>* env, PbEnvironment* source, PbString* name) {
    Ref<PbString> value = pbEnvironmentVariable(source, name);
    if (value) pbEnvironmentSetVariable(env, name, value);
    else pbEnvironmentDelVariable(env, name);
}

New<PbStore> pbEnvironmentStore(PbEnvironment* env) {
    PB_CHECK( env );
    Ref<PbStore> store = pbStoreCreateArray();
    for (const Variable& variable : env->variables) {
        Ref<PbStore> member = pbStoreCreate();
        pbStoreSetValueCstr(&member, "name", -1, variable.name);
        pbStoreSetValueCstr(&member, "value", -1, variable.value);
        pbStoreAppendStore(&store, member);
    }
    return store;
}

New<PbEnvironment> pbEnvironmentRestore(PbStore* store) {
    PB_CHECK( store );
    Ref<PbEnvironment> env = pbEnvironmentCreate();
    for (const auto& member : pb::members(store)) {
        if (!member.store) continue;
        Ref<PbString> name = pbStoreValueCstr(member.store, "name", -1);
        Ref<PbString> value = pbStoreValueCstr(member.store, "value", -1);
        if (name && value) pbEnvironmentSetVariable(&env, name, value);
    }
    return env;
}

New<PbVector> pbEnvironmentConvertToStringVector(PbEnvironment* env) {
    PB_CHECK( env );
    Ref<PbVector> vec = pbVectorCreate();
    for (const Variable& variable : env->variables)
        pbVectorAppendString(&vec, Ref(pb::format("%s=%s", variable.name, variable.value)));
    return vec;
}

New<PbEnvironment> pbEnvironmentConvertFromStringVector(PbVector* vec) {
    PB_CHECK( vec );
    PB_CHECK( pbVectorContainsOnly( vec, pbStringSort() ) );
    Ref<PbEnvironment> env = pbEnvironmentCreate();
    for (PbString* text : pb::elements<PbString>(vec)) {
        int64_t sign = pbStringFindChar(text, 0, '=');
        if (sign == -1) continue;
        Ref<PbString> name = pbStringCreateFromLeading(text, sign);
        pbStringTrim(&name);
        pbEnvironmentSetVariable(&env, name, Ref(pbStringCreateFromOuter(text, 0, sign + 1)));
    }
    return env;
}

New<PbString> pbEnvironmentVariableCstr(PbEnvironment* env, const char* name, int64_t length) {
    return pbEnvironmentVariable(env, Ref(pbStringCreateFromCstr(name, length)));
}

New<PbString> pbEnvironmentVariableWcstr(PbEnvironment* env, const wchar_t* name, int64_t length) {
    return pbEnvironmentVariable(env, Ref(pbStringCreateFromWcstr(name, length)));
}

int pbEnvironmentHasVariableCstr(PbEnvironment* env, const char* name, int64_t length) {
    return pbEnvironmentHasVariable(env, Ref(pbStringCreateFromCstr(name, length)));
}

int pbEnvironmentHasVariableWcstr(PbEnvironment* env, const wchar_t* name, int64_t length) {
    return pbEnvironmentHasVariable(env, Ref(pbStringCreateFromWcstr(name, length)));
}

void pbEnvironmentSetVariableCstr(Ref<PbEnvironment>* env, const char* name, int64_t length, PbString* value) {
    pbEnvironmentSetVariable(env, Ref(pbStringCreateFromCstr(name, length)), value);
}

void pbEnvironmentSetVariableWcstr(Ref<PbEnvironment>* env, const wchar_t* name, int64_t length, PbString* value) {
    pbEnvironmentSetVariable(env, Ref(pbStringCreateFromWcstr(name, length)), value);
}

void pbEnvironmentDelVariableCstr(Ref<PbEnvironment>* env, const char* name, int64_t length) {
    pbEnvironmentDelVariable(env, Ref(pbStringCreateFromCstr(name, length)));
}

void pbEnvironmentDelVariableWcstr(Ref<PbEnvironment>* env, const wchar_t* name, int64_t length) {
    pbEnvironmentDelVariable(env, Ref(pbStringCreateFromWcstr(name, length)));
}

void pbEnvironmentCopyVariableCstr(Ref<PbEnvironment>* env, PbEnvironment* source, const char* name, int64_t length) {
    pbEnvironmentCopyVariable(env, source, Ref(pbStringCreateFromCstr(name, length)));
}

void pbEnvironmentCopyVariableWcstr(Ref<PbEnvironment>* env, PbEnvironment* source, const wchar_t* name,
                                    int64_t length) {
    pbEnvironmentCopyVariable(env, source, Ref(pbStringCreateFromWcstr(name, length)));
}
