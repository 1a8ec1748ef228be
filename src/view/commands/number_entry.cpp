/*
 * Turns typed digits into frets on tablature, noteheads elsewhere, or notes added at an interval.
 * kDigits says which commands stand for which digits and what they mean, and EnterNumberByCommand
 * makes sure that there is something to act on before it passes the digit on. Digits for numbers
 * go through ReadDigit, which joins two quick ones by means of lastDigit; this is shared by all
 * views, so the place is compared as well as the time.
 */
#include "view/commands/number_entry.h"

#include "commands/command.h"
#include "gui/application/gui_timer.h"
#include "score/edits/selection_editor.h"
#include "score/housestyle/house_style.h"
#include "score/items/item_create_spec.h"
#include "score/items/user_property.h"
#include "score/music.h"
#include "score/selection/music_selection_list.h"
#include "score/undo/edit_history.h"
#include "texts/editing.h"
#include "view/commands/fret_entry.h"
#include "view/edit/keypad_input.h"
#include "view/score_view.h"
#include "view/score_view_owner.h"

namespace {

// Two digits that follow each other that quickly at one place are one number (ms).
constexpr DWORD kPauseBetweenNumbers = 750;
constexpr int kHighestFret = 24;

// What a number is typed for.
struct NumberPlace {
    // Compared by address only and never followed, so it may outlive the object.
    const Editable* selected = nullptr;
    Caret caret;

    bool operator==(const NumberPlace& other) const {
        return selected == other.selected && caret.stave == other.caret.stave &&
               caret.bar == other.caret.bar && caret.position == other.caret.position &&
               caret.string == other.caret.string;
    }
};

NumberPlace FindPlace(const ScoreView& view) {
    const Selection* const first = view.GetFirstSelected();
    return {first ? first->GetObject() : nullptr, view.GetOwner().GetCaret()};
}

struct LastDigit {
    int digit = 0;
    // 0 until a first digit has come, which keeps that one from being joined to anything.
    DWORD time = 0;
    NumberPlace place; // once it was entered
};
LastDigit lastDigit;

// 1 and then 2 at the same place within the pause give 12. A quick 3 after that gives 23, not 123,
// because only the last digit is kept. The time difference is unsigned and stays right when the
// clock wraps round.
int ReadDigit(int digit, const NumberPlace& place) {
    const DWORD now = PreciseTime();
    const bool isSecond = lastDigit.time != 0 && now - lastDigit.time < kPauseBetweenNumbers &&
                          place == lastDigit.place;
    const int number = isSecond ? lastDigit.digit * 10 + digit : digit;
    lastDigit = {digit, now, place};
    return number;
}

// Of the selected notes, or of those that are entered next.
void ChooseNotehead(ScoreView& view, int number) {
    const int heads = static_cast<int>(view.GetMusic().GetHouseStyle().NoteStyles().size());
    // Numbers beyond the last notehead start again from the first: with 10 of them, 12 gives
    // number 2. Without any, the division must not be reached.
    if (heads > 0)
        ApplyItemCreateSpec(view,
                            ItemCreateSpec::FromInteger(UserProperty::Notehead, number % heads));
}

// A fret on tablature.
void EnterNumber(ScoreView& view, int digit) {
    const int number = ReadDigit(digit, FindPlace(view));
    if (IsWritingTablature(view)) {
        const ScopedEdit edit = view.BeginEdit(Texts::AddNotes);
        // 2 and then 5 would make 25, which is above the highest fret, so the 5 is entered by
        // itself.
        EnterFret(view, number > kHighestFret ? digit : number, edit);
    } else {
        ChooseNotehead(view, number);
    }
    // Entering can change the selection or the caret. The place is read again afterwards, or a
    // second digit would be compared with one that no longer exists.
    lastDigit.place = FindPlace(view);
}

// Intervals count from 1 for the unison, steps from 0: a third above is 3 - 1 = 2 and a third
// below 1 - 3 = -2. A 0 is no interval and does nothing.
void AddInterval(ScoreView& view, int number, bool below) {
    if (number == 0) return;
    const ScopedEdit edit = view.BeginEdit(Texts::AddNotes);
    SelectionEditor(view.GetMusic(), edit).AddNotesAtInterval(below ? 1 - number : number - 1);
}

struct Digits {
    int first;
    int last;
    int firstDigit;
    enum Meaning { Number, IntervalAbove, IntervalBelow } meaning;
};
// The commands of a row must be numbered without a gap, as the digit is the distance from the
// first plus firstDigit. The intervals above begin with the unison as 1, so their 0 needs a row of
// its own.
constexpr Digits kDigits[] = {
    {Command::Fret0, Command::Fret9, 0, Digits::Number},
    {Command::Number0Below, Command::Add9thBelow, 0, Digits::IntervalBelow},
    {Command::AddUnisonAbove, Command::Add9thAbove, 1, Digits::IntervalAbove},
    {Command::Number0Above, Command::Number0Above, 0, Digits::IntervalAbove},
};

const Digits* FindDigits(int command) {
    for (const Digits& each : kDigits)
        if (command >= each.first && command <= each.last) return &each;
    return nullptr;
}

bool IsPlainDigit(KeyCode key) {
    return key.GetValue() >= '0' && key.GetValue() <= '9';
}

} // namespace

// The key 7 gives Fret0 + 7, which EnterNumberByCommand turns back into the digit 7.
int FindFretCommand(const ScoreView& view, KeyCode key) {
    const bool isPassage = view.GetMusic().GetSelectionList().IsRange();
    return IsPlainDigit(key) && !isPassage && IsWritingTablature(view)
               ? Command::Fret0 + key.GetValue() - '0'
               : -1;
}

bool IsNumberCommand(int command) {
    return FindDigits(command);
}

// Only for commands that IsNumberCommand accepts: the row is used without a check for null.
void EnterNumberByCommand(ScoreView& view, int command) {
    const Digits* const digits = FindDigits(command);
    const int digit = command - digits->first + digits->firstDigit;
    const bool isNumber = digits->meaning == Digits::Number;
    // A number can go to the caret during note input with nothing selected; an interval needs a
    // selected note to start from.
    const bool hasPlace =
        view.GetFirstSelected() || (isNumber && view.GetOwner().GetInputMode() == Caret::NoteInput);
    if (!hasPlace)
        view.ShowTextMessage(Texts::SelectWhatToChange);
    else if (isNumber)
        EnterNumber(view, digit);
    else
        AddInterval(view, digit, digits->meaning == Digits::IntervalBelow);
}
