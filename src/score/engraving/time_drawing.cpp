/*
 * Writes times at a bar: its own over the stave, hit points above those, and the duration of the
 * score below its last bar. DrawTimesOfBar takes the texts from the painter's ScoreTimes and
 * returns at once without them or without staves; ChooseStave counts on the second check, as it
 * reads the front and the back of the list. DrawTime answers the height of its text, by which the
 * hit points are raised.
 */
#include "score/engraving/time_drawing.h"

#include "score/bars/bar_spacing.h"
#include "score/bars/system_places.h"
#include "score/bars/system_stave_state.h"
#include "score/engraving/stave_signs.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/stave_type.h"
#include "score/housestyle/text_style.h"
#include "score/music.h"
#include "score/options/music_options.h"
#include "score/painting/music_painter.h"
#include "score/painting/score_times.h"
#include "score/staves/stave.h"
#include "score/text/styled_string.h"

#include <algorithm>

namespace {

// "TimecodeStave", when it is no stave of the score.
constexpr int32_t kTopStave = -1;

const DrawnStave& ChooseStave(const Music& music, int32_t wanted, const SystemStaveState& state) {
    const std::vector<DrawnStave>& staves = state.GetStaves();
    if (wanted == kTopStave) return staves.front();
    const bool isStave = wanted >= 0 && wanted < music.GetNumStaves();
    const auto found = std::find_if(staves.begin(), staves.end(), [&](const DrawnStave& each) {
        // isStave is asked first, so that GetStaveAt gets no number outside the score.
        return isStave && each.stave == &music.GetStaveAt(wanted);
    });
    // A stave that the system does not show, or a number out of range, falls back on the last one
    // drawn.
    return found == staves.end() ? staves.back() : *found;
}

// `distance`: from the highest line, or below the lowest. Answers how high the text is.
int DrawTime(const String& text, const StyleId& styleId, int x, int distance,
             const DrawnStave& stave, MusicPainter& painter, const SystemStaveState& state) {
    TextStyle* const style = painter.GetMusic()->GetHouseStyle().TextStyles().Find(styleId);
    if (!style || text.IsEmpty()) return 0;
    const StaveType* const type = state.GetStaveTypeOf(stave);
    const int half = type ? type->Height() / 2 : 0;
    const StaveOrigin origin(painter, stave, style->GetSizes() > 1);
    const StyledString styled(text, style);
    // The sign of the distance chooses the edge: with a half height of 64, 40 becomes 104 and -40
    // becomes -104.
    const PagePoint point{x, distance < 0 ? distance - half : distance + half};
    StaveSigns::Draw(stave.signs, painter, {SignKind::Time, distance > 0}, [=, &painter] {
        styled.Draw({}, painter, point, {.alignment = styled.GetTextStyle()->GetAlignment()});
    });
    return styled.Measure(painter.GetPart()).FullHeight();
}

// The first time stands nearest to the music.
String JoinLines(const std::vector<String>& times) {
    constexpr size_t most = 9;
    String text;
    // Runs backwards, as the last line is the lowest: times A, B and C are written C, B, A, with
    // no break behind A. Times after the ninth are left out.
    for (size_t i = std::min(times.size(), most); i > 0; --i)
        text += times[i - 1] + (i > 1 ? u"\\n\\" : u"");
    return text;
}

} // namespace

void DrawTimesOfBar(int index, MusicPainter& painter, const SystemStaveState& state) {
    ScoreTimes* const times = painter.GetTimes();
    if (!times || state.GetStaves().empty()) return;
    const Music& music = *painter.GetMusic();
    const MusicOptions& rules = *painter.GetEngravingRules();
    const PartSelection& part = painter.GetPart();
    const BarSpacing& bar = music.GetScoreBar(index);
    const DrawnStave& stave = ChooseStave(music, rules.GetTimecodeStave(part), state);

    const bool isWanted = rules.GetTimecodeAboveEveryBar(part) ||
                          (rules.GetTimecodeAtStartOfSystem(part) && state.IsAtFirstBar());
    // Stays 0 when no time is drawn; hit points then stand at their plain distance.
    int height = 0;
    // Bars count from 1. The first needs a switch of its own besides isWanted, even at the start
    // of a system.
    if (isWanted && (index > 1 || rules.GetTimecodeAboveFirstBar(part)))
        height = DrawTime(JoinLines(times->GetBarTimes(index)), StyleIds::TextSystemTimecode,
                          bar.GetXForPosition(part.part, kBarStart),
                          rules.GetTimeCodeVerticalPosition(part), stave, painter, state);

    // Above the time. Parts show them when they are asked to.
    if (part.part == kFullScore || rules.GetShowHitPoints(part))
        for (const ScoreTimes::HitPointMark& mark : times->GetHitPoints(index))
            DrawTime(mark.text, StyleIds::TextSystemTimecodeHitpoints,
                     bar.GetXForPosition(part.part, mark.position),
                     rules.GetHitPointVerticalPosition(part) + height, stave, painter, state);

    if (index != music.GetNumBars() || !rules.GetDurationAtEndOfScore(part)) return;
    // Looked up here for its default height, which is made negative whatever its sign, so that the
    // duration goes below the lowest line of the last stave.
    const TextStyle* const style =
        music.GetHouseStyle().TextStyles().Find(StyleIds::TextSystemTimecodeDuration);
    if (style)
        DrawTime(times->GetDuration(), style->GetId(), bar.GetXForPosition(part.part, kBarEnd),
                 -std::abs(style->GetDefaultY(part, 0)), state.GetStaves().back(), painter, state);
}
