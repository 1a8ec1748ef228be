/*
 * Fills a colour scheme with defaults, reads it from a tree and writes it back, with one child per
 * area. The names are found by the area's number, so they have to follow the enum, and changing
 * one would orphan stored settings.
 */
#include "app/mainwindow/colour_scheme.h"

#include "core/tree/tree_node.h"

namespace {

// In the order of AreaId.
constexpr const WChar* kNames[] = {u"Score", u"Background", u"Parts", u"PartsBackground",
                                   u"Dialog"};

} // namespace

ColourScheme::ColourScheme() {
    // Dialog isn't set here and keeps the white of a new Area.
    const ViewAppearance plain;
    At(Score).colour = plain.score.paper;
    At(Background).colour = plain.score.desk;
    At(Parts).colour = plain.parts.paper;
    At(PartsBackground).colour = plain.parts.desk;
}

// Starts from the defaults, so an area that the tree lacks keeps its plain look.
ColourScheme::ColourScheme(const TreeNode& node) : ColourScheme() {
    for (int i = 0; i < AreaCount; ++i) {
        const TreeNode* const stored = node.FindChild(kNames[i]);
        if (!stored) continue;
        areas_[i] = {stored->GetBool(u"ShowTexture"), stored->GetString(u"TextureFile"),
                     static_cast<GuiColor>(stored->GetInt(u"Colour"))};
    }
}

TreeNode ColourScheme::ToTreeNode(const String& name) const {
    TreeNode node(name);
    for (int i = 0; i < AreaCount; ++i) {
        TreeNode& area = *node.AddChild(kNames[i]);
        area.AddChild(u"ShowTexture", areas_[i].showsTexture);
        area.AddChild(u"TextureFile", areas_[i].texture);
        area.AddChild(u"Colour", static_cast<int>(areas_[i].colour));
    }
    return node;
}
