/*
 * Turns the two font tables from a component tree into editable vectors and back, and puts the
 * edited tables to use. LoadComponent fills the vectors through Read, and SaveIfChanged stores
 * them through Write. Whoever edits the vectors must set isChanged, or SaveIfChanged returns true
 * without writing.
 */
#include "dialogs/styles/font_equivalents.h"

#include "components/vellomar_component_manager.h"
#include "core/tree/tree_node.h"
#include "score/housestyle/text_style.h"

#include <algorithm>

namespace {

constexpr const WChar* kComponentName = u"Font Equivalents";

// In the order of MusicFontRole.
constexpr const WChar* kRoleLabels[] = {
    u"musicFontName",       u"commonSymbols",       u"multiRests",
    u"timeSignatures",      u"timeSignaturesLarge", u"timeSignaturesHuge",
    u"noteFlags",           u"specialSymbols",      u"specialNoteheads",
    u"chordSymbols",        u"percussionInstruments", u"tuplets",
    u"musicText",
};
// These labels are the keys in the stored tree, indexed by role; a count that differs from the
// enum's stops the build.
static_assert(std::size(kRoleLabels) == FontEquivalents::kRoles);

} // namespace

void FontEquivalents::Read(const TreeNode* component) {
    substitutions.clear();
    musicFonts.clear();
    for (TreeNodeIterator group(TreeNode::FindChild(component, u"FontSubstitutions"));
         const TreeNode* node = group.Next();) {
        Substitution read;
        for (TreeNodeIterator face(node); const TreeNode* name = face.Next();) {
            if (read.font.IsEmpty())
                read.font = name->Value();
            else
                read.equivalents.Append(name->Value());
        }
        // A group without faces names no font and is dropped.
        if (node->ChildCount() > 0) substitutions.push_back(std::move(read));
    }
    for (TreeNodeIterator group(TreeNode::FindChild(component, u"MusicFonts"));
         const TreeNode* node = group.Next();) {
        if (node->ChildCount() == 0) continue;
        MusicFont& font = musicFonts.emplace_back();
        for (size_t role = 0; role < font.size(); ++role)
            font[role] = node->GetString(kRoleLabels[role]);
    }
}

void FontEquivalents::Write(TreeNode& component) const {
    TreeNode& groups = *component.AddChild(u"FontSubstitutions");
    for (const Substitution& substitution : substitutions) {
        // Groups and faces have no labels. Read goes by position, so the font must come before its
        // equivalents.
        TreeNode& group = *groups.AddChild(String());
        group.AddChild(String(), substitution.font);
        for (const String& face : substitution.equivalents)
            group.AddChild(String(), face);
    }
    TreeNode& fonts = *component.AddChild(u"MusicFonts");
    for (const MusicFont& font : musicFonts) {
        TreeNode& group = *fonts.AddChild(String());
        for (size_t role = 0; role < font.size(); ++role)
            group.AddChild(kRoleLabels[role], font[role]);
    }
}

void FontEquivalents::LoadComponent() {
    VellomarComponentManager components(ComponentKind::FontEquivalents);
    components.Rescan();
    // The loaded tree lasts until the end of this statement; Read keeps strings from it and no
    // nodes.
    Read(components.LoadComponentTree(String(kComponentName)).get());
    isChanged = false;
}

bool FontEquivalents::SaveIfChanged() {
    if (!isChanged) return true;
    TreeNode root(u"FontEquivalents");
    Write(root);
    VellomarComponentManager components(ComponentKind::FontEquivalents);
    components.Rescan();
    ComponentName name{String(kComponentName)};
    // On failure isChanged stays true, so a later call tries again, and the fonts in use stay as
    // they are.
    if (!components.CreateComponent(name, root, VellomarComponentManager::IfExists::Replace))
        return false;
    isChanged = false;
    LoadFontEquivalents(&root);
    TextStyle::Invalidate(); // texts are measured in other fonts now
    return true;
}

// The pointer leads into the vector, so adding or removing entries can invalidate it. With
// duplicates the first one wins. Null if there is none.
FontEquivalents::Substitution* FontEquivalents::FindSubstitution(const String& font) {
    const auto found = std::ranges::find(substitutions, font, &Substitution::font);
    return found == substitutions.end() ? nullptr : &*found;
}

// A music font is known by its first role, musicFontName. The pointer is as short-lived as that of
// FindSubstitution.
FontEquivalents::MusicFont* FontEquivalents::FindMusicFont(const String& font) {
    const auto found = std::ranges::find_if(
        musicFonts, [&](const MusicFont& each) { return each[0] == font; });
    return found == musicFonts.end() ? nullptr : &*found;
}
