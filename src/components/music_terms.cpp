/*
 * Merges the user's word menus with the defaults and splits them again for saving. LoadComponent
 * gathers defaults from the other word menu files and the built-in resource, then Load joins them
 * into the user's menus, minus what is noted as removed. Save writes the menus in use and, by
 * comparing them with defaults_, notes the default words that are missing. Hence Load has to run
 * before Save, or removals go unrecorded; SaveComponent wraps Save and writes the result to the
 * file that LoadComponent reads as the user's own.
 */
#include "components/music_terms.h"

#include "components/vellomar_component_manager.h"
#include "core/resources/res_id.h"
#include "core/resources/resource.h"
#include "core/resources/resource_number.h"
#include "core/tree/tree_node.h"

#include <algorithm>
#include <utility>

namespace {

constexpr const WChar* kComponentName = u"Word Menus";

// Earlier music fonts had these signs elsewhere.
constexpr std::pair<WChar, WChar> kOldSigns[] = {
    {0xBC, u'D'}, {0xBD, u'B'}, {0xBE, u'E'}, {0xD7, u'X'}, {0xDD, u'V'}};

MusicTerm ReadTerm(const TreeNode& node) {
    return {node.GetString(u"Text"), node.GetBool(u"UseMusicFont"),
            KeyCode(static_cast<uint32_t>(node.GetInt(u"HotKey"))), node.GetInt(u"MacHotKey")};
}

// Holds the words of the editor that the user took out of a menu. A node without other words stands
// for a whole menu that went.
constexpr const WChar* kRemoved = u"Removed";

std::vector<MusicTerms> ReadMenus(const TreeNode* root) {
    std::vector<MusicTerms> menus;
    for (int i = 0; root && i < root->ChildCount(); ++i) {
        const TreeNode& node = *root->GetChild(i);
        // Such a node just records that a default menu was taken out, so it must not turn into an
        // empty menu of the user.
        if (node.FindChild(kRemoved) && !node.FindChild(u"MusicTerms")) continue;
        MusicTerms& menu = menus.emplace_back(MusicTerms{node.GetString(u"Name"), {}});
        const TreeNode* const terms = node.FindChild(u"MusicTerms");
        for (int term = 0; terms && term < terms->ChildCount(); ++term)
            menu.terms.push_back(ReadTerm(*terms->GetChild(term)));
    }
    return menus;
}

// Needed before words are compared: a music font word stored as 0xBC becomes "D", so a default "D"
// is recognized as present and not added a second time. Words in other fonts keep their
// characters.
void RenewSigns(MusicTerms& menu) {
    for (MusicTerm& term : menu.terms)
        for (const auto& [old, sign] : kOldSigns)
            if (term.usesMusicFont) term.text = term.text.Replace(old, sign);
}

bool HasTerm(const MusicTerms& menu, const String& text) {
    return std::any_of(menu.terms.begin(), menu.terms.end(),
                       [&](const MusicTerm& each) { return each.text == text; });
}

// A template so that const and changeable lists share it. The pointer aims into the vector and may
// dangle once that grows.
template <typename Menus>
auto Find(Menus& menus, const String& name) {
    const auto found = std::find_if(menus.begin(), menus.end(),
                                    [&](const MusicTerms& menu) { return menu.name == name; });
    return found == menus.end() ? nullptr : &*found;
}

// One menu of each name, with what either has.
void Join(std::vector<MusicTerms>& menus, const MusicTerms& more) {
    MusicTerms* const menu = Find(menus, more.name);
    if (!menu) return menus.push_back(more);
    RenewSigns(*menu);
    for (const MusicTerm& term : more.terms)
        if (!HasTerm(*menu, term.text)) menu->terms.push_back(term);
}

// True when nothing is left of the menu.
bool LeaveOutRemoved(MusicTerms& menu, const TreeNode* stored) {
    // The first node that has this menu's name and a removal list decides. A default menu a, b, c
    // with b removed keeps a and c and gives false; with all three removed it gives true and is
    // not joined.
    for (int i = 0; stored && i < stored->ChildCount(); ++i) {
        const TreeNode& node = *stored->GetChild(i);
        const TreeNode* const removed = node.FindChild(kRemoved);
        if (!removed || node.GetString(u"Name") != menu.name) continue;
        std::erase_if(menu.terms, [&](const MusicTerm& term) {
            return removed->FindChildWithValue(u"Text", term.text);
        });
        return menu.terms.empty();
    }
    return false;
}

void SaveRemoved(TreeNode& node, const MusicTerms& own, const MusicTerms* kept) {
    TreeNode* removed = nullptr;
    for (const MusicTerm& term : own.terms) {
        if (kept && HasTerm(*kept, term.text)) continue;
        // Created with the first missing word, so a menu that lacks nothing gets no removal list.
        if (!removed) removed = node.AddChild(kRemoved);
        removed->AddChild(u"Text", term.text);
    }
}

} // namespace

MusicTermsList& MusicTermsList::Get() {
    static MusicTermsList list;
    return list;
}

void MusicTermsList::LoadComponent() {
    VellomarComponentManager components(ComponentKind::WordMenus);
    components.Rescan();
    // Changes go to one file. What the others hold is kept apart from it, as the editor's own is.
    TreeNode defaults;
    const auto add = [&](const TreeNode* menus) {
        for (int i = 0; menus && i < menus->ChildCount(); ++i)
            defaults.AddChild(std::make_unique<TreeNode>(*menus->GetChild(i)));
    };
    for (const ComponentName& name : components.ListComponents())
        if (!name.name.EqualsNoCase(kComponentName)) add(components.LoadComponentTree(name).get());
    // Added last: Join keeps the first entry of a text, so for a word found in both, a further
    // file's font and keys win over the built-in ones.
    add(LoadTreeNodeResource(ResId(131_tree)).get());
    Load(components.LoadComponentTree(String(kComponentName)).get(), &defaults);
}

bool MusicTermsList::SaveComponent() const {
    VellomarComponentManager components(ComponentKind::WordMenus);
    components.Rescan();
    TreeNode root(u"WordMenus");
    Save(root);
    ComponentName name{String(kComponentName)};
    return components.CreateComponent(name, root, VellomarComponentManager::IfExists::Replace);
}

void MusicTermsList::Load(const TreeNode* stored, const TreeNode* defaults) {
    if (!defaults) return;
    menus_ = ReadMenus(stored);
    defaults_.clear();
    for (const MusicTerms& own : ReadMenus(defaults))
        Join(defaults_, own);
    // A copy is taken because LeaveOutRemoved erases words from it, while defaults_ must stay
    // whole for Save to tell what is missing.
    for (MusicTerms own : defaults_)
        if (!LeaveOutRemoved(own, stored)) Join(menus_, own);
}

void MusicTermsList::Save(TreeNode& root) const {
    for (const MusicTerms& menu : menus_) {
        TreeNode& node = *root.AddChild(String());
        node.AddChild(u"Name", menu.name);
        TreeNode& terms = *node.AddChild(u"MusicTerms");
        for (const MusicTerm& term : menu.terms) {
            TreeNode& each = *terms.AddChild(String());
            each.AddChild(u"Text", term.text);
            each.AddChild(u"UseMusicFont", term.usesMusicFont);
            each.AddChild(u"HotKey", static_cast<int32_t>(term.hotKey.GetValue()));
            each.AddChild(u"MacHotKey", term.macHotKey);
        }
        if (const MusicTerms* const own = Find(defaults_, menu.name))
            SaveRemoved(node, *own, &menu);
    }
    // Default menus the user no longer has get a node with their removed words but without
    // MusicTerms, the form that ReadMenus skips and LeaveOutRemoved looks for.
    for (const MusicTerms& own : defaults_) {
        if (Find(menus_, own.name)) continue;
        TreeNode& node = *root.AddChild(String());
        node.AddChild(u"Name", own.name);
        SaveRemoved(node, own, nullptr);
    }
}

const MusicTerms* MusicTermsList::FindByName(const String& name) const {
    return Find(menus_, name);
}
