/*
 * Plays the part of the application around a score view: it turns key codes into commands, carries
 * out the note letters and Escape, chooses tools and styles, and records what would be sounded or
 * shown. GetKeyPressCommand gives a command number, and ExecuteCommand passes note letters on to
 * typing_, which MIDI keys reach directly. The input mode decides the default tool. A current view
 * must be set before ScrollViewTo or Escape needs it.
 */
#pragma once

#include "commands/command.h"
#include "noteinput/step_time_input.h"
#include "platform/keys.h"
#include "score/edit_context.h"
#include "sounds/keyboard_preferences.h"
#include "view/commands/score_view_commands.h"
#include "view/edit/caret_mover.h"
#include "view/plain_view_owner.h"
#include "view/tools/arrow_tool.h"
#include "view/tools/note_rest_tool.h"

#include <string>

// A view's owner with which scores can be edited: it keeps the tool and the caret, and knows the
// keys.
class EditingOwner : public PlainViewOwner {
public:
    explicit EditingOwner(std::unique_ptr<Score> score) : PlainViewOwner(std::move(score)) {
        // Puts a tool in place from the start, as ForwardToolInput, SyncToolWithView and Escape
        // use GetTool() without a check.
        SetTool(std::make_unique<ArrowTool>(PartSelection(), *this), EditContext());
    }

    bool isPlaying = false;
    bool IsPlaybackActive() const override { return isPlaying; }
    const ScoreView* GetPlayedView() const override { return GetCurrentView(); }
    // Goes up by one for a call of PlayNotes, however many notes the chord has, and is not set
    // back here, so compare it before and after.
    int soundedChords = 0;
    void PlayNotes(const NoteRest&, const Music&, const Stave&, int, bool) override {
        ++soundedChords;
    }

    void SelectDefaultTool(const EditContext& edit) override {
        if (GetInputMode() == Caret::NoteInput)
            SetTool(std::make_unique<NoteRestTool>(edit, *this, GetScore()), edit);
        else
            SetTool(std::make_unique<ArrowTool>(edit, *this), edit);
    }
    void ForwardToolInput(const ItemCreateSpec& value) override { GetTool()->ApplySpec(value); }
    void SyncToolWithView() override { GetTool()->ResetForPart(PartSelection()); }
    // Moves the caret: kind 0 puts it at the selection, other values after it.
    void ScrollViewTo(int kind, const EditContext& edit) override {
        CaretMover(*GetCurrentView())
            .PlaceAt(kind == 0 ? CaretMover::Where::AtSelection : CaretMover::Where::AfterSelection,
                     edit);
    }
    void SetCurrentView(ScoreView& view) override {
        PlainViewOwner::SetCurrentView(view);
        typing_.ActiveViewChanged(&view);
    }
    // The reverse order of SetCurrentView: typing_ lets go of the view before the base class is
    // told.
    void ViewDestroyed(ScoreView& view) override {
        typing_.ActiveViewChanged(nullptr);
        PlainViewOwner::ViewDestroyed(view);
    }
    bool ExecuteCommand(int command, int) override {
        if (command == Command::Escape) {
            Escape();
            return true;
        }
        // Treats the numbers from NoteC to AddBToChord as one run and passes on the distance from
        // NoteC, so NoteC itself gives 0. A new command numbered in between would be taken for a
        // letter too.
        if (command < Command::NoteC || command > Command::AddBToChord) return false;
        typing_.LetterEntered(command - Command::NoteC);
        return true;
    }
    // Continues from the key table: Ctrl+K gives FirstTextStyle + 1 there and so the chord symbol
    // style here. A command that is not listed gives a default StyleId.
    StyleId GetStyleOfCommand(int command) const override {
        struct Style {
            int command;
            StyleId id;
        };
        const Style styles[] = {
            {Command::FirstTextStyle, StyleIds::TextStaffExpression},
            {Command::FirstTextStyle + 1, StyleIds::TextStaffSpaceChordsymbol},
            {Command::FirstTextStyle + 2, StyleIds::TextSystemTempo},
            {Command::FirstTextStyle + 3, StyleIds::TextStaffSpaceHypenLyricsVerse1},
            {Command::FirstTextStyle + 4, StyleIds::TextStaffSpaceFingering},
            {Command::FirstTextStyle + 5, StyleIds::TextSystemRepeat},
            {Command::FirstLineStyle, StyleIds::LineStaffSlurUp},
            {Command::FirstLineStyle + 1, StyleIds::LineStaffHairpinCrescendo},
            {Command::FirstLineStyle + 2, StyleIds::LineStaffTrill},
            {Command::FirstLineStyle + 3, StyleIds::LineSystemTempoRit}};
        for (const Style& each : styles)
            if (each.command == command) return each.id;
        return StyleId();
    }
    // The whole value must match, modifiers included: C alone is NoteC, with Shift AddCToChord,
    // with Ctrl Copy, while Shift+D is not listed and gives -1. The arrow keys and VK_DELETE need
    // kExtended as well.
    int GetKeyPressCommand(KeyCode key) const override {
        struct Key {
            uint32_t key;
            int command;
        };
        constexpr Key keys[] = {
            {'C', Command::NoteC},
            {'D', Command::NoteD},
            {'E', Command::NoteE},
            {'F', Command::NoteF},
            {'G', Command::NoteG},
            {'A', Command::NoteA},
            {'B', Command::NoteB},
            {'3' | KeyCode::kCtrl, Command::Triplet},
            {'N', Command::InputNotes},
            {'4', Command::Quaver},
            {'5', Command::Crotchet},
            {'6', Command::Minim},
            {'7', Command::Semibreve},
            {'0', Command::Rest},
            {VK_OEM_PERIOD, Command::RhythmDot},
            {VK_OEM_MINUS, Command::Flat},
            {VK_OEM_PLUS, Command::Sharp},
            {'T', Command::Tie},
            {'2' | KeyCode::kAlt, Command::Voice2},
            {'C' | KeyCode::kShift, Command::AddCToChord},
            {'E' | KeyCode::kShift, Command::AddEToChord},
            {'G' | KeyCode::kShift, Command::AddGToChord},
            {VK_LEFT | KeyCode::kExtended | KeyCode::kShift, Command::ExtendSelectionLeft},
            {VK_RIGHT | KeyCode::kExtended | KeyCode::kShift, Command::ExtendSelectionRight},
            {VK_UP | KeyCode::kExtended | KeyCode::kCtrl, Command::MoveUpALot},
            {VK_LEFT | KeyCode::kExtended, Command::MoveOrSelectLeft},
            {VK_RIGHT | KeyCode::kExtended, Command::MoveOrSelectRight},
            {VK_UP | KeyCode::kExtended, Command::MoveUp},
            {VK_DOWN | KeyCode::kExtended, Command::MoveDown},
            {VK_DELETE | KeyCode::kExtended, Command::Delete},
            {VK_BACK, Command::Delete},
            {'R', Command::Repeat},
            {'C' | KeyCode::kCtrl, Command::Copy},
            {'X' | KeyCode::kCtrl, Command::Cut},
            {'V' | KeyCode::kCtrl, Command::Paste},
            {'Z' | KeyCode::kCtrl, Command::Undo},
            {'Y' | KeyCode::kCtrl, Command::Redo},
            {'A' | KeyCode::kCtrl, Command::SelectAll},
            {'E' | KeyCode::kCtrl, Command::FirstTextStyle},
            {'K' | KeyCode::kCtrl, Command::FirstTextStyle + 1},
            {'T' | KeyCode::kCtrl, Command::FirstTextStyle + 2},
            {'L' | KeyCode::kCtrl, Command::FirstTextStyle + 3},
            {VK_RETURN, Command::EditText},
            {VK_ESCAPE, Command::Escape},
        };
        for (const Key& each : keys)
            if (each.key == key.GetValue()) return each.command;
        return -1;
    }
    void ShowMessage(const String& text) override { lastMessage = text; }
    void ShowToolMessage(const String& text) override { lastMessage = text; }

    // Holds the latest text of either kind; a new one replaces it and nothing here empties it.
    String lastMessage;

    // Keys of a MIDI keyboard; the times are in ms.
    void Press(int time, int key) { Send(time, kNoteOn, key, 90); }
    void Release(int time, int key) { Send(time, kNoteOff, key, 0); }

private:
    // Works in two stages: during note input the first Escape ends it and brings back the arrow
    // tool; the second finds no caret mode and an arrow tool, and clears the selection.
    void Escape() {
        if (GetInputMode() == Caret::None && GetTool()->IsArrowTool()) {
            DoViewCommand(*GetCurrentView(), Command::SelectNone);
            return;
        }
        // Must come first, because SelectDefaultTool reads the mode and would choose a
        // NoteRestTool again if it were still NoteInput.
        SetInputMode(Caret::None, EditContext());
        SelectDefaultTool(EditContext());
    }
    void Send(int time, int status, int key, int velocity) {
        typing_.OnMIDIIn({.time = time, .message = PackMessage(status, key, velocity)});
    }

    // Must stay above typing_, which is constructed from it, as members are constructed in the
    // order of their declaration.
    const KeyboardPreferences keyboard_;
    StepTimeInput typing_{*this, keyboard_};
};
