#pragma once

#include "core/text/text.h"
#include "view/view_appearance.h"

class TreeNode;

// How papers, desks and dialogs look: each in a colour, or with a picture of the "Textures" that it
// is laid out by.
class ColourScheme {
public:
    enum AreaId { Score, Background, Parts, PartsBackground, Dialog, AreaCount };
    struct Area {
        bool showsTexture = false;
        String texture; // the name of its picture
        GuiColor colour = GuiColors::White;

        bool operator==(const Area&) const = default;
    };

    ColourScheme(); // white papers on plain desks
    explicit ColourScheme(const TreeNode& node);
    TreeNode ToTreeNode(const String& name) const;

    const Area& At(AreaId area) const { return areas_[area]; }
    Area& At(AreaId area) { return areas_[area]; }
    bool operator==(const ColourScheme&) const = default;

private:
    Area areas_[AreaCount];
};
