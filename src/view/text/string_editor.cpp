/*
 * Edits a styled text in a rich edit control and turns it back into text with codes. Attach sets
 * up the looks, lets Writer type the parsed runs, and reads the result back at once as the
 * baseline for GetStyledText. Until Detach, keys and characters go to the callback first, and size
 * requests place the field around its anchor. Both directions share looks_, which has to exist
 * before any look is converted and whose presence means that the field is attached. Code that
 * moves the selection for its own purposes turns events off meanwhile.
 */
#include "view/text/string_editor.h"

#include "core/font_face.h"
#include "score/text/music_font_source.h"
#include "score/text/styled_string.h"
#include "score/text/text_style_change.h"
#include "view/text/string_editor_callback.h"

#include <algorithm>
#include <utility>

namespace {

constexpr int kControlId = 100;
// In pixels: what the control leaves beside its text, and what the field is larger than a text with
// a third of its width behind it.
constexpr int kSideMargin = 3;
constexpr int kRoomBeside = 10;
constexpr int kRoomBelow = 5;

// Writes codes only for what differs: from plain to bold in the same font and size gives a single
// bold code.
String CodesBetween(const TextLook& before, const TextLook& after) {
    String codes;
    const auto add = [&](const AtomicTextStyleChange& change) { codes += change.GetCode(); };
    if (after.font != before.font) add(FontChange(after.font));
    if (after.size != before.size) add(SizeChange(static_cast<float>(after.size)));
    if (after.bold != before.bold) add(StyleToggleChange(TextToggle::Bold, after.bold));
    if (after.italic != before.italic) add(StyleToggleChange(TextToggle::Italic, after.italic));
    if (after.underline != before.underline)
        add(StyleToggleChange(TextToggle::Underline, after.underline));
    return codes;
}

// The length of a wildcard's code at a backslash; 0 when the backslash is only text.
int WildcardLengthAt(const String& text, int position) {
    if (text.At(position + 1) != u'$') return 0;
    for (int end = position + 2; end < text.Length(); ++end)
        if (text.At(end) == u'\\') return end + 1 - position;
    return 0;
}

} // namespace

// Types a styled text into the field. Wildcards stay the codes that they are.
class StringEditor::Writer : public StyledStringParser {
public:
    Writer(const PartSelection& part, const StyledString& source, StringEditor& editor)
        : StyledStringParser(part, source), editor_(editor) {}

private:
    bool Text(const String& run) override {
        // The look comes first so that the run is typed in it. ToScreen also records the font and
        // size, which lets ReadText find the score's own values again.
        editor_.SetLook(editor_.looks_->ToScreen(Look()));
        editor_.ReplaceSelection(run);
        return false;
    }
    void NewLine() override { Text(u"\n"); }
    bool ExpandsWildcards() const override { return false; }

    StringEditor& editor_;
};

StringEditor::StringEditor(EventWindow& view, StringEditorCallback& callback)
    : RichEditControl(&view, kControlId), callback_(callback) {}

void StringEditor::Attach(const StyledString& text, const PartSelection& part, const Place& place) {
    place_ = place;
    styleLook_ = TextLook(text.GetTextStyle(), part);
    // Made anew for each text, because the sizes it remembers hold for one scale only.
    looks_ = std::make_unique<ScreenTextLooks>(place.pixelsPerUnit);
    signFont_ = text.GetOwner() ? text.GetOwner()->GetMusicTextFont().GetName() : String();
    original_ = text.GetText();

    // Filling the field would otherwise reach the callback as if the user had typed.
    EnableEvents(false);
    SetAlignment(place.alignment);
    SetText(String());
    SetLook(looks_->ToScreen(styleLook_));
    Writer(part, text, *this).Parse();
    // Reading back can give other codes than the source for the same looks, so later readings are
    // compared with this one, not with original_.
    shown_ = ReadText();
    Select(GetLength(), GetLength());
    TypeWordsBehindSign();
    EnableEvents(true);
    // Undo in the field must not take back the filling.
    ForgetUndo();
    AskForSize();
    Show();
    SetFocus();
}

void StringEditor::Detach() {
    // Reset before hiding, so that events caused by Hide find the field detached and are ignored.
    looks_.reset();
    Hide();
}

void StringEditor::MoveBy(int dx, int dy) {
    place_.anchor.x += dx;
    place_.anchor.y += dy;
    AskForSize();
}

void StringEditor::InsertWord(const String& word, const FontFace* font) {
    // Restored at the end, so that a symbol's font does not carry on into what is typed next.
    const CharacterLook typed = GetLook();
    TextLook look = styleLook_;
    if (font) {
        look.font = font->GetName();
        look.bold = font->IsBold();
        look.italic = font->IsItalic();
    }
    SetLook(looks_->ToScreen(look));
    ReplaceSelection(word);
    SetLook(typed);
}

void StringEditor::ResetToStyleLook() {
    const int caret = GetSelection().start;
    const CharacterLook look = looks_->ToScreen(styleLook_);
    EnableEvents(false);
    // With the caret at the end there is nothing to restyle, and only the look for typing changes.
    if (caret < GetLength()) {
        Select(caret, GetLength());
        SetLook(look);
        Select(caret, caret);
    }
    // Set again because moving the caret makes the control take the look of the text beside it.
    SetLook(look);
    EnableEvents(true);
    AskForSize();
}

// The control goes on in the font of the character before the caret.
void StringEditor::TypeWordsBehindSign() {
    const auto [start, end] = GetSelection();
    // With a selection, SetTextLook would restyle the selected text. When the style itself uses
    // the sign font, there is nothing to switch back to.
    if (start != end || styleLook_.font == signFont_) return;
    TextLook look = GetTextLook();
    if (look.font != signFont_) return;
    // Words go on in the size of the sign; font, bold, italic and underline come from the style.
    const int size = look.size;
    look = styleLook_;
    look.size = size;
    SetTextLook(look);
}

String StringEditor::GetFont() const {
    const CharacterLook look = GetLook();
    return look.face.IsEmpty() ? String() : looks_->ToScore(look).font;
}

void StringEditor::SetFont(const String& font) {
    TextLook look = styleLook_;
    look.font = font;
    // The whole look is converted so that the font is remembered for the way back, but only the
    // face is applied: size and bold stay as they are.
    SetFace(looks_->ToScreen(look).face);
}

int StringEditor::GetTextSize() const {
    const CharacterLook look = GetLook();
    return look.points > 0 ? looks_->ToScore(look).size : 0;
}

void StringEditor::SetTextSize(int size) {
    TextLook look = styleLook_;
    look.size = size;
    SetPoints(looks_->ToScreen(look).points);
}

// --- Reading ---

String StringEditor::GetStyledText() {
    // Characters still being composed by an input method have to be in the text before it is read.
    EndComposition();
    const String now = ReadText();
    return now == shown_ ? original_ : now;
}

String StringEditor::ReadText() {
    const String text = GetPlainText();
    const Range selection = GetSelection();
    const CharacterLook typedNext = GetLook();
    EnableEvents(false);
    HideSelection(true);
    String styled;
    TextLook look = styleLook_;
    for (int i = 0; i < text.Length(); ++i) {
        // A look can only be asked for the selection, so each character is selected in turn; the
        // user's selection is put back afterwards.
        Select(i, i + 1);
        const TextLook next = looks_->ToScore(GetLook());
        // Going back to the style's look takes one code that resets everything, instead of one for
        // each difference.
        if (next != look)
            styled += next == styleLook_ ? DefaultFontChange().GetCode() : CodesBetween(look, next);
        look = next;

        const WChar character = text.At(i);
        if (const int length = character == u'\\' ? WildcardLengthAt(text, i) : 0) {
            styled += text.Mid(i, length);
            // The loop adds the last step: a code of 8 characters at 3 sets i to 10, and reading
            // goes on at 11.
            i += length - 1;
        } else if (character == u'\\') {
            styled += kLiteralBackslash;
        } else if (character == u'\r' || character == u'\v') {
            styled += NewLineChange().GetCode();
        } else {
            styled += character;
        }
    }
    Select(selection.start, selection.end);
    // Moving the caret loses a look that was chosen but not yet typed in. With a selection,
    // setting it would restyle the selected text.
    if (selection.start == selection.end) SetLook(typedNext);
    HideSelection(false);
    EnableEvents(true);
    return styled;
}

// --- Events ---

bool StringEditor::OnKeyDown(KeyCode key, int) {
    return IsAttached() && !callback_.TextKeyPressed(key);
}

bool StringEditor::OnKeyUp(KeyCode key) {
    callback_.TextKeyReleased(key);
    return true;
}

bool StringEditor::OnChar(WChar character) {
    if (!IsAttached() || callback_.TextCharacterTyped(character)) return false;
    // Control characters such as backspace do not count as typing, so the caret move after them
    // may switch from the sign font back to words.
    isTyping_ = character >= u' ';
    return true;
}

bool StringEditor::ShowOwnMenu(POINT onScreen) {
    return IsAttached() && callback_.ShowWordMenu(onScreen);
}

void StringEditor::OnSelectionChanged() {
    if (!IsAttached()) return;
    // A font that was chosen by hand holds while characters are typed.
    if (!std::exchange(isTyping_, false)) TypeWordsBehindSign();
    callback_.TextLookChanged();
}

void StringEditor::OnSizeWanted(int textWidth, int textHeight) {
    if (!IsAttached()) return;
    textWidth -= 2 * kSideMargin;
    // A wanted width of 66 leaves 60 for the text and makes the field 60 + 20 + 10 = 90 wide.
    // Right alignment puts its right edge at the anchor plus the margin, and centring puts 45 on
    // either side.
    const int width = textWidth + textWidth / 3 + kRoomBeside;
    int left = place_.anchor.x - kSideMargin;
    int end = place_.anchor.x + textWidth;
    if (place_.alignment == Alignment::Right) {
        left = place_.anchor.x + kSideMargin - width;
        end = place_.anchor.x;
    } else if (place_.alignment == Alignment::Centre) {
        left = place_.anchor.x - width / 2;
        end = place_.anchor.x + textWidth / 2;
    }
    SetBounds(left, place_.anchor.y, width, textHeight + kRoomBelow);
    if (GetSelection().end == GetLength()) callback_.TextEndMoved(end);
}
