/*
 * Looks up the engraving rules and the last bar of the music, and adds up the extra width of a
 * multirest.
 */
#include "layout/layout_source.h"

#include "layout/bar_questions.h"
#include "layout/system_step.h"
#include "score/engraving/start_signs.h"
#include "score/music.h"
#include "score/options/score_options.h"
#include "score/signatures/barline_shape.h"

#include <cmath>

const MusicOptions& LayoutSource::Rules() const {
    return static_cast<const Music&>(music).GetEngravingRules();
}

int LayoutSource::LastBar() const {
    return music.GetNumBars();
}

int LayoutSource::ExtraRestWidth(const SystemStep& step) const {
    if (!step.IsMultirest()) return 0;
    // Grows with the logarithm of the bar count: 10 bars get the option's full amount, 100 twice
    // as much and one bar nothing. Fractions are dropped.
    const int forBars = static_cast<int>(std::log10(step.BarCount()) *
                                         options.GetExtraSpaceForTenBarMultiRest(part));
    const int endSign = EndsWith(music, step.lastBar, BarlineType::EndRepeat)
                            ? BarlinePens(music, part).GetWidth(BarlineType::EndRepeat)
                            : 0;
    return forBars + GetRoomOfStartSigns(music, part, step.firstBar) + endSign;
}
