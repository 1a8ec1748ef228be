#pragma once

#include <cstdint>

struct MSG;

// What the editor and a plug-in in C exchange. Every number in these blocks is as wide as a
// pointer, texts are UTF-8. The entries and calls take numbers of that width too; those that give
// one back may declare it as an int.

using LibraryInt = intptr_t;

// Given to VLM_INIT.
struct LibraryStart {
    void* mainWindow;
    void* documentArea;
    void* programModule;
    void* libraryModule;
    void* plugin; // the handle that the calls of the editor want
    LibraryInt commandId;
    const char* pluginsFolder; // valid during the call
    LibraryInt reserved;
    LibraryInt interfaceVersion;
    LibraryInt programVersion;
};

struct LibraryMenuItem {
    LibraryInt menu; // by its place in the menu bar; 0 alone is used
    LibraryInt commandId;
    const char* text; // "-": a separator
};

struct LibraryButton {
    LibraryInt reserved[2];
    LibraryInt commandId;
    LibraryInt reserved2[2];
};

// The second form belongs to version 2 and later.
struct LibraryFileType {
    const char* group;
    const char* extension;
};
struct LibraryFileType2 {
    const char* group;
    const char* extension;
    const char* description;
};

// Filled by VLM_INIT.
struct LibraryWishes {
    LibraryInt menuCount; // menu bars of its own
    LibraryInt idCount;   // those behind the one in LibraryStart
    LibraryInt itemCount;
    const LibraryMenuItem* items;
    LibraryInt toolbarPicture;
    LibraryInt reserved;
    LibraryInt buttonCount;
    const LibraryButton* buttons;
    LibraryInt fileTypeCount;
    const void* fileTypes;
    LibraryInt version;
};

// Tells VLM_SETUPMENU what stands where in a new menu bar.
struct LibraryMenuSetup {
    LibraryInt places[8];
    void* fileMenu;
    void* windowMenu;
    void* reserved;
    void* windowMenuAgain;
    void* helpMenu;
};

// The entries of a library, null where it has none.
struct LibraryEntries {
    int (*init)(const LibraryStart*, LibraryWishes*) = nullptr;
    int (*setupMenu)(LibraryInt menu, void* handle, LibraryMenuSetup*) = nullptr;
    int (*interceptEvent)(MSG*) = nullptr; // 0: the message ends here
    void (*menuCommand)(LibraryInt id) = nullptr;
    int (*term)(LibraryInt force) = nullptr; // 0: it refuses
    void (*resized)(LibraryInt, LibraryInt) = nullptr;
    void (*moved)(LibraryInt, LibraryInt) = nullptr;
    void (*uninstall)() = nullptr;
    int (*uninstallEx)() = nullptr;
    int (*openFile)(const char* path) = nullptr;
    void (*measureItem)(LibraryInt, LibraryInt) = nullptr;
    void (*drawItem)(LibraryInt, LibraryInt) = nullptr;
    int (*initMenuPopup)(LibraryInt menu) = nullptr;
    void (*toolbarPopup)(LibraryInt id, LibraryInt left, LibraryInt top, LibraryInt right,
                         LibraryInt bottom) = nullptr;
    void (*displayChange)(LibraryInt, LibraryInt, LibraryInt) = nullptr;
};
