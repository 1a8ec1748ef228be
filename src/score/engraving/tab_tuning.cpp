/*
 * Shows the tuning of a tablature stave as a column of string names. VisitStrings builds and
 * measures each name and hands it to a visitor, so that the width and the drawing rest on the same
 * names and heights. Without a stave type, a tuning or the text style it visits nothing, and the
 * width stays 0.
 */
#include "score/engraving/tab_tuning.h"

#include "score/engraving/engraving_styles.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/stave_type.h"
#include "score/notes/note.h"
#include "score/painting/music_painter.h"
#include "score/staves/stave_state.h"
#include "score/text/styled_string.h"

#include <algorithm>

namespace {

StyledString NameOfString(const StaveType& type, size_t string, TextStyle* style) {
    constexpr const WChar* letters[] = {u"C", u"D", u"E", u"F", u"G", u"A", u"B"};
    const int step = type.GetDiatonicTuning()[string];
    // The pitch less that of the bare letter: one above the natural F gives F#, one below the
    // natural B gives Bb.
    const int accidental = (*type.GetTuning())[string] - NaturalPitch(step);
    String name = letters[step % kStepsInOctave];
    if (accidental != 0)
        name = name + u"\\fOrlan Chords\\" + (accidental < 0 ? u"b" : u"#") + u"\\f_\\";
    return StyledString(name, style);
}

template <typename Visit>
void VisitStrings(const StaveState& state, const EngravingStyles& styles, Visit visit) {
    const StaveType* const type = state.GetStaveType();
    if (!type || !type->GetTuning()) return;
    TextStyle* const style = styles.House().TextStyles().Find(StyleIds::TextStaffTabLetters);
    // Both lists are indexed by string, so the shorter one sets the limit.
    const size_t strings = std::min(type->GetTuning()->size(), type->GetDiatonicTuning().size());
    for (size_t i = 0; style && i < strings; ++i) {
        const StyledString name = NameOfString(*type, i, style);
        const int y = static_cast<int>(i) * type->StaveLineSeparation - type->Height() / 2;
        visit(name, name.Measure(styles.GetPart()), y);
    }
}

} // namespace

int GetTabTuningWidth(const StaveState& state, const EngravingStyles& styles) {
    int widest = 0;
    VisitStrings(state, styles, [&](const StyledString&, const TextExtents& extents, int) {
        widest = std::max(widest, extents.width);
    });
    return widest;
}

int DrawTabTuning(int x, const StaveState& state, const EngravingStyles& styles,
                  MusicPainter& painter) {
    constexpr int margin = 4;
    const int width = GetTabTuningWidth(state, styles);
    // The lines are wiped out first, or the ground of one name would cover its neighbours.
    VisitStrings(state, styles, [&](const StyledString&, const TextExtents&, int y) {
        const int half = state.GetStaveLineSeparation() / 2;
        painter.FillRect({x - margin, y + half, x + width + margin, y - half},
                         painter.GetBackground());
    });
    VisitStrings(state, styles, [&](const StyledString& name, const TextExtents& extents, int y) {
        // Narrower names are centred in the column of the widest: one of 20 in a width of 30
        // starts 5 further right.
        name.Draw({.flags = 0}, painter,
                  {x + (width - extents.width) / 2, y - (extents.height - extents.depth) / 2});
    });
    return width;
}
