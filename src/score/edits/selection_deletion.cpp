// Deleting what is selected.
#include "score/edits/selection_editor.h"

#include "score/bars/bar.h"
#include "score/bars/bar_editor.h"
#include "score/bars/bar_rest.h"
#include "score/bars/bar_spacing.h"
#include "score/bars/changed_bars.h"
#include "score/bars/system_item_positions.h"
#include "score/edits/item_placer.h"
#include "score/edits/signs_in_force.h"
#include "score/edits/whole_bars.h"
#include "score/housestyle/stave_type.h"
#include "score/instruments/instrument.h"
#include "score/instruments/instrument_list.h"
#include "score/items/user_property.h"
#include "score/lines/lines_over_bars.h"
#include "score/lines/slur.h"
#include "score/lyrics/held_words.h"
#include "score/lyrics/lyric_item.h"
#include "score/music.h"
#include "score/notes/beam_groups.h"
#include "score/notes/held_chord.h"
#include "score/notes/note_rest.h"
#include "score/notes/tuplet_list.h"
#include "score/selection/music_selection_list.h"
#include "score/selection/passage_edge.h"
#include "score/signatures/key_signature.h"
#include "score/signatures/tuplet.h"
#include "score/staves/stave.h"
#include "score/staves/stave_state.h"
#include "score/staves/system_stave.h"
#include "score/text/text_item.h"

#include <algorithm>
#include <set>
#include <utility>

namespace {

bool ShowsPartName(const Item& item) {
    const auto* const text = As<Text>(item);
    return text && text->ShowsPartName();
}

// Empty staves are, unless their type stays in sight.
bool MayBeHidden(const Bar& bar, const PartSelection& part) {
    // The system stave counts as one that may hide, and so does a stave without a type.
    if (bar.GetStave().IsSystemStave()) return true;
    const StaveType* const type =
        static_cast<const Stave&>(bar.GetStave()).GetStaveTypeAt(bar.GetIndex(), 0, part);
    return !type || type->Hiding;
}

// Does nothing for staves whose type keeps them in sight, so callers need not ask first.
void LetStaveHide(Bar& bar, const EditContext& edit) {
    if (!MayBeHidden(bar, edit)) return;
    bar.ChangeMakesStaveVisible(false, edit);
}

// Whether a chord that lost its notes leaves nothing in its bar but a rest of the same length. An
// upbeat goes on saying how short it is.
bool IsWholeBarRest(const Bar& bar, const NoteRest& noteRest, const BeamGroups& meter) {
    // The rest must fill its bar, and the bar must be at least as long as its meter. A rest of 256
    // in a bar of 256 fails under a meter of 1024.
    if (!noteRest.IsRest() || noteRest.IsGraceNote() || noteRest.GetDuration() != bar.GetLength() ||
        bar.GetLength() < meter.BarLength())
        return false;
    const ItemList& items = bar.Items();
    // Anything else with a rhythm, in whatever voice, and any tuplet speaks against it.
    return std::none_of(items.begin(), items.end(), [&](const Item* item) {
        return item != &noteRest && (item->IsRhythmic() || item->TypeId() == TypeCode::Tuplet);
    });
}

// Whether a range holds everything that sounds or shows as a rest in the bar.
bool HoldsAllNotes(const Bar& bar, int from, int to) {
    // Stays false for a bar that has only hidden rests or nothing at all, so such a bar does not
    // count as held by the range. Both limits belong to the range, and grace notes are passed
    // over.
    bool isAnythingSeen = false;
    for (const Item* item : bar.Items()) {
        const auto* noteRest = As<NoteRest>(item);
        if (!noteRest || noteRest->IsGraceNote()) continue;
        if (item->Position() < from || item->Position() > to) return false;
        isAnythingSeen =
            isAnythingSeen || noteRest->HasNotes() || !item->IsHiddenIn(PartSelection());
    }
    return isAnythingSeen;
}

// Their brackets would stay, with nothing under them.
void RemoveEmptyTuplets(Bar& bar, const TupletList& tuplets, uint8_t voices,
                        const EditContext& edit) {
    // Goes backwards through the list and stops at the first tuplet that still has content; those
    // before it stay as well. For a span from 0 to 512, a next chord at 512 is already behind it,
    // so the bracket goes.
    for (int i = tuplets.Count() - 1; i >= 0; --i) {
        const TupletSpan& span = tuplets.begin()[i];
        const NoteRest* content = bar.FindNoteRestItem(span.position, voices);
        if (content && content->Position() < span.end) return;
        bar.RemoveItem(*span.tuplet, edit);
    }
}

// Voice 1 stays full, so that every place can be reached and typed at. A tuplet that shows nothing
// any more becomes a plain rest.
void HideRest(Bar& bar, NoteRest& rest, const BeamGroups& meter, const EditContext& edit) {
    const uint8_t voice = rest.Voices();
    // Listed before anything changes, so that the limits of each span are still known once its
    // tuplet has been removed.
    const TupletList tuplets = bar.BuildTupletList(rest.Position(), voice);
    const BarEditContext context = bar.Context(edit);
    rest.SetHiddenEverywhere(true, context);
    const auto isIn = [&](const Item* item, const TupletSpan& span) {
        return item->IsMainRhythm() && item->Voices() == voice &&
               item->Position() >= span.position && item->Position() < span.end;
    };
    for (int i = tuplets.Count() - 1; i >= 0; --i) {
        const TupletSpan& span = tuplets.begin()[i];
        // A tuplet counts as seen while one of its main notes or rests in this voice is not
        // hidden. A chord with notes counts even when it is hidden.
        const bool isSeen = std::ranges::any_of(bar.Items(), [&](const Item* item) {
            return isIn(item, span) &&
                   (!item->IsHiddenIn(edit) || static_cast<const NoteRest*>(item)->HasNotes());
        });
        // Tuplets earlier in the list are then left alone, too.
        if (isSeen) return;
        BarEditor(bar, meter, edit).RemoveTuplet(*span.tuplet);
        // What stands in the span after the tuplet is gone would show as a rest, so all of it is
        // hidden again.
        for (Item* const item : bar.Items())
            if (isIn(item, span)) item->SetHiddenEverywhere(true, context);
    }
}

// What belongs to the whole system is drawn at several staves: each of them can go. False when all
// of it is selected.
bool HideSelectedPlaces(Item& item, const BitMask192& selected, const BarEditContext& context) {
    // Bit 0 stands for the whole item, so the caller goes on to delete it. The same holds for
    // items that have no places of their own.
    SystemItemPositions* const places = item.GetYPositions();
    if (!places || selected.Test(0)) return false;
    // Lines have handles at both ends of every place.
    const bool isLine = item.IsLine();
    // Bits 7 and 8 are what the formula below gives for place 0. Like the end handle, they select
    // the line itself.
    if (isLine && (selected.Test(Line::EndHandle) || selected.Test(7) || selected.Test(8)))
        return false;
    bool hid = false;
    for (int place = 1; place < SystemItemPositions::kPlaces; ++place) {
        // Place 1 of a line has bits 9 and 10, place 2 has bits 11 and 12; one of the two handles
        // is enough. Other items have one bit for each place.
        const bool isSelected = isLine
                                    ? selected.Test(7 + 2 * place) || selected.Test(8 + 2 * place)
                                    : selected.Test(place);
        if (!isSelected) continue;
        places->SetShown(item, place, false, context);
        hid = true;
    }
    return hid;
}

// Keys of all staves stay.
void RemoveSignsForNextBar(const Music& music, const StaveSet& staves, int barIndex,
                           const EditContext& edit) {
    for (const int number : staves) {
        Bar& bar = *music.GetStave(number).GetBarAt(barIndex);
        // A copy is walked, as RemoveItem changes the bar's list.
        for (const std::shared_ptr<Item>& item : bar.Items().Copy()) {
            const auto* key = As<KeySignature>(item);
            const bool isKeyOfAll = key && !key->IsOneStaffOnly();
            if (IsForNextBar(*item) && !isKeyOfAll) bar.RemoveItem(*item, edit);
        }
    }
}

// In a part, only there.
template <typename Group>
void RemoveGroup(PartGroups<Group>& groups, const Editable& group, const EditContext& edit) {
    // The place is looked up in the groups that the current part uses, and only the index is
    // carried over to the list that gets edited. A group that is not among them is left alone.
    const int place = groups.Get(edit.part).IndexOf(static_cast<const Group&>(group));
    if (place >= 0) groups.Edit(edit).RemoveAt(place, edit);
}

} // namespace

// Works in a fixed order: note what is selected, clear the selection, delete the items, empty the
// voices that lost all their notes, mend the words in the bars concerned, and only then remove
// staves, bars and other objects. The targets point into bars, so these must outlast the work on
// items.
void SelectionEditor::Delete(const Deletion& options) {
    if (selection_.IsRange()) return DeletePassage(options);

    const std::vector<Target> targets = GetTargets();
    std::vector<Selection> others; // staves, bars ...
    MusicSelectionListIterator walk(edit_, selection_);
    while (Selection* entry = walk.Next())
        if (!entry->IsBarItem()) others.push_back(*entry);
    // Everything needed has been copied out by now. Clearing must come before the deletions,
    // because chords and bar rests may be selected again on the way.
    selection_.Clear(edit_);
    // Has to be found out before the deletions, since GetWholeVoices compares the selection with
    // what the bars still hold. After a cut, each voice that had a chord or rest selected is a
    // candidate, also if others of that voice remain.
    const VoicesOfBars voices = options.isCut ? GetVoices(targets) : GetWholeVoices(targets);
    // With the notes of other bars, the rest of an empty one is selected only by the way.
    const bool hasChords = std::ranges::any_of(
        targets, [](const Target& target) { return target.item->TypeId() == TypeCode::NoteRest; });
    for (const Target& target : targets) {
        const bool isKept = hasChords && target.item->TypeId() == TypeCode::BarRest;
        // Unless it went with another one.
        if (!isKept && target.item->GetBar()) DeleteItem(target, options);
    }
    EmptyVoices(voices, options.selectsChordsAgain);
    // A set, so that the words of a bar are mended once, however many of its chords were selected.
    std::set<const Bar*> bars;
    for (const Target& target : targets)
        if (target.item->TypeId() == TypeCode::NoteRest) bars.insert(target.bar);
    for (const Bar* const bar : bars)
        EndWordsAtNotes(bar->GetStave(), bar->GetIndex(), bar->GetIndex(), edit_);
    for (const Selection& entry : others)
        DeleteObject(entry);
}

SelectionEditor::VoicesOfBars SelectionEditor::GetVoices(const std::vector<Target>& targets) const {
    VoicesOfBars voices;
    for (const Target& target : targets)
        if (target.item->TypeId() == TypeCode::NoteRest)
            voices.emplace(target.bar, target.item->Voices());
    return voices;
}

// Keeps only the voices in which every chord and rest is selected and at least one has notes. With
// four chords in a voice and all four selected, the voice is emptied; with three selected, they
// turn into rests and the voice stays.
SelectionEditor::VoicesOfBars
SelectionEditor::GetWholeVoices(const std::vector<Target>& targets) const {
    std::set<const Item*> selected;
    for (const Target& target : targets)
        if (target.item->TypeId() == TypeCode::NoteRest) selected.insert(target.item.get());
    VoicesOfBars voices = GetVoices(targets);
    // A single chord leaves a rest of its own length, even if it was alone in its voice.
    if (selected.size() < 2) return {};
    std::erase_if(voices, [&](const auto& each) {
        const auto& [bar, voice] = each;
        const bool isPartLeft = std::ranges::any_of(bar->Items(), [&](const Item* item) {
            return item->TypeId() == TypeCode::NoteRest && item->Voices() == voice &&
                   !selected.contains(item);
        });
        return isPartLeft ||
               !BarEditor(*bar, music_.GetMeter(bar->GetIndex()), edit_).HasNotes(voice);
    });
    return voices;
}

// Where a voice lost its last notes, no rests are left of it.
void SelectionEditor::EmptyVoices(const VoicesOfBars& voices, bool selectsBarRests) {
    for (const auto& [bar, voice] : voices) {
        BarEditor editor(*bar, music_.GetMeter(bar->GetIndex()), edit_);
        // A chord counts as selected even if only one of its notes was. If another note is left,
        // the voice is not touched.
        if (editor.HasNotes(voice)) continue;
        editor.EmptyVoice(voice);
        // Not each emptied voice has a bar rest to select, so the search may find nothing.
        Item* const rest = bar->FindNextItem(0, TypeCode::BarRest, Bar::Filter::All, voice);
        if (rest && selectsBarRests)
            selection_.AddItemWithMask(bar->GetStave(), *bar, *rest, BitMask192(0), edit_);
    }
}

void SelectionEditor::DeleteObject(const Selection& entry) {
    Editable& object = *entry.GetObject();
    InstrumentList& instruments = music_.GetInstruments();
    switch (object.TypeId()) {
    case TypeCode::Stave:
        return instruments.RemoveStave(static_cast<Stave&>(object), edit_);
    case TypeCode::Barline:
        return RemoveGroup(instruments.Barlines(), object, edit_);
    case TypeCode::Bracket:
        return RemoveGroup(instruments.Brackets(), object, edit_);
    case TypeCode::Instrument:
        // Only the names selected in the mask are emptied; the instrument stays.
        for (const Instrument::NameKind name : {Instrument::FullName, Instrument::ShortName})
            if (entry.GetMask().Test(name))
                static_cast<Instrument&>(object).SetName(name, String(), edit_);
        return;
    case TypeCode::Bar:
        // Only a bar of the system stave stands for the bar of the whole score. One selected at
        // another stave is left as it is.
        if (entry.GetBar() && entry.GetBar()->GetStave().IsSystemStave())
            RemoveWholeBars(music_, entry.GetBar()->GetIndex(), 1, edit_);
        return;
    }
}

// Tries the ways to delete a mere part of an item first and returns as soon as one applies. What
// gets past all of them is removed as a whole at the end, so a new special case has to come before
// that.
void SelectionEditor::DeleteItem(const Target& target, const Deletion& options) {
    Item& item = *target.item;
    if (item.TypeId() == TypeCode::NoteRest) return DeleteNoteRest(target, options);
    // With this option, a text that shows the part's name is hidden and not removed.
    if (options.hidesPartNames && ShowsPartName(item)) return item.Hide(target.bar->Context(edit_));
    const BarEditContext context = target.bar->Context(edit_);
    const int type = item.TypeId();
    // What is cut is on its way to another bar.
    if (!options.isCut && type != TypeCode::SpecialBarline &&
        HideSelectedPlaces(item, target.mask, context))
        return;
    // The pause above a bar rest can go alone. With only its bit set, the rest stays; with bit 0
    // set as well, the rest follows below.
    if (type == TypeCode::BarRest && target.mask.Test(BarRest::kPausePart)) {
        target.bar->GetSpacing().SetPauseType(0, context);
        if (!target.mask.Test(0)) return;
    }
    // Points that shape a slur go alone, and so does the line after a syllable.
    if (type == TypeCode::Slur &&
        static_cast<Slur&>(item).RemoveSelectedShapePoints(target.mask, context))
        return;
    // Asks for exactly this one bit: if the syllable itself is selected too, it goes together with
    // its line. Otherwise it stays as the end of a word, without further notes and with a line of
    // length 0.
    if (type == TypeCode::LyricItem && target.mask == BitMask192(Line::EndHandle)) {
        auto& syllable = static_cast<LyricItem&>(item);
        syllable.SetSyllableType(LyricItem::Syllable::EndOfWord, context);
        syllable.SetNumNotes(0, context);
        return ItemPlacer(music_, edit_).SetLineDuration(syllable, 0);
    }
    ItemPlacer(music_, edit_).Remove(item);
}

// There are three outcomes. A plain rest of voice 1 is hidden, another rest or a fully selected
// grace chord is removed, and all else goes through the chord editor, which leaves a rest where no
// note remains.
void SelectionEditor::DeleteNoteRest(const Target& target, const Deletion& options) {
    NoteRest& noteRest = static_cast<NoteRest&>(*target.item);
    Bar& bar = *target.bar;
    const int notes = noteRest.NoteCount();
    int selected = 0;
    for (int i = 0; i < notes; ++i)
        selected += target.mask.Test(NoteRestPart::Notes + i);
    const BeamGroups& meter = music_.GetMeter(bar.GetIndex());
    // Voices are bits, so 1 means voice 1 alone. A rest that belongs to voices 1 and 2 has 3 and
    // is removed below.
    if (noteRest.IsRest() && !noteRest.IsGraceNote() && noteRest.Voices() == 1)
        return HideRest(bar, noteRest, meter, edit_);
    if (noteRest.IsRest() || (noteRest.IsGraceNote() && selected == notes)) {
        // Place, voices and tuplets are noted while the chord is still in its bar. Afterwards they
        // serve to find brackets without content and the next chord, whose beams have to be built
        // anew.
        const auto after = static_cast<int16_t>(noteRest.Position() + 1);
        const uint8_t voices = noteRest.Voices();
        const TupletList tuplets = bar.BuildTupletList(noteRest.Position(), voices);
        bar.RemoveItem(noteRest, edit_);
        RemoveEmptyTuplets(bar, tuplets, voices, edit_);
        if (NoteRest* next = bar.FindNoteRestItem(after, voices))
            BarEditor(bar, meter, edit_).UpdateBeams(*next);
        return;
    }
    const StaveState state = static_cast<const Stave&>(*target.stave)
                                 .GetPartStateBefore(edit_, bar.GetIndex(), noteRest);
    // Ties that lead here must be noted before the notes go, as they can only be matched while
    // both ends exist. EndLoose then deals with those that lost their end.
    const TiesInto ties(bar, noteRest.Position(), noteRest.Voices());
    const NoteList before = noteRest.Notes();
    ChordEditor(noteRest, target.mask, state, bar.Context(edit_)).DeleteParts();
    // With no note selected, the chord has as many notes as before, so note i can be compared with
    // its former self. Had notes gone, the indexes would have shifted.
    if (selected == 0)
        for (int i = 0; i < notes; ++i) // accidentals go from the whole tied note
            ChangeHeldNotes(noteRest, before[i], noteRest.Notes()[i], edit_);
    ties.EndLoose(edit_);
    // The rest left by the chord may give way to a bar rest. Whichever of the two stands in the
    // bar is the one to select again.
    Item* const barRest = FillWithBarRest(bar, noteRest);
    if (options.selectsChordsAgain)
        selection_.AddItemWithMask(*target.stave, bar, barRest ? *barRest : noteRest,
                                   BitMask192(NoteRestPart::Notes), edit_);
}

// Returns the new bar rest, or null if the rest has to stay as it is, for example beside notes of
// another voice.
Item* SelectionEditor::FillWithBarRest(Bar& bar, const NoteRest& noteRest) {
    const BeamGroups& meter = music_.GetMeter(bar.GetIndex());
    if (!IsWholeBarRest(bar, noteRest, meter)) return nullptr;
    // Read before the voices are cleared, which takes the chord and its marks away. The bar rest
    // then carries them as a property.
    const int pauses = noteRest.Artic() & NoteRest::kPlayedArticulations;
    BarEditor(bar, meter, edit_).ClearVoices(true, false, kAllVoices);
    Item* const rest = bar.FindItem(TypeCode::BarRest, 0, 0);
    if (rest && pauses) // others may go on holding their notes
        rest->SetUserProperty(ItemCreateSpec::FromSwitches(UserProperty::FurtherMarks, pauses),
                              bar.Context(edit_));
    return rest;
}

void SelectionEditor::DeletePassage(const Deletion& options) {
    // A copy, since the selection is cleared further down while the limits are still in use.
    const SelectionRange range = selection_.GetRange();
    const StaveSet staves = range.FilteredStaves(music_, edit_);
    const bool wholeSystem = range.ContainsSystemStave();

    const int first = std::max(range.GetStartBar(), 1);
    const int last = std::min(range.GetEndBar(), music_.GetNumBars());
    const bool startsInside = range.GetStartSr() > 0;
    const bool endsInside = range.GetEndSr() < kBarEnd;
    if (first > last) return;
    if (options.staves && range.CoversAllBars(music_)) {
        selection_.Clear(edit_);
        // Collected as pointers before the first removal, because the numbers of later staves
        // change with it.
        std::vector<Stave*> gone;
        for (int number : staves)
            if (number >= 0) gone.push_back(&music_.GetStaveAt(number));
        for (Stave* stave : gone)
            music_.GetInstruments().RemoveStave(*stave, edit_);
        return;
    }
    // Bars can leave the score only for all staves at once. Without the system stave, the passage
    // is emptied and its bars stay.
    if (!wholeSystem) return ClearPassage(staves, options);
    if (first == last && (startsInside || endsInside))
        return ClearBarRange(staves, first, range.GetStartSr(), range.GetEndSr(), options);
    // Partial bars come first, while the bar numbers still hold; removing the bars between them
    // would move the last one.
    if (startsInside) ClearBarRange(staves, first, range.GetStartSr(), kBarEnd, options);
    if (endsInside) ClearBarRange(staves, last, kBarStart, range.GetEndSr(), options);
    // The flags count as 0 or 1. Bars 3 to 6 with both ends inside give 4 as the first whole bar
    // and 6 - 1 - 4 + 1 = 2 bars. Bars 3 to 4 give 0, and nothing more is removed.
    const int firstWhole = first + startsInside;
    const int count = last - endsInside - firstWhole + 1;
    if (count <= 0) return;
    selection_.Clear(edit_);
    RemoveWholeBars(music_, firstWhole, count, edit_);
}

// The music behind it stays in its clefs, also when they were changed in the passage.
void SelectionEditor::ClearPassage(const StaveSet& staves, const Deletion& options) {
    const SelectionRange& range = selection_.GetRange();
    const int first = std::max(range.GetStartBar(), 1);
    const int last = std::min(range.GetEndBar(), music_.GetNumBars());
    const bool endsInside = range.GetEndSr() < kBarEnd;
    const BarPlace behind = GetPlaceBehind(music_, range);
    // Noted before anything is cleared, as the signs in the passage decide what is in force behind
    // it. KeepAt uses them at the end, when those signs are gone.
    const SignsInForce signs(music_, behind);
    const BarPlace start{first, std::max<int16_t>(range.GetStartSr(), 0)};
    // Has to come before the loop below, while the items of the passage are still in their bars.
    for (const int number : staves)
        BeginLinesBehind(music_.GetStave(number), start, behind, edit_);
    for (int bar = first; bar <= last; ++bar) {
        // Only the first and the last bar can have limits inside. In a passage from 256 in bar 2
        // to the end of bar 4, bar 2 is cleared from 256 on, and bars 3 and 4 as a whole.
        const int16_t from =
            bar == first && range.GetStartSr() > 0 ? range.GetStartSr() : kBarStart;
        const int16_t to = bar == last && endsInside ? range.GetEndSr() : kBarEnd;
        if (from == kBarStart && to == kBarEnd)
            ClearWholeBar(staves, bar, options);
        else
            ClearBarRange(staves, bar, from, to, options);
        // In the last bar they stay, since the bar that they announce is outside the passage.
        if (bar < last) RemoveSignsForNextBar(music_, staves, bar, edit_);
    }
    for (const int number : staves)
        EndWordsAtNotes(music_.GetStave(number), first, last, edit_);
    signs.KeepAt(music_, behind, edit_);
}

// True tells the caller to skip the bar. This is more than a question: an empty bar also lets its
// stave hide, which is all that deleting does to it. A bar with rests is not empty here.
bool SelectionEditor::KeepsEmptyBar(Bar& bar, const Deletion& options) {
    const bool isEmpty = bar.IsEmpty(edit_) && !bar.FindNoteRestItem(0, kAllVoices);
    if (!options.keepsEmptyBars || !isEmpty) return false;
    LetStaveHide(bar, edit_);
    return true;
}

void SelectionEditor::ClearBarRange(const StaveSet& staves, int barIndex, int16_t from, int16_t to,
                                    const Deletion& options) {
    for (int number : staves) {
        // Both sides must agree: with the system stave in the set, only that one is worked on;
        // without it, only the others are.
        StaveBase& stave = music_.GetStave(number);
        // A part of a bar cannot go from the score: its notes stay.
        if (stave.IsSystemStave() != staves.Contains(Music::kSystemStaveNumber)) continue;
        Bar& bar = *stave.GetBarAt(barIndex);
        if (!stave.IsSystemStave() && KeepsEmptyBar(bar, options)) continue;
        const BeamGroups& meter = music_.GetMeter(barIndex);
        // Must be found out before the range is deleted, when the notes can still be seen. A bar
        // shorter than its meter does not count and keeps its rests.
        const bool isEmptied = !stave.IsSystemStave() && bar.GetLength() >= meter.BarLength() &&
                               HoldsAllNotes(bar, from, to);
        BarEditor editor(bar, meter, edit_);
        editor.DeleteRange({.notes = !stave.IsSystemStave(), .otherItems = true}, from, to);
        if (!isEmptied) continue;
        // These are the bits of the single voices. Emptying them one by one takes away the rests
        // that DeleteRange left.
        for (const uint8_t voice : {1, 2, 4, 8})
            editor.EmptyVoice(voice);
    }
}

// Skips bars that are empty already if the options say so. The others lose notes and other items
// in all voices; the upbeat can be filled only after that, once the bar is silent.
void SelectionEditor::ClearWholeBar(const StaveSet& staves, int barIndex, const Deletion& options) {
    for (int number : staves) {
        Bar& bar = *music_.GetStave(number).GetBarAt(barIndex);
        if (KeepsEmptyBar(bar, options)) continue;
        BarEditor editor(bar, music_.GetMeter(barIndex), edit_);
        editor.ClearVoices(true, true, kAllVoices);
        editor.FillSilentUpbeat();
    }
}

// Lets staves hide where their bars in the passage are empty and deletes nothing. Without a
// passage it has no effect.
void SelectionEditor::ClearVisibility() {
    if (!selection_.IsRange()) return;
    const SelectionRange& range = selection_.GetRange();
    const int last = std::min(range.GetEndBar(), music_.GetNumBars());
    for (int number : range.FilteredStaves(music_, edit_)) {
        for (int i = std::max(range.GetStartBar(), 1); i <= last; ++i) {
            Bar& bar = *music_.GetStave(number).GetBarAt(i);
            if (bar.IsEmpty(edit_)) LetStaveHide(bar, edit_);
        }
    }
}
