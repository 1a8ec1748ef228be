/*
 * Looks up pens and measures once, with fallbacks for missing pens; it keeps references into the
 * score, which must outlive it.
 */
#include "score/engraving/engraving_styles.h"

#include "score/housestyle/house_style.h"
#include "score/housestyle/pen_style.h"
#include "score/music.h"

EngravingStyles::EngravingStyles(const Music& music, const PartSelection& part)
    : part_(part), rules_(music.GetEngravingRules()), house_(music.GetHouseStyle()),
      symbols_(house_.Symbols()), stavePen_(house_.PenStyles().Find(StyleIds::PenStave)),
      stemPen_(house_.PenStyles().Find(StyleIds::PenStem)),
      legerLinePen_(house_.PenStyles().Find(StyleIds::PenLegerline)) {
    constexpr int ordinaryStem = 4;
    constexpr int ordinaryBeam = 16;
    const PenStyle* const beamPen = house_.PenStyles().Find(StyleIds::PenBeamFlat);
    stemWidth_ = stemPen_ ? stemPen_->Width : ordinaryStem;
    beamThickness_ = beamPen ? beamPen->Width : ordinaryBeam;
    // The gap is a percentage of the thickness: 16 with a separation of 50 puts the middles 16 + 8
    // = 24 apart.
    beamDistance_ = beamThickness_ + beamThickness_ * rules_.GetBeamSeparation() / 100;
}
