/*
 * Works out the measures of a chord diagram from the engraving rules or a fixed standard size, and
 * turns a point back into a string and a row. The constructor settles the sizes, and the methods
 * only calculate from them. Heights build up from the lowest fret line: the rows, the extension of
 * the strings, then signs, fingerings or name.
 */
#include "score/chords/frame_measures.h"

#include "score/options/music_options.h"

#include <algorithm>

FrameMeasures::FrameMeasures(const MusicOptions& rules, int stringCount, bool isStandard)
    : strings(stringCount), frets(std::max(rules.GetNumFrets(), 1)),
      nameDistance(rules.GetNameYOffset()), areFingeringsAbove(rules.GetFingeringsPosition() == 0),
      fingeringDistance(rules.GetFingeringsDistance()) {
    if (isStandard) {
        // Cell, circle and cross sizes keep the defaults of their declarations.
        frets = std::max(frets, kLeastStandardFrets);
        return;
    }
    // At least 1, as HitTest divides by both sizes.
    cellWidth = std::max<int>(rules.GetFrameCellWidth(), 1);
    cellHeight = std::max<int>(rules.GetFrameCellHeight(), 1);
    extension = rules.GetExtendStrings() ? rules.GetExtendedLength() : 0;
    circleRadius = rules.GetOpenSymbolRadius();
    crossSize = rules.GetCrossLineLength();
    showsNut = rules.GetShowTopLine();
    isNumberAtLeft = rules.GetLeftOfFrame();
}

int FrameMeasures::SignHeight() const {
    return kGapBelowSigns + 2 * circleRadius;
}

int FrameMeasures::RowMiddle(int row) const {
    if (row == 0) return GridTop() + extension + kGapBelowSigns + circleRadius;
    return RowTop(row) - cellHeight / 2;
}

int FrameMeasures::FingeringMiddle() const {
    return areFingeringsAbove ? GridTop() + extension + fingeringDistance : -fingeringDistance;
}

int FrameMeasures::HeightAbove(bool hasName, bool hasFingerings) const {
    const int top = GridTop() + extension;
    if (hasName) return top + nameDistance + kNameHeight;
    const int barre = top + SignHeight() + cellHeight;
    return hasFingerings && areFingeringsAbove ? std::max(barre, FingeringMiddle() + kHalfFingering)
                                               : barre;
}

int FrameMeasures::HeightBelow(bool hasFingerings) const {
    return hasFingerings && !areFingeringsAbove ? fingeringDistance + kHalfFingering : 0;
}

// Each string owns half a cell on either side. With 6 strings, 5 frets and cells of 21, x = -52
// gives 11 / 21, string 0, and y = 104 gives 5 - 4, row 1; from y = 105 it is row 0, up to 146
// with the default signs.
std::optional<FrameMeasures::Place> FrameMeasures::HitTest(int x, int y) const {
    const int fromLeft = x + (Width() + cellWidth) / 2;
    if (fromLeft < 0 || fromLeft >= strings * cellWidth || y < 0) return std::nullopt;
    const int string = fromLeft / cellWidth;
    if (y < GridTop()) return Place{string, frets - y / cellHeight};
    const int signs = extension + SignHeight() + 2 * crossSize;
    return y <= GridTop() + signs ? std::optional(Place{string, 0}) : std::nullopt;
}
