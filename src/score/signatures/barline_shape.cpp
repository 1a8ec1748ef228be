/*
 * Collects the pens, widths and gaps for barlines from the house style and engraving rules once,
 * when a BarlinePens is made; later questions about width or pen by type are answered from these
 * stored values alone.
 */
#include "score/signatures/barline_shape.h"

#include "score/housestyle/house_style.h"
#include "score/housestyle/music_symbol.h"
#include "score/housestyle/pen_style.h"
#include "score/music.h"
#include "score/options/music_options.h"
#include "score/signatures/special_barline.h"

namespace {

// A pen missing from the style counts as width 0, while its pointer stays null for whoever draws
// with it.
int WidthOf(const PenStyle* pen) {
    return pen ? pen->Width : 0;
}

} // namespace

BarlinePens::BarlinePens(const Music& music, const PartSelection& part) {
    const HouseStyle& style = music.GetHouseStyle();
    const StyleTable<PenStyle>& pens = style.PenStyles();
    plainPen = pens.Find(StyleIds::PenBarline);
    doublePen = pens.Find(StyleIds::PenBarlineDouble);
    thickPen = pens.Find(StyleIds::PenBarlineThick);
    dashedPen = pens.Find(StyleIds::PenBarlineDashed);
    plain = WidthOf(plainPen);
    thin = WidthOf(doublePen);
    thick = WidthOf(thickPen);
    dashed = WidthOf(dashedPen);
    ticks = WidthOf(pens.Find(StyleIds::PenBarlineTicks));
    betweenStaves = WidthOf(pens.Find(StyleIds::PenBarlineBetweenstaves));
    dots = style.Symbols().At(MusicSymbol::RhythmDot).Width(part);
    doubleGap = music.GetEngravingRules().GetDoubleBarlineDx();
    finalGap = music.GetEngravingRules().GetFinalBarlineDx();
}

int BarlinePens::GetWidth(BarlineType type) const {
    switch (type) {
    case BarlineType::StartRepeat:
    case BarlineType::EndRepeat:
        // One gap lies between the two lines, the other between thin line and dots. With thick 16,
        // thin 4, dots 10 and finalGap 12 that makes 54.
        return thick + thin + dots + 2 * finalGap;
    case BarlineType::Double:
        return 2 * thin + doubleGap;
    case BarlineType::Final:
        return thick + thin + finalGap;
    case BarlineType::Invisible:
        return plain;
    case BarlineType::BetweenStaves:
        return betweenStaves;
    case BarlineType::Ticks:
        return ticks;
    default:
        return dashed;
    }
}

// Where a barline is drawn with two pens, one has to stand for it: the thick for repeats, the thin
// for Final.
const PenStyle* BarlinePens::GetPen(BarlineType type) const {
    switch (type) {
    case BarlineType::StartRepeat:
    case BarlineType::EndRepeat:
        return thickPen;
    case BarlineType::Dotted:
        return dashedPen;
    case BarlineType::Double:
    case BarlineType::Final:
        return doublePen;
    default:
        return plainPen;
    }
}
