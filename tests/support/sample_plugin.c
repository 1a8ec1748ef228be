// A plug-in in C, written as its makers would: from what the editor says of its interface alone.
#include <stdint.h>
#include <stdio.h>
#include <stdlib.h>
#include <string.h>

// As wide as a pointer, so the structures below change their layout between 32 and 64 bits
// together with the editor's.
typedef intptr_t Int;

// Order and size of the fields are the interface; the unused ones and more keep the later fields
// at their offsets.
struct Start {
    void* mainWindow;
    void* documentArea;
    void* program;
    void* library;
    void* plugin;
    Int commandId;
    const char* pluginsFolder;
    Int more[3];
};
struct Item {
    Int menu;
    Int commandId;
    const char* text;
};
struct FileType {
    const char* group;
    const char* extension;
};
struct Wishes {
    Int menuCount;
    Int idCount;
    Int itemCount;
    const struct Item* items;
    Int more[4];
    Int fileTypeCount;
    const struct FileType* fileTypes;
    Int version;
};

void VLM_CREATEPROGRESSDIALOG(void* plugin, const char* title, int low, int high);
int VLM_UPDATEPROGRESSDIALOG(void* plugin, int position, const char* message);
void VLM_DESTROYPROGRESSDIALOG(void* plugin);
void VLM_RESULTSDIALOGMESSAGE(const char* score, const char* stave, int kind, int bar, int beat,
                              const char* message);
int VLM_LOADFILE(const char* path);

static void* plugin;
// Static, because wishes keeps a pointer to it after VLM_INIT has returned, and VLM_MENUCOMMAND
// reads the ids again.
static struct Item items[3];
static const struct FileType types[] = {{"ABC", "abc"}};

int VLM_INIT(const struct Start* start, struct Wishes* wishes) {
    plugin = start->plugin;
    items[0] = (struct Item){0, start->commandId + 1, "Count Slowly"};
    items[1] = (struct Item){0, start->commandId + 2, "Wrong \xC3\x84rger"};
    // Asks for id 5, which is not counted from start->commandId as the other two are; idCount is
    // therefore 2 while itemCount is 3.
    items[2] = (struct Item){0, 5, "Not Mine"};
    wishes->idCount = 2;
    wishes->itemCount = 3;
    wishes->items = items;
    wishes->fileTypeCount = 1;
    wishes->fileTypes = types;
    return 1;
}

int VLM_TERM(int force) {
    // Never 0, whatever force is.
    return 1 | force;
}

void VLM_MENUCOMMAND(int command) {
    if (command == items[1].commandId) {
        VLM_UPDATEPROGRESSDIALOG(items, 0, "");
        return;
    }
    VLM_CREATEPROGRESSDIALOG(plugin, "Counting", 0, 100);
    int done = 0;
    // Stops at the first 0 from the editor, and done keeps that position; without one it ends at
    // 101.
    while (done <= 100 && VLM_UPDATEPROGRESSDIALOG(plugin, done, "One after the other"))
        ++done;
    VLM_DESTROYPROGRESSDIALOG(plugin);
    // The count travels as the bar number.
    VLM_RESULTSDIALOGMESSAGE("Score", "Stave", 1, done, -1, "counted");
}

// "x.abc" names the score to open in its only line.
int VLM_OPENFILE(const char* path) {
    char line[1000] = "";
    FILE* const file = fopen(path, "r");
    if (!file) return 0;
    const char* const score = fgets(line, sizeof line, file);
    fclose(file);
    // An empty file gives a null score and so 0. fgets keeps a line end, so the path must stand
    // without one.
    return score && VLM_LOADFILE(score);
}
