/*
 * Pastes a copied passage at a new time, one bar of a stave after the other. Tremolos are cut
 * first and older lines make room; then PasteWholeBar replaces a bar that matches its target, and
 * other bars go item by item through PasteEntry. CloneItem leaves out or shortens signs, and Add
 * puts them in. The finisher follows, and ties are checked last. Paste sets to_, end_ and
 * selectedEnd_ before anything else because the helpers read them.
 */
#include "score/clipboard/passage_paster.h"

#include "core/progress_callback.h"
#include "core/resources/res_id.h"
#include "score/bars/bar.h"
#include "score/bars/bar_rest.h"
#include "score/bars/changed_bars.h"
#include "score/bars/songs.h"
#include "score/clipboard/cut_tremolos.h"
#include "score/clipboard/left_out_items.h"
#include "score/clipboard/octave_lines.h"
#include "score/clipboard/paste_room.h"
#include "score/edits/item_placer.h"
#include "score/edits/whole_bars.h"
#include "score/housestyle/stave_type.h"
#include "score/lines/hairpin.h"
#include "score/lines/lines_over_bars.h"
#include "score/lyrics/lyric_item.h"
#include "score/music.h"
#include "score/notes/held_chord.h"
#include "score/notes/note_rest.h"
#include "score/playback/repeat_instruction.h"
#include "score/signatures/special_barline.h"
#include "score/signatures/time_of_stave.h"
#include "score/staves/stave.h"
#include "score/text/system_text_item.h"
#include "texts/editing.h"

#include <algorithm>
#include <utility>

namespace {

// Entries of one bar of a stave stand together.
size_t FindEndOfBar(std::span<const PasteSelection> entries, size_t first) {
    size_t end = first + 1;
    while (end < entries.size() && entries[end].stave == entries[first].stave &&
           entries[end].bar == entries[first].bar)
        ++end;
    return end;
}

// Two that would lie on each other: an instrument has one pedal, and one loudness.
bool AreOfOneKind(const Line& line, const Line& other) {
    if (As<Hairpin>(line) && As<Hairpin>(other)) return true;
    // Plain lines share one type, so their styles have to match as well; for other types the type
    // is enough.
    return line.TypeId() == other.TypeId() &&
           (line.TypeId() != TypeCode::Line || line.GetLineStyle() == other.GetLineStyle());
}

// The voices of the notes that a line joins. Words are sung to those that they stand under.
int FindVoices(const PasteSelection& line, const CopiedMusic& passage) {
    const int own = line.item->Voices();
    int singers = 0;
    if (As<LyricItem>(line.item))
        for (const PasteSelection& other : passage.entries)
            if (other.stave == line.stave && other.GetStart() == line.GetStart() &&
                As<NoteRest>(other.item))
                singers |= other.item->Voices();
    if (singers == 0) return own;
    // Notes in the voice of the word itself come first. A word of voice 1 over notes of voices 1
    // and 2 gives voice 1; if just voice 2 has notes there, it gives voice 2.
    return (singers & own) != 0 ? singers & own : singers;
}

// Whole bars begin with the first one, whatever stands there.
int32_t FindStart(const CopiedMusic& passage) {
    const auto isInFirstBar = [&](const PasteSelection& entry) {
        return entry.bar == passage.range.GetStartBar();
    };
    const auto first = std::ranges::find_if(passage.entries, isInFirstBar);
    return passage.IsSystemPassage() && first != passage.entries.end() ? first->barStart
                                                                       : passage.GetStart();
}

} // namespace

bool PassagePaster::Paste(const PasteRoom& room, const Target& to, ProgressCallback* progress) {
    to_ = to;
    end_ = passage_.GetEnd();
    selectedEnd_ = passage_.GetEndOfPassage();
    const int32_t way = to.start - FindStart(passage_);
    const std::vector<PasteSelection> cut = CutTremolosAtBarlines(music_, passage_.entries, way);
    // This is a view of one of the two vectors, so cut has to live as long as it is used.
    const Entries all(cut.empty() ? passage_.entries : cut);
    if (progress) {
        progress->SetRange(0, static_cast<int>(all.size()));
        progress->SetMessage(ResId(Texts::Pasting).GetString());
    }
    // Older lines are cut before any item is pasted, so that the copied lines are not cut along
    // with them. The octave lines left over are what JoinOctaveLine can later go on with.
    for (const int source : passage_.staves) {
        const int stave = passage_.IsSystemPassage() ? source : room.GetStave(source);
        if (stave >= 0 && stave < music_.GetNumStaves()) {
            EndOctaveLinesOver(music_.GetStaveAt(stave), source);
            InterruptLinesOver(music_.GetStaveAt(stave), source);
        }
    }
    bool isPasted = true;
    for (size_t first = 0, end = 0; first < all.size(); first = end) {
        const PasteSelection& entry = all[first];
        end = FindEndOfBar(all, first);
        if (progress) progress->Advance(static_cast<int>(end - first));
        // A system passage keeps its stave numbers; for others the room tells where each stave
        // goes. A negative number is accepted just for items of the system.
        const int stave = passage_.IsSystemPassage() ? entry.stave : room.GetStave(entry.stave);
        if ((stave < 0 && !entry.IsOfSystem()) || stave >= music_.GetNumStaves()) continue;
        const Entries bar = all.subspan(first, end - first);
        // When PasteWholeBar declines, it has changed nothing yet, and the items are pasted one by
        // one below.
        if (IsWholeBar(entry) && PasteWholeBar(bar, stave, entry.barStart + way)) continue;
        for (const PasteSelection& one : bar) {
            // Copies on further staves would bring the items of the system a second time.
            if (to.isForFurtherStaves && one.item->IsSystemObject()) continue;
            // A tuplet that cannot be added is what makes this false. The remaining items are
            // pasted all the same.
            if (!PasteEntry(one, stave, one.GetStart() + way)) isPasted = false;
        }
    }
    finisher_.Finish();
    // Ties can be judged only when all copies stand in their bars: before that, a tie to a note
    // that is pasted later would look loose.
    for (const PasteSelection& entry : all) {
        const int stave = passage_.IsSystemPassage() ? entry.stave : room.GetStave(entry.stave);
        if (entry.isHeldOn && stave >= 0 && stave < music_.GetNumStaves())
            EndLooseTies(entry, music_.GetStaveAt(stave), entry.GetStart() + way);
    }
    return isPasted;
}

// Ties that led to notes behind the passage stay where the music goes on with these, too.
void PassagePaster::EndLooseTies(const PasteSelection& entry, const Stave& stave, int32_t start) {
    const BarPlace place = music_.PositionToBar(start);
    const Bar* const bar = stave.GetBarAt(place.bar);
    NoteRest* const copy =
        bar ? bar->FindNoteRestAt(place.position, entry.item->Voices()) : nullptr;
    if (!copy || copy->IsGraceNote()) return;
    const int32_t end = start + entry.GetEnd() - entry.GetStart();
    // A copy that crosses barlines consists of several tied pieces. From 512 with a length of 1536
    // it ends at 2048, so a piece that starts at 2048 is no longer its own.
    const auto isOwn = [&](const NoteRest* piece) {
        return piece == copy || piece->GetStart() < end;
    };
    const std::vector<NoteRest*> pieces = FindPieces(*copy); // those behind are copies of others
    // Searching from the back finds the last own piece, which carries the tie onward. The result
    // is used unchecked, so the copy itself must be among the pieces.
    NoteRest& last = **std::find_if(pieces.rbegin(), pieces.rend(), isOwn);
    for (int i = 0; i < last.NoteCount(); ++i)
        if (last.Notes()[i].IsHeld() && !FindEndOfTie(last, i).chord)
            last.SetTie(i, false, false, last.GetBar()->Context(edit_));
}

void PassagePaster::PutBack() {
    // Nothing moves here: times and stave numbers are those of the entries, and whole bars are not
    // replaced as in Paste.
    const std::vector<PasteSelection> cut = CutTremolosAtBarlines(music_, passage_.entries, 0);
    for (const PasteSelection& entry : cut.empty() ? passage_.entries : cut)
        PasteEntry(entry, entry.stave, entry.GetStart());
    finisher_.FinishPutBack();
}

bool PassagePaster::IsWholeBar(const PasteSelection& entry) const {
    const SelectionRange& range = passage_.range;
    // Bars between the first and the last are whole; these two are so only if the range reaches
    // their edges. With bars of 1024, a range from the start of bar 3 to 512 in bar 5 has bars 3
    // and 4 whole. Entries from before the range never count.
    return entry.bar >= range.GetStartBar() &&
           (entry.bar > range.GetStartBar() || range.GetStartSr() <= 0) &&
           (entry.bar < range.GetEndBar() || range.GetEndSr() >= entry.barLength);
}

// A bar that is copied whole onto one of the same time becomes the same in every detail.
bool PassagePaster::PasteWholeBar(Entries entries, int staveNumber, int32_t start) {
    const PasteSelection& first = entries.front();
    const BarPlace place = music_.PositionToBar(start);
    // All reasons to decline are checked before the bar is touched, since the caller then pastes
    // into it item by item.
    if (place.position != 0 || place.bar > music_.GetNumBars() ||
        music_.GetBarLength(place.bar) != first.barLength)
        return false;
    const Stave* const stave = staveNumber >= 0 ? &music_.GetStaveAt(staveNumber) : nullptr;
    if (stave) {
        const StaveType* const type = stave->GetStaveTypeAt(place.bar, 0, PartSelection());
        // Tablature must have the same tuning, or the same strings and frets would be other notes.
        // Percussion must meet percussion, too.
        const bool isSameKind = first.isOnTab == (type && type->IsTab()) &&
                                (!first.isOnTab || first.tuning == *type->GetTuning()) &&
                                first.isOnPercussion == (type && type->GetPitchMap());
        if (!isSameKind || !(music_.GetMeter(place.bar) == first.meter)) return false;
    }
    Bar& bar = *music_.GetStave(staveNumber).GetBarAt(place.bar);
    // The loop runs over a copy of the list, because removing items changes the original. Signs
    // that are neither rhythmic nor tuplets stay beside the new ones.
    for (const std::shared_ptr<Item>& item : bar.Items().Copy())
        if (item->IsRhythmic() || item->TypeId() == TypeCode::Tuplet) bar.RemoveItem(*item, edit_);
    for (const PasteSelection& entry : entries) {
        if (stave && IsForOtherPlayer(entry, *stave)) continue;
        const std::shared_ptr<Item> copy = CloneItem(entry);
        if (!copy) continue;
        if (auto* chord = As<NoteRest>(copy); stave && chord)
            KeepOnLines(entry, *chord, *stave, {place.bar, copy->Position()});
        // The position is kept as it was copied, which fits because both bars have the same
        // length.
        Add(entry, bar, copy);
        KeepPause(entry, place);
    }
    edit_.Changes().AddRespacedBar(place.bar);
    return true;
}

bool PassagePaster::PasteEntry(const PasteSelection& entry, int staveNumber, int32_t start) {
    const int type = entry.item->TypeId();
    if (type == TypeCode::BarRest) {
        const BarPlace place = music_.PositionToBar(start);
        // A sign that repeats bars is placed as it is, and missing bars are added for it. A plain
        // bar rest goes through PutBarRest, which can leave the bar as it is when there are notes.
        const bool repeats = static_cast<const BarRest&>(*entry.item).GetRepeatedBars() > 0;
        if (Bar* const bar = repeats ? ReachBar(staveNumber, place.bar) : nullptr)
            ItemPlacer(music_, edit_).Add(bar->GetStave(), place.bar, entry.item->Clone());
        else if (staveNumber >= 0)
            PutBarRest(music_.GetStaveAt(staveNumber), place);
        KeepPause(entry, place);
        return true;
    }
    Stave* const stave = staveNumber >= 0 ? &music_.GetStaveAt(staveNumber) : nullptr;
    // Items that are left out on purpose count as pasted, here and below, so that they do not make
    // the whole paste fail.
    if (stave && IsForOtherPlayer(entry, *stave)) return true;
    const BarPlace place = FindPlace(entry, start);
    Bar* const bar = ReachBar(staveNumber, place.bar);
    if (!bar) return true;
    if (stave && type == TypeCode::Tuplet) return AddTuplet(entry, *bar, place.position) != nullptr;
    if (stave && type == TypeCode::NoteRest) {
        // Notes get the bare time instead of the place found above: PasteNotes works out its own
        // bar and position from it.
        PasteNotes(entry, *stave, start);
        return true;
    }
    if (stave && IsToldByTab(entry, *stave, place)) return true;
    const std::shared_ptr<Item> copy = CloneItem(entry);
    if (!copy) return true;
    SetPlace(*copy, *bar, place.position);
    // A jump that stood at a barline can come to the middle of a longer bar. Its text must then
    // stop binding to the end of the bar, or it would not stay with the music it follows.
    const bool wasAtBarline = entry.item->Position() == kBarEnd && place.position != kBarEnd;
    if (wasAtBarline && IsJump(*copy, music_) && copy->IsText())
        static_cast<SystemTextItem&>(*copy).SetBindsToBarEnd(false,
                                                             BarEditContext(EditContext(), 0));
    Add(entry, *bar, copy);
    return true;
}

// Whether it stands behind the music to which it belongs.
static bool EndsMusic(const PasteSelection& entry, const Music& music) {
    const int16_t edge = entry.item->Position();
    if (edge == kBarEnd) return !entry.IsForNextBar();
    if (edge <= 0) return false;
    const auto* const barline = As<SpecialBarline>(entry.item);
    // A start repeat belongs to the music after it, so it does not end any. Other special barlines
    // do, and so do jumps that do not wait for a barline.
    return barline ? barline->GetBarlineType() != BarlineType::StartRepeat
                   : IsJump(*entry.item, music) && !WaitsForBarline(*entry.item);
}

// Barlines, endings, jumps and what else ends a bar keep their place in the music, also where bars
// have other lengths now.
BarPlace PassagePaster::FindPlace(const PasteSelection& entry, int32_t start) const {
    const int16_t edge = entry.item->Position();
    if (EndsMusic(entry, music_)) {
        // An item at the barline is looked up one unit later. If that is position 0 of bar 5, the
        // music ended with bar 4, and the item goes to the end of that bar instead of the start of
        // the next.
        const BarPlace place = music_.PositionToBar(start + (edge == kBarEnd));
        return place.position > 0 ? place : BarPlace{place.bar - 1, kBarEnd};
    }
    const int type = entry.item->TypeId();
    // What is left here are barlines and endings that begin something. Within a bar they stay at
    // their exact time; at position 0 a barline takes the start of the bar, and an ending gets the
    // usual place.
    if (type == TypeCode::SpecialBarline || type == TypeCode::RepeatTimeLine) {
        const BarPlace place = music_.PositionToBar(start);
        if (place.position > 0) return place;
        if (type == TypeCode::SpecialBarline) return {place.bar, kBarStart};
    }
    return CopyWriter::FindPlace(entry, start);
}

void PassagePaster::PasteNotes(const PasteSelection& entry, Stave& stave, int32_t start) {
    // The notes are changed below, so this works on its own copy and leaves the entry fit for
    // pasting again.
    NoteRest source(static_cast<const NoteRest&>(*entry.item));
    // What is left of its silence within the passage is there already.
    if (source.IsRest() && entry.GetEnd() > selectedEnd_) return;
    const BarPlace place = music_.PositionToBar(start);
    const StaveType* const type = stave.GetStaveTypeAt(place.bar, place.position, PartSelection());
    if (type && type->IsTab() && !entry.isOnTab) {
        // Tablature leaves out octave lines, so their effect goes into the notes themselves. A
        // line of 24 quarter tones makes one octave, and each note is moved up by its steps and
        // its quarter tones alike. The division drops what is less than an octave.
        const int octaves = GetOctaves(passage_, entry) / kQuarterTonesInOctave;
        for (Note& note : source.BuildNotes())
            note.Transpose(octaves * kStepsInOctave, octaves * kQuarterTonesInOctave);
    }
    AddNotes(entry, source, stave, start);
}

// Lines that go on behind the passage end with its copy. Null for what is not copied.
std::shared_ptr<Item> PassagePaster::CloneItem(const PasteSelection& entry) const {
    if (to_.isWithinSong && IsTitle(*entry.item)) return nullptr;
    if (IsTitleOfPiece(*entry.item, music_, to_.headBar) ||
        IsTitleOfPiece(*entry.item, music_, to_.songBar))
        return nullptr;
    std::shared_ptr<Item> copy = entry.item->Clone();
    auto* line = As<Line>(copy);
    // Tuplets are never shortened here, even though they can count as lines.
    if (!line || copy->TypeId() == TypeCode::Tuplet) return copy;
    const int32_t start = entry.GetStart();
    int32_t end = end_;
    // Hyphens lead to the next syllable, which may be there already.
    const auto* lyric = As<LyricItem>(line);
    const bool isHyphen = lyric && lyric->GetSyllableType() == LyricItem::Syllable::WithinWord;
    if (!EndsOnNote(*line) || isHyphen) {
        // A line of 3000 that starts at 1000 in a passage that ends at 2500 keeps 1500.
        line->SetDurationRaw(std::min(line->GetDuration(), end - start));
        return copy;
    }
    // A line that ends exactly with the passage is not returned here: the note it leads to stands
    // behind the passage, so it has to end on an earlier one.
    if (start + line->GetDuration() < end) return copy;
    end = start;
    int sungNotes = 1;
    const auto voices = static_cast<uint8_t>(FindVoices(entry, passage_));
    for (const PasteSelection& other : passage_.entries) {
        const auto* chord = As<NoteRest>(other.item);
        const bool isChord = other.stave == entry.stave && chord &&
                             other.item->SharesVoice(voices) && chord->HasNotes();
        // Chords of several voices at one time count once, since each must start later than the
        // last one counted. This needs the entries in order of time. For notes at 0, 256 and 512,
        // a line from 0 lasts 512 and a word gets 3 notes.
        if (!isChord || other.GetStart() <= end) continue;
        end = other.GetStart();
        ++sungNotes;
    }
    if (auto* const words = As<LyricItem>(line))
        words->SetNumNotes(sungNotes, BarEditContext(EditContext(), 0));
    // Without a second note a line has nothing to join and is dropped. A word stays, with no
    // duration and one note.
    if (end == start && line->TypeId() != TypeCode::LyricItem) return nullptr;
    line->SetDurationRaw(end - start);
    return copy;
}

void PassagePaster::Add(const PasteSelection& entry, Bar& bar, std::shared_ptr<Item> copy) {
    // The type is read now because the copy is moved away before the last checks.
    const int type = copy->TypeId();
    const bool comesAlone = !passage_.IsSystemPassage();
    // What the passage begins with can hold there already: all bars would be spaced anew for it.
    const bool isBeforeAll = !comesAlone && entry.bar < passage_.range.GetStartBar();
    // Entries from bars before the range tell what held where the passage began. They are skipped
    // if the target has the same in force already.
    if (isBeforeAll && bar.GetIndex() > 0 && IsInForce(*copy, bar)) return;
    const auto* const text = comesAlone ? As<Text>(copy) : nullptr;
    if (text && text->IsTimeOfStave() && IsTimeInForce(*text, bar)) return;
    // When an older line takes over, the copy is not added at all.
    if (type == TypeCode::OctavaLine && JoinOctaveLine(static_cast<const Line&>(*copy), bar))
        return;
    Item* const added = AddCopy(entry, bar, std::move(copy), comesAlone);
    const bool isBefore = comesAlone && entry.bar < passage_.range.GetStartBar();
    if (isBefore && type == TypeCode::Clef) finisher_.AddClefBefore(*added);
    // Both edges of the bar are excluded: the finisher hears just of barlines that stand between
    // notes.
    const bool isInBar = added->Position() > 0 && added->Position() != kBarEnd;
    if (isInBar && type == TypeCode::SpecialBarline) finisher_.AddBarlineInBar(*added);
}

// The music sounds as high as where it came from. Lines go on over what had such a line there, too,
// and behind the passage.
void PassagePaster::EndOctaveLinesOver(const StaveBase& stave, int source) {
    const int32_t start = FindStart(passage_);
    // The end of the selection, moved to the time of the target.
    const int32_t end = to_.start + selectedEnd_ - start;
    for (Line* const line : FindOctaveLinesOver(stave, to_.start)) {
        int32_t from = to_.start;
        for (const PasteSelection& entry : passage_.entries) {
            if (entry.item->TypeId() != TypeCode::OctavaLine || entry.stave != source) continue;
            const auto& own = static_cast<const Line&>(*entry.item);
            // Where the passage itself begins under a line of the same style, the older one may go
            // on that long. If the copied line lasts 1024 of 4096, the gap runs from 1024 to 4096
            // after the start.
            if (own.GetLineStyle() == line->GetLineStyle() && entry.GetStart() == start)
                from = to_.start + own.GetDuration();
        }
        InterruptLine(*line, from, end, edit_);
    }
}

// Lines that run on into the passage make room for those that come.
void PassagePaster::InterruptLinesOver(const StaveBase& stave, int source) {
    const int32_t way = to_.start - FindStart(passage_);
    for (Line* const line : FindLinesOver(stave, to_.start)) {
        // Octave lines have been dealt with by EndOctaveLinesOver, and lines that end on notes are
        // left as they are.
        if (line->TypeId() == TypeCode::OctavaLine || EndsOnNote(*line)) continue;
        // These values leave from greater than to, so a line stays untouched if nothing of its
        // kind comes.
        int32_t from = INT32_MAX;
        int32_t to = 0;
        for (const PasteSelection& entry : passage_.entries) {
            const auto* const own = As<Line>(entry.item);
            if (!own || entry.stave != source || !AreOfOneKind(*own, *line)) continue;
            const int32_t end = std::min(entry.GetStart() + own->GetDuration(), selectedEnd_);
            // One gap covers all lines of the kind: for hairpins from 0 to 512 and from 1024 to
            // 1536 it runs from 0 to 1536, the space between them included.
            from = std::min(from, entry.GetStart() + way);
            to = std::max(to, end + way);
        }
        if (from < to) InterruptLine(*line, from, to, edit_);
    }
}

// One that ran on into this place goes on over the copied notes: two would move them by two
// octaves.
bool PassagePaster::JoinOctaveLine(const Line& copy, const Bar& bar) {
    const int32_t start = bar.GetStartPosition() + std::max<int>(copy.Position(), 0);
    // The search starts from the beginning of the paste, not of this line, so it finds lines that
    // were there before and ran into it.
    for (Line* const line : FindOctaveLinesOver(bar.GetStave(), to_.start)) {
        if (line->GetLineStyle() != copy.GetLineStyle() || line->GetEnd() <= start) continue;
        // The later end counts. If the older line ends at 3000, a copy of 1500 from 2000 stretches
        // it to 3500, while one of 800 leaves it at 3000.
        const int32_t end = std::max(line->GetEnd(), start + copy.GetDuration());
        ItemPlacer(music_, edit_).SetLineDuration(*line, end - line->GetStart());
        return true;
    }
    return false;
}
