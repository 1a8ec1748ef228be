/*
 * Writes the measures of one part into the bars of its staves. WriteMeasure places the items in
 * file order, then finishes what needs the whole bar: accidentals, stems, hidden rests, repeat
 * signs and arpeggios. Open beams and repeats carry over, so measures must come in order. Finish
 * has to follow the last one, since glissandi and signs can depend on notes of later measures. The
 * bars own the items; the lists here keep plain pointers to them.
 */
#include "exchange/musicxml/part_writer.h"

#include "exchange/bar_items.h"
#include "exchange/musicxml/nodes/arpeggio_node.h"
#include "exchange/musicxml/nodes/fingering_node.h"
#include "exchange/musicxml/nodes/glissando_node.h"
#include "exchange/musicxml/nodes/key_node.h"
#include "exchange/musicxml/nodes/measure_repeat_node.h"
#include "exchange/musicxml/nodes/note_node.h"
#include "exchange/musicxml/nodes/ornament_node.h"
#include "exchange/musicxml/nodes/score_partwise_node.h"
#include "exchange/musicxml/nodes/slur_node.h"
#include "exchange/musicxml/nodes/tuplet_node.h"
#include "exchange/musicxml/words_of_voices.h"
#include "exchange/stem_turner.h"
#include "score/bars/bar.h"
#include "score/bars/bar_rest.h"
#include "score/bit_mask192.h"
#include "score/edits/line_span.h"
#include "score/housestyle/stave_type.h"
#include "score/lines/slur.h"
#include "score/music.h"
#include "score/music_extras.h"
#include "score/notes/fret_chooser.h"
#include "score/notes/note_rest.h"
#include "score/staves/showing_stave.h"
#include "score/staves/stave.h"
#include "score/staves/system_stave.h"

#include <algorithm>

PartWriter::PartWriter(Music& music, const ScorePart& part, bool hasAccidentals)
    : music_(music), part_(part), hasAccidentals_(hasAccidentals), styles_(music, PartSelection()) {
}

void PartWriter::WriteMeasure(int measure) {
    // Measures count from 0 and bars from 1, so measure 0 goes to bar 1.
    bar_ = measure + 1;
    written_.clear();
    arpeggios_.clear();
    const MeasureNode& source = part_.measures[measure];
    // Must come before the items are placed: whether a tuplet is hidden depends on notes that
    // stand behind its start.
    FindShownTuplets(source);
    for (const auto& item : source.items)
        if (!source.IsBehindEnd(*item)) Write(*item);
    for (const auto& [stave, chords] : written_)
        FinishNotes(stave, chords);
    // A loop of its own, after all notes are placed, because written_ must know every stave that
    // has notes.
    for (const auto& [stave, chords] : written_)
        for (const auto& [item, note] : chords)
            HideRestUnder(*note);
    WriteRepeatSigns();
    FinishArpeggios();
}

// Some programs write the repeated music out, others a rest.
void PartWriter::WriteRepeatSigns() const {
    // The count of a stave stays until another sign replaces it, so bars after the sign get the
    // symbol, too. A count of 0 ends this. Where the music is written out, no bar rest is left to
    // change.
    for (const auto& [stave, bars] : repeatedBars_) {
        Bar& bar = *music_.GetStaveAt(stave).GetBarAt(bar_);
        for (Item* const item : bar.Items())
            if (auto* const rest = As<BarRest>(item); rest && bars > 0)
                rest->SetSymbol(BarRest::FindRepeatSymbol(bars), bar.Context(EditContext()));
    }
}

// They go to notes of later measures, too.
void PartWriter::Finish() {
    for (Item* const line : glissandi_)
        AimNewLine(*line, EditContext());
    for (Item* const sign : besideNotes_) {
        const Bar& bar = *sign->GetBar();
        const StaveState& state = static_cast<const Stave&>(bar.GetStave())
                                      .GetPartStateBefore(PartSelection(), bar.GetIndex(), *sign);
        sign->ResetPosition(BitMask192::All(), state, bar.Context(EditContext()), true, true);
    }
    // They belong to all voices, but not where another one has a note, too.
    for (const auto& [ornament, voices] : ornaments_) {
        // All voices but its own: a mask of 1 gives 254. The cast is needed because ~ works on an
        // int.
        const auto others = static_cast<uint8_t>(~voices);
        if (ornament->GetBar()->FindNoteRestAt(ornament->Position(), others))
            ornament->StoreVoices(voices);
    }
    for (int i = 0; i < part_.staveCount; ++i)
        PartWordsOfVoices(music_.GetStaveAt(part_.firstStave + i));
}

std::vector<SlurBetweenStaves> PartWriter::FindSlursBetweenStaves() const {
    std::vector<SlurBetweenStaves> found;
    for (const auto& [slur, note] : slurs_) {
        const auto last = placedChords_.find(note);
        // A slur is left out when its last note was not placed as a chord. Staves are told apart
        // by address, so both ends must lie in the same music.
        if (last != placedChords_.end() && last->second->HasNotes() &&
            &last->second->GetBar()->GetStave() != &slur->GetBar()->GetStave())
            found.push_back({slur, last->second});
    }
    return found;
}

// They reach along their chords, which are complete now. What two staves have under one number is
// one sign, which hangs on the upper stave.
void PartWriter::FinishArpeggios() {
    const EditContext unrecorded;
    for (const Arpeggio& upper : arpeggios_) {
        // Null once the arpeggio has been joined to the one on the stave above.
        if (!upper.line) continue;
        AimAtItsNotes(*upper.line, unrecorded);
        const auto lower = std::ranges::find_if(arpeggios_, [&](const Arpeggio& other) {
            return other.line && other.stave == upper.stave + 1 && other.number == upper.number &&
                   other.line->Position() == upper.line->Position();
        });
        if (lower == arpeggios_.end()) continue;
        const Stave& below = music_.GetStaveAt(lower->stave);
        // The upper line is stretched first, and only then is the lower one deleted. Its pointer
        // is cleared because the bar no longer has the item and the loop can still come to it.
        LineSpanFinder(music_.GetStaveAt(upper.stave), upper.line->Voices(),
                       *upper.line->GetLineStyle())
            .ReachDownTo(below, *upper.line, unrecorded);
        below.GetBarAt(bar_)->DeleteItemNoUndo(*lower->line);
        lower->line = nullptr;
    }
}

// A stave that only shows notes of its neighbour has no rest.
void PartWriter::HideRestUnder(const NoteNode& note) const {
    // Place stores a note on the stave of GetStaff. If that is 1 and staff is 2, the second stave
    // shows the note without having it, and its bar rest is hidden unless notes of its own were
    // written there.
    const int stave = part_.firstStave + note.staff - 1;
    if (note.staff == note.GetStaff() || written_.contains(stave)) return;
    Bar& bar = *music_.GetStaveAt(stave).GetBarAt(bar_);
    for (Item* const item : bar.Items())
        if (item->TypeId() == TypeCode::BarRest)
            item->SetHiddenEverywhere(true, bar.Context(EditContext()));
}

void PartWriter::Write(MeasureItemNode& node) {
    // Comes before Place, so that a rest knows whether it is beamed when its item is created.
    if (auto* const note = dynamic_cast<NoteNode*>(&node)) JoinBeam(*note);
    const auto* const key = dynamic_cast<const KeyNode*>(&node);
    if (key && key->IsForAllParts()) {
        // This goes beyond the part, to the system stave and the staves of all others, so these
        // must exist by now.
        for (int i = Music::kSystemStaveNumber; i < music_.GetNumStaves(); ++i)
            Place(node, i);
    } else if (node.IsOnSystemStave()) {
        Place(node, Music::kSystemStaveNumber);
    } else if (node.staff <= part_.staveCount || node.voice != MeasureItemNode::kNoVoice) {
        // With a voice, an item beyond the part's staves is kept: on staff 3 of two it goes to the
        // second. Without one it is dropped.
        const int staff = std::clamp(node.GetStaff(), 1, part_.staveCount);
        Place(node, part_.firstStave + staff - 1);
    }
}

// Signs that mean nothing without the notes that they stand at. Words and slurs can belong to
// hidden ones on purpose.
bool PartWriter::IsOfHiddenNotes(const MeasureItemNode& node) const {
    // One visible note is enough to show the tuplet.
    if (const auto* const tuplet = dynamic_cast<const TupletNode*>(&node))
        return !notesOfShownTuplets_.contains(&tuplet->GetFirstNote());
    const bool isSign =
        dynamic_cast<const OrnamentNode*>(&node) || dynamic_cast<const ArpeggioNode*>(&node) ||
        dynamic_cast<const FingeringNode*>(&node) || dynamic_cast<const GlissandoNode*>(&node);
    // The note is looked at for these four kinds alone, which must have one; other nodes may come
    // without.
    return isSign && static_cast<const NoteNode&>(*node.note).IsHidden();
}

void PartWriter::FindShownTuplets(const MeasureNode& measure) {
    notesOfShownTuplets_.clear();
    for (const auto& item : measure.items)
        if (const auto* const note = dynamic_cast<const NoteNode*>(item.get());
            note && !note->IsHidden())
            for (const NoteNode::TupletPlace& tuplet : note->GetTuplets())
                notesOfShownTuplets_.insert(tuplet.first);
}

void PartWriter::Place(const MeasureItemNode& node, int stave) {
    // Noted before the item is created, so it counts even when there is none to place.
    if (const auto* const repeat = dynamic_cast<const MeasureRepeatNode*>(&node))
        repeatedBars_[stave] = repeat->GetBars();
    // CreateItem can move the target to another bar, so target.bar is read only after the call.
    ItemTarget target{music_, bar_, music_.GetBarLength(bar_)};
    std::shared_ptr<Item> item = node.CreateItem(target);
    if (!item) return;
    const auto* const key = dynamic_cast<const KeyNode*>(&node);
    if (IsOfHiddenNotes(node) || (key && key->IsHiddenOn(stave)))
        item->SetHiddenEverywhere(true, BarEditContext(EditContext(), target.bar));
    // Only note nodes may create rhythmic items, as the cast relies on it. They go to the current
    // bar, whatever the target says.
    if (item->IsRhythmic())
        return PlaceNote(static_cast<const NoteNode&>(node), std::move(item), stave);
    Bar& bar = *music_.GetStave(stave).GetBarAt(target.bar);
    // What Finish, FinishArpeggios or FindSlursBetweenStaves need later is remembered as it is
    // added. The order of the cases matters: signs beside notes are taken out before the other
    // ornaments.
    if (const auto* const arpeggio = dynamic_cast<const ArpeggioNode*>(&node))
        arpeggios_.push_back(
            {static_cast<Line*>(bar.AddItem(std::move(item))), stave, arpeggio->GetNumber()});
    else if (const auto* const sign = dynamic_cast<const OrnamentNode*>(&node);
             sign && sign->IsBesideNote())
        besideNotes_.push_back(bar.AddItem(std::move(item)));
    else if (sign)
        ornaments_.emplace_back(bar.AddItem(std::move(item)), sign->GetVoices());
    else if (const auto* const slur = dynamic_cast<const SlurNode*>(&node))
        slurs_.emplace_back(static_cast<Slur*>(bar.AddItem(std::move(item))), slur->GetLastNote());
    else if (item->TypeId() == TypeCode::GlissandoLine)
        glissandi_.push_back(bar.AddItem(std::move(item)));
    else if (target.bar == bar_)
        bar.AddItem(std::move(item));
    else
        PutSign(bar, std::move(item));
}

void PartWriter::PlaceNote(const NoteNode& note, std::shared_ptr<Item> item, int stave) {
    Bar& bar = *music_.GetStaveAt(stave).GetBarAt(bar_);
    // Only the first item on a stave in a measure clears the bar's own rest. Doing so again would
    // remove a bar rest that the file itself put there.
    const auto [chords, isFirst] = written_.try_emplace(stave);
    if (isFirst) RemoveItemsOfType(bar, TypeCode::BarRest); // that every new bar has
    const Item* const placed = bar.AddItem(std::move(item));
    const auto* chord = As<NoteRest>(placed);
    // A bar rest ends here. It gets no stem or accidental, but its stave already counts as
    // written, so HideRestUnder leaves it visible.
    if (!chord) return;
    chords->second.emplace(placed, &note);
    placedChords_[&note] = chord;
}

// Rests between the first and the last note of a beam belong to it.
void PartWriter::JoinBeam(NoteNode& note) {
    using Value = NoteNode::BeamValue;
    // Voices have their own beams, and grace notes in them, too, so a grace beam doesn't open or
    // close the one around it. After Begin, a rest without a beam value is marked; after End it is
    // not.
    bool& isOpen = beamed_[{note.voice, note.IsGrace()}];
    const Value beam = note.GetFirstBeam();
    if (beam == Value::Begin || beam == Value::ForwardHook) isOpen = true;
    if (beam == Value::End || beam == Value::BackwardHook) isOpen = false;
    note.SetBeamedRest(note.IsRest() && isOpen);
}

void PartWriter::FinishNotes(int index, const Chords& chords) const {
    const Stave& stave = music_.GetStaveAt(index);
    const Bar& bar = *stave.GetBarAt(bar_);
    // The state starts before the bar and moves along with its items, so they must be in order of
    // position.
    StaveState state = stave.GetPartStateAtBar(PartSelection(), bar_, kBeforeBarStart);
    StemTurner stems(styles_);
    for (Item* const item : bar.Items()) {
        state.ReachPosition(item->Position());
        const auto node = chords.find(item);
        if (node != chords.end()) {
            auto& chord = static_cast<NoteRest&>(*item);
            // A chord can be shown on another stave than its own, so the state for its accidentals
            // is looked up there and not taken from this walk.
            if (hasAccidentals_)
                node->second->ShowAccidental(
                    chord, GetStateWhereShown(chord, PartSelection(), StavesInForce::All));
            stems.Add(chord, bar, state, node->second->GetWantedStem());
        }
        // Applied after the chord is handled, so each item meets the state that the ones before it
        // left. Items that are no chords of the file count here, too.
        item->ApplyToState(state, bar_);
    }
    stems.Finish();
}
