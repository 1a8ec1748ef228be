// Putting notes and items into a bar, and emptying it.
#include "score/bars/bar_editor.h"

#include "score/bars/bar.h"
#include "score/bars/bar_rest.h"
#include "score/lines/lines_over_bars.h"
#include "score/notes/beam_groups.h"
#include "score/notes/held_chord.h"
#include "score/notes/note_rest.h"
#include "score/notes/tuplet_list.h"
#include "score/signatures/tuplet.h"

#include <algorithm>
#include <optional>

namespace {

// One bit for each voice, so that a mask can name several at once.
constexpr uint8_t kVoices[] = {1, 2, 4, 8};

} // namespace

// Finds a writable position, checks the room, clears it and only then adds the note-rest. Grace
// notes take no time: they skip all of this, keep their position and push nothing out.
bool BarEditor::InsertNoteRest(std::shared_ptr<NoteRest> noteRest, Beams beams) {
    int position = noteRest->Position();
    const uint8_t voice = noteRest->Voices();
    // Ties and lines are looked up before the old music goes and put right after the new note
    // stands; grace notes need neither, hence the optionals.
    std::optional<TiesInto> ties;
    std::optional<LinesOverNotes> lines;
    if (!noteRest->IsGraceNote()) {
        position = FindWrittenPosition(position, voice);
        const TupletList tuplets = bar_.BuildTupletList(static_cast<int16_t>(position), voice);
        const int end = tuplets.PositionPlusDuration(position, noteRest->GetDuration());
        // Refuses before anything is stored or cut, so both the bar and the given note-rest are
        // unchanged.
        if (end > bar_.GetContextEnd(tuplets)) return false;
        noteRest->StorePosition(static_cast<int16_t>(position));
        ties.emplace(bar_, position, voice);
        lines.emplace(bar_, voice, position, end);
        // What sounds here ends at the new note. A tied remainder would only be deleted in the
        // next step.
        SplitAt(position, voice, CutInto::NoteAndRests);
        const int notatedEnd = tuplets.ToNotatedOffset(position) + noteRest->GetDuration();
        // Deletes up to the new end and fills up behind it. In a bar of 400 held by one note, a
        // new note of 100 at 100 leaves the old one from 0 to 100 and rests from 200 to 400.
        ClearFromPosition(position, voice, end, notatedEnd, tuplets, false);
    }
    NoteRest& added = static_cast<NoteRest&>(*bar_.AddItemUndoable(std::move(noteRest), edit_));
    StretchBrackets(position, bar_.BuildTupletList(added.Position(), voice));
    if (beams == Beams::Around && !added.IsGraceNote())
        UpdateBeams(added);
    else if (beams != Beams::Keep)
        meter_.ApplyBeamSetting(added, bar_, Context());
    if (ties) ties->EndLoose(edit_);
    if (lines) lines->FitToNotes(edit_);
    return true;
}

// However long their keys were held when they were recorded.
static void SoundAsWritten(NoteRest& noteRest, const BarEditContext& context) {
    for (int i = 0; i < noteRest.NoteCount(); ++i) {
        // Changes a copy and puts it back through ReplaceNote with the edit context, and only for
        // notes that carry the flag.
        Note note = noteRest.Notes()[i];
        if (!note.HasLiveFlag(Note::UseLiveDuration)) continue;
        note.SetLiveFlag(Note::UseLiveDuration, false);
        noteRest.ReplaceNote(i, note, context);
    }
}

bool BarEditor::SetDuration(NoteRest& noteRest, NoteValue value) {
    const uint8_t voice = noteRest.Voices();
    const TupletList tuplets = bar_.BuildTupletList(noteRest.Position(), voice);
    const int start = tuplets.ToNotatedOffset(noteRest.Position());
    const int oldEnd = start + noteRest.GetDuration();
    const int newEnd = start + value.Duration();
    // Compared in notated units, in the bar or in the innermost tuplet, and before the first
    // change.
    if (newEnd > bar_.GetContextNotatedLength(tuplets)) return false;

    noteRest.RemoveAllTies(Context());
    // Taken before the notes behind go, over the span that the note-rest will have at the end.
    const LinesOverNotes lines(bar_, voice, noteRest.Position(), tuplets.ToBarPosition(newEnd));
    if (newEnd > oldEnd) {
        const int from = tuplets.ToBarPosition(oldEnd);
        const int through = tuplets.ToBarPosition(newEnd);
        SplitAt(from, voice);
        // ClearVoiceSpan keeps grace notes at its start, so those at the old end have to be
        // removed here. The loop runs over a copy because Remove changes the list.
        for (const std::shared_ptr<Item>& item : bar_.Items().Copy()) // they led to what goes
            if (item->Position() == from && item->Voices() == voice && IsGraceNote(*item))
                Remove(*item);
        // Unlike InsertNoteRest, a tuplet that starts at the old end goes as a whole. If a note
        // from 0 to 100 grows to 200 and a note from 100 to 300 followed it, that one goes and
        // rests fill 200 to 300.
        ClearFromPosition(from, voice, through, newEnd, tuplets, true);
    }
    noteRest.SetDurationCode(value.code, value.dots, Context());
    if (newEnd != oldEnd) SoundAsWritten(noteRest, Context());
    // Outside tuplets, the short rests behind join the gap, so that the new rests can be chosen
    // over the whole stretch.
    if (newEnd < oldEnd)
        FillRests(voice, tuplets, newEnd,
                  tuplets.IsEmpty() ? TakeShortRests(voice, oldEnd) : oldEnd);
    UpdateBeams(noteRest);
    lines.FitToNotes(edit_);
    return true;
}

int BarEditor::TakeShortRests(uint8_t voice, int from) {
    while (NoteRest* const next = bar_.FindNoteRestItem(static_cast<int16_t>(from), voice)) {
        // Each rest must begin exactly where the last one ended. A chord, a hidden rest, a tuplet
        // or a rest of a quarter or more ends the run.
        const bool isShortRest = next->Position() == from && next->IsRest() &&
                                 !next->IsHiddenIn(edit_) && !next->IsGraceNote() &&
                                 next->GetDuration() < kQuarterNote &&
                                 bar_.BuildTupletList(next->Position(), voice).IsEmpty();
        if (!isShortRest) break;
        // Read before Remove, after which the rest must not be used.
        from = bar_.GetNoteRestEnd(*next);
        Remove(*next);
    }
    return from;
}

std::vector<NoteRest*> BarEditor::InsertSpan(const NoteRest& model, int length, bool tieOn,
                                             bool isHeldInto) {
    const uint8_t voice = model.Voices();
    const int from = FindWrittenPosition(model.Position(), voice);
    // With an empty list, notated and bar positions are the same, and a tuplet standing there is
    // cleared instead of joined.
    const TupletList tuplets =
        isHeldInto ? TupletList() : bar_.BuildTupletList(static_cast<int16_t>(from), voice);
    const int notatedStart = tuplets.ToNotatedOffset(from);
    // Cuts the length down to the bar or tuplet, where InsertNoteRest would refuse. A length of
    // 300 that starts at 200 in a bar of 400 ends at 400.
    const int notatedEnd = std::min(notatedStart + length, bar_.GetContextNotatedLength(tuplets));
    const int end = tuplets.ToBarPosition(notatedEnd);
    const TiesInto ties(bar_, from, voice);
    const LinesOverNotes lines(bar_, voice, from, end);
    SplitAt(from, voice, CutInto::NoteAndRests);
    ClearFromPosition(from, voice, end, notatedEnd, tuplets, isHeldInto);
    RenotateSpan(model, tuplets, notatedStart, notatedEnd, tieOn);
    ties.EndLoose(edit_);
    lines.FitToNotes(edit_);

    std::vector<NoteRest*> pieces;
    // The pieces are looked up afterwards, since RenotateSpan does not hand them out.
    for (NoteRest* piece = bar_.FindNoteRestItem(static_cast<int16_t>(from), voice);
         piece && piece->Position() < end;
         piece = bar_.FindNoteRestItem(static_cast<int16_t>(piece->Position() + 1), voice))
        pieces.push_back(piece);
    return pieces;
}

std::vector<NoteRest*> BarEditor::AddNoteOverSpan(const Note& note, uint8_t voice, int from, int to,
                                                  bool tieLast) {
    // Both ends become boundaries first, so that no chord reaches over them and the note can go
    // whole into whatever stands between.
    from = SplitAt(from, voice);
    to = SplitAt(to, voice);
    const auto start = static_cast<int16_t>(from);
    const auto isOurs = [&](const NoteRest* noteRest) {
        return noteRest && noteRest->Position() < to && noteRest->Voices() == voice;
    };
    NoteRest* next = bar_.FindNoteRestItem(start, voice);
    if (isOurs(next) && next->IsRest() && next->Position() == from) {
        // Joins rests so that the note is not split more than the beats ask for. The first one has
        // to be looked up again, because merging replaces it.
        MergeRestsFrom(*next, to);
        next = bar_.FindNoteRestItem(start, voice);
    }

    std::vector<NoteRest*> pieces;
    std::vector<NoteRest*> wereRests; // and had no beams
    int tiedFrom = NoteList::kNotFound;
    for (; isOurs(next);
         next = bar_.FindNoteRestItem(static_cast<int16_t>(next->Position() + 1), voice)) {
        // Has to be asked before AddNote, which makes a chord of the rest.
        if (next->IsRest()) wereRests.push_back(next);
        const int index = next->AddNote(note, Context());
        // Ties the previous piece once the next one has the note too. The index is where AddNote
        // put it in that chord, which can differ from piece to piece.
        if (!pieces.empty()) pieces.back()->SetTie(tiedFrom, true, false, Context());
        pieces.push_back(next);
        tiedFrom = index;
    }
    if (tieLast && !pieces.empty()) pieces.back()->SetTie(tiedFrom, true, false, Context());
    // Beams depend on the neighbours, so they wait until the note is in all pieces.
    for (NoteRest* piece : wereRests)
        UpdateBeams(*piece);
    return pieces;
}

// Everything that takes no time, grace notes too. Tuplets go with their notes.
void BarEditor::DeleteOtherItems(int from, int to) {
    for (const std::shared_ptr<Item>& item : bar_.Items().Copy()) {
        // Both ends of the range are included here, so an item exactly at `to` goes as well.
        if (item->Position() < from || item->Position() > to || item->TypeId() == TypeCode::Tuplet)
            continue;
        if (item->IsRhythmic() ? IsGraceNote(*item) : item->ClearsWithRange()) Remove(*item);
    }
}

void BarEditor::DeleteRange(What what, int from, int to) {
    if (what.notes) {
        const int last = std::min(to, bar_.GetLength());
        for (uint8_t voice : kVoices) {
            // A voice without note-rests, or with a bar rest, has no notes to delete and is not
            // filled.
            if ((what.voices & voice) == 0 || !bar_.FindNoteRestItem(0, voice) ||
                bar_.FindNextItem(0, TypeCode::BarRest, Bar::Filter::All, voice))
                continue;
            DeleteNotes(from, last, voice);
        }
    }
    if (what.otherItems) DeleteOtherItems(from, to);
}

// Notes and tuplets that the range only touches stay: a note that began before it is whole, a
// tuplet keeps its ratio and is filled for itself, as is what lies around it.
void BarEditor::DeleteNotes(int from, int to, uint8_t voice) {
    const NoteRest* before = bar_.FindNoteRest(static_cast<int16_t>(from), voice);
    if (before) from = std::max(from, bar_.GetNoteRestEnd(*before));
    // A note that starts in the range goes whole, so the end moves to where the last such note
    // stops, though not past the bar.
    const int last = std::min<int>(FindLastEnd(from, to, voice), bar_.GetLength());
    const bool isAnythingSeen = std::ranges::any_of(bar_.Items(), [&](const Item* item) {
        const auto* chord = As<NoteRest>(item);
        return chord && item->Voices() == voice && item->Position() >= from &&
               item->Position() < last && (chord->HasNotes() || !item->IsHiddenIn(edit_));
    });
    if (!isAnythingSeen) return; // deleted rests would come back
    const TiesInto ties(bar_, from, voice);
    // Works in stretches, so that a tuplet reaching over the end is emptied from within. With
    // `last` at 400 and a tuplet from 200 to 600, the first round clears 0 to 200 and the second
    // the tuplet's part up to 400.
    while (from < last) {
        const int cut = FindCutTuplet(from, last, voice);
        const bool isInCut = cut == from;
        TupletList tuplets = bar_.BuildTupletList(static_cast<int16_t>(from), voice);
        // Tuplets that begin here and end in the range are to go, so the rests must not be
        // measured in their units.
        while (!isInCut && !tuplets.IsEmpty() && tuplets.Innermost().position == from)
            tuplets.RemoveInnermost();
        const int end = std::min(isInCut ? last : cut, bar_.GetContextEnd(tuplets));
        const int notatedEnd = tuplets.ToNotatedOffset(end);
        // First come rests for what was removed behind the stretch, then those for the stretch
        // itself.
        ClearFromPosition(from, voice, end, notatedEnd, tuplets, !isInCut);
        FillRests(voice, tuplets, tuplets.ToNotatedOffset(from), notatedEnd);
        from = end;
    }
    ties.EndLoose(edit_);
}

// Where the first tuplet begins that goes on behind the range; the end of the range without one.
int BarEditor::FindCutTuplet(int from, int to, uint8_t voice) const {
    for (const Item* item : bar_.Items())
        if (const auto* tuplet = As<Tuplet>(item);
            tuplet && item->Voices() == voice && item->Position() >= from &&
            item->Position() < to && tuplet->GetEndPosition() > to)
            return item->Position();
    return to;
}

// The furthest end of what starts in the range, both ends included.
int BarEditor::FindLastEnd(int from, int to, uint8_t voice) const {
    int end = from;
    for (NoteRest* noteRest = bar_.FindNoteRestItem(static_cast<int16_t>(from), voice);
         noteRest && noteRest->Position() <= to;
         noteRest = bar_.FindNoteRestItem(static_cast<int16_t>(noteRest->Position() + 1), voice))
        end = std::max(end, bar_.GetNoteRestEnd(*noteRest));
    return end;
}

void BarEditor::ClearVoices(bool barRest, bool otherItems, uint8_t voices) {
    std::vector<TiesInto> ties;
    for (const uint8_t voice : kVoices)
        if (voices & voice) ties.emplace_back(bar_, 0, voice);
    for (const std::shared_ptr<Item>& item : bar_.Items().Copy()) {
        // Anything but kAllVoices is compared as a whole, so a single voice is expected here, not
        // a mask of several.
        if (voices != kAllVoices && item->Voices() != voices) continue;
        const int type = item->TypeId();
        // The old bar rest goes only when a new one is about to take its place.
        const bool isMusic = type == TypeCode::NoteRest || type == TypeCode::Tuplet ||
                             (barRest && type == TypeCode::BarRest);
        if (isMusic || (otherItems && item->ClearsWithRange())) Remove(*item);
    }
    for (const TiesInto& each : ties)
        each.EndLoose(edit_);
    if (barRest) {
        const uint8_t voice = voices == kAllVoices ? 1 : voices;
        bar_.AddItemUndoable(std::make_shared<BarRest>(bar_.GetLength(), voice), edit_);
    }
}

// A chord that sounds over an end of the range goes whole: the range grows up to where both voices
// can be parted.
void BarEditor::GrowToHold(int& from, int& to, uint8_t voices) const {
    // Runs again after each change, because a wider range may cut something else. A range from 100
    // to 200 grows to 250 for a chord from 150 to 250, and then to 360 for a tuplet from 240 to
    // 360 in the other voice.
    for (bool grew = true; grew;) {
        grew = false;
        for (const Item* item : bar_.Items()) {
            int start = item->Position();
            int end = start;
            if (!item->SharesVoice(voices)) continue;
            if (const auto* tuplet = As<Tuplet>(item)) {
                end = tuplet->GetEndPosition();
            } else if (const auto* chord = As<NoteRest>(item); chord && item->IsMainRhythm()) {
                // A rest keeps its end at its start and so does not widen the range; rests can be
                // cut anywhere.
                if (chord->HasNotes()) end = bar_.GetNoteRestEnd(*chord);
                const NoteRest* const before = bar_.FindNoteRest(item->Position(), item->Voices());
                // Goes back one link of a chain of tied chords; the next rounds follow it further.
                if (before && IsHeldFrom(*before, *chord)) start = before->Position();
            }
            // Items wholly outside or inside do no harm; only one that crosses an end counts.
            if (end <= from || start >= to || (start >= from && end <= to)) continue;
            from = std::min(from, start);
            to = std::max(to, end);
            grew = true;
        }
    }
}

// A silent voice is filled so that it can take part, and nobody is told to rest more than before.
void BarEditor::HideRests(uint8_t voice) {
    for (Item* const item : bar_.Items())
        if (item->IsRhythmic() && item->Voices() == voice)
            item->SetHiddenEverywhere(true, Context());
}

void BarEditor::SwapVoices(int16_t from, int16_t to, uint8_t a, uint8_t b) {
    constexpr uint8_t first = 1;
    const bool hasNotes = HasNotes(a) || HasNotes(b); // else rests stay
    const bool isWholeBar = from <= 0 && to >= bar_.GetLength();
    if (hasNotes && !isWholeBar) {
        int start = std::max<int>(from, 0);
        int end = std::min<int>(to, bar_.GetLength());
        GrowToHold(start, end, a | b);
        for (const uint8_t voice : {a, b}) {
            // Asked before SplitAt, which fills an empty voice with rests.
            const bool isSilent = !bar_.FindNoteRestItem(0, voice);
            SplitAt(start, voice);
            SplitAt(end, voice);
            if (isSilent) HideRests(voice);
        }
        // Ends at or beyond the bar's own are left as given, so that items at those outer
        // positions still take part.
        if (from > 0) from = static_cast<int16_t>(start);
        if (to < bar_.GetLength()) to = static_cast<int16_t>(end);
    }
    std::vector<std::shared_ptr<Item>> swapped;
    for (const std::shared_ptr<Item>& item : bar_.Items().Copy()) {
        const bool isOurs = item->Voices() == a || item->Voices() == b;
        const bool isRhythm = item->IsRhythmic() || item->TypeId() == TypeCode::Tuplet;
        if (!isOurs || (isRhythm && !hasNotes)) continue;
        // The rest of the first voice only says that it has no notes.
        if (item->TypeId() == TypeCode::BarRest && item->Voices() == first) {
            // It is not exchanged; EmptyVoice below puts a new one in if the first voice ends up
            // without notes.
            Remove(*item);
            continue;
        }
        if (item->Position() < from || item->Position() >= to) continue;
        // All items are detached before the first is put back, so the rhythms of the two voices do
        // not lie over each other in between.
        bar_.DetachItem(*item, edit_);
        item->SetVoices(item->Voices() == a ? b : a, Context());
        swapped.push_back(item);
    }
    for (std::shared_ptr<Item>& item : swapped)
        bar_.ReinsertItem(std::move(item), edit_);
    for (const uint8_t voice : {a, b}) {
        const bool showsRests = std::ranges::any_of(bar_.Items(), [&](const Item* item) {
            return item->IsRhythmic() && item->Voices() == voice && !item->IsHiddenIn(edit_);
        });
        // Only a voice left without notes is emptied, and the first one keeps its rests if some of
        // them can be seen.
        if (!hasNotes || HasNotes(voice) || (voice == first && showsRests)) continue;
        EmptyVoice(voice);
        if (voice == first) HideRests(first);
    }
}

bool BarEditor::HasNotes(uint8_t voice) const {
    return std::ranges::any_of(bar_.Items(), [&](const Item* item) {
        const auto* chord = As<NoteRest>(item);
        return chord && item->Voices() == voice && chord->HasNotes();
    });
}

void BarEditor::EmptyVoice(uint8_t voice) {
    constexpr uint8_t first = 1;
    // A voice that already has a bar rest is left as it is.
    if (bar_.FindNextItem(0, TypeCode::BarRest, Bar::Filter::All, voice)) return;
    for (const std::shared_ptr<Item>& item : bar_.Items().Copy())
        if (item->Voices() == voice && (item->IsRhythmic() || item->TypeId() == TypeCode::Tuplet))
            Remove(*item);
    if (voice != first) return;
    bar_.AddItemUndoable(std::make_shared<BarRest>(bar_.GetLength(), first), edit_);
    // In a bar shorter than the meter, and without note-rests in other voices, the bar rest just
    // added gives way to ordinary rests.
    FillSilentUpbeat();
}
