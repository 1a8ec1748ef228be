/*
 * Key codes are turned into command numbers, and the commands for letters into typed notes, so
 * that tests can edit a score as a user would. The owner swaps between the arrow tool and the note
 * tool by the input mode, and passes the view's requests on to whichever tool is set.
 * StepTimeInput is told of each change of view and gets the letters from ExecuteCommand. Messages
 * are kept instead of shown.
 */
#pragma once

#include "noteinput/step_time_input.h"
#include "platform/keys.h"
#include "score/edit_context.h"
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
        SetTool(std::make_unique<ArrowTool>(PartSelection(), *this), EditContext());
    }

    void SelectDefaultTool(const EditContext& edit) override {
        // The input mode decides, so it has to be set before this is called; a later change of
        // mode leaves the old tool in place until the next call.
        if (GetInputMode() == Caret::NoteInput)
            SetTool(std::make_unique<NoteRestTool>(edit, *this, GetScore()), edit);
        else
            SetTool(std::make_unique<ArrowTool>(edit, *this), edit);
    }
    void ForwardToolInput(const ItemCreateSpec& value) override { GetTool()->ApplySpec(value); }
    void SyncToolWithView() override { GetTool()->ResetForPart(PartSelection()); }
    void ScrollViewTo(int kind, const EditContext& edit) override {
        // Kind 0 puts the caret at the selection, any other number behind it.
        CaretMover(*GetCurrentView())
            .PlaceAt(kind == 0 ? CaretMover::Where::AtSelection : CaretMover::Where::AfterSelection,
                     edit);
    }
    void SetCurrentView(ScoreView& view) override {
        PlainViewOwner::SetCurrentView(view);
        typing_.ActiveViewChanged(&view);
    }
    void ViewDestroyed(ScoreView& view) override {
        // The typing lets go of the view first, while the base class still has to deal with its
        // end.
        typing_.ActiveViewChanged(nullptr);
        PlainViewOwner::ViewDestroyed(view);
    }
    bool ExecuteCommand(int command, int) override {
        constexpr int firstLetter = 1246;
        constexpr int lastLetter = 1266;
        // The 21 commands make three rows of seven letters, each from C to B: 1246 is entered as
        // 0, and 1260, the C with Shift, as 14. Other commands are refused with false, so that the
        // caller can tell that nothing was done.
        if (command < firstLetter || command > lastLetter) return false;
        typing_.LetterEntered(command - firstLetter);
        return true;
    }
    StyleId GetStyleOfCommand(int command) const override {
        struct Style {
            int command;
            StyleId id;
        };
        const Style styles[] = {
            {481, StyleIds::TextStaffExpression}, {482, StyleIds::TextStaffSpaceChordsymbol},
            {483, StyleIds::TextSystemTempo},     {484, StyleIds::TextStaffSpaceHypenLyricsVerse1},
            {681, StyleIds::LineStaffSlurUp},     {682, StyleIds::LineStaffHairpinCrescendo},
            {683, StyleIds::LineStaffTrill},      {684, StyleIds::LineSystemTempoRit}};
        for (const Style& each : styles)
            if (each.command == command) return each.id;
        return StyleId();
    }
    int GetKeyPressCommand(KeyCode key) const override {
        struct Key {
            uint32_t key;
            int command;
        };
        // The modifiers are bits of the key's value and the whole value has to match: C alone is
        // 1246, with Shift 1260, with Ctrl 118. Arrows and Delete are listed with the extended
        // bit, so without it they are not found. A key that is missing here gives -1.
        constexpr Key keys[] = {
            {'C', 1246},
            {'D', 1247},
            {'E', 1248},
            {'F', 1249},
            {'G', 1250},
            {'A', 1251},
            {'B', 1252},
            {'3' | KeyCode::kCtrl, 1233},
            {'N', 357},
            {'4', 421},
            {'5', 416},
            {'6', 417},
            {'0', 446},
            {VK_OEM_PERIOD, 426},
            {VK_OEM_MINUS, 404},
            {VK_OEM_PLUS, 406},
            {'T', 457},
            {'2' | KeyCode::kAlt, 465},
            {'C' | KeyCode::kShift, 1260},
            {'E' | KeyCode::kShift, 1262},
            {'G' | KeyCode::kShift, 1264},
            {VK_LEFT | KeyCode::kExtended | KeyCode::kShift, 1187},
            {VK_RIGHT | KeyCode::kExtended | KeyCode::kShift, 1188},
            {VK_UP | KeyCode::kExtended | KeyCode::kCtrl, 1201},
            {VK_LEFT | KeyCode::kExtended, 1203},
            {VK_RIGHT | KeyCode::kExtended, 1205},
            {VK_UP | KeyCode::kExtended, 1199},
            {VK_DOWN | KeyCode::kExtended, 1200},
            {VK_DELETE | KeyCode::kExtended, 112},
            {'R', 158},
            {'C' | KeyCode::kCtrl, 118},
            {'X' | KeyCode::kCtrl, 119},
            {'V' | KeyCode::kCtrl, 359},
            {'Z' | KeyCode::kCtrl, 105},
            {'Y' | KeyCode::kCtrl, 106},
            {'A' | KeyCode::kCtrl, 150},
            {'E' | KeyCode::kCtrl, 481},
            {'K' | KeyCode::kCtrl, 482},
            {'T' | KeyCode::kCtrl, 483},
            {'L' | KeyCode::kCtrl, 484},
            {VK_RETURN, 154},
            {VK_ESCAPE, 192},
        };
        for (const Key& each : keys)
            if (each.key == key.GetValue()) return each.command;
        return -1;
    }
    void ShowMessage(const String& text) override { lastMessage = text; }
    void ShowToolMessage(const String& text) override { lastMessage = text; }

    // Holds the latest message of either kind; a test can print it when it fails.
    String lastMessage;

private:
    // Follows the view through SetCurrentView and ViewDestroyed, so both must keep telling it.
    StepTimeInput typing_{*this};
};
