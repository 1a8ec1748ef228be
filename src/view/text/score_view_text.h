#pragma once

#include "gui/menus/menu_owner.h"
#include "score/housestyle/style_id.h"
#include "view/text/string_editor_callback.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>

class Bar;
class Editable;
class Instrument;
class Item;
class LyricItem;
class ScoreView;
class Selection;
class StaveBase;
class StringEditor;
class StyledString;
class ViewTransform;
struct BarPlace;
struct MusicTerms;

// Edits a text on the page, in the place where it stands.
class ScoreViewText : public StringEditorCallback, MenuOwner {
public:
    explicit ScoreViewText(ScoreView& view);
    ~ScoreViewText();

    bool IsEditing() const { return item_ || instrument_; }
    // The text is no part of the score's history yet.
    bool IsWritingNew() const { return isNew_; }
    StyleId GetStyleOfText() const; // empty then
    // Shows the look of the characters at the caret, and changes it. Null before the first edit.
    StringEditor* GetEditor() const { return editor_.get(); }

    // Starts with the text or instrument name that is selected. False when none is, or it cannot be
    // seen.
    bool EditSelection();
    // Starts with an empty text. It belongs to the score once something is typed: the text and what
    // it says are one step to undo. Where there is a syllable of the verse or a chord symbol, that
    // is edited.
    enum class Offsets { OfItem, OfStyle };
    // What is typed goes on at the notes of those voices; 0: of the voice that is there.
    bool EditNew(std::shared_ptr<Item> text, StaveBase& stave, int bar, Offsets offsets,
                 uint8_t voices = 0);

    // What was typed goes into the score; an empty text leaves it. False when no text was being
    // edited.
    bool FinishIfEditing();
    // The text stays as it was.
    void Cancel();
    // For what leaves the music alone, as saving and zooming do: what is typed is in the score
    // while it is done, and what is typed next is still for the text.
    void Interrupt(const std::function<void()>& work);
    // The same for a copy of the score that the user doesn't ask for: the field isn't touched, and
    // the history doesn't learn of it.
    void ShowTypedText(const std::function<void()>& look);
    // The field goes along when the view scrolls: what is typed next is still for the text. False
    // when it cannot, as the text has another size now.
    bool FollowView(const ViewTransform& before);

    // Offers the words of the style at a point of the view. The field is hardly wider than its
    // caret at first.
    void ShowWordsAt(POINT inView);

    // Commands that mean the text while one is edited. False: none of them.
    bool DoCommand(int command);

    // Holding Ctrl+V down pastes syllable after syllable. What the key repeats when there are no
    // more of them, or no more notes, must not be pasted or typed elsewhere: true for that.
    bool IsLeftOverPaste(KeyCode key) const;
    void KeyReleased(KeyCode key);

private:
    bool Begin(Item& text, StaveBase& stave, Bar& bar);
    void ShowWholeHeight(const Item& text, int part);
    bool EditSelectedName(const Selection& entry);
    // At the left of the system that begins with the bar.
    bool EditName(Instrument& instrument, int name, Bar* bar);
    bool EditsPropertyInstead(const StyledString& words);
    bool MayEditTransposed(const Selection& entry);
    void FinishName();
    StyledString GetTypedWords(); // as the score will have them
    // The part of the object that has the words; in the bar, where it stands at several.
    bool AttachEditor(const Editable& object, int part, const StyledString& words,
                      const Bar* bar = nullptr);
    std::shared_ptr<Item> End();
    void SetShown(bool shown);

    struct Continuation {
        bool isWordEnd;
        int32_t duration; // to the next syllable; 0: there is no line to it
    };
    // What was typed goes into the score, and a syllable learns how it goes on.
    void Finish(const Continuation* end);

    // Space goes on to the next note or beat in texts whose style asks for it, and in lyrics a
    // hyphen does too.
    bool MovesOn() const;
    bool IsLastWord() const;
    void TypeBehindLastNote(const String& separator); // keeps the words apart
    void DropLastSpace();
    void MoveOn();
    // What stands where the new text would, in the same style. False: nothing.
    bool EditExisting(Item& wanted, StaveBase& stave, int bar, uint8_t voices);
    LyricItem* GetLyric() const; // null: another text is edited, or none
    void MoveOnInLyrics(bool isWordEnd);
    void HoldPreviousSyllable(const BarPlace* next);
    bool GoToSyllable(bool forwards);
    bool PasteSyllable();
    void EndHeldPaste();
    bool FindNextPlace(BarPlace& place) const;
    bool FindNextNote(BarPlace& place) const;
    uint8_t GetVoicesToFollow() const;
    bool FindNextBeat(BarPlace& place) const;

    // The words that the style of the text offers. Null: none.
    const MusicTerms* GetWordMenu() const;
    bool InsertMusicTerm(int index);

    bool TextKeyPressed(KeyCode key) override;
    void TextKeyReleased(KeyCode key) override { KeyReleased(key); }
    bool ShowWordMenu(POINT onScreen) override;
    bool TextCharacterTyped(WChar character) override;
    void TextLookChanged() override;
    void TextEndMoved(int x) override;
    bool MenuCommand(GuiMenu* menu, int id) override;

    ScoreView& view_;
    std::unique_ptr<StringEditor> editor_; // made for the first edit
    Item* item_ = nullptr;                 // null while nothing is edited
    Instrument* instrument_ = nullptr;     // whose name is edited; null: none
    int name_ = 0;                         // Instrument::NameKind
    StaveBase* stave_ = nullptr;
    Bar* bar_ = nullptr;
    bool isNew_ = false;
    uint8_t voices_ = 0; // whose notes the words follow; 0: not known yet
    // The syllable after which the user went on to the one that is edited. Null: none.
    LyricItem* previous_ = nullptr;
    Bar* previousBar_ = nullptr;

    // What the clipboard held before a syllable was taken from it, and holds since.
    struct TakenText {
        String before;
        String after;
    };
    std::optional<TakenText> taken_; // until the syllable is in the score
    enum class HeldPaste { No, GoesOn, IsOver };
    HeldPaste heldPaste_ = HeldPaste::No;
};
