#include "components/music_terms.h"

#include "components/vellomar_component_manager.h"
#include "core/res_id.h"
#include "core/resource.h"
#include "core/resource_number.h"
#include "core/tree_node.h"

#include <algorithm>
#include <utility>

namespace {

constexpr const WChar* kComponentName = u"Word Menus";

// Earlier music fonts had these signs elsewhere.
constexpr std::pair<WChar, WChar> kOldSigns[] = {
    {0xBC, u'D'}, {0xBD, u'B'}, {0xBE, u'E'}, {0xD7, u'X'}, {0xDD, u'V'}};

MusicTerm ReadTerm(const TreeNode& node) {
    return {node.GetString(u"Text"), node.GetBool(u"UseMusicFont"),
            KeyCode(static_cast<uint32_t>(node.GetInt(u"HotKey")))};
}

std::vector<MusicTerms> ReadMenus(const TreeNode* root) {
    std::vector<MusicTerms> menus;
    for (int i = 0; root && i < root->ChildCount(); ++i) {
        const TreeNode& node = *root->GetChild(i);
        MusicTerms& menu = menus.emplace_back(MusicTerms{node.GetString(u"Name"), {}});
        const TreeNode* const terms = node.FindChild(u"MusicTerms");
        for (int term = 0; terms && term < terms->ChildCount(); ++term)
            menu.terms.push_back(ReadTerm(*terms->GetChild(term)));
    }
    return menus;
}

void RenewSigns(MusicTerms& menu) {
    for (MusicTerm& term : menu.terms)
        for (const auto& [old, sign] : kOldSigns)
            if (term.usesMusicFont) term.text = term.text.Replace(old, sign);
}

void AddMissingTerms(MusicTerms& menu, const MusicTerms& from) {
    for (const MusicTerm& term : from.terms) {
        const bool isThere =
            std::any_of(menu.terms.begin(), menu.terms.end(),
                        [&](const MusicTerm& each) { return each.text == term.text; });
        if (!isThere) menu.terms.push_back(term);
    }
}

template <typename Menus>
auto Find(Menus& menus, const String& name) {
    const auto found = std::find_if(menus.begin(), menus.end(),
                                    [&](const MusicTerms& menu) { return menu.name == name; });
    return found == menus.end() ? nullptr : &*found;
}

} // namespace

MusicTermsList& MusicTermsList::Get() {
    static MusicTermsList list;
    return list;
}

void MusicTermsList::LoadComponent() {
    VellomarComponentManager components(ComponentKind::WordMenus);
    components.Rescan();
    Load(components.LoadComponentTree(String(kComponentName)).get(),
         LoadTreeNodeResource(ResId(131_tree)).get());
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
    for (MusicTerms& own : ReadMenus(defaults)) {
        MusicTerms* const menu = Find(menus_, own.name);
        if (!menu) {
            menus_.push_back(std::move(own));
            continue;
        }
        RenewSigns(*menu);
        AddMissingTerms(*menu, own);
    }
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
        }
    }
}

const MusicTerms* MusicTermsList::FindByName(const String& name) const {
    return Find(menus_, name);
}
