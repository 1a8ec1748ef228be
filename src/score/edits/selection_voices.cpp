// Moving what is selected to another voice.
#include "score/edits/selection_editor.h"

#include "score/bars/bar.h"
#include "score/bars/bar_editor.h"
#include "score/bars/bar_rest.h"
#include "score/music.h"
#include "score/notes/held_chord.h"
#include "score/notes/note_rest.h"
#include "score/selection/music_selection_list.h"
#include "score/signatures/tuplet.h"

#include <algorithm>
#include <array>
#include <set>

namespace {

// Only chords of exactly this voice count; rests and grace notes are left out. The span is half
// open: with from 256 and to 512, a chord that ends at 256 is not found, but one from 0 to 300 is,
// since it sounds into the span.
std::vector<const NoteRest*> FindNotes(const Bar& bar, uint8_t voice, int from, int to) {
    std::vector<const NoteRest*> chords;
    for (const Item* const item : bar.Items()) {
        const auto* const chord = As<NoteRest>(item);
        if (chord && chord->Voices() == voice && chord->HasNotes() && !chord->IsGraceNote() &&
            chord->Position() < to && bar.GetNoteRestEnd(*chord) > from)
            chords.push_back(chord);
    }
    return chords;
}

bool HasNotes(const Bar& bar, uint8_t voice, int from, int to) {
    return !FindNotes(bar, voice, from, to).empty();
}

} // namespace

// The voice is a bit: 1, 2, 4 or 8. Targets and whole voices are both listed before the first
// move, because each step below takes items out of bars or changes their voice. The steps build on
// each other: loose notes, rests, tuplets, signs, then the voices left without notes.
void SelectionEditor::ChangeVoice(uint8_t voice) {
    const std::vector<Target> targets = GetTargets();
    const VoicesOfBars wholeVoices = GetWholeVoices(targets);
    // Rests go last, where no note has taken their time.
    for (bool notes : {true, false}) {
        for (const Target& target : targets) {
            NoteRest* noteRest = As<NoteRest>(target.item);
            // An earlier move can have taken the item out of its bar, so this is asked again each
            // time. Notes inside a tuplet are passed over here and go with the tuplet below. A
            // chord of voice 1 that lost its notes in the first round comes back as a rest in the
            // second; its notes, now in the other voice, make MoveToVoice return early.
            if (noteRest && noteRest->HasNotes() == notes && noteRest->Voices() != voice &&
                target.bar->Items().Contains(noteRest) && !target.bar->IsInsideTuplet(*noteRest))
                MoveToVoice(target, voice);
            if (auto* const rest = As<BarRest>(target.item); rest && notes)
                rest->MoveToVoice(voice, target.bar->Context(edit_));
        }
    }
    // Tuplets stay where they would take the place of notes.
    for (const Target& target : targets) {
        const Bar& bar = *target.bar;
        auto* tuplet = As<Tuplet>(target.item);
        if (!tuplet || target.item->Voices() == voice || !bar.Items().Contains(target.item.get()))
            continue;
        // This runs after the loose notes have moved, so notes that have just arrived can hold a
        // tuplet back, too.
        if (!HasNotes(bar, voice, tuplet->Position(), tuplet->GetEndPosition()))
            BarEditor(*target.bar, music_.GetMeter(bar.GetIndex()), edit_)
                .MoveTupletToVoice(*tuplet, voice);
    }
    // Signs stay with notes that found no room, and go with the others, or alone.
    std::set<const Item*> stayed;
    // A chord of which only some notes were selected counts as stayed, since the others are still
    // in the old voice.
    for (const Target& target : targets)
        if (const auto* const chord = As<NoteRest>(target.item);
            chord && chord->HasNotes() && chord->Voices() != voice)
            stayed.insert(target.item.get());
    for (const Target& target : targets) {
        Item& sign = *target.item;
        if (sign.IsRhythmic() || sign.TypeId() == TypeCode::Tuplet || !sign.GetBar()) continue;
        // A sign can belong to several voices, so each bit is tried. One of voices 1 and 2 stays
        // if the chord at its position has stayed in either.
        const bool hasNotes =
            std::ranges::any_of(std::array<uint8_t, 4>{1, 2, 4, 8}, [&](uint8_t own) {
                return sign.SharesVoice(own) &&
                       stayed.contains(target.bar->FindNoteRestCovering(sign.Position(), own));
            });
        if (!hasNotes) sign.SetVoices(voice, target.bar->Context(edit_));
    }
    // Rests that found notes in their place don't stay behind alone.
    for (const auto& [bar, old] : wholeVoices) {
        BarEditor editor(*bar, music_.GetMeter(bar->GetIndex()), edit_);
        // Voice 1 is never emptied here. Another voice is, once no note is left in it.
        if (old > 1 && old != voice && !editor.HasNotes(old)) editor.EmptyVoice(old);
    }
}

// The notes of one chord are all hidden or shown, and of one size.
static bool LooksLike(const NoteRest& chord, const NoteRest& other) {
    return chord.IsHiddenInScore() == other.IsHiddenInScore() &&
           chord.HiddenInPart() == other.HiddenInPart() &&
           chord.CueNoteSize() == other.CueNoteSize() &&
           chord.GraceNoteSize() == other.GraceNoteSize();
}

// A rest that got its first note.
static void LookLike(NoteRest& chord, const NoteRest& other, const BarEditContext& context) {
    chord.RestoreVisibility(other.IsHiddenInScore(), other.HiddenInPart(), context);
    chord.SetCueNoteSize(other.CueNoteSize().Get(context), context);
    chord.SetGraceNoteSize(other.GraceNoteSize(), context);
}

// The caller keeps a copy with the marks before this, so they can go to the new chords, while the
// rest that may remain in voice 1 has none.
static void RemoveMarks(NoteRest& chord, const BarEditContext& context) {
    chord.SetArtic(0, context);
    chord.SetSingleTremolos(0, context);
    chord.SetDoubleTremolos(0, context);
}

// What was written at a chord belongs to its notes, which are in these chords now.
static void AddMarks(const NoteRest& old, const std::vector<NoteRest*>& chords,
                     const BarEditContext& context) {
    // A note over a long span can end up in several chords. The scratch copy is cut down to what
    // the first, middle or last of them should have, and its articulations are added to those
    // already there.
    for (NoteRest* const chord : chords) {
        NoteRest piece(old);
        KeepMarksOfPiece(piece, chord == chords.front(), chord == chords.back());
        chord->SetArtic(chord->Artic() | piece.Artic(), context);
        // A chord that has tremolos of its own keeps them.
        if (chord->SingleTremolos() > 0 || chord->DoubleTremolos() > 0) continue;
        chord->SetSingleTremolos(old.SingleTremolos(), context);
        // Double tremolos need the old length: a chord of 512 split into 256 and 256 gets none.
        if (chord->GetDuration() == old.GetDuration())
            chord->SetDoubleTremolos(old.DoubleTremolos(), context);
    }
}

// Into a voice that is silent there, a chord goes with its articulations and all.
static void MoveWholeChord(NoteRest& old, const NoteRest& marked, const Bar& bar, uint8_t voice,
                           BarEditor& editor, const BarEditContext& context) {
    // Each way out but the last leaves the notes in the old chord, and MoveToVoice then moves them
    // one by one. The old chord becomes a rest only after the copy is in the bar, so no note is
    // lost if inserting fails.
    if (HasNotes(bar, voice, old.Position(), bar.GetNoteRestEnd(old))) return;
    auto copy = std::make_shared<NoteRest>(marked);
    copy->StoreVoices(voice);
    // In a tuplet, it would have another length.
    const bool isAsLong = bar.LengthAt(old.Position(), *copy) == bar.LengthAt(old.Position(), old);
    if (isAsLong && editor.InsertNoteRest(std::move(copy))) old.MakeRest(context);
}

// One head is enough for two notes of the same pitch.
static void DropSecondHead(NoteRest& chord, const Note& note, const BarEditContext& context) {
    const auto isSame = [&](const Note& other) {
        return other.Diat() == note.Diat() && other.Chrom2() == note.Chrom2();
    };
    // Only neighbours are compared, from the top index down, so a removal doesn't shift what is
    // still to be visited. The tied head survives: if 1 and 2 are the same and 2 is tied, 1 goes,
    // and the tied note, now at 1, is compared with 0 next.
    for (int i = chord.NoteCount() - 1; i > 0; --i)
        if (isSame(chord.Notes()[i]) && isSame(chord.Notes()[i - 1]))
            chord.RemoveNote(chord.Notes()[i].IsTied() ? i - 1 : i, context);
}

void SelectionEditor::MoveToVoice(const Target& target, uint8_t voice) {
    NoteRest& old = static_cast<NoteRest&>(*target.item);
    Bar& bar = *target.bar;
    const BarEditContext context = bar.Context(edit_);
    BarEditor editor(bar, music_.GetMeter(bar.GetIndex()), edit_);
    const int end = bar.GetNoteRestEnd(old);
    if (old.IsRest() || old.IsGraceNote()) {
        // A rest gives way to notes in the other voice. A grace note goes in whatever stands
        // there.
        if (!old.IsGraceNote() && HasNotes(bar, voice, old.Position(), end)) return;
        auto copy = std::make_shared<NoteRest>(old);
        copy->StoreVoices(voice);
        editor.InsertNoteRest(std::move(copy));
    } else {
        const auto others = FindNotes(bar, voice, old.Position(), end);
        // Joining would give notes of different looks to one chord, so a single chord that differs
        // keeps all of them where they are.
        if (!std::ranges::all_of(others, [&](auto* other) { return LooksLike(*other, old); }))
            return;
        bool isWhole = true;
        // Each note has its own bit in the mask, starting at Notes. A chord of three is whole only
        // if bits +0, +1 and +2 are all set.
        for (int i = 0; i < old.NoteCount(); ++i)
            isWhole = isWhole && target.mask.Test(NoteRestPart::Notes + i);
        const NoteRest marked(old);
        if (isWhole) {
            RemoveMarks(old, context);
            MoveWholeChord(old, marked, bar, voice, editor, context);
        }
        std::vector<NoteRest*> joined;
        // Going down keeps the mask in step with the notes. With 0 and 2 selected, removing 0
        // first would shift note 2 to index 1, whose bit is not set. After MoveWholeChord has
        // succeeded there are no notes left, and joined stays empty.
        for (int i = old.NoteCount() - 1; i >= 0; --i) { // of those still there
            if (!target.mask.Test(NoteRestPart::Notes + i)) continue;
            const Note note = old.Notes()[i];
            joined = editor.AddNoteOverSpan(note, voice, old.Position(), end);
            for (NoteRest* const chord : joined) {
                // One note means that it has just arrived, so the chord had no look of its own to
                // keep.
                if (chord->NoteCount() == 1) LookLike(*chord, old, context);
                DropSecondHead(*chord, note, context);
            }
            old.RemoveNote(i, context);
        }
        if (isWhole) AddMarks(marked, joined, context);
        selection_.RemoveItem(old, edit_);
        if (old.HasNotes()) return;
        UpdateBeamsAround(old, edit_);
        // An emptied chord of voice 1 stays as a visible rest. Only a rest that was itself moved
        // gets hidden below.
        if (old.Voices() == 1) return;
    }
    // Voice 1 stays full.
    if (old.Voices() == 1 && !old.IsGraceNote())
        old.SetHiddenEverywhere(true, context);
    else
        bar.RemoveItem(old, edit_);
}
