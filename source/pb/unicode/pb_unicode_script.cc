/*
 * Translates between script numbers and names through one shared table, which
 * pb___UnicodeScriptStartup sets up before the first lookup and pb___UnicodeScriptShutdown takes
 * down after the last.
 */
#include "pb/unicode/pb_unicode_script.h"
#include "pb/unicode/pb_unicode_names.h"

static pb::unicode::NameTable scripts;

void pb___UnicodeScriptStartup() { scripts.startup(pb::unicode::scriptNames); }

void pb___UnicodeScriptShutdown() { scripts.shutdown(); }

New<PbString> pbUnicodeScriptName(int64_t script) {
    PB_CHECK( PB_UNICODE_SCRIPT_OK( script ) );
    Ref<PbString> pbs = scripts.name(script);
    PB_CHECK( pbs );  // 99 is no script
    return pbs;
}

New<PbString> pbUnicodeScriptSymName(int64_t script) {
    PB_CHECK( PB_UNICODE_SCRIPT_OK( script ) );
    Ref<PbString> pbs = scripts.symName(script);
    PB_CHECK( pbs );
    return pbs;
}

// Nothing is checked here; the answer for an unknown name is the table's own.
int64_t pbUnicodeScriptFromName(PbString* name) { return scripts.valueOf(name); }

int64_t pbUnicodeScriptFromNameCaseFold(PbString* name) { return scripts.valueOfCaseFold(name); }
