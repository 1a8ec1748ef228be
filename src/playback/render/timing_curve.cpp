/*
 * Turns the chords of a bar into a curve of weights, one for each slot of time. MakeCurve finds
 * the pitch range, smooths the top notes with a running median that reaches into the bar before,
 * and lets RaiseTo lay each note over its slots, where the heavier one wins. Bars have to come in
 * playing order, since lastPitches_ carries the last two pitches over.
 */
#include "playback/render/timing_curve.h"

#include "score/bars/bar.h"
#include "score/notes/note_rest.h"

#include <algorithm>
#include <array>

namespace {

std::vector<const NoteRest*> FindChords(const Bar& bar) {
    std::vector<const NoteRest*> chords;
    for (const Item* item : bar.Items()) {
        const auto* chord = As<NoteRest>(item);
        if (!chord) continue;
        if (chord->HasNotes() && !chord->IsGraceNote()) chords.push_back(chord);
    }
    return chords;
}

// Of the voice that reaches highest.
void FindRange(const std::vector<const NoteRest*>& chords, TimingCurve& curve) {
    for (uint8_t voice = 1; voice <= kAllVoices; voice <<= 1) {
        int low = 255;
        int high = 0;
        for (const NoteRest* chord : chords) {
            if (chord->Voices() != voice) continue;
            low = std::min(low, chord->GetTopNote().Chrom2());
            high = std::max(high, chord->GetTopNote().Chrom2());
        }
        // A voice without chords of its own leaves high at 0 and ends here, so the 255 is never
        // stored.
        if (high <= curve.highPitch) continue;
        curve.lowPitch = low;
        curve.highPitch = high;
    }
}

} // namespace

void TimingCurve::RaiseTo(int start, int length, float weight) {
    bool isFirst = true;
    const size_t first = start / step_;
    // Rounds up to whole slots: with steps of 64, a length of 100 fills (100 + 63) / 64 = 2.
    const size_t end = std::min<size_t>(first + (length + step_ - 1) / step_, values_.size());
    for (size_t slot = first; slot < end; ++slot) {
        // An empty slot takes even a weight of 0, so that the lowest note gets its mark too.
        if (values_[slot] >= weight && values_[slot] != 0) continue;
        values_[slot] = weight;
        // Only the first slot that a note raises is marked; in the others it wipes the marks of
        // notes that it covers.
        marks_[slot] = isFirst;
        isFirst = false;
    }
}

void TimingCurve::Scale(float factor) {
    for (float& value : values_)
        value *= factor;
}

int TimingCurve::CountMarks() const {
    return static_cast<int>(std::count(marks_.begin(), marks_.end(), true));
}

// Single leaps don't count: each note weighs as much as the middle one of the five around it.
TimingCurve StaveMelody::MakeCurve(const Bar& bar, int slots, int step) {
    constexpr size_t before = 2;
    constexpr size_t window = 2 * before + 1;
    constexpr float reference = 120; // middle C
    TimingCurve curve(slots, step);
    const std::vector<const NoteRest*> chords = FindChords(bar);
    if (chords.empty()) {
        lastPitches_.clear();
        return curve;
    }
    FindRange(chords, curve);

    std::vector<int> pitches = lastPitches_;
    for (const NoteRest* chord : chords)
        pitches.push_back(chord->GetTopNote().Chrom2());
    // With no bar before, the first pitch stands in, so that pitches[i + 2] belongs to chord i.
    while (pitches.size() < chords.size() + before)
        pitches.insert(pitches.begin(), pitches.front());
    // Has to come before the padding at the end, which would otherwise be carried over.
    lastPitches_.assign(pitches.end() - before, pitches.end());
    pitches.insert(pitches.end(), before, pitches.back());

    const auto low = static_cast<float>(curve.lowPitch);
    for (size_t i = 0; i < chords.size(); ++i) {
        // If a melody begins with 120, 140, 122, the five around 140 are 120, 120, 140, 122, 122.
        // Their middle one is 122, so with a low of 120 the leap weighs 2 * 120 / 120 = 2.
        std::array<int, window> around;
        std::copy_n(pitches.begin() + static_cast<ptrdiff_t>(i), window, around.begin());
        std::nth_element(around.begin(), around.begin() + before, around.end());
        const NoteRest& chord = *chords[i];
        curve.RaiseTo(chord.Position(), bar.GetNoteRestEnd(chord) - chord.Position(),
                      (static_cast<float>(around[before]) - low) * low / reference);
    }
    return curve;
}
