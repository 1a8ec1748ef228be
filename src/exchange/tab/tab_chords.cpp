/*
 * Prepares what a text tablature shows for each chord: its frets, its column and its length. The
 * constructor collects the notes and rests of the stave, writes the frets, and then takes together
 * the entries that begin at the same time. Frets have to be there before the columns, which depend
 * on their width. Get looks a chord up by its address, so the notes of the stave must stay where
 * they are.
 */
#include "exchange/tab/tab_chords.h"

#include "score/bars/bar.h"
#include "score/housestyle/stave_type.h"
#include "score/notes/note_rest.h"
#include "score/staves/stave.h"

#include <algorithm>

namespace {

constexpr WChar kLetters[] = u"XTSEQHW"; // from the 64th to the whole note
constexpr int kFirstCode = 4;
constexpr int k64th = 16;

// "5", "X" for a dead note, "?" below the open string, "5+" when it is held.
String GetFret(const Note& note, int openString) {
    if (note.NoteStyle() == Note::kCrossHead) return u"X"_s;
    // Two quarter tones make a fret, and an odd one is cut off: 9 above the open string is fret 4.
    const int quarterTones = note.Chrom2() - openString;
    const String fret = quarterTones < 0 ? String(u"?") : String(quarterTones / 2);
    return note.IsHeld() ? fret + u"+" : fret;
}

String GetOwnLength(const NoteRest& noteRest) {
    const int index = noteRest.DurationCode() - kFirstCode;
    // A value without a letter gets a space, and its dots still follow.
    const bool hasLetter = index >= 0 && index < WStrLength(kLetters);
    return String(hasLetter ? kLetters[index] : u' ') + String(u'.', noteRest.Dots());
}

// Of no single note: several are held together.
String GetLength(int units) {
    String text;
    // Takes the longest letter that fits and goes on with the rest: 448 is a dotted quarter of 384
    // and a 16th of 64, "Q.+S". What is shorter than a 64th is dropped.
    for (int i = WStrLength(kLetters) - 1; i >= 0; --i) {
        const int length = k64th << i;
        if (units < length) continue;
        const bool isDotted = units >= length + length / 2 && i > 0;
        if (text.IsNotEmpty()) text += u'+';
        text += kLetters[i];
        if (isDotted) text += u'.';
        units -= isDotted ? length + length / 2 : length;
    }
    return text;
}

} // namespace

TabChords::TabChords(const Stave& stave) {
    Collect(stave);
    for (const Place& place : places_)
        if (place.tuning) WriteFrets(place);
    for (size_t first = 0; first < places_.size();) {
        size_t last = first + 1;
        // Only neighbours are compared, so entries with the same start have to follow each other.
        while (last < places_.size() && places_[last].start == places_[first].start)
            ++last;
        MakeRoomForGraceNotes(first, last);
        const bool isLast = last == places_.size();
        WriteLengths(first, last, isLast ? INT32_MAX : places_[last].start);
        first = last;
    }
}

void TabChords::Collect(const Stave& stave) {
    for (int index = 1; index < stave.GetNumBarEntries(); ++index) {
        const Bar& bar = *stave.GetBarAt(index);
        const StaveType* const type = stave.GetStaveTypeAt(index, kBarStart, PartSelection());
        for (const Item* const item : bar.Items()) {
            const auto* noteRest = As<NoteRest>(item);
            if (!noteRest) continue;
            places_.push_back({noteRest, item->GetStart(),
                               bar.GetStartPosition() + bar.GetNoteRestEnd(*noteRest),
                               type ? type->GetTuning() : nullptr});
        }
    }
}

void TabChords::WriteFrets(const Place& place) {
    Chord& chord = chords_[place.noteRest];
    const NoteList& notes = place.noteRest->Notes();
    for (int i = 0; i < notes.Count(); ++i) {
        const int string = notes[i].StringNum();
        // A string that the tuning does not have is left out.
        if (string < 0 || string >= static_cast<int>(place.tuning->size())) continue;
        chord.frets.push_back(
            {string, GetFret(notes[i], (*place.tuning)[static_cast<size_t>(string)])});
    }
}

void TabChords::MakeRoomForGraceNotes(size_t first, size_t last) {
    int column = 0;
    for (size_t i = first; i < last; ++i) {
        if (!places_[i].noteRest->IsGraceNote()) continue;
        Chord& chord = chords_[places_[i].noteRest];
        chord.column = column;
        int width = 1;
        for (const Fret& fret : chord.frets)
            width = std::max(width, fret.text.Length() +
                                        IsDigitChar(fret.text.At(fret.text.Length() - 1)));
        column += width;
    }
    for (size_t i = first; i < last; ++i)
        if (!places_[i].noteRest->IsGraceNote()) chords_[places_[i].noteRest].column = column;
}

void TabChords::WriteLengths(size_t first, size_t last, int32_t end) {
    const Place* longest = nullptr; // that ends in time
    const Place* shortest = nullptr;
    for (size_t i = first; i < last; ++i) {
        const Place& place = places_[i];
        if (place.noteRest->IsGraceNote()) continue;
        // The longest value that is over before the next start is written: a half and a quarter
        // with the next chord after a quarter give "Q".
        if (place.end <= end && (!longest || place.end > longest->end)) longest = &place;
        if (!shortest || place.end < shortest->end) shortest = &place;
    }
    if (!shortest) return;
    // If all of them sound on, the time up to the next start is spelled out instead. Behind the
    // last start the end is INT32_MAX, so there a value is found.
    chords_[shortest->noteRest].length =
        longest ? GetOwnLength(*longest->noteRest) : GetLength(end - shortest->start);
}

const TabChords::Chord& TabChords::Get(const NoteRest& noteRest) const {
    // One empty chord serves for everything that was not collected, so the reference is valid in
    // either case.
    static const Chord none;
    const auto found = chords_.find(&noteRest);
    return found == chords_.end() ? none : found->second;
}
