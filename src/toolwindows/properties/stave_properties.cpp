/*
 * Describes the selection in words and reads and sets the properties of its stave and instrument.
 * The constructor looks up the stave once, while the other questions read the selection anew, so
 * an object fits the selection it was made for. Without a single stave, stave_ is null; texts then
 * fall back to general words and the setters do nothing. Each setter first compares with the
 * present value, so that choosing the same again begins no edit.
 */
#include "toolwindows/properties/stave_properties.h"

#include "core/resources/res_id.h"
#include "gui/controls/gui_combo_box.h"
#include "score/bars/bar.h"
#include "score/bars/bar_position.h"
#include "score/edits/item_placer.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/stave_type.h"
#include "score/instruments/instrument.h"
#include "score/music.h"
#include "score/notes/note_rest.h"
#include "score/selection/music_selection_list.h"
#include "score/signatures/stave_type_change.h"
#include "score/staves/stave.h"
#include "score/staves/system_stave.h"
#include "score/undo/edit_history.h"
#include "texts/commands.h"
#include "texts/placing.h"
#include "texts/properties.h"
#include "view/score_view.h"

#include <algorithm>
#include <iterator>

namespace {

// Pitches are twice the key, so the highest is 252 and still fits the uint8_t in SetLimit.
constexpr int kHighestKey = 126;
constexpr int kTypeNames = 18000; // texts: this and the kind's number

// The numbers of the lists must be consecutive and in the order of Instrument::Limit, since the
// distance from the first list is taken as the limit.
Instrument::Limit LimitOf(int list) {
    constexpr auto lists = StaveProperties::kLimitLists;
    return static_cast<Instrument::Limit>(list - lists[0]);
}

String NameOfBar(const Selection& entry) {
    constexpr int number = 2; // the part of a bar's record
    // A bar and the change of its number are the same object in the selection; the mask tells
    // which is meant.
    return entry.GetMask().Test(number) ? ResId(Texts::BarNumberChange) : ResId(Texts::Bar);
}

String NameOfNoteRest(const NoteRest& chord) {
    // Asked before the notes are counted, as whatever does not have exactly one note is called a
    // chord below.
    if (chord.IsRest()) return ResId(Texts::Rest);
    return chord.NoteCount() == 1 ? ResId(Texts::Note) : ResId(Texts::Chord);
}

} // namespace

StaveProperties::StaveProperties(ScoreView& view) : view_(view), music_(view.GetMusic()) {
    const MusicSelectionList& selection = music_.GetSelectionList();
    // Stays -1 if no stave is found.
    int number = -1;
    if (selection.IsRange()) {
        // A range counts only if exactly one stave is left after filtering for the part. Among
        // single objects the first one decides, even if others are on different staves.
        const StaveSet staves = selection.GetRange().FilteredStaves(music_, view.GetPart());
        if (staves.Count() == 1) number = staves.First();
    } else if (const Selection* const first = selection.GetFirst(view.GetPart())) {
        if (first->GetStave()) number = music_.GetStaveNumber(*first->GetStave());
    }
    // A number outside the staves of the music leaves stave_ null.
    if (number >= 0 && number < music_.GetNumStaves()) stave_ = &music_.GetStaveAt(number);
}

Instrument* StaveProperties::GetInstrument() const {
    return stave_ ? stave_->GetInstrument() : nullptr;
}

// --- What is selected ---

String StaveProperties::GetTitle() const {
    const MusicSelectionList& selection = music_.GetSelectionList();
    const Selection* const first = selection.GetFirst(view_.GetPart());
    // With nothing selected the title names no object. Otherwise a range is a passage, a single
    // object gets its own name, and more than one are several objects.
    if (!first) return ResId(Texts::Properties);
    String what = ResId(Texts::SeveralObjects);
    if (selection.IsRange()) {
        what = ResId(Texts::Passage);
    } else if (selection.GetNumEntries() == 1) {
        const Editable& object = *first->GetObject();
        if (const auto* chord = As<NoteRest>(object))
            what = NameOfNoteRest(*chord);
        else if (object.TypeId() == TypeCode::BarSpacing || object.TypeId() == TypeCode::Bar)
            what = NameOfBar(*first);
        else
            what = ResId(kTypeNames + object.TypeId());
    }
    // The translated text has %0 where the name belongs, so each language can place it freely.
    return ResId(Texts::PropertiesOf).GetString().Replace(u"%0", what);
}

String StaveProperties::GetInstrumentText() const {
    if (const Instrument* const instrument = GetInstrument())
        return instrument->GetNameText(Instrument::FullName, view_.GetPart())
            .GetPlainText(view_.GetPart());
    // A range without an instrument is described as several staves, any other selection as having
    // no instrument.
    return music_.GetSelectionList().IsRange() ? ResId(Texts::SeveralStaves)
                                               : ResId(Texts::NoInstrument);
}

String StaveProperties::GetBarText() const {
    const MusicSelectionList& selection = music_.GetSelectionList();
    const auto numberOf = [&](int bar) {
        // The number shown can differ from the index of the bar, so the system stave is asked for
        // it.
        return String(music_.GetSystemStave().GetBarNumber(bar));
    };
    if (selection.IsRange()) {
        const String first = numberOf(selection.GetRange().GetStartBar());
        const String last = numberOf(selection.GetRange().GetEndBar());
        // The texts are compared, not the indexes: two bars that show the same number are named as
        // one.
        return first == last ? String(ResId(Texts::BarNumber), first)
                             : String(ResId(Texts::BarsFromTo), first, last);
    }
    const Selection* const first = selection.GetFirst(view_.GetPart());
    // Index 0 stands for no bar here, and gives an empty text.
    const int bar = first && first->GetBar() ? first->GetBar()->GetIndex() : 0;
    return bar > 0 ? String(ResId(Texts::BarNumber), numberOf(bar)) : String();
}

String StaveProperties::GetBeatText() const {
    const MusicSelectionList& selection = music_.GetSelectionList();
    const Selection* const first = selection.GetFirst(view_.GetPart());
    if (selection.IsRange() || !first || !first->IsBarItem()) return {};
    // Beats are counted in quarter notes from 1, whatever the time signature: the start of the bar
    // is 1, an eighth later is 1.5. The divisor is a double, since whole numbers would lose the
    // half.
    return String(ResId(Texts::BeatNumber),
                  String(first->GetItem()->Position() / double{kQuarterNote} + 1, 2, true));
}

String StaveProperties::GetPitchText() const {
    const MusicSelectionList& selection = music_.GetSelectionList();
    const Selection* const first = selection.GetFirst(view_.GetPart());
    if (selection.IsRange() || !first) return {};
    const auto* chord = As<NoteRest>(first->GetObject());
    // A chord of several notes has no single pitch to show, and a rest has none, so both give an
    // empty text.
    return chord && chord->NoteCount() == 1 ? chord->Notes()[0].PitchText(true) : String();
}

bool StaveProperties::IsLine() const {
    const MusicSelectionList& selection = music_.GetSelectionList();
    const Selection* const first = selection.GetFirst(view_.GetPart());
    return !selection.IsRange() && first && first->IsBarItem() && first->GetItem()->IsLine();
}

// --- Stave and instrument ---

void StaveProperties::FillWithPitches(GuiComboBox& list) {
    // From the highest pitch down, so that higher is also further up in the list. The pitch is
    // stored with its entry and need not be worked out from the place: key 60 carries 120.
    for (int key = kHighestKey; key >= 0; --key)
        list.SetItemData(list.AddString(Note::FromPitch(2 * key).PitchText(true)), 2 * key);
}

// -1 without an instrument, which SetLimit would in turn refuse as a pitch.
int StaveProperties::GetLimit(int list) const {
    const Instrument* const instrument = GetInstrument();
    return instrument ? instrument->GetLimit(LimitOf(list)) : -1;
}

// Only the first selected object is looked at; null if it is something else, or if a range is
// selected.
StaveTypeChange* StaveProperties::GetTypeChange() const {
    const MusicSelectionList& selection = music_.GetSelectionList();
    const Selection* const first = selection.GetFirst(view_.GetPart());
    return selection.IsRange() || !first ? nullptr : As<StaveTypeChange>(first->GetObject());
}

// The one that it changes to, or begins with.
String StaveProperties::GetStaveTypeName() const {
    // A selected change of type goes before the type that the stave begins with. SetStaveType
    // makes the same choice, so what is shown is what would be changed.
    const StaveTypeChange* const change = GetTypeChange();
    const StaveType* const type = change   ? change->GetStaveType(view_.GetPart())
                                  : stave_ ? stave_->GetInitialStaveType()
                                           : nullptr;
    return type ? type->GetName() : String();
}

bool StaveProperties::IsSmall() const {
    return stave_ && stave_->Small().Get(view_.GetPart());
}

void StaveProperties::SetLimit(int list, int pitch) {
    // A negative pitch means that there is nothing to set.
    if (!GetInstrument() || pitch < 0 || pitch == GetLimit(list)) return;
    using enum Instrument::Limit;
    const ScopedEdit edit = view_.BeginEdit(Texts::ChangeStave);
    Instrument& instrument = *GetInstrument();
    // Set before the two corrections, which read it back. If Top goes down to 140 while ComfTop is
    // 150, ComfTop becomes 140 too; a ComfTop chosen above Top is pulled back in the same way.
    instrument.SetLimit(LimitOf(list), static_cast<uint8_t>(pitch), edit);
    // Only what can be played is comfortable. Files are read so, too.
    instrument.SetLimit(ComfTop, std::min(instrument.GetLimit(ComfTop), instrument.GetLimit(Top)),
                        edit);
    // The same for the lower end: with Bottom at 100, a ComfBottom of 90 becomes 100.
    instrument.SetLimit(
        ComfBottom, std::max(instrument.GetLimit(ComfBottom), instrument.GetLimit(Bottom)), edit);
}

void StaveProperties::SetStaveType(const String& name) {
    if (!stave_ || name == GetStaveTypeName()) return;
    auto& types = music_.GetHouseStyle().StaveTypes();
    // Staves types are found by name, and the first with this name is taken; an unknown name
    // changes nothing.
    const auto type =
        std::ranges::find_if(types, [&](const auto& each) { return each->GetName() == name; });
    if (type == types.end()) return;
    // Text being edited is committed before this edit begins, so the two do not mix.
    view_.CommitTextEdit();
    const ScopedEdit edit = view_.BeginEdit(Texts::ChangeStave);
    const StaveTypeChange* const change = GetTypeChange();
    // Without a selected change, the type at the start of the stave is set. Otherwise a new change
    // is built with the bar, position and part of the old, all read before Add can replace it.
    if (!change) return stave_->ChangeInitialStaveType(type->get(), edit);
    // The new one takes the place of the old, and its selection.
    ItemPlacer(music_, edit)
        .Add(*stave_, change->GetBar()->GetIndex(),
             std::make_shared<StaveTypeChange>(type->get(), change->Position(), view_.GetPart()),
             ItemPlacer::Select::Alone);
}

void StaveProperties::SetSmall(bool isSmall) {
    // Compared with the value in the part of the view, the one that IsSmall reports.
    if (!stave_ || isSmall == IsSmall()) return;
    const ScopedEdit edit = view_.BeginEdit(Texts::ChangeStave);
    stave_->SetSmall(isSmall, edit);
}
