/*
 * Works out how far a tablature stem reaches, writes it into an EngravedChord and finds the places
 * of its rhythm dots. Heights count upwards from the middle of the stave; a factor of 1 or -1
 * serves stems up and down alike. PlaceTabStem has to run before PlaceTabDots, which reads the
 * stemEnd it wrote.
 */
#include "score/engraving/tab_rhythm.h"

#include "score/engraving/stem_length.h"
#include "score/housestyle/stave_type.h"
#include "score/notes/note_rest.h"

#include <algorithm>

namespace {

constexpr int kMinimCode = 9;
constexpr int kRoomOfBeam = 24;
constexpr int kBehindBeams = 12;

// The outermost frets: letters stand on their lines.
int EdgeOf(const StaveType& type) {
    return (type.Height() + (type.NotesOnSpaces ? type.StaveLineSeparation : 0)) / 2;
}

} // namespace

int TabStemEnd(const NoteRest& noteRest, const StaveType& type, const EngravingStyles& styles) {
    const int marks = std::max<int>(CountFlags(noteRest) + CountStemMarks(noteRest),
                                    type.NumBeamsToAllowOnExtendedStem);
    int length = kRoomOfBeam * marks + kBehindBeams;
    // Two marks give 24 * 2 + 12 = 60, which code 9 halves to 30.
    if (noteRest.DurationCode() == kMinimCode) length /= 2;
    if (const int strokes = CountStemMarks(noteRest)) {
        constexpr int fromEnd = 32;
        constexpr int fromFret = 36; // which would hide them
        const int marksBefore = CountFlags(noteRest) + strokes - 1;
        const int separation = styles.Rules().GetSingleTremoloSeparation();
        // Comes after the halving, so that strokes keep their room: three of them without flags,
        // at a separation of 16, take 32 + 2 * 16 + 36 = 100.
        length = std::max(length, fromEnd + marksBefore * separation + fromFret);
    }
    const int size = noteRest.GetSizeFlags(styles.GetPart());
    // The length alone follows the size of the note; the edge and the extra gap belong to the
    // stave.
    return EdgeOf(type) + type.ExtraGapToAllowOnExtendedStem +
           styles.Scale(length, static_cast<uint8_t>(size));
}

void PlaceTabStem(EngravedChord& chord, const EngravingStyles& styles) {
    const StaveType& type = *chord.staveType;
    const int side = chord.layout.IsStemUp() ? 1 : -1;
    // High frets on low strings: the highest note need not be the highest on the page.
    const auto [lowest, highest] = std::ranges::minmax(chord.layout.heads, {}, &ChordHead::y);
    chord.lowest = lowest.y;
    chord.highest = highest.y;
    const int nearest = side > 0 ? highest.y : lowest.y;
    const int farthest = side > 0 ? lowest.y : highest.y;
    // Without a stem the nearest fret stays as the end, and stemStart is left as it was.
    chord.stemEnd = nearest;
    if (!chord.hasStem) return;
    chord.stemEnd =
        side * TabStemEnd(chord.Item(), type, styles) + chord.Item().GetDy(styles.GetPart());
    if (type.StemsAboveOrBelowStave) {
        const int gap =
            type.ClipExtendedStemsInsideExtraGap ? type.ExtraGapToAllowOnExtendedStem : 0;
        chord.stemStart = side * (EdgeOf(type) + gap);
    } else {
        // Half a line distance beyond the fret; from the farthest one the stem runs on past the
        // others.
        chord.stemStart = (type.DrawStemsBetweenTabChordNotes ? farthest : nearest) +
                          side * type.StaveLineSeparation / 2;
    }
}

std::vector<PagePoint> PlaceTabDots(const EngravedChord& chord, int right,
                                    const EngravingStyles& styles) {
    const StaveType& type = *chord.staveType;
    const int gap = styles.Rules().GetNoteDotGap();
    if (!chord.hasStem || !type.StemsAboveOrBelowStave) {
        std::vector<PagePoint> rows;
        for (const ChordHead& head : chord.layout.heads)
            rows.push_back({right + gap, head.y + type.StaveLineSeparation / 2});
        return rows;
    }
    // Beside the flag, or between the beams and the stave.
    const int flags = CountFlags(chord.Item());
    const bool up = chord.layout.IsStemUp();
    int x = kFretCentre + gap;
    int distance = kBehindBeams;
    if (chord.isBeamed) {
        distance += flags * styles.BeamDistance();
    } else if (flags > 0) {
        const int first = up ? MusicSymbol::UpFlags : MusicSymbol::DownFlags;
        x += styles.Extents(styles.GetSymbol(first - chord.Item().DurationCode())).right;
    }
    // Back from the stem's end towards the stave: two beams 20 apart put the dot 12 + 40 = 52
    // short of it.
    return {{x, chord.stemEnd + (up ? -distance : distance)}};
}
