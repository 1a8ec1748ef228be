/*
 * Decides which installed face serves for a requested name, and which music fonts can be offered.
 * One FontTables for the whole process holds the installed families, the groups of substitutes and
 * the answers already given. ResolveFaceName looks among those answers first and searches only for
 * a new name. The answers depend on the other tables, so whatever changes the installed families
 * or the substitutes also clears them.
 */
#include "graphics/font_lookup.h"

#include "core/text/text_tables.h"
#include "core/tree/tree_node.h"
#include "graphics/display_surface.h"
#include "graphics/font_family_list.h"

#include <vector>

namespace {

// Each group's faces may stand for one another. Never destroyed: fonts are used until the process
// has ended.
struct FontTables {
    FontFamilyList installed;
    std::vector<StringList> substitutes;
    std::vector<StringList> musicFonts;
    StringStringTable resolved; // by the name asked for
    FontQuality quality = FontQuality::Default;
};

FontTables& Tables() {
    static FontTables& tables = *new FontTables;
    return tables;
}

// Each child of the node is a group and the values of its own children are the faces. Empty groups
// are dropped, which lets the other functions read group[0] unchecked.
std::vector<StringList> ReadGroups(const TreeNode* groups) {
    std::vector<StringList> lists;
    for (TreeNodeIterator group(groups); const TreeNode* node = group.Next();) {
        StringList faces;
        for (TreeNodeIterator face(node); const TreeNode* name = face.Next();)
            faces.Append(name->Value());
        if (faces.Count() > 0) lists.push_back(faces);
    }
    return lists;
}

// Empty when no group begins with the name, or nothing of it is installed.
String FindSubstitute(const String& name) {
    FontTables& tables = Tables();
    for (const StringList& group : tables.substitutes) {
        if (group[0] != name) continue;
        for (const String& face : group)
            if (tables.installed.Lookup(face)) return face;
        // The first group that begins with the name decides, even when nothing of it is installed;
        // a later group of the same name is not reached.
        return {};
    }
    return {};
}

String FindInstalledFace(const String& name) {
    // Going through InstalledFonts fills an empty list, so FindSubstitute can then use the table
    // directly.
    FontFamilyList& installed = InstalledFonts();
    if (installed.Lookup(name)) return name;
    // Answers the installed spelling, not the one asked for.
    if (const FontFamilyEntry* similar = installed.Find(name, false)) return similar->name;
    // The name's own group goes before the general one.
    for (const String& group : {name, String(u"Default")})
        if (const String face = FindSubstitute(group); face.IsNotEmpty()) return face;
    const FontFamilyEntry* fallback = installed.GetDefault();
    // With no default family either, the name goes back unchanged.
    return fallback ? fallback->name : name;
}

// Whether a music font is installed is judged by its first face, while the name collected is that
// of the role. MusicText has the value 12, so a group needs at least 13 faces to contribute one.
StringList CollectMusicFonts(MusicFontRole role) {
    StringList names;
    for (const StringList& group : Tables().musicFonts)
        if (group.Count() > static_cast<int>(role) && InstalledFonts().Lookup(group[0]))
            names.Append(group[static_cast<int>(role)]);
    return names;
}

} // namespace

void ListInstalledFonts() {
    // Answers found in the old list may name faces that are gone.
    Tables().resolved.Clear();
    const DisplaySurface display;
    Tables().installed.Fill(display.GetDC());
}

FontFamilyList& InstalledFonts() {
    // An empty list counts as not yet read, so the first use after ClearFontTables reads it again.
    if (Tables().installed.Count() == 0) ListInstalledFonts();
    return Tables().installed;
}

String ResolveFaceName(const String& name) {
    if (const String* known = Tables().resolved.Find(name)) return *known;
    const String face = FindInstalledFace(name);
    // Fallback answers are kept too, so a missing font costs one search until the tables are
    // cleared.
    Tables().resolved.Set(name, face);
    return face;
}

StringList GetInstalledMusicFonts() {
    return CollectMusicFonts(MusicFontRole::MusicFontName);
}

StringList GetInstalledMusicTextFonts() {
    return CollectMusicFonts(MusicFontRole::MusicText);
}

// Of several groups with the same first face the last one wins. The pointer leads into the table
// and holds until LoadFontEquivalents replaces it.
const StringList* FindMusicFontGroup(const String& musicFont) {
    const StringList* found = nullptr;
    for (const StringList& group : Tables().musicFonts)
        if (group[0] == musicFont) found = &group;
    return found;
}

void LoadFontEquivalents(const TreeNode* tree) {
    ListInstalledFonts();
    Tables().substitutes = ReadGroups(TreeNode::FindChild(tree, u"FontSubstitutions"));
    Tables().musicFonts = ReadGroups(TreeNode::FindChild(tree, u"MusicFonts"));
}

void AddDefaultSubstitutions() {
    ListInstalledFonts();
    // Added behind the groups already there, so a "Default" group that was loaded earlier takes
    // precedence.
    Tables().substitutes.push_back({u"Default", u"Times New Roman", u"Times", u"Times Roman",
                                    u"TimesRoman", u"TimesNewRoman"});
}

void ClearFontTables() {
    Tables().installed.Clear();
    Tables().substitutes.clear();
    Tables().resolved.Clear();
}

void SetFontQuality(FontQuality quality) {
    // Spares a new enumeration of all fonts when nothing changes.
    if (quality == Tables().quality) return;
    Tables().quality = quality;
    ListInstalledFonts();
}

FontQuality GetFontQuality() {
    return Tables().quality;
}

void GetStandardFontSizes(StringList& sizes) {
    for (const int size : {6, 8, 9, 10, 11, 12, 13, 14, 15, 16, 18, 20, 22, 24, 28, 36, 48, 76, 94})
        sizes.Append(String(size));
}
