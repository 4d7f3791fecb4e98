#include "pb/base/command/pb_tool_switch.h"
#include <map>
#include "pb/base/text/pb_format.h"
#include "pb/base/text/pb_string.h"
#include "pb/base/value/pb_vector.h"
#include "pb/io/pb_message_sink.h"

struct PbToolSwitch : pb::Object<PbToolSwitch, pb___sort_PB_TOOL_SWITCH> {
    std::map<Ref<PbString>, PbToolSwitchFunc> tools;
};

PB_DEFINE_TYPE(PbToolSwitch, pbToolSwitch, pb, PB_TOOL_SWITCH);

New<PbToolSwitch> pbToolSwitchCreate() { return pb::make<PbToolSwitch>(); }

New<PbToolSwitch> pbToolSwitchCreateFrom(PbToolSwitch* ts) {
    PB_CHECK( ts );
    return pb::make<PbToolSwitch>(*ts);
}

void pbToolSwitchSetTool(Ref<PbToolSwitch>* ts, PbString* name, PbToolSwitchFunc optionalFunc) {
    PB_CHECK( name );
    PB_EDIT( ts ).tools[name] = optionalFunc;
}

void pbToolSwitchSetToolCstr(Ref<PbToolSwitch>* ts, const char* name, int64_t length, PbToolSwitchFunc optionalFunc) {
    pbToolSwitchSetTool(ts, Ref(pbStringCreateFromCstr(name, length)), optionalFunc);
}

void pbToolSwitchSetToolWcstr(Ref<PbToolSwitch>* ts, const wchar_t* name, int64_t length,
                              PbToolSwitchFunc optionalFunc) {
    pbToolSwitchSetTool(ts, Ref(pbStringCreateFromWcstr(name, length)), optionalFunc);
}

void pbToolSwitchDelTool(Ref<PbToolSwitch>* ts, PbString* name) {
    PB_CHECK( name );
    PB_EDIT( ts ).tools.erase(name);
}

void pbToolSwitchDelToolCstr(Ref<PbToolSwitch>* ts, const char* name, int64_t length) {
    pbToolSwitchDelTool(ts, Ref(pbStringCreateFromCstr(name, length)));
}

void pbToolSwitchDelToolWcstr(Ref<PbToolSwitch>* ts, const wchar_t* name, int64_t length) {
    pbToolSwitchDelTool(ts, Ref(pbStringCreateFromWcstr(name, length)));
}

int pbToolSwitchHasTool(PbToolSwitch* ts, PbString* name) {
    PB_CHECK( ts );
    PB_CHECK( name );
    return ts->tools.contains(name);
}

int pbToolSwitchHasToolCstr(PbToolSwitch* ts, const char* name, int64_t length) {
    return pbToolSwitchHasTool(ts, Ref(pbStringCreateFromCstr(name, length)));
}

int pbToolSwitchHasToolWcstr(PbToolSwitch* ts, const wchar_t* name, int64_t length) {
    return pbToolSwitchHasTool(ts, Ref(pbStringCreateFromWcstr(name, length)));
}

New<PbVector> pbToolSwitchToolsVector(PbToolSwitch* ts) {
    PB_CHECK( ts );
    Ref<PbVector> names = pbVectorCreate();
    for (const auto& [name, func] : ts->tools) pbVectorAppendString(&names, name);
    return names;
}

static int refuse(PbToolSwitch* ts, PbMessageSink* out, Ref<PbString> reason) {
    pbMessageSinkWrite(out, PB_MESSAGE_LEVEL_ERROR, nullptr, reason);
    if (!ts->tools.empty())
        pbMessageSinkWriteFormatCstr(out, PB_MESSAGE_LEVEL_NORMAL, nullptr, "%~o", -1, pbToolSwitchToolsVector(ts));
    return false;
}

int pbToolSwitchRunTool(PbToolSwitch* ts, PbVector* argv, PbMessageSink* out, void* userData) {
    PB_CHECK( ts );
    PB_CHECK( argv );
    PB_CHECK( out );
    if (!pbVectorLength(argv)) return refuse(ts, out, pb::string("missing argument"));
    Ref<PbString> name = pbObjToString(Ref(pbVectorObjAt(argv, 0)));
    auto selected = ts->tools.find(name);
    int64_t candidates = 0;
    if (selected == ts->tools.end()) {
        for (auto tool = ts->tools.begin(); tool != ts->tools.end(); ++tool) {
            if (!pbStringBeginsWith(tool->first, name)) continue;
            selected = tool;
            ++candidates;
        }
    }
    if (candidates > 1) return refuse(ts, out, pb::format("%s: ambiguous", name));
    if (selected == ts->tools.end()) return refuse(ts, out, pb::format("%s: invalid argument", name));
    PbToolSwitchFunc func = selected->second;
    return !func || func(Ref(pbVectorCreateFromTrailing(argv, pbVectorLength(argv) - 1)), out, userData);
}
