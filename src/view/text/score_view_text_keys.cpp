// Keys and commands while a text is typed, and the words that its style offers.

#include "commands/command.h"
#include "commands/command_table.h"
#include "components/music_terms.h"
#include "platform/keys.h"
#include "platform/window.h"
#include "score/housestyle/text_style.h"
#include "score/music.h"
#include "score/text/score_text_source.h"
#include "view/commands/score_view_commands.h"
#include "view/focus/navigation_policies.h"
#include "view/score_view.h"
#include "view/score_view_owner.h"
#include "view/scroll_behaviour.h"
#include "view/text/music_terms_menu.h"
#include "view/text/score_view_text.h"
#include "view/text/string_editor.h"
#include "view/text/words_of_item.h"

// French keyboards have it on the 6.
static uint32_t GetHyphenKey() {
    // The low word of a keyboard layout handle is its language identifier, so the rest is masked
    // off: 0x040C040C becomes 0x040C, which is 1036. Other variants of French have other
    // identifiers and get the minus key.
    constexpr uintptr_t languagePart = 0xFFFF;
    constexpr uintptr_t french = 1036;
    const auto layout = reinterpret_cast<uintptr_t>(GetKeyboardLayout(0));
    return (layout & languagePart) == french ? '6' : VK_OEM_MINUS;
}

// Returns false when nothing is edited or the command is not for texts, so that the caller can
// still use it elsewhere. Cases that change the look leave the switch with break and report the
// new look at the end; the others return at once.
bool ScoreViewText::DoCommand(int command) {
    if (!IsEditing()) return false;
    switch (command) {
    case Command::Undo:
        // With no typing left to take back, undo ends the edit instead, and the text goes into the
        // score as it stands.
        if (!editor_->CanUndo()) return FinishIfEditing();
        editor_->Undo();
        return true;
    case Command::Redo:
        editor_->Redo();
        return true;
    case Command::Copy:
        editor_->Copy();
        return true;
    case Command::Cut:
        editor_->Cut();
        return true;
    case Command::Paste:
        // PasteSyllable() refuses only when the clipboard holds no text; the editor's own paste is
        // tried then. Pasting by command leaves heldPaste_ alone, as no key is being held for it.
        if (!GetLyric() || !PasteSyllable()) editor_->Paste();
        return true;
    case Command::FinishTyping:
        return FinishIfEditing();
    case Command::CancelTyping:
        Cancel();
        return true;
    case Command::SelectAll:
        editor_->SelectAll();
        return true;
    case Command::ContextMenu:
        return ShowWordMenu(
            editor_->ClientToScreenPoint({0, editor_->GetClientRectangle().bottom}));
    case Command::TypeSpace: // without going on to the next text
        editor_->ReplaceSelection(u" ");
        return true;
    case Command::TypeHyphen:
        editor_->ReplaceSelection(u"-");
        return true;
    case Command::Bold:
        editor_->ToggleBold();
        break;
    case Command::Italic:
        editor_->ToggleItalic();
        break;
    case Command::Underline:
        editor_->ToggleUnderline();
        break;
    default:
        return false;
    }
    TextLookChanged();
    return true;
}

// Looks at the key without its modifiers: if Ctrl is let go before V, the repeats arrive as a
// plain V and would be typed as letters.
bool ScoreViewText::IsLeftOverPaste(KeyCode key) const {
    return heldPaste_ == HeldPaste::IsOver && key.GetKey() == 'V';
}

// Only a paste that is going on can be over. From No nothing changes, otherwise the next V typed
// after a paste by command would be swallowed.
void ScoreViewText::EndHeldPaste() {
    if (heldPaste_ == HeldPaste::GoesOn) heldPaste_ = HeldPaste::IsOver;
}

void ScoreViewText::KeyReleased(KeyCode key) {
    if (key.GetKey() == VK_CONTROL) EndHeldPaste();
    // Releasing V ends the repeats, so this is the way back to No from either other state.
    if (key.GetKey() == 'V') heldPaste_ = HeldPaste::No;
}

bool ScoreViewText::TextKeyPressed(KeyCode key) {
    // Comes before all other handling, since a leftover Ctrl+V would otherwise reach the syllable
    // paste below.
    if (IsLeftOverPaste(key)) return true;
    struct Shortcut {
        uint32_t key;
        int command;
    };
    // Built at each key press because the hyphen key depends on the current keyboard layout.
    // Escape keeps what was typed; it does not cancel.
    const Shortcut shortcuts[] = {
        {VK_ESCAPE, Command::FinishTyping},
        {'A' | KeyCode::kCtrl, Command::SelectAll},
        {'B' | KeyCode::kCtrl, Command::Bold},
        {'I' | KeyCode::kCtrl, Command::Italic},
        {'U' | KeyCode::kCtrl, Command::Underline},
        {'Z' | KeyCode::kCtrl, Command::Undo},
        {'Y' | KeyCode::kCtrl, Command::Redo},
        {VK_SPACE | KeyCode::kCtrl, Command::TypeSpace},
        {GetHyphenKey() | KeyCode::kCtrl, Command::TypeHyphen},
    };
    for (const Shortcut& each : shortcuts)
        if (each.key == key.GetValue()) return DoCommand(each.command);
    // The fixed shortcuts above win over a hot key of the style. A term without a hot key has the
    // default KeyCode and is passed over.
    if (const MusicTerms* const words = GetWordMenu())
        for (size_t i = 0; i < words->terms.size(); ++i)
            if (words->terms[i].hotKey != KeyCode() && words->terms[i].hotKey == key)
                return InsertMusicTerm(static_cast<int>(i));
    if (key.GetValue() == VK_SPACE && MovesOn()) {
        MoveOn();
        return true;
    }
    if (key.GetValue() == (VK_SPACE | KeyCode::kCtrl | KeyCode::kAlt)) {
        editor_->ResetToStyleLook();
        return MovesOn(); // elsewhere it is a space too
    }
    // The key is handled by the view only after this call has returned, so it is copied into the
    // lambda. By then the text has been finished, unless the command is one that keeps it open.
    if (IsShortcutWhileTyping(view_, key)) {
        const int command = view_.GetOwner().GetKeyPressCommand(key);
        if (!CommandTable::Get().KeepsTextOpen(command)) FinishIfEditing();
        view_.DoLater([this, key] { HandleViewKeyDown(view_, key, 1); });
        return true;
    }
    // From here on only lyrics are meant; in other texts these keys are left to the editor.
    if (!GetLyric()) return false;

    const auto [start, end] = editor_->GetSelection();
    const bool isAtStart = start == 0 && end == 0;
    // Testing the start is enough: with four characters, a caret at 4 passes, while a selection
    // from 0 to 4 doesn't. In an empty field the caret is at both ends.
    const bool isAtEnd = start == editor_->GetLength();
    switch (key.GetValue()) {
    case 'V' | KeyCode::kCtrl:
        // Must be set before pasting: PasteSyllable() may find the last syllable or note and turn
        // this into IsOver, which works only from GoesOn.
        heldPaste_ = HeldPaste::GoesOn;
        return PasteSyllable();
    case VK_BACK:
    case VK_LEFT | KeyCode::kExtended:
        return isAtStart && GoToSyllable(false);
    case VK_RIGHT | KeyCode::kExtended:
        return isAtEnd && GoToSyllable(true);
    default:
        return false;
    }
}

// --- Words to choose from ---

const MusicTerms* ScoreViewText::GetWordMenu() const {
    // While an instrument name is edited item_ is null, so there are no words to offer.
    const TextStyle* const style = item_ ? StyleOf(item_) : nullptr;
    if (!style) return nullptr;
    // Verses of older scores name no menu.
    const bool isOlder = style->GetMusicTerms().IsEmpty() && style->HasFlag(TextStyle::LyricVerse);
    return MusicTermsList::Get().FindByName(isOlder ? u"Lyrics"_s : style->GetMusicTerms());
}

bool ScoreViewText::ShowWordMenu(POINT onScreen) {
    const MusicTerms* const words = GetWordMenu();
    if (!words) return false;
    // StyleOf(item_) can be dereferenced here because GetWordMenu() returns words only for an item
    // that has a style.
    MusicTermsMenu menu(*words, view_.GetMusic().GetTextSource().GetMusicTextFont(),
                        *StyleOf(item_), *this);
    const POINT inView = view_.ScreenToClientPoint(onScreen);
    menu.ShowPopup(view_, &inView);
    return true;
}

void ScoreViewText::ShowWordsAt(POINT inView) {
    ShowWordMenu(view_.ClientToScreenPoint(inView));
}

bool ScoreViewText::MenuCommand(GuiMenu*, int id) {
    return InsertMusicTerm(MusicTermsMenu::IndexOfId(id));
}

// Serves both the menu and the hot keys. The index is checked against the words of the current
// style, which are looked up anew.
bool ScoreViewText::InsertMusicTerm(int index) {
    const MusicTerms* const words = GetWordMenu();
    if (!words || index < 0 || index >= static_cast<int>(words->terms.size())) return false;
    const MusicTerm& word = words->terms[static_cast<size_t>(index)];
    editor_->InsertWord(word.text, word.usesMusicFont
                                       ? &view_.GetMusic().GetTextSource().GetMusicTextFont()
                                       : nullptr);
    return true;
}

// The space key does not come here: this one is what an input method wrote.
bool ScoreViewText::TextCharacterTyped(WChar character) {
    constexpr WChar wideSpace = 0x3000;
    if ((character == u' ' || character == wideSpace) && MovesOn()) {
        MoveOn();
        return true;
    }
    // In other texts a hyphen is an ordinary character. In lyrics it is consumed here: it either
    // separates words behind the last note or ends the syllable within its word and moves on.
    if (character != u'-' || !GetLyric()) return false;
    if (IsLastWord())
        TypeBehindLastNote(u"-");
    else
        MoveOnInLyrics(false);
    return true;
}

void ScoreViewText::TextLookChanged() {
    view_.GetOwner().TextFormatChanged(view_, *this);
}

// What is typed stays in view.
void ScoreViewText::TextEndMoved(int x) {
    constexpr int margin = 16;
    const ViewTransform& shown = view_.GetViewTransform();
    // With a window 800 pixels wide and the text ending at 790, 790 + 16 - 800 gives 6 pixels to
    // scroll. Zero or less means that the end and its margin fit, so the view never scrolls back
    // when the text gets shorter.
    const int beyond = x + margin - (shown.window.right - shown.window.left);
    if (beyond <= 0 || view_.GetScrollBehaviour().lockView) return;
    view_.ApplyFocusPolicy(
        std::make_unique<ManualScoreFocusShifter>(shown.PixelsToScoreLength(beyond), 0, false));
}
