#include "view/commands/number_entry.h"

#include "commands/command.h"
#include "core/res_id.h"
#include "core/resource_number.h"
#include "gui/application/gui_timer.h"
#include "score/bar.h"
#include "score/edits/selection_editor.h"
#include "score/housestyle/stave_type.h"
#include "score/music.h"
#include "score/note_rest.h"
#include "score/selection/music_selection_list.h"
#include "score/stave.h"
#include "score/undo/edit_history.h"
#include "view/score_view.h"

namespace {

// Two digits that follow each other that quickly are one number (ms).
constexpr DWORD kPauseBetweenNumbers = 750;

struct LastDigit {
    int digit = 0;
    DWORD time = 0;
};
LastDigit lastDigit;

int ReadDigit(int digit) {
    const DWORD now = PreciseTime();
    const bool isSecond = lastDigit.time != 0 && now - lastDigit.time < kPauseBetweenNumbers;
    const int number = isSecond ? lastDigit.digit * 10 + digit : digit;
    lastDigit = {digit, now};
    return number;
}

// The selected notes of tablature staves.
void SetFrets(Music& music, int fret, const EditContext& edit) {
    MusicSelectionListIterator walk(edit, music.GetSelectionList());
    while (const Selection* entry = walk.Next()) {
        if (entry->GetObject()->TypeId() != TypeCode::NoteRest) continue;
        NoteRest& chord = static_cast<NoteRest&>(*entry->GetObject());
        const Bar& bar = *entry->GetBar();
        const StaveType* const type = static_cast<const Stave*>(entry->GetStave())
                                          ->GetStaveTypeAt(bar.GetIndex(), chord.Position(), edit);
        if (!type || !type->IsTab()) continue;
        for (int i = 0; i < chord.NoteCount(); ++i) {
            Note note = chord.Notes()[i];
            const size_t string = static_cast<size_t>(note.StringNum());
            if (!entry->GetMask().Test(NoteRestPart::Notes + i)) continue;
            if (string >= type->GetTuning()->size()) continue;
            note.SetPitch(note.Diat(), (*type->GetTuning())[string] + 2 * fret, true);
            chord.ReplaceNote(i, note, bar.Context(edit));
        }
    }
}

void EnterNumber(ScoreView& view, int digit, bool below, bool isFret) {
    Music& music = view.GetMusic();
    const int number = ReadDigit(digit);
    if (!music.GetSelectionList().GetFirst(view.GetPart())) return view.ShowTextMessage(4137_text);
    const ScopedEdit edit(music, ResId(5093_text).GetString(), view.GetPart().part);
    if (isFret)
        SetFrets(music, number, edit);
    else if (number > 0)
        SelectionEditor(music, edit).AddNotesAtInterval(below ? 1 - number : number - 1);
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

} // namespace

bool IsNumberCommand(int command) {
    return FindDigits(command);
}

bool EnterNumberByCommand(ScoreView& view, int command) {
    const Digits* const digits = FindDigits(command);
    if (!digits) return false;
    EnterNumber(view, command - digits->first + digits->firstDigit, digits->below, digits->isFret);
    return true;
}
