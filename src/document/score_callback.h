#pragma once

#include <cstdint>

class EditContext;

// Which pages of a part an edit changed. A page is laid out again, with all that follow it, or only
// drawn again.
struct PageChanges {
    static constexpr int kNone = 100000; // no page that far

    int firstLayout = kNone;
    int firstRedraw = kNone;
    int lastRedraw = 0;

    void Add(const PageChanges& other);
    bool operator==(const PageChanges&) const = default;
};

// Listens to a score: views, windows and tool bars that show something of it.
class ScoreCallback {
public:
    virtual ~ScoreCallback() = default;

    // After every edit, undo and redo; then PagesChanged for every part with pages.
    virtual void ScoreChanged(const EditContext&) {}
    virtual void PagesChanged(int32_t /*part*/, const PageChanges&) {}
    // Another listener holds the score: pages are told of when it lets go.
    virtual void RedrawSuspended(bool) {}
    virtual void SelectionChanged() {}
    virtual void ModifiedChanged(bool) {}
    virtual void PartsChanged() {}
};
