#include "layout/layout_source.h"

#include "score/music.h"
#include "score/options/score_options.h"

#include <cmath>

const MusicOptions& LayoutSource::Rules() const {
    return static_cast<const Music&>(music).GetEngravingRules();
}

int LayoutSource::LastBar() const {
    return music.GetNumBars();
}

int LayoutSource::ExtraRestWidth(int barCount) const {
    if (barCount < 1) return 0;
    return static_cast<int>(std::log10(barCount) * options.GetExtraSpaceForTenBarMultiRest(part));
}
