#pragma once

#include "graphics/gui_color.h"
#include "gui/gui_control_window.h"

// The window class of these controls, for the whole run of the program.
void RegisterRichEditClass();
void UnregisterRichEditClass();

// How characters of a RichEditControl look. What is not the same in all of them is empty, unknown
// or off.
struct CharacterLook {
    static constexpr float kMixedSize = -1;

    String face;
    float points = kMixedSize;
    bool bold = false;
    bool italic = false;
    bool underline = false;
};

// A field of several lines whose characters have fonts of their own. Positions count characters,
// and a line end as one.
class RichEditControl : public GuiControlWindow {
public:
    struct Range {
        int start;
        int end;
    };

    RichEditControl(EventWindow* parent, int id);

    // Nobody is told of changes while it is off.
    void EnableEvents(bool on);

    Range GetSelection() const;
    void Select(int start, int end);
    void SelectAll() { Select(0, GetLength()); }
    void HideSelection(bool hide);
    // Lines end with a carriage return alone.
    String GetPlainText() const;
    int GetLength() const { return GetPlainText().Length(); }
    // Can be undone by the user.
    void ReplaceSelection(const String& text);

    // Of what is selected, or typed next.
    CharacterLook GetLook() const;
    void SetLook(const CharacterLook& look); // without what is mixed
    void SetFace(const String& face);        // and nothing else
    void SetPoints(float points);
    void ToggleBold();
    void ToggleItalic();
    void ToggleUnderline();

    enum class Alignment { Left, Centre, Right };
    void SetAlignment(Alignment alignment);
    void SetBackgroundColour(GuiColor colour);

    void Cut();
    void Copy();
    void Paste();
    bool CanUndo() const;
    void Undo();
    void Redo();
    void ForgetUndo();
    // What an input method has not finished goes.
    void EndComposition();
    // Answered by OnSizeWanted.
    void AskForSize();

    LRESULT HandleMessage(HWND window, UINT message, WPARAM wParam, LPARAM lParam,
                          bool& callDefault) override;
    LRESULT OnNotify(int id, NMHDR* notification) override;

protected:
    // In place of the one with the clipboard's commands. False: there is none.
    virtual bool ShowOwnMenu(POINT /*onScreen*/) { return false; }
    virtual void OnSelectionChanged() {}
    // The size that would show all text, in pixels.
    virtual void OnSizeWanted(int /*width*/, int /*height*/) {}

private:
    void ApplyLook(const CharacterLook& look, DWORD effects);
    void Toggle(DWORD mask, DWORD effect);

    bool isKeyTaken_ = false; // its character must not be typed
};
