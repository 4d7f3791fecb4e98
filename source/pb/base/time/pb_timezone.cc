/*
 * Translates time zone names between Windows and IANA, and finds out which zone this machine is
 * set to. Start-up turns the table below into two dictionaries, one for each direction, and the
 * name lookups depend on them, so they must run between start-up and shutdown. The machine's zone
 * comes from a chain of sources under /etc that is read anew on each call and does not involve the
 * dictionaries. The offset from UTC takes a third path, through the C library, and may therefore
 * follow a TZ variable that the zone name ignores.
 */
#include "pb/base/time/pb_timezone.h"
#include <unistd.h>
#include <algorithm>
#include <climits>
#include <ctime>
#include <fstream>
#include <sstream>
#include "pb/base/text/pb_string.h"
#include "pb/base/value/pb_dict.h"
#include "pb/base/value/pb_vector.h"

// A row of the table. Both pointers refer to string literals, so a Zone owns nothing. The iana
// text is split at blanks, and neighbouring literals are joined without one, so a row that runs
// over several lines needs a blank before each closing quote but the last.
struct Zone {
    const char* windows;
    const char* iana;
};

// Windows names of time zones and the IANA names of each, separated by blanks; the first one is preferred.
static constexpr Zone zones[] = {
    {"UTC-11", "Pacific/Pago_Pago Pacific/Niue Pacific/Midway Etc/GMT+11"},
    {"Aleutian Standard Time", "America/Adak"},
    {"Hawaiian Standard Time", "Pacific/Honolulu Pacific/Rarotonga Pacific/Tahiti Pacific/Johnston Etc/GMT+10"},
    {"Marquesas Standard Time", "Pacific/Marquesas"},
    {"Alaskan Standard Time",
     "America/Anchorage America/Juneau America/Metlakatla America/Nome America/Sitka America/Yakutat"},
    {"UTC-09", "Etc/GMT+9 Pacific/Gambier"},
    {"Pacific Standard Time (Mexico)", "America/Tijuana America/Santa_Isabel"},
    {"UTC-08", "Etc/GMT+8 Pacific/Pitcairn"},
    {"Pacific Standard Time", "America/Los_Angeles America/Vancouver America/Dawson America/Whitehorse PST8PDT"},
    {"US Mountain Standard Time",
     "America/Phoenix America/Dawson_Creek America/Creston America/Fort_Nelson America/Hermosillo Etc/GMT+7"},
    {"Mountain Standard Time (Mexico)", "America/Chihuahua America/Mazatlan"},
    {"Mountain Standard Time",
     "America/Denver America/Edmonton America/Cambridge_Bay America/Inuvik America/Yellowknife America/Ojinaga "
     "America/Boise MST7MDT"},
    {"Central America Standard Time",
     "America/Guatemala America/Belize America/Costa_Rica Pacific/Galapagos America/Tegucigalpa "
     "America/Managua America/El_Salvador Etc/GMT+6"},
    {"Central Standard Time",
     "America/Chicago America/Winnipeg America/Rainy_River America/Rankin_Inlet America/Resolute "
     "America/Matamoros America/Indiana/Knox America/Indiana/Tell_City America/Menominee "
     "America/North_Dakota/Beulah America/North_Dakota/Center America/North_Dakota/New_Salem CST6CDT"},
    {"Easter Island Standard Time", "Pacific/Easter"},
    {"Central Standard Time (Mexico)", "America/Mexico_City America/Bahia_Banderas America/Merida America/Monterrey"},
    {"Canada Central Standard Time", "America/Regina America/Swift_Current"},
    {"SA Pacific Standard Time",
     "America/Bogota America/Rio_Branco America/Eirunepe America/Coral_Harbour America/Guayaquil "
     "America/Jamaica America/Cayman America/Panama America/Lima Etc/GMT+5"},
    {"Eastern Standard Time (Mexico)", "America/Cancun"},
    {"Eastern Standard Time",
     "America/New_York America/Nassau America/Toronto America/Iqaluit America/Montreal America/Nipigon "
     "America/Pangnirtung America/Thunder_Bay America/Detroit America/Indiana/Petersburg "
     "America/Indiana/Vincennes America/Indiana/Winamac America/Kentucky/Monticello America/Louisville EST5EDT"},
    {"Haiti Standard Time", "America/Port-au-Prince"},
    {"Cuba Standard Time", "America/Havana"},
    {"US Eastern Standard Time", "America/Indianapolis America/Indiana/Marengo America/Indiana/Vevay"},
    {"Paraguay Standard Time", "America/Asuncion"},
    {"Atlantic Standard Time",
     "America/Halifax Atlantic/Bermuda America/Glace_Bay America/Goose_Bay America/Moncton America/Thule"},
    {"Venezuela Standard Time", "America/Caracas"},
    {"Central Brazilian Standard Time", "America/Cuiaba America/Campo_Grande"},
    {"SA Western Standard Time",
     "America/La_Paz America/Antigua America/Anguilla America/Aruba America/Barbados America/St_Barthelemy "
     "America/Kralendijk America/Manaus America/Boa_Vista America/Porto_Velho America/Blanc-Sablon "
     "America/Curacao America/Dominica America/Santo_Domingo America/Grenada America/Guadeloupe America/Guyana "
     "America/St_Kitts America/St_Lucia America/Marigot America/Martinique America/Montserrat "
     "America/Puerto_Rico America/Lower_Princes America/Port_of_Spain America/St_Vincent America/Tortola "
     "America/St_Thomas Etc/GMT+4"},
    {"Pacific SA Standard Time", "America/Santiago"},
    {"Turks And Caicos Standard Time", "America/Grand_Turk"},
    {"Newfoundland Standard Time", "America/St_Johns"},
    {"Tocantins Standard Time", "America/Araguaina"},
    {"E. South America Standard Time", "America/Sao_Paulo"},
    {"SA Eastern Standard Time",
     "America/Cayenne Antarctica/Rothera America/Fortaleza America/Belem America/Maceio America/Recife "
     "America/Santarem Atlantic/Stanley America/Paramaribo Etc/GMT+3"},
    {"Argentina Standard Time",
     "America/Buenos_Aires America/Argentina/La_Rioja America/Argentina/Rio_Gallegos America/Argentina/Salta "
     "America/Argentina/San_Juan America/Argentina/San_Luis America/Argentina/Tucuman "
     "America/Argentina/Ushuaia America/Catamarca America/Cordoba America/Jujuy America/Mendoza"},
    {"Greenland Standard Time", "America/Godthab"},
    {"Montevideo Standard Time", "America/Montevideo"},
    {"Magallanes Standard Time", "America/Punta_Arenas Antarctica/Palmer"},
    {"Saint Pierre Standard Time", "America/Miquelon"},
    {"Bahia Standard Time", "America/Bahia"},
    {"UTC-02", "America/Noronha Atlantic/South_Georgia Etc/GMT+2"},
    {"Azores Standard Time", "Atlantic/Azores America/Scoresbysund"},
    {"Cape Verde Standard Time", "Atlantic/Cape_Verde Etc/GMT+1"},
    {"UTC", "America/Danmarkshavn Etc/GMT Etc/UTC"},
    {"Morocco Standard Time", "Africa/Casablanca Africa/El_Aaiun"},
    {"GMT Standard Time",
     "Europe/London Atlantic/Canary Atlantic/Faeroe Europe/Guernsey Europe/Dublin Europe/Isle_of_Man "
     "Europe/Jersey Europe/Lisbon Atlantic/Madeira"},
    {"Greenwich Standard Time",
     "Atlantic/Reykjavik Africa/Ouagadougou Africa/Abidjan Africa/Accra Africa/Banjul Africa/Conakry "
     "Africa/Bissau Africa/Monrovia Africa/Bamako Africa/Nouakchott Atlantic/St_Helena Africa/Freetown "
     "Africa/Dakar Africa/Sao_Tome Africa/Lome"},
    {"W. Europe Standard Time",
     "Europe/Berlin Europe/Andorra Europe/Vienna Europe/Zurich Europe/Busingen Europe/Gibraltar Europe/Rome "
     "Europe/Vaduz Europe/Luxembourg Europe/Monaco Europe/Malta Europe/Amsterdam Europe/Oslo Europe/Stockholm "
     "Arctic/Longyearbyen Europe/San_Marino Europe/Vatican"},
    {"Central Europe Standard Time",
     "Europe/Budapest Europe/Tirane Europe/Prague Europe/Podgorica Europe/Belgrade Europe/Ljubljana "
     "Europe/Bratislava"},
    {"Romance Standard Time", "Europe/Paris Europe/Brussels Europe/Copenhagen Europe/Madrid Africa/Ceuta"},
    {"Central European Standard Time", "Europe/Warsaw Europe/Sarajevo Europe/Zagreb Europe/Skopje"},
    {"W. Central Africa Standard Time",
     "Africa/Lagos Africa/Luanda Africa/Porto-Novo Africa/Kinshasa Africa/Bangui Africa/Brazzaville "
     "Africa/Douala Africa/Algiers Africa/Libreville Africa/Malabo Africa/Niamey Africa/Ndjamena Africa/Tunis "
     "Etc/GMT-1"},
    {"Namibia Standard Time", "Africa/Windhoek"},
    {"Jordan Standard Time", "Asia/Amman"},
    {"GTB Standard Time", "Europe/Bucharest Asia/Nicosia Europe/Athens"},
    {"Middle East Standard Time", "Asia/Beirut"},
    {"Egypt Standard Time", "Africa/Cairo"},
    {"E. Europe Standard Time", "Europe/Chisinau"},
    {"Syria Standard Time", "Asia/Damascus"},
    {"West Bank Standard Time", "Asia/Hebron Asia/Gaza"},
    {"South Africa Standard Time",
     "Africa/Johannesburg Africa/Bujumbura Africa/Gaborone Africa/Lubumbashi Africa/Maseru Africa/Blantyre "
     "Africa/Maputo Africa/Kigali Africa/Mbabane Africa/Lusaka Africa/Harare Etc/GMT-2"},
    {"FLE Standard Time",
     "Europe/Kiev Europe/Mariehamn Europe/Sofia Europe/Tallinn Europe/Helsinki Europe/Vilnius Europe/Riga "
     "Europe/Uzhgorod Europe/Zaporozhye"},
    {"Israel Standard Time", "Asia/Jerusalem"},
    {"Kaliningrad Standard Time", "Europe/Kaliningrad"},
    {"Libya Standard Time", "Africa/Tripoli"},
    {"Arabic Standard Time", "Asia/Baghdad"},
    {"Turkey Standard Time", "Europe/Istanbul Asia/Famagusta"},
    {"Arab Standard Time", "Asia/Riyadh Asia/Bahrain Asia/Kuwait Asia/Qatar Asia/Aden"},
    {"Belarus Standard Time", "Europe/Minsk"},
    {"Russian Standard Time", "Europe/Moscow Europe/Kirov Europe/Volgograd Europe/Simferopol"},
    {"E. Africa Standard Time",
     "Africa/Nairobi Antarctica/Syowa Africa/Djibouti Africa/Asmera Africa/Addis_Ababa Indian/Comoro "
     "Indian/Antananarivo Africa/Khartoum Africa/Mogadishu Africa/Juba Africa/Dar_es_Salaam Africa/Kampala "
     "Indian/Mayotte Etc/GMT-3"},
    {"Iran Standard Time", "Asia/Tehran"},
    {"Arabian Standard Time", "Asia/Dubai Asia/Muscat Etc/GMT-4"},
    {"Astrakhan Standard Time", "Europe/Astrakhan Europe/Ulyanovsk"},
    {"Azerbaijan Standard Time", "Asia/Baku"},
    {"Russia Time Zone 3", "Europe/Samara"},
    {"Mauritius Standard Time", "Indian/Mauritius Indian/Reunion Indian/Mahe"},
    {"Saratov Standard Time", "Europe/Saratov"},
    {"Georgian Standard Time", "Asia/Tbilisi"},
    {"Caucasus Standard Time", "Asia/Yerevan"},
    {"Afghanistan Standard Time", "Asia/Kabul"},
    {"West Asia Standard Time",
     "Asia/Tashkent Antarctica/Mawson Asia/Oral Asia/Aqtau Asia/Aqtobe Asia/Atyrau Indian/Maldives "
     "Indian/Kerguelen Asia/Dushanbe Asia/Ashgabat Asia/Samarkand Etc/GMT-5"},
    {"Ekaterinburg Standard Time", "Asia/Yekaterinburg"},
    {"Pakistan Standard Time", "Asia/Karachi"},
    {"India Standard Time", "Asia/Calcutta"},
    {"Sri Lanka Standard Time", "Asia/Colombo"},
    {"Nepal Standard Time", "Asia/Katmandu"},
    {"Central Asia Standard Time",
     "Asia/Almaty Antarctica/Vostok Asia/Urumqi Indian/Chagos Asia/Bishkek Asia/Qyzylorda Etc/GMT-6"},
    {"Bangladesh Standard Time", "Asia/Dhaka Asia/Thimphu"},
    {"Omsk Standard Time", "Asia/Omsk"},
    {"Myanmar Standard Time", "Asia/Rangoon Indian/Cocos"},
    {"SE Asia Standard Time",
     "Asia/Bangkok Antarctica/Davis Indian/Christmas Asia/Jakarta Asia/Pontianak Asia/Phnom_Penh "
     "Asia/Vientiane Asia/Saigon Etc/GMT-7"},
    {"Altai Standard Time", "Asia/Barnaul"},
    {"W. Mongolia Standard Time", "Asia/Hovd"},
    {"North Asia Standard Time", "Asia/Krasnoyarsk Asia/Novokuznetsk"},
    {"N. Central Asia Standard Time", "Asia/Novosibirsk"},
    {"Tomsk Standard Time", "Asia/Tomsk"},
    {"China Standard Time", "Asia/Shanghai Asia/Hong_Kong Asia/Macau"},
    {"North Asia East Standard Time", "Asia/Irkutsk"},
    {"Singapore Standard Time",
     "Asia/Singapore Asia/Brunei Asia/Makassar Asia/Kuala_Lumpur Asia/Kuching Asia/Manila Etc/GMT-8"},
    {"W. Australia Standard Time", "Australia/Perth"},
    {"Taipei Standard Time", "Asia/Taipei"},
    {"Ulaanbaatar Standard Time", "Asia/Ulaanbaatar"},
    {"North Korea Standard Time", "Asia/Pyongyang"},
    {"Aus Central W. Standard Time", "Australia/Eucla"},
    {"Transbaikal Standard Time", "Asia/Chita"},
    {"Tokyo Standard Time", "Asia/Tokyo Asia/Jayapura Pacific/Palau Asia/Dili Etc/GMT-9"},
    {"Korea Standard Time", "Asia/Seoul"},
    {"Yakutsk Standard Time", "Asia/Yakutsk Asia/Khandyga"},
    {"Cen. Australia Standard Time", "Australia/Adelaide Australia/Broken_Hill"},
    {"AUS Central Standard Time", "Australia/Darwin"},
    {"E. Australia Standard Time", "Australia/Brisbane Australia/Lindeman"},
    {"AUS Eastern Standard Time", "Australia/Sydney Australia/Melbourne"},
    {"West Pacific Standard Time",
     "Pacific/Port_Moresby Antarctica/DumontDUrville Pacific/Truk Pacific/Guam Pacific/Saipan Etc/GMT-10"},
    {"Tasmania Standard Time", "Australia/Hobart Australia/Currie"},
    {"Vladivostok Standard Time", "Asia/Vladivostok Asia/Ust-Nera"},
    {"Lord Howe Standard Time", "Australia/Lord_Howe"},
    {"Bougainville Standard Time", "Pacific/Bougainville"},
    {"Russia Time Zone 10", "Asia/Srednekolymsk"},
    {"Magadan Standard Time", "Asia/Magadan"},
    {"Norfolk Standard Time", "Pacific/Norfolk"},
    {"Sakhalin Standard Time", "Asia/Sakhalin"},
    {"Central Pacific Standard Time",
     "Pacific/Guadalcanal Antarctica/Casey Antarctica/Macquarie Pacific/Ponape Pacific/Kosrae Pacific/Noumea "
     "Pacific/Efate Etc/GMT-11"},
    {"Russia Time Zone 11", "Asia/Kamchatka Asia/Anadyr"},
    {"New Zealand Standard Time", "Pacific/Auckland Antarctica/McMurdo"},
    {"UTC+12",
     "Pacific/Tarawa Pacific/Majuro Pacific/Kwajalein Pacific/Nauru Pacific/Funafuti Pacific/Wake "
     "Pacific/Wallis Etc/GMT-12"},
    {"Fiji Standard Time", "Pacific/Fiji"},
    {"Chatham Islands Standard Time", "Pacific/Chatham"},
    {"UTC+13", "Pacific/Enderbury Pacific/Fakaofo Etc/GMT-13"},
    {"Tonga Standard Time", "Pacific/Tongatapu"},
    {"Samoa Standard Time", "Pacific/Apia"},
    {"Line Islands Standard Time", "Pacific/Kiritimati Etc/GMT-14"},
};

// These do not change after start-up, so they need no lock.
static PbDict* winToIanaDict;
// Has a key for each IANA name, while winToIanaDict has one for each Windows name, so the two are
// no mirror images. Europe/Vienna leads to "W. Europe Standard Time", but that leads back to
// Europe/Berlin, the first name in its row.
static PbDict* ianaToWinDict;

// Fills both dictionaries in one pass over the table. This has to be finished before another
// thread looks up a name, because nothing guards the pointers.
void pb___TimezoneStartup() {
    // The static pointers take over the references that pbDictCreate returns, and
    // pb___TimezoneShutdown gives them up.
    winToIanaDict = pbDictCreate().obj;
    ianaToWinDict = pbDictCreate().obj;
    for (const Zone& zone : zones) {
        // Kept whole, since Windows names contain blanks themselves. One string serves all the
        // names of the row.
        Ref<PbString> windows = pb::string(zone.windows);
        std::istringstream names(zone.iana);
        for (std::string name; names >> name;) {
            Ref<PbString> iana = pb::string(name);
            // Names that are not preferred go in as well, so Etc/GMT and Etc/UTC both lead to
            // "UTC".
            pbDictSetStringKey(pb::refOf(ianaToWinDict), iana, pbStringObj(windows));
            // Lets in just the first name of a row, which is why the order within a row matters.
            // For "GMT Standard Time" that is Europe/London; when Atlantic/Canary comes next, the
            // key is taken.
            if (!pbDictHasStringKey(winToIanaDict, windows))
                pbDictSetStringKey(pb::refOf(winToIanaDict), windows, pbStringObj(iana));
        }
    }
    // Prepares the C library's own zone data, which has nothing to do with the dictionaries.
    pb___TimezoneStartupImp();
}

void pb___TimezoneShutdown() {
    // Undoes the start-up in reverse order. Lookups in other threads must have ended by now, as
    // they use the pointers without a lock.
    pb___TimezoneShutdownImp();
    pb::drop(winToIanaDict);
    pb::drop(ianaToWinDict);
}

// Unlike localtime, localtime_r need not read the TZ setting itself, so this call does it on
// behalf of pbTimezoneUtcOffset. If the process changes TZ later, that may go unnoticed until
// tzset runs again.
void pb___TimezoneStartupImp() { tzset(); }

// Has nothing to do, because tzset hands out nothing that must be released.
void pb___TimezoneShutdownImp() {}

New<PbString> pbTimezoneWindowsToIana(PbString* name) {
    PB_CHECK( name );
    // Finds the first IANA name of the row, so "UTC-11" becomes Pacific/Pago_Pago.
    // pbTimezoneWindowsOk asks the same dictionary and tells beforehand whether there is an entry.
    return pb::from<PbString>(pbDictStringKey(winToIanaDict, name));
}

New<PbString> pbTimezoneIanaToWindows(PbString* name) {
    PB_CHECK( name );
    // Many names can share a result: Asia/Singapore and Asia/Manila both give "Singapore Standard
    // Time". The translation therefore loses the city.
    return pb::from<PbString>(pbDictStringKey(ianaToWinDict, name));
}

int pbTimezoneWindowsOk(PbString* name) {
    PB_CHECK( name );
    // Asks about the first column of the table, so "UTC" is known here and "Etc/UTC" is not.
    return pbDictHasStringKey(winToIanaDict, name);
}

int pbTimezoneIanaOk(PbString* name) {
    PB_CHECK( name );
    // Asks about the second column, so "Etc/UTC" is known here and plain "UTC" is not. Whether the
    // system has data for the zone plays no part.
    return pbDictHasStringKey(ianaToWinDict, name);
}

// The keys are the IANA names, preferred or not; the Windows names are the values and stay out.
New<PbVector> pbTimezoneList() { return pbDictKeysVector(ianaToWinDict); }

// In characters. zoneOfSetting cuts a longer value, counting its quotes, while zoneOfLink drops a
// longer name altogether.
constexpr size_t maxZoneLength = 128;
// In seconds, a whole day to either side. The offsets of real zones stay well within it.
constexpr int64_t maxUtcOffset = 24 * 60 * 60;

// The first word of the last line that is neither empty nor a comment.
static std::string zoneOfList(std::istream& file) {
    // Stays empty when the file holds nothing but blank lines and comments.
    std::string zone;
    for (std::string line; std::getline(file, line);) {
        std::string word;
        // Extraction skips leading blanks and fails on a blank line, so front is called on a word
        // of at least one character. "Europe/Berlin # office" gives Europe/Berlin, while an
        // indented comment is still recognized by its first word.
        if (std::istringstream(line) >> word && word.front() != '#') zone = word;
    }
    return zone;
}

// The value in the file's first line of the form KEY="value"; "" when there is none.
static std::string zoneOfSetting(const char* name, const std::string& key) {
    // A file that can't be opened needs no case of its own: the first getline fails, and the empty
    // text at the end is returned.
    std::ifstream file(name);
    for (std::string line; std::getline(file, line);) {
        // The key must start the line and be followed by "=" at once. For the key TZ, lines such
        // as "#TZ=UTC", "export TZ=UTC" and "TZDIR=/usr" are passed over.
        if (!line.starts_with(key + "=")) continue;
        std::string value;
        // Reads up to the first blank. From ZONE="Europe/Paris" the value still has its quotes,
        // which are erased below. When nothing follows the "=", value stays empty, and the search
        // ends at this line all the same.
        std::istringstream(line.substr(key.size() + 1)) >> value;
        value.resize(std::min(value.size(), maxZoneLength));
        std::erase(value, '"');
        return value;
    }
    return "";
}

// The zone whose file /etc/localtime links to; "" when it is no such link.
static std::string zoneOfLink() {
    char target[PATH_MAX];
    // readlink adds no terminating zero, so the string below is built from the length. The result
    // is -1 when the path is missing or is a plain file, for instance a copy of the zone's data.
    ssize_t length = readlink("/etc/localtime", target, sizeof target);
    // readlink cuts a long target without saying so. A buffer filled to the end may hold such a
    // cut path and counts as no result.
    if (length < 1 || length == sizeof target) return "";
    std::string path(target, size_t(length));
    std::string folder = "/usr/share/zoneinfo/";
    // Looks through the whole path and not just its start, so that relative links work. In
    // "../usr/share/zoneinfo/Europe/Berlin" the folder is found at 2, and the zone begins at 2 +
    // 20 = 22.
    size_t at = path.find(folder);
    // Takes all that follows the folder, since names may contain several slashes, as
    // America/Indiana/Knox does.
    std::string zone = at == path.npos ? "" : path.substr(at + folder.size());
    return zone.size() <= maxZoneLength ? zone : "";
}

New<PbString> pbTimezone() {
    // When this file can be opened, it settles the answer whatever it holds. The other sources are
    // tried only without it.
    if (std::ifstream file("/etc/timezone"); file) return pb::string(zoneOfList(file));
    // From here on, an empty result means that the next source is tried. No name is compared with
    // the table, so a caller that needs a known one has to ask pbTimezoneIanaOk.
    std::string zone = zoneOfSetting("/etc/sysconfig/clock", "ZONE");
    if (zone.empty()) zone = zoneOfSetting("/etc/TIMEZONE", "TZ");
    // The link is the last resort. When it yields nothing either, the caller gets an empty text.
    return pb::string(zone.empty() ? zoneOfLink() : zone);
}

int64_t pbTimezoneUtcOffset() {
    // The offset holds for the present moment. Where clocks change during the year, it must not be
    // applied to other dates or kept for long.
    time_t now = time(nullptr);
    tm local;
    // Both failures give 0, which the caller can't tell from a zone that is on UTC.
    if (now == -1 || !localtime_r(&now, &local)) return 0;
    // tm_gmtoff counts seconds east of UTC and includes daylight saving time while that is in
    // force: Berlin has 3600 in winter and 7200 in summer, New York -18000 and -14400. A value of
    // more than a day is replaced by 0, so callers can rely on the range.
    return std::abs(local.tm_gmtoff) <= maxUtcOffset ? local.tm_gmtoff : 0;
}
