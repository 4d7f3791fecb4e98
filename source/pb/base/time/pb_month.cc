/*
 * Turns month names into numbers and back through one table, so the parser accepts whatever the
 * formatter writes.
 */
#include "pb/base/time/pb_month.h"
#include "pb/base/text/pb_format.h"

static const char* const names[] = {"January", "February", "March",     "April",   "May",      "June",
                                    "July",    "August",   "September", "October", "November", "December"};

int64_t pbMonthFromString(PbString* pbs) {
    PB_CHECK( pbs );
    Ref<PbString> text = pbs;
    pbStringTrim(&text);
    int64_t number;
    // A number settles the answer here, so "13" gives -1 and is not tried as a name.
    if (pb::isInt(text, 10, &number)) return PB_MONTH_OK(number) ? number : -1;
    pbStringToLower(&text);
    for (int64_t mo = 1; PB_MONTH_OK(mo); ++mo) {
        Ref<PbString> name = pbMonthToString(mo);
        pbStringToLower(&name);
        Ref<PbString> abbreviation = pbStringCreateFromLeading(name, 3);
        if (pbStringEquals(text, name) || pbStringEquals(text, abbreviation)) return mo;
    }
    return -1;
}

New<PbString> pbMonthToString(int64_t mo) {
    PB_CHECK( PB_MONTH_OK( mo ) );
    // Months count from 1 and the table from 0.
    return pb::string(names[mo - 1]);
}
