#pragma once

#include <optional>

#include "platform/controls/text/styled_text.h"
#include "platform/controls/text/text_layout.h"

namespace platform {

// The text of a field with its selection and its undo list; knows neither windows nor keys.
class TextEditor {
public:
    enum class Step : uint8_t { Character, Word, LineEnd, Text };

    const StyledText& Text() const { return text_; }
    const TextLayout& Layout() const { return layout_; }
    void Arrange(const TextFlow& flow, TextMeasure& measure);

    // ---- The selection runs from the anchor to the caret.
    int Caret() const { return caret_; }
    int SelectionStart() const { return std::min(anchor_, caret_); }
    int SelectionEnd() const { return std::max(anchor_, caret_); }
    bool HasSelection() const { return anchor_ != caret_; }
    bool IsRightToLeft() const;         // the caret's line
    void Select(int anchor, int caret); // clipped to the text
    void SelectWordAt(int position);

    // ---- Moving: `extend` keeps the anchor.
    void Move(Step step, bool forward, bool extend);
    void MoveLines(int lines, bool extend); // keeps to the column where it started
    void MoveTo(int position, bool extend);
    int WordBreak(int position, bool forward) const; // the start of the next word, or of this one

    // ---- Changing
    void SetText(std::u16string_view text); // empties the undo list
    // Puts the text in place of the selection, in the typing format.
    void Replace(std::u16string_view text, bool canUndo = true);
    void Type(std::u16string_view character); // typed text is undone together
    void Delete(Step step, bool forward);     // the selection, or a step from the caret
    bool CanUndo() const { return !undo_.empty(); }
    bool Undo(); // and selects what came back
    bool Redo();
    void ForgetUndo();
    // Shows what an input method has so far before the caret, in place of what it had. It has to go
    // again before anything else changes.
    void Compose(std::u16string_view text);
    int ComposedLength() const { return composed_; }

    // ---- Formats: that of typed text is the one before the caret, unless it was set since.
    FormatId TypingFormat() const;
    template <typename Change>
    void ChangeFormat(Change change); // of the selection, or of what is typed next
    template <typename Change>
    void ChangeAllFormats(Change change) {
        text_.ChangeFormats(change);
        baseFormat_ = change(baseFormat_);
        typingFormat_.reset();
    }

private:
    struct Edit {
        int start;
        int length; // of what stands there now
        StyledText before;
        bool isTyping;
    };

    using Edits = std::vector<Edit>;
    bool TakeBack(Edits& from, Edits& to);
    void Put(int start, int end, const StyledText& text, bool canUndo, bool isTyping);
    int StepFrom(int position, Step step, bool forward) const;

    StyledText text_;
    TextLayout layout_;
    int anchor_ = 0;
    int caret_ = 0;
    std::optional<int> column_; // the x that moving by lines keeps to
    Edits undo_;
    Edits redo_;
    int composed_ = 0;        // characters before the caret
    FormatId baseFormat_ = 0; // of an empty text
    std::optional<FormatId> typingFormat_;
};

template <typename Change>
void TextEditor::ChangeFormat(Change change) {
    if (!HasSelection()) {
        typingFormat_ = change(TypingFormat());
        return;
    }
    StyledText changed = text_.Copy(SelectionStart(), SelectionEnd());
    changed.ChangeFormats(change);
    const int anchor = anchor_;
    const int caret = caret_;
    Put(SelectionStart(), SelectionEnd(), changed, true, false);
    Select(anchor, caret);
}

} // namespace platform
