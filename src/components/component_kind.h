#pragma once

#include "core/text/chars.h"

// What users can add to the editor as files. A kind has a folder of its own in every place.
enum class ComponentKind {
    ArrangeStyles,
    HouseStyles,
    Sounds,
    ManuscriptPaper,
    ChordShapes,
    WordMenus,
    Shortcuts,
    Plugins,
    WebTemplates,
    GraphicPaper,
    FontEquivalents,
    Worksheets,
    WorksheetLists,
    Textures,
    MusicXmlTypes,
};

struct ComponentKindInfo {
    const WChar* folder;
    const WChar* extension; // without its dot
    bool isTree = false;    // else a score or any other file
    bool hasSubFolders = false;
    // One that is no file but a tree of the resource library; 0: none. Its name is a text, or that
    // of the folder.
    int builtInName = 0;
    int builtInTree = 0;
};

const ComponentKindInfo& GetInfo(ComponentKind kind);
