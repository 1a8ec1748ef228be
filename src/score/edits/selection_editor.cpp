/*
 * Carries out the editing commands on whatever is selected: moving, respelling and adding notes,
 * resetting, flipping, aligning, and setting properties. Commands on items of bars work from a
 * list of targets that share ownership of their items. Chords and rests pass through a ChordEditor
 * made for one chord at a time, while other items of bars are edited directly. What belongs to no
 * bar, such as the names of instruments, is reached through copies of its selection entries.
 * Transpose and MoveNotesBySteps also depend on order: they record what follows the notes before
 * the first one moves, and bring it along at the end.
 */
#include "score/edits/selection_editor.h"

#include "score/bars/bar.h"
#include "score/bars/bar_spacing.h"
#include "score/bars/changed_bars.h"
#include "score/bars/system_item_positions.h"
#include "score/edits/item_state.h"
#include "score/edits/line_span.h"
#include "score/edits/moved_notes.h"
#include "score/edits/new_line.h"
#include "score/edits/note_followers.h"
#include "score/edits/sign_columns.h"
#include "score/housestyle/stave_type.h"
#include "score/instruments/instrument.h"
#include "score/items/item_create_spec.h"
#include "score/lines/system_line.h"
#include "score/music.h"
#include "score/notes/held_chord.h"
#include "score/notes/note_properties.h"
#include "score/notes/note_rest.h"
#include "score/selection/music_selection_list.h"
#include "score/selection/passage_edge.h"
#include "score/staves/stave.h"
#include "score/staves/stave_state.h"
#include "score/staves/system_stave.h"

#include <algorithm>
#include <map>

// The music and its selection list are held by reference and must outlive the editor; the edit
// context is a copy.
SelectionEditor::SelectionEditor(Music& music, const EditContext& edit)
    : music_(music), selection_(music.GetSelectionList()), edit_(edit) {}

std::vector<SelectionEditor::Target> SelectionEditor::GetTargets() const {
    std::vector<Target> targets;
    MusicSelectionListIterator walk(edit_, selection_);
    while (Selection* entry = walk.Next()) {
        if (!entry->IsBarItem() || !entry->GetBar()) continue;
        // Shared ownership keeps an item alive while an edit has it out of its bar, as
        // AlignHorizontally does. For an entry that no shared_ptr owns, weak_from_this().lock()
        // gives null, where shared_from_this() would throw.
        targets.push_back({entry->GetStave(), entry->GetBar(),
                           entry->GetBar()->Items().Share(entry->GetItem()),
                           entry->weak_from_this().lock(), entry->GetMask()});
    }
    return targets;
}

// Of all notes that are selected.
NoteFollowers SelectionEditor::GetFollowers() const {
    // One range of bars for each stave, from the first to the last that holds a target. Bars
    // between them count even if nothing there is selected: targets in bars 3, 7 and 5 give 3 to
    // 7.
    std::map<const StaveBase*, std::pair<int, int>> bars;
    for (const Target& target : GetTargets()) {
        const int bar = target.bar->GetIndex();
        auto& [first, last] = bars.try_emplace(target.stave, bar, bar).first->second;
        first = std::min(first, bar);
        last = std::max(last, bar);
    }
    NoteFollowers followers;
    for (const auto& [stave, range] : bars)
        followers.Collect(*stave, range.first, range.second);
    return followers;
}

// Runs `edit` on one selected chord or rest after another, and then brings along what depends on
// it. State and context are read afresh for each chord, so a chord sees keys and neighbours as
// earlier steps have left them.
template <typename Edit>
void SelectionEditor::EditChords(Edit edit) {
    for (const Target& target : GetTargets()) {
        NoteRest* chord = As<NoteRest>(target.item);
        if (!chord) continue;
        const BarEditContext context = target.bar->Context(edit_);
        const StaveState state = GetStateAt(*chord, edit_);
        ChordEditor editor(*chord, target.mask, state, context);
        const auto& stave = static_cast<const Stave&>(target.bar->GetStave());
        const int bar = target.bar->GetIndex();
        // Trills are found before the edit but fitted after it, when the chord and the notes held
        // from it have reached their new pitches.
        const std::vector<Line*> trills = FindTrillsOfKey(*chord, stave, bar);
        edit(editor);
        MoveHeldNotes(editor, selection_, edit_);
        for (Line* const trill : trills)
            FitTrillToKey(*trill, stave, bar, edit_);
        // An edit can end with other notes selected than it began with, such as the one that
        // AddNotesAtInterval adds. The entry takes over that choice, so that the next command
        // works on it. In a passage there is no entry to update.
        if (target.entry && !(editor.GetSelected() == target.mask))
            target.entry->SetMask(editor.GetSelected(), context);
    }
}

template <typename Edit>
void SelectionEditor::EditOthers(Edit edit) {
    // Entries are copied, because an edit that changed the selection would disturb the walk
    // through it.
    std::vector<Selection> others;
    MusicSelectionListIterator walk(edit_, selection_);
    while (const Selection* entry = walk.Next())
        if (!entry->IsBarItem()) others.push_back(*entry);
    for (const Selection& entry : others)
        edit(*entry.GetObject(), entry.GetMask(),
             BarEditContext(edit_, entry.GetBarNumber(), entry.GetStave()));
}

void SelectionEditor::Transpose(const Interval& interval) {
    // Must be collected while the notes still stand at their old places; after EditChords it would
    // be too late to see what belonged to them.
    const NoteFollowers followers = GetFollowers();
    // The names store the shift between written and sounding notes under the old keys, so they are
    // taken before TransposeKeys. The keys in turn change before the chords, because GetSteps
    // looks up the correction by the key in force at a chord. Up one step from C, a key that
    // becomes C sharp instead of D flat has the correction -1, so its notes move 1 - 1 = 0 steps
    // and only change their accidentals.
    const ChordNames names = GetChordNames();
    const RespelledKeys respelled = interval.keys ? TransposeKeys(interval) : RespelledKeys();
    EditChords([&](ChordEditor& editor) {
        editor.Transpose(GetSteps(interval, respelled, editor.GetState()), interval.quarterTones,
                         interval.spelling, interval.doubleAccidentals);
    });
    TransposeChordSymbols(interval, names, respelled);
    followers.Follow(edit_);
}

bool SelectionEditor::HasSeveralKindsOfStaves() const {
    std::set<int> kinds;
    for (const Target& target : GetTargets()) {
        if (!As<NoteRest>(target.item)) continue;
        // The cast relies on the check above: only items that are chords or rests get here, and
        // those stand on ordinary staves. A stave without a type counts as pitched.
        const StaveType* const type = static_cast<const Stave&>(*target.stave)
                                          .GetStaveTypeAt(target.bar->GetIndex(), 0, edit_);
        kinds.insert(type ? type->Category : StaveType::Pitched);
    }
    return kinds.size() > 1;
}

void SelectionEditor::MoveNotesBySteps(int steps) {
    const NoteFollowers followers = GetFollowers();
    // Decided once for the whole selection, before anything moves, so that chords on different
    // kinds of staves are moved by the same rule.
    const bool isMixed = HasSeveralKindsOfStaves();
    EditChords([&](ChordEditor& editor) {
        isMixed ? editor.MoveWithOtherStaves(steps) : editor.MoveNotesBySteps(steps);
    });
    followers.Follow(edit_);
}

void SelectionEditor::StepNotes(bool up) {
    EditChords([up](ChordEditor& editor) { editor.StepNotes(up); });
}

void SelectionEditor::RespellNotes() {
    EditChords([](ChordEditor& editor) { editor.Respell(); });
}

bool SelectionEditor::AddNotesAtInterval(int steps) {
    std::map<const NoteRest*, Note> added; // tied chords are one: they get one note together
    EditChords([&](ChordEditor& editor) {
        NoteRest& chord = editor.GetChord();
        // Of three tied chords that are all selected, the first one adds the note to all three.
        // The other two find themselves in the map and merely select it; without this they would
        // add it again.
        if (const auto own = added.find(&chord); own != added.end())
            return editor.SelectNote(own->second);
        const std::vector<NoteRest*> pieces = FindPieces(chord);
        if (!editor.AddNoteAtInterval(steps)) return;
        // After a successful addition the editor has the new note selected, so the first selected
        // bit is its index in the chord. It is copied, to be handed to the other pieces.
        Note note = chord.Notes()[editor.GetSelected().NextBit(NoteRestPart::Notes)];
        // The copy should end as the whole chain ends: whether it is held on beyond the last piece
        // is read from that piece's first note.
        if (&chord != pieces.back()) note.SetTied(pieces.back()->Notes()[0].IsHeld());
        AddToPieces(pieces, note, edit_);
        for (const NoteRest* const piece : pieces)
            added.emplace(piece, note);
    });
    return !added.empty();
}

// Clefs, keys and the like go back to their column, and bar rests to the middle of the bar.
static void ResetPlainItem(Item& item, const EditContext& edit) {
    const int type = item.TypeId();
    const bool isSign = type == TypeCode::Clef || type == TypeCode::KeySignature ||
                        type == TypeCode::TimeSignature || type == TypeCode::SpecialBarline;
    if (!isSign && type != TypeCode::BarRest) return;
    const Bar& bar = *item.GetBar();
    const Music& music = bar.GetStave().GetMusic();
    // Stays 0 for bar rests, and for a sign that is not among the default places of its column.
    int dx = 0;
    if (isSign)
        for (const SignColumns::Place& place :
             SignColumns(music, edit, bar.GetIndex(), item.Position()).GetDefaultPlaces())
            if (place.item == &item) dx = place.dx;
    item.SetDx(static_cast<int16_t>(dx), bar.Context(edit));
    item.SetDy(0, bar.Context(edit));
}

void SelectionEditor::ResetPositions() {
    EditChords([](ChordEditor& editor) { editor.ResetPositions(true, true); });
    for (const Target& target : GetTargets()) {
        // Chords were reset in the pass above and must not be reset twice.
        if (As<NoteRest>(target.item)) continue;
        const auto reset = [&](Item& item) {
            item.ResetPosition(target.mask, GetStateAt(item, edit_), item.GetBar()->Context(edit_),
                               true, true);
            ResetPlainItem(item, edit_);
        };
        reset(*target.item);
        AimAtItsNotes(*target.item, edit_);
        if (target.item->TypeId() != TypeCode::KeySignature) continue;
        // Keys stand at the same place on every stave.
        const int16_t position = target.item->Position();
        // Starts at the system stave, so the key of all staves is included. The selected key
        // itself was reset above and is left out.
        for (int i = Music::kSystemStaveNumber; i < music_.GetNumStaves(); ++i) {
            const StaveBase& stave = music_.GetStave(i);
            Item* const key = stave.GetBarAt(target.bar->GetIndex())
                                  ->FindItem(TypeCode::KeySignature, position, position);
            if (key && key != target.item.get()) reset(*key);
        }
    }
    // Objects outside the bars have no place at which GetStateAt could look up a state, so they
    // share one that carries little more than the engraving rules.
    StaveState state(edit_, nullptr);
    state.SetEngravingRules(&music_.GetEngravingRules());
    EditOthers([&](Editable& object, const BitMask192& selected, const BarEditContext& context) {
        object.ResetPosition(selected, state, context, true, true);
    });
}

void SelectionEditor::ResetDesign() {
    EditChords([](ChordEditor& editor) { editor.ResetDesign(); });
    for (const Target& target : GetTargets())
        if (!As<NoteRest>(target.item))
            target.item->ResetDesign(target.mask, target.bar->Context(edit_));
    EditOthers([](Editable& object, const BitMask192& selected, const BarEditContext& context) {
        object.ResetDesign(selected, context);
    });
}

void SelectionEditor::FlipParts() {
    EditChords([](ChordEditor& editor) { editor.FlipParts(); });
    for (const Target& target : GetTargets())
        if (!As<NoteRest>(target.item))
            target.item->FlipParts(target.mask, target.bar->Context(edit_));
}

// Objects of the whole system stand at several staves. What is selected there is aligned there; a
// line brings its other end along.
static void MoveToHeight(Item& item, int16_t dy, const BitMask192& selected,
                         const BarEditContext& context) {
    SystemItemPositions* const places = item.GetYPositions();
    if (places && item.IsLine()) {
        auto& line = static_cast<SystemLine&>(item);
        // Both ends shift by the same amount, which keeps the slope. With the start at 40, the end
        // at 60 and a new height of 100, `moved` is 60 and the end goes to 120. It has to be
        // worked out before SetDy overwrites the old height.
        for (int place = 0; place < SystemItemPositions::kPlaces; ++place) {
            const int moved = dy - places->GetDy(context, place);
            places->SetDy(item, place, dy, context);
            line.SetEndDy(place, line.GetEnds().GetDy(context, place) + moved, context);
        }
        return;
    }
    if (places) return places->SetDyByMask(item, dy, selected, context);
    const int moved = dy - item.GetDy(context);
    item.SetDy(dy, context);
    auto* line = As<Line>(item);
    if (!line) return;
    line->SetRhDy(static_cast<int16_t>(line->GetRhDy(context) + moved), context);
}

// The stored height that stands for the item in the average. An object of the system has one for
// each place: a line gives its first, others the first that is selected. If none is, `place` runs
// up to kPlaces and the remainder brings it back to 0.
static int GetHeight(Item& item, const BitMask192& selected, const PartSelection& part) {
    SystemItemPositions* const places = item.GetYPositions();
    if (!places) return item.GetDy(part);
    int place = 0;
    if (!item.IsLine())
        while (place < SystemItemPositions::kPlaces && !selected.Test(place))
            ++place;
    return places->GetDy(part, place % SystemItemPositions::kPlaces);
}

void SelectionEditor::AlignVertically(const std::function<int(const Item&)>& liftOf) {
    const std::vector<Target> targets = GetTargets();
    int64_t sum = 0;
    int count = 0;
    // What stepped out of the way of notes stays clear of them.
    int lowest = INT16_MIN;
    int highest = INT16_MAX;
    // Heights are compared as drawn, which is the stored height plus the lift. Objects lifted up
    // set a lower limit and those pushed down an upper one. With 50 unlifted and 60 lifted by 30,
    // the average of 50 and 90 is 70, but the limit raises the row to 90.
    for (const Target& target : targets) {
        if (!target.item->CanBeAligned()) continue;
        const int lift = liftOf(*target.item);
        const int height = GetHeight(*target.item, target.mask, edit_) + lift;
        if (lift > 0) lowest = std::max(lowest, height);
        if (lift < 0) highest = std::min(highest, height);
        sum += height;
        ++count;
    }
    // Also guards the division below when nothing selected can be aligned.
    if (count == 0) return;
    const int middle = static_cast<int>(sum / count);
    // std::clamp requires that the lower limit does not exceed the upper. When objects lifted up
    // and pushed down contradict each other, the plain average is used.
    const auto dy =
        static_cast<int16_t>(lowest > highest ? middle : std::clamp(middle, lowest, highest));
    for (const Target& target : targets)
        if (target.item->CanBeAligned())
            MoveToHeight(*target.item, dy, target.mask, target.bar->Context(edit_));
}

// A change of bar numbers counts from its own bar on.
static bool CanMoveToColumn(const Item& item) {
    return item.CanBeAligned() && item.TypeId() != TypeCode::BarNumber;
}

void SelectionEditor::AlignHorizontally() {
    const std::vector<Target> targets = GetTargets();
    const Target* first = nullptr;
    // Orders by bar, then by position in the bar, and only then by horizontal offset. Since it is
    // strict, the earlier target in the list wins a tie.
    const auto comesBefore = [&](const Target& a, const Target& b) {
        const int bars = a.bar->GetIndex() - b.bar->GetIndex();
        const int positions = a.item->Position() - b.item->Position();
        if (bars != 0) return bars < 0;
        return positions != 0 ? positions < 0 : a.item->GetDx(edit_) < b.item->GetDx(edit_);
    };
    for (const Target& target : targets)
        if (CanMoveToColumn(*target.item) && (!first || comesBefore(target, *first)))
            first = &target;
    if (!first) return;

    const int barIndex = first->bar->GetIndex();
    const int16_t position = first->item->Position();
    const int16_t dx = first->item->GetDx(edit_);
    for (const Target& target : targets) {
        if (!CanMoveToColumn(*target.item)) continue;
        Item& item = *target.item;
        // Read before SetDx, so that the right end of a line moves by the same distance and the
        // line keeps its length.
        const int moved = dx - item.GetDx(edit_);
        item.SetDx(dx, target.bar->Context(edit_));
        if (auto* line = As<Line>(item)) {
            line->SetRhDx(static_cast<int16_t>(line->GetRhDx(edit_) + moved),
                          target.bar->Context(edit_));
        }
        if (target.bar->GetIndex() == barIndex && item.Position() == position) continue;

        // The item changes its bar but not its stave. It leaves the selection while it still
        // stands in its old bar, and is selected again with the same mask once it is in the new
        // one. In between, the target's shared pointer keeps it alive.
        Bar& bar = *target.stave->GetBarAt(barIndex);
        selection_.RemoveItem(item, edit_);
        target.bar->DetachItem(item, edit_);
        item.SetPosition(position, bar.Context(edit_));
        bar.ReinsertItem(target.item, edit_);
        selection_.AddItemWithMask(*target.stave, bar, item, target.mask, edit_);
    }
}

template <typename Choose>
void SelectionEditor::SetPropertiesOfBars(int id, Choose choose) {
    const auto set = [&](BarSpacing& bar) {
        const int before = bar.BarNum() - 1; // behind a gap, a section begins with its own signs
        if (id == UserProperty::BarIndent && music_.GetScoreBar(before).IsSectionEnd(edit_.part))
            edit_.Changes().AddChangedSigns(before);
        bar.SetUserProperty(choose(bar.GetUserProperty(id, edit_)),
                            BarEditContext(edit_, bar.BarNum()));
    };
    // A single selected bar takes precedence; only without one are the bars among the other
    // selected objects changed.
    if (BarSpacing* const bar = selection_.GetSelectedBar()) return set(*bar);
    EditOthers([&](Editable& object, const BitMask192&, const BarEditContext&) {
        if (auto* spacing = As<BarSpacing>(object)) set(*spacing);
    });
}

// Common path of SetProperty and SetSwitches. `choose` gets the present value and returns the new
// one, so it is asked anew for each object or note.
template <typename Choose>
void SelectionEditor::SetProperties(int id, Choose choose) {
    if (UserProperty::IsOfBar(id)) return SetPropertiesOfBars(id, choose);
    struct AlteredNote {
        const NoteRest* chord;
        Note before;
        Note after;
    };
    std::vector<AlteredNote> altered;
    for (const Target& target : GetTargets()) {
        const BarEditContext context = target.bar->Context(edit_);
        NoteRest* chord = As<NoteRest>(target.item);
        // The targets were gathered before the first change, so an item that has left its bar
        // since then is passed over.
        if (!target.bar->Items().Contains(target.item.get())) continue;
        if (id == UserProperty::Hidden) {
            const Selection place(target.stave, target.bar, target.item.get(), target.mask);
            if (!IsHiddenAlong(place, selection_)) continue;
            const bool isHidden = target.item->IsPartHiddenIn(target.mask, edit_);
            const bool hides = choose(ItemCreateSpec::FromSwitches(id, isHidden)).AsBool();
            // If the item can hide just the selected parts, that settles it. Otherwise it goes on
            // below and gets the property as a whole.
            if (target.item->SetPartHidden(target.mask, hides, context)) continue;
        }
        if (!chord) {
            target.item->SetUserProperty(choose(target.item->GetUserProperty(id, edit_)), context);
            continue;
        }
        const StaveState state = GetStateAt(*chord, edit_);
        const bool isOfNotes = NoteProperties::IsOfNote(id) && chord->HasNotes();
        const bool isOfTies = id == UserProperty::Flip && NoteProperties::IsOnlyTies(target.mask);
        // Part 0 alone stands for the whole chord. Properties of notes, and a flip where only ties
        // are selected, go through the selected notes one by one.
        std::vector<int> parts = {0};
        if (isOfNotes || isOfTies) parts = NoteProperties::GetNoteParts(*chord, target.mask);
        for (const int part : parts) {
            NoteProperties properties(*chord, part, &state, context);
            const ItemCreateSpec value = choose(properties.Get(id));
            if (id != UserProperty::Accidental || chord->IsRest() || chord->IsGraceNote()) {
                properties.Set(value);
                continue;
            }
            // Copied before Set, which may alter the chord's notes. The remainder gives the index
            // of the note, as part numbers can exceed the number of notes.
            const Note before = chord->Notes()[part % NoteRest::kMaxNotes];
            properties.Set(value);
            Note after = before;
            after.SetPitch(before.Diat(), properties.Get(UserProperty::Pitch).AsInt(), true);
            altered.push_back({chord, before, after});
        }
        if (id != UserProperty::Rest) continue;
        if (Item* const rest = FillWithBarRest(*target.bar, *chord))
            selection_.AddItemWithMask(*target.stave, *target.bar, *rest, BitMask192(0), edit_);
    }
    // Held notes change only after the loop. Done inside it, a later piece that is selected too
    // could already be altered when its own `before` is read.
    for (const auto& [chord, before, after] : altered)
        ChangeHeldNotes(*chord, before, after, edit_);
    EditOthers([&](Editable& object, const BitMask192& selected, const BarEditContext& context) {
        auto* instrument = As<Instrument>(object);
        if (!instrument) return;
        // The full and the short name are separate bits of the mask, so one can change without the
        // other. Properties that the instrument does not list are skipped.
        for (const Instrument::NameKind name : {Instrument::FullName, Instrument::ShortName})
            if (selected.Test(name) && instrument->GetUserPropertyIds().Contains(id))
                instrument->SetNameProperty(
                    name, choose(instrument->GetNameProperty(name, id, edit_)), context);
    });
}

void SelectionEditor::SetProperty(const ItemCreateSpec& value) {
    SetProperties(value.Id(), [&](const ItemCreateSpec&) { return value; });
}

void SelectionEditor::SetSwitches(const ItemCreateSpec& switches, bool on) {
    const int bits = switches.AsInt();
    SetProperties(switches.Id(), [&](const ItemCreateSpec& old) {
        // With old switches 5 and bits 2, switching on gives 7; with bits 4, switching off gives
        // 1. An empty old value is answered with an empty one, so that no switches are made up for
        // it.
        const int value = on ? old.AsInt() | bits : old.AsInt() & ~bits;
        return old.IsEmpty() ? ItemCreateSpec() : ItemCreateSpec::FromSwitches(old.Id(), value);
    });
}
