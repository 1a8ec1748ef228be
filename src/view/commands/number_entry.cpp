#include "view/commands/number_entry.h"

#include "commands/command.h"
#include "core/resources/res_id.h"
#include "gui/application/gui_timer.h"
#include "score/edits/selection_editor.h"
#include "score/music.h"
#include "score/selection/music_selection_list.h"
#include "score/undo/edit_history.h"
#include "texts/editing.h"
#include "view/commands/fret_entry.h"
#include "view/score_view.h"
#include "view/score_view_owner.h"

namespace {

// Two digits that follow each other that quickly at one place are one number (ms).
constexpr DWORD kPauseBetweenNumbers = 750;
constexpr int kHighestFret = 24;

// What a number is typed for.
struct NumberPlace {
    const Editable* selected = nullptr;
    Caret caret;

    bool operator==(const NumberPlace& other) const {
        return selected == other.selected && caret.stave == other.caret.stave &&
               caret.bar == other.caret.bar && caret.position == other.caret.position &&
               caret.string == other.caret.string;
    }
};

NumberPlace FindPlace(const ScoreView& view) {
    const Selection* const first = view.GetMusic().GetSelectionList().GetFirst(view.GetPart());
    return {first ? first->GetObject() : nullptr, view.GetOwner().GetCaret()};
}

struct LastDigit {
    int digit = 0;
    DWORD time = 0;
    NumberPlace place; // once it was entered
};
LastDigit lastDigit;

int ReadDigit(int digit, const NumberPlace& place) {
    const DWORD now = PreciseTime();
    const bool isSecond = lastDigit.time != 0 && now - lastDigit.time < kPauseBetweenNumbers &&
                          place == lastDigit.place;
    const int number = isSecond ? lastDigit.digit * 10 + digit : digit;
    lastDigit = {digit, now, place};
    return number;
}

void EnterNumber(ScoreView& view, int digit, bool below, bool isFret) {
    Music& music = view.GetMusic();
    const int number = ReadDigit(digit, FindPlace(view));
    const bool hasPlace =
        music.GetSelectionList().GetFirst(view.GetPart()) || (isFret && IsWritingTablature(view));
    if (!hasPlace) return view.ShowTextMessage(Texts::SelectWhatToChange);
    const ScopedEdit edit(music, ResId(Texts::AddInterval).GetString(), view.GetPart().part);
    if (isFret)
        EnterFret(view, number > kHighestFret ? digit : number, edit);
    else if (number > 0)
        SelectionEditor(music, edit).AddNotesAtInterval(below ? 1 - number : number - 1);
    lastDigit.place = FindPlace(view);
}

struct Digits {
    int first;
    int last;
    int firstDigit;
    bool below;
    bool isFret;
};
constexpr Digits kDigits[] = {
    {Command::Fret0, Command::Fret9, 0, false, true},
    {Command::Number0Below, Command::Add9thBelow, 0, true, false},
    {Command::AddUnisonAbove, Command::Add9thAbove, 1, false, false},
    {Command::Number0Above, Command::Number0Above, 0, false, false},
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

int FindFretCommand(const ScoreView& view, KeyCode key) {
    const bool isPassage = view.GetMusic().GetSelectionList().IsRange();
    return IsPlainDigit(key) && !isPassage && IsWritingTablature(view)
               ? Command::Fret0 + key.GetValue() - '0'
               : -1;
}

bool IsNumberCommand(int command) {
    return FindDigits(command);
}

bool EnterNumberByCommand(ScoreView& view, int command) {
    const Digits* const digits = FindDigits(command);
    if (!digits) return false;
    EnterNumber(view, command - digits->first + digits->firstDigit, digits->below, digits->isFret);
    return true;
}
