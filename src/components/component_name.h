#pragma once

#include "core/text/string_list.h"

// What a component is called: the sub-folders of its kind's folder that it lies in, the outermost
// first, and its file's name without the extension.
struct ComponentName {
    ComponentName() = default;
    ComponentName(const String& onlyName) : name(onlyName) {}
    ComponentName(const StringList& folderParts, const String& fileName)
        : folders(folderParts), name(fileName) {}

    // "Tools/Sub/Name", for menus.
    String ToPathText() const {
        String text;
        for (int i = 0; i < folders.Count(); ++i)
            text += folders[i] + u'/';
        return text + name;
    }

    StringList folders;
    String name;
};
