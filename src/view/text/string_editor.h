#pragma once

#include "gui/controls/rich_edit_control.h"
#include "score/text/styled_string_parser.h"
#include "view/text/screen_text_looks.h"

#include <memory>

class FontFace;
class StringEditorCallback;
class StyledString;

// The field that lies over a text of the score while it is edited: without a frame, and with the
// text's own fonts at the size in which the view shows them. It grows with its text.
class StringEditor : public RichEditControl {
public:
    // In pixels of the view.
    struct Place {
        POINT anchor; // the top of the text, at the end (or middle) that stays where it is
        Alignment alignment = Alignment::Left;
        double pixelsPerUnit = 1; // how large the view shows the text; units are 1/32 spaces
    };

    StringEditor(EventWindow& view, StringEditorCallback& callback);

    void Attach(const StyledString& text, const PartSelection& part, const Place& place);
    void Detach();
    void MoveBy(int dx, int dy); // with its text; in pixels
    bool IsAttached() const { return looks_ != nullptr; }
    // With its codes. A text that was not changed is exactly what it was.
    String GetStyledText();
    // A word of a menu: in the font, or in the text's own when there is none.
    void InsertWord(const String& word, const FontFace* font);
    // From the caret on, all text gets the look of its style, and so does what is typed next.
    void ResetToStyleLook();
    // The look of what is typed next, as the score has it: for the next text.
    TextLook GetTextLook() const { return looks_->ToScore(GetLook()); }
    void SetTextLook(const TextLook& look) { SetLook(looks_->ToScreen(look)); }

    // What is selected, or typed next, as the score has it: sizes in 1/32 spaces.
    String GetFont() const; // empty: several
    void SetFont(const String& font);
    int GetTextSize() const; // 0: several
    void SetTextSize(int size);

    bool OnKeyDown(KeyCode key, int repeat) override;
    bool OnKeyUp(KeyCode key) override;
    bool OnChar(WChar character) override;

protected:
    bool ShowOwnMenu(POINT onScreen) override;
    void OnSelectionChanged() override;
    void OnSizeWanted(int width, int height) override;

private:
    class Writer;

    String ReadText();
    void TypeWordsBehindSign();

    StringEditorCallback& callback_;
    Place place_{};
    TextLook styleLook_;
    std::unique_ptr<ScreenTextLooks> looks_; // null while there is nothing to edit
    String signFont_;                        // of dynamics and notes among words
    bool isTyping_ = false;                  // the next move of the caret comes from a character
    String original_;
    String shown_; // how the unchanged text is read back
};
