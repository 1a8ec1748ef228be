/*
 * Turns mouse presses, drags and position steps into changes of a copied diagram. The first
 * PressOrDrag after a Release is a press; later ones extend a barre from it until the next
 * Release. The lowest fret is fixed throughout, so the grid doesn't shift while fingers are
 * placed.
 */
#include "dialogs/chords/dynamic_guitar_frame.h"

#include "score/options/music_options.h"

#include <algorithm>

static constexpr int kNeckEnd = 24;

DynamicGuitarFrame::DynamicGuitarFrame(const GuitarFrame& frame, const MusicOptions& rules)
    : GuitarFrame(frame) {
    SetDrawStandardSize(true);
    FixLowestFret(GetFirstFret(FrameMeasures(rules, GetNumStrings(), true).frets));
    const BarEditContext building(EditContext(), 0);
    SetDx(0, building);
    SetDy(0, building);
}

// Row 0 is the open string, row 1 the lowest fret shown. Pitches count two for a fret: with lowest
// fret 5, row 3 is fret 7, which is the tuning plus 14.
FrameString DynamicGuitarFrame::StopString(int string, int row, FrameString::State state) const {
    const int fret = row == 0 ? 0 : GetLowestFret() + row - 1;
    return {static_cast<uint8_t>((*GetStaveType()->GetTuning())[string] + 2 * fret),
            static_cast<uint8_t>(state)};
}

bool DynamicGuitarFrame::PressOrDrag(const MusicOptions& rules, int x, int y) {
    const auto place = FrameMeasures(rules, GetNumStrings(), true).HitTest(x, y);
    if (!place) return false;
    if (!isPressed_) return Press(*place);
    // A press above the grid can't become a barre, and a drag that strays to another row is
    // ignored.
    return press_.row != 0 && place->row == press_.row && Drag(place->string);
}

bool DynamicGuitarFrame::Press(const FrameMeasures::Place& place) {
    snapshot_ = GetStrings();
    press_ = place;
    lastString_ = place.string;
    isPressed_ = true;
    const bool silences = place.row == 0 && GetStrings()[place.string].IsPlayed();
    return !SetString(place.string, silences
                                        ? FrameString()
                                        : StopString(place.string, place.row, FrameString::Played));
}

// From the string that was pressed to the one under the mouse. What the barre leaves again is as it
// was.
bool DynamicGuitarFrame::Drag(int string) {
    if (string == lastString_) return false;
    lastString_ = string;
    // Each step starts from the shape before the press. A barre from string 4 to 1 that shrinks to
    // 4 to 3 thus gives strings 1 and 2 back.
    SetStrings(snapshot_);
    const auto [first, last] = std::minmax(press_.string, string);
    const FrameString::State state = first == last ? FrameString::Played : FrameString::UnderBarre;
    for (int barred = first; barred <= last; ++barred)
        SetString(barred, StopString(barred, press_.row, state));
    return true;
}

bool DynamicGuitarFrame::MoveShape(int frets) {
    FrameStringArray strings = GetStrings();
    for (int string = 0; string < GetNumStrings(); ++string)
        if (GetStringFret(string) > 0)
            strings[string].chrom2 = static_cast<uint8_t>(strings[string].chrom2 + 2 * frets);
    SetStrings(strings);
    FixLowestFret(GetLowestFret() + frets);
    return true;
}

bool DynamicGuitarFrame::RaisePosition(const MusicOptions& rules) {
    // With 5 frets in a diagram, the lowest fret can rise to 19.
    return GetLowestFret() < kNeckEnd - rules.GetNumFrets() && MoveShape(1);
}

bool DynamicGuitarFrame::LowerPosition() {
    return GetLowestFret() > 1 && MoveShape(-1);
}

std::shared_ptr<GuitarFrame> DynamicGuitarFrame::MakeFrame() const {
    // Copies only the GuitarFrame part; the state of the drag stays behind.
    auto frame = std::make_shared<GuitarFrame>(*this);
    frame->SetDrawStandardSize(false);
    frame->KeepLowestFret(GetLowestFret());
    return frame;
}
