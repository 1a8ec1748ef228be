#pragma once

#include <memory>

class Cursor;
class EditContext;
class ItemCreateSpec;
class String;
class Tool;
struct BarPlace;
struct ViewOptions;

// Keeps the one tool with which all views edit.
class ToolOwner {
public:
    virtual Tool* GetTool() const = 0;
    // Can be undone with the edit, when it records.
    virtual void SetTool(std::unique_ptr<Tool> tool, const EditContext& edit) = 0;
    // The tool after one that did its work: the note tool during note input, else the arrow.
    virtual void SelectDefaultTool(const EditContext& edit) = 0;
    // A property that the user chose for what the tool creates.
    virtual void ForwardToolInput(const ItemCreateSpec& value) = 0;
    // The tool learns which part the active view shows.
    virtual void SyncToolWithView() = 0;
    // The keypad and the properties window show the tool's properties. False without a tool.
    virtual bool RefreshToolProperties() = 0;
    virtual bool IsNoteInputActive() const = 0;
    virtual const ViewOptions& GetViewOptions() const = 0; // for the views of all scores

    // The arrow in the colour of a voice, 0 to 3.
    virtual std::unique_ptr<Cursor> LoadToolCursor(int voice) = 0;
    virtual void ShowToolMessage(const String& text) = 0;
    virtual bool AskToolQuestion(const String& text) = 0;

    // The active view places its caret at the selection (kind 0) or after it (1, 2), or after a
    // tuplet that was added at the caret.
    virtual void ScrollViewTo(int kind, const EditContext& edit) = 0;
    virtual void ViewToolFeedback(const EditContext& edit, int stave, const BarPlace& place) = 0;

protected:
    ~ToolOwner() = default;
};
