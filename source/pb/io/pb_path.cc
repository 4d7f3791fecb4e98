/*
 * Keeps a path in parts and converts it to and from text in two syntaxes. Decoding cuts the text
 * at its separators, folds the pieces one by one into flags, ".." steps and components, and checks
 * the result as a whole. The public encoders make that same check before they write the parts out
 * again; the debugging text does without it. Setters go through PB_EDIT, so that other holders of
 * a shared path don't see the change.
 */
#include "pb/io/pb_path.h"
#include <algorithm>
#include "pb/object/pb_record.h"

struct PbPath : pb::Object<PbPath, pb___sort_PB_PATH> {
    Ref<PbString> windowsUncServer;
    uint32_t windowsVolumeDesignator = 0;
    int64_t up = 0;
    Ref<PbVector> components = pbVectorCreate();
    int64_t flags = 0;

    // Compares the members in the order of their declaration, so moving a field changes how paths
    // sort. A drive or server counts here even while its flag is clear, so two paths with the same
    // text may differ.
    auto operator<=>(const PbPath&) const = default;
    New<PbString> toString() const;
};

PB_DEFINE_TYPE(PbPath, pbPath, pb, PB_PATH);

New<PbPath> pbPathCreate() { return pb::make<PbPath>(); }

New<PbPath> pbPathCreateFrom(PbPath* source) {
    PB_CHECK( source );
    return pb::make<PbPath>(*source);
}

PB_GET(pbPath, path, Flags, flags);

void pbPathSetFlags(Ref<PbPath>* path, int64_t flags) { PB_EDIT( path ).flags = pbPathFlagsNormalize(flags); }

PB_FIELD(pbPath, path, Up, up, up, up >= 0);

// The check on the element sort is what lets the rest of the code read the components as strings.
PB_FIELD(pbPath, path, ComponentsVector, components, vec, pbVectorContainsOnly( vec, pbStringSort() ));

int64_t pbPathComponentsLength(PbPath* path) {
    PB_CHECK( path );
    return pbVectorLength(path->components);
}

New<PbString> pbPathComponentAt(PbPath* path, int64_t idx) {
    PB_CHECK( path );
    return pb::stringAt(path->components, idx);
}

void pbPathSetComponentAt(Ref<PbPath>* path, int64_t idx, PbString* component) {
    pbVectorSetStringAt(&PB_EDIT( path ).components, idx, component);
}

void pbPathDelComponentAt(Ref<PbPath>* path, int64_t idx) { pbVectorDelAt(&PB_EDIT( path ).components, idx); }

void pbPathPrependComponent(Ref<PbPath>* path, PbString* component) { pbPathInsertComponent(path, 0, component); }

void pbPathInsertComponent(Ref<PbPath>* path, int64_t idx, PbString* component) {
    pbVectorInsertString(&PB_EDIT( path ).components, idx, component);
}

void pbPathAppendComponentDirectory(Ref<PbPath>* path, PbString* dir) {
    PB_CHECK( dir );
    // The edit must come first: it leaves *path unshared, so the next line can set the flag
    // directly without changing a path that others hold.
    pbVectorAppendString(&PB_EDIT( path ).components, dir);
    (*path)->flags |= PB_PATH_FLAG_DIRECTORY;
}

void pbPathAppendComponentDirectoryCstr(Ref<PbPath>* path, const char* dir, int64_t length) {
    pbPathAppendComponentDirectory(path, Ref(pbStringCreateFromCstr(dir, length)));
}

void pbPathAppendComponentDirectoryWcstr(Ref<PbPath>* path, const wchar_t* dir, int64_t length) {
    pbPathAppendComponentDirectory(path, Ref(pbStringCreateFromWcstr(dir, length)));
}

void pbPathAppendComponentFilename(Ref<PbPath>* path, PbString* fn) {
    PB_CHECK( fn );
    // As above, the edit has to precede the direct change of the flags.
    pbVectorAppendString(&PB_EDIT( path ).components, fn);
    (*path)->flags &= ~PB_PATH_FLAG_DIRECTORY;
}

void pbPathAppendComponentFilenameCstr(Ref<PbPath>* path, const char* fn, int64_t length) {
    pbPathAppendComponentFilename(path, Ref(pbStringCreateFromCstr(fn, length)));
}

void pbPathAppendComponentFilenameWcstr(Ref<PbPath>* path, const wchar_t* fn, int64_t length) {
    pbPathAppendComponentFilename(path, Ref(pbStringCreateFromWcstr(fn, length)));
}

PB_FIELD(pbPath, path, WindowsVolumeDesignator, windowsVolumeDesignator, designator,
         pbPathWindowsVolumeDesignatorOk( designator ));

int pbPathHasWindowsVolumeDesignator(PbPath* path) { return pbPathWindowsVolumeDesignator(path) != 0; }

void pbPathDelWindowsVolumeDesignator(Ref<PbPath>* path) { PB_EDIT( path ).windowsVolumeDesignator = 0; }

// Refuses 0 as well, so a drive can't be removed through the setter; that takes
// pbPathDelWindowsVolumeDesignator.
int pbPathWindowsVolumeDesignatorOk(uint32_t designator) {
    return (designator >= 'A' && designator <= 'Z') || (designator >= 'a' && designator <= 'z');
}

PB_OPTIONAL(pbPath, path, WindowsUncServer, windowsUncServer, server, server);

int pbPathCanAppend(PbPath* path) {
    PB_CHECK( path );
    return path->up == 0 && !(path->flags & ~PB_PATH_FLAG_DIRECTORY);
}

void pbPathAppend(Ref<PbPath>* path, PbPath* append) {
    PB_CHECK( append );
    PB_CHECK( pbPathCanAppend( append ) );
    Ref<PbPath> held = append;  // if this is *path, the second reference makes the edit copy it
    PbPath& result = PB_EDIT( path );
    // With components to add, the last name comes from the second path, and so does the directory
    // flag: "a/" and "b" give "a/b". If there are none, the flag of the first path stays, and "a/"
    // remains "a/".
    if (pbVectorLength(append->components) > 0) result.flags &= ~PB_PATH_FLAG_DIRECTORY;
    result.flags |= append->flags;
    pbVectorAppend(&result.components, append->components);
}

void pbPathPrepend(Ref<PbPath>* path, PbPath* prepend) {
    PB_CHECK( path );
    PB_CHECK( *path );
    // The second reference makes pbPathAppend work on a copy, so the caller's prepend keeps its
    // value. *path is replaced only after the join is done.
    Ref<PbPath> result = prepend;
    pbPathAppend(&result, *path);
    *path = result;
}

// Paths as text. In the syntax of Windows, both the slash and the backslash separate components.
using Text = std::span<const uint32_t>;

static bool equals(Text text, std::string_view ascii) { return std::ranges::equal(text, ascii); }

static bool isSeparator(uint32_t ch, bool isWindows) { return ch == '/' || (isWindows && ch == '\\'); }

static bool isName(Text text, bool isWindows) {
    using namespace std::string_view_literals;
    // The sv suffix keeps the length of the literal. Built from a plain C string, the view would
    // stop at the leading NUL and reserve nothing.
    constexpr std::string_view unixReserved = "\0/"sv;
    constexpr std::string_view windowsReserved = "\0\"*/:<>?\\|"sv;
    std::string_view reserved = isWindows ? windowsReserved : unixReserved;
    // "." and ".." are refused as names because in text they would be read as steps, not as names.
    return !text.empty() && !equals(text, ".") && !equals(text, "..") &&
           std::ranges::find_first_of(text, reserved) == text.end();
}

static bool isValid(PbPath* path, bool isWindows) {
    PB_CHECK( path );
    bool hasVolume = path->flags & PB_PATH_FLAG_WINDOWS_VOLUME;
    bool hasServer = path->flags & PB_PATH_FLAG_WINDOWS_UNC;
    if (!isWindows && (hasVolume || hasServer)) return false;
    // A flag without its drive or server is invalid, but a drive or server without its flag is
    // simply not looked at.
    if (hasVolume && !path->windowsVolumeDesignator) return false;
    if (hasServer && !(path->windowsUncServer && isName(pb::chars(path->windowsUncServer), isWindows))) return false;
    // Nothing lies above a root or a server. A drive alone may have ".." steps, as in "C:..\a",
    // which is relative.
    if ((hasServer || path->flags & PB_PATH_FLAG_FSROOT) && path->up > 0) return false;
    for (PbString* component : pb::elements<PbString>(path->components))
        if (!isName(pb::chars(component), isWindows)) return false;
    return true;
}

int pbPathIsValid(PbPath* path) { return pbPathUnixIsValid(path) || pbPathWindowsIsValid(path); }

int pbPathUnixIsValid(PbPath* path) { return isValid(path, false); }

int pbPathWindowsIsValid(PbPath* path) { return isValid(path, true); }

int pbPathPlatformIsValid(PbPath* path) { return pbPathUnixIsValid(path); }

// Must cope with invalid paths too, since toString passes them in; hence the tests for a missing
// drive or server. If both Windows flags are set, the drive is written and the server is not.
static New<PbString> encode(const PbPath* path, bool isWindows) {
    const char* separator = isWindows ? "\\" : "/";
    bool isRoot = path->flags & PB_PATH_FLAG_FSROOT;
    bool hasServer = path->flags & PB_PATH_FLAG_WINDOWS_UNC;
    Ref<PbString> text = pbStringCreate();
    if (path->flags & PB_PATH_FLAG_WINDOWS_VOLUME) {
        if (path->windowsVolumeDesignator) pbStringAppendChar(&text, path->windowsVolumeDesignator);
        pbStringAppendChar(&text, ':');
    } else if (hasServer) {
        pbStringAppendCstr(&text, "\\\\", -1);
        if (path->windowsUncServer) pbStringAppend(&text, path->windowsUncServer);
    }

    bool isEmpty = true;
    auto add = [&](PbString* name) {
        // The first name gets a separator only after a root or a server: "/a" and "\\srv\a", but
        // "a" and "C:a".
        if (!isEmpty || isRoot || hasServer) pbStringAppendCstr(&text, separator, 1);
        pbStringAppend(&text, name);
        isEmpty = false;
    };
    if (path->flags & PB_PATH_FLAG_CWD) add(Ref(pb::string(".")));
    for (int64_t i = 0; i < path->up; ++i) add(Ref(pb::string("..")));
    for (PbString* component : pb::elements<PbString>(path->components)) add(component);

    bool isDirectory = path->flags & PB_PATH_FLAG_DIRECTORY;
    // An empty relative directory becomes "./", because the separator alone would mean the root.
    if (isEmpty && isDirectory && !isRoot && !hasServer) pbStringAppendChar(&text, '.');
    // One condition for both cases, so an empty root that is also a directory is "/" and not "//".
    if (isDirectory || (isEmpty && isRoot)) pbStringAppendCstr(&text, separator, 1);
    return text;
}

New<PbString> pbPathTryEncode(PbPath* path) {
    return pbPathUnixIsValid(path) ? encode(path, false) : pbPathWindowsTryEncode(path);
}

New<PbString> pbPathUnixTryEncode(PbPath* path) { return pbPathUnixIsValid(path) ? encode(path, false) : nullptr; }

New<PbString> pbPathWindowsTryEncode(PbPath* path) { return pbPathWindowsIsValid(path) ? encode(path, true) : nullptr; }

New<PbString> pbPathPlatformTryEncode(PbPath* path) { return pbPathUnixTryEncode(path); }

New<PbString> PbPath::toString() const {
    // Uses the Windows syntax as soon as one of its flags is set, and skips the validity check, so
    // that a faulty path can be shown too.
    Ref<PbString> text = encode(this, flags & (PB_PATH_FLAG_WINDOWS_VOLUME | PB_PATH_FLAG_WINDOWS_UNC));
    pbStringPrependChar(&text, '[');
    pbStringAppendChar(&text, ']');
    return text;
}

static New<PbString> stringOf(Text text) { return pbStringCreateFromCharsCopy(text.data(), int64_t(text.size())); }

// Adds what stands between two separators to a path that is being decoded. Returns false if that is no valid name.
static bool addPart(PbPath* path, Text part, bool isFirst, bool isLast, bool isWindows) {
    // An empty part means something only at the edges: "/a" begins with one and gets the root
    // flag, "a/" ends with one and gets the directory flag. In "a//b" it is dropped, and the empty
    // text, both first and last, sets nothing.
    if (part.empty()) {
        if (isFirst && !isLast) path->flags |= PB_PATH_FLAG_FSROOT;
        if (isLast && !isFirst) path->flags |= PB_PATH_FLAG_DIRECTORY;
    } else if (equals(part, ".")) {
        // "./a" keeps its "." as a flag, "a/." is a directory, and the one in "a/./b" vanishes.
        if (isFirst) path->flags |= PB_PATH_FLAG_CWD;
        if (isLast) path->flags |= PB_PATH_FLAG_DIRECTORY;
    } else if (equals(part, "..")) {
        // Takes back the name before it, or counts a step up if there is none: "a/../b" becomes
        // "b", and "../../a" has up 2. Steps are thus counted only while there are no components,
        // which fits their place before them in the text.
        if (pbVectorLength(path->components) > 0) pbVectorDelTrailing(&path->components, 1);
        else ++path->up;
        if (isLast) path->flags |= PB_PATH_FLAG_DIRECTORY;
    } else {
        if (!isName(part, isWindows)) return false;
        pbVectorAppendString(&path->components, Ref(stringOf(part)));
    }
    return true;
}

static New<PbPath> decode(PbString* pbs, bool isWindows) {
    PB_CHECK( pbs );
    Text text = pb::chars(pbs);
    Ref<PbPath> path = pbPathCreate();
    // Both separators must be the same, so "//srv" and "\\srv" name a server but a mixed pair does
    // not.
    bool hasServer = isWindows && text.size() >= 2 && isSeparator(text[0], true) && text[0] == text[1];
    if (hasServer) text = text.subspan(2);

    // Runs at least once, so the empty text is decoded as one empty part. The continue below still
    // clears isFirst.
    for (bool isFirst = true, isLast = false; !isLast; isFirst = false) {
        auto end = std::ranges::find_if(text, [isWindows](uint32_t ch) { return isSeparator(ch, isWindows); });
        Text part(text.begin(), end);
        // Must be settled before text moves on, because end is a position in the old span.
        isLast = end == text.end();
        if (!isLast) text = text.subspan(part.size() + 1);

        if (isFirst && hasServer) {
            // An empty server name fails as well. So "///a" is refused here, and pbPathTryDecode
            // then reads it the Unix way, as "/a".
            if (!isName(part, isWindows)) return nullptr;
            path->windowsUncServer = stringOf(part);
            path->flags |= PB_PATH_FLAG_WINDOWS_UNC;
            continue;
        }
        // Only the rest after the colon goes on to addPart. For "C:\a" the rest is empty, which
        // sets the root flag; for "C:a" it is "a", a name relative to the drive.
        if (isFirst && isWindows && part.size() >= 2 && part[1] == ':') {
            if (!pbPathWindowsVolumeDesignatorOk(part[0])) return nullptr;
            path->windowsVolumeDesignator = part[0];
            path->flags |= PB_PATH_FLAG_WINDOWS_VOLUME;
            part = part.subspan(2);
        }
        if (!addPart(path, part, isFirst, isLast, isWindows)) return nullptr;
    }
    path->flags = pbPathFlagsNormalize(path->flags);
    // The names have been checked one by one, but only this sees that ".." climbed above the root,
    // as in "/../a".
    return isValid(path, isWindows) ? path : nullptr;
}

New<PbPath> pbPathTryDecode(PbString* pbs) {
    // The Windows reading wins wherever it succeeds: "a:b" becomes the name "b" on drive a. "ab:c"
    // fails there because of the colon, and is then a single Unix name.
    Ref<PbPath> path = pbPathWindowsTryDecode(pbs);
    return path ? New<PbPath>(path) : pbPathUnixTryDecode(pbs);
}

New<PbPath> pbPathTryDecodeCstr(const char* text, int64_t length) {
    return pbPathTryDecode(Ref(pbStringCreateFromCstr(text, length)));
}

New<PbPath> pbPathTryDecodeWcstr(const wchar_t* text, int64_t length) {
    return pbPathTryDecode(Ref(pbStringCreateFromWcstr(text, length)));
}

New<PbPath> pbPathUnixTryDecode(PbString* pbs) { return decode(pbs, false); }

New<PbPath> pbPathWindowsTryDecode(PbString* pbs) { return decode(pbs, true); }

New<PbPath> pbPathPlatformTryDecode(PbString* pbs) { return pbPathUnixTryDecode(pbs); }

void pb___PathStartup() {}  // there is nothing to prepare on this platform

void pb___PathShutdown() {}
