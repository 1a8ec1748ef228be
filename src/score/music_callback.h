#pragma once

class EditContext;

// Listens to a score's music: told after every edit, undo and redo.
class MusicCallback {
public:
    virtual ~MusicCallback() = default;

    virtual void Changed(const EditContext&) {}
    virtual void SelectionChanged() {}
    // A dynamic part was made; the context names it.
    virtual void PartCreated(const EditContext&) {}
    // The list of parts, or a part's name, changed.
    virtual void PartsChanged() {}
};
