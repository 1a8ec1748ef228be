/*
 * Bends each slur towards the stave it ends on, then draws the pages on which such slurs end and
 * shifts the right ends to the note heads found there. All sides are chosen before the first
 * drawing, because a turned slur has its end elsewhere and the shift is measured from the drawn
 * end. Slurs are grouped by page, so one drawing serves all that end on it.
 */
#include "exchange/musicxml/slurs_between_staves.h"

#include "document/page_layouts.h"
#include "document/score.h"
#include "graphics/memory_surface.h"
#include "layout/page.h"
#include "layout/page_painter.h"
#include "score/bars/bar.h"
#include "score/lines/slur.h"
#include "score/music.h"
#include "score/notes/note_rest.h"
#include "score/options/music_options.h"
#include "score/painting/drawn_region.h"
#include "score/painting/music_painter.h"
#include "score/staves/stave.h"

#include <map>

namespace {

const PartSelection kScore;

// Staves are numbered from the top, so a last chord with the lower number lies above. The slur's
// own bar gives the stave where it begins.
bool GoesUp(const SlurBetweenStaves& slur) {
    const Music& music = slur.slur->GetBar()->GetStave().GetMusic();
    const auto numberOf = [&](const Item& item) {
        return music.GetStaveNumber(static_cast<const Stave&>(item.GetBar()->GetStave()));
    };
    return numberOf(*slur.last) < numberOf(*slur.slur);
}

// On the side of the other stave.
void ChooseSide(const SlurBetweenStaves& slur) {
    const BarEditContext building = slur.slur->GetBar()->Context(EditContext());
    const bool isAbove = !slur.slur->IsFlipped(kScore);
    // The flag is toggled rather than set, because the test is on the side the slur has as a
    // whole, whatever the flag was before.
    if (isAbove != GoesUp(slur))
        slur.slur->SetMagneticSlurFlipped(!slur.slur->IsMagneticSlurFlipped(kScore), building);
}

// What is drawn on a page, and where.
DrawnRegionList DrawPage(const Page& page, Music& music) {
    constexpr int unitsPerPixel = 8;
    const MusicOptions& rules = music.GetEngravingRules();
    const int width = rules.GetPageW(kScore);
    const int height = rules.GetPageH(kScore);
    // The picture itself is thrown away and only the regions are kept, so one pixel for eight
    // units is enough. The viewport still spans the whole page.
    MemorySurface surface(width / unitsPerPixel, height / unitsPerPixel);
    MusicPainter painter{kScore, ScreenPainting};
    painter.SetSurface(&surface);
    painter.AttachMusic(&music);
    painter.SetViewport(width / unitsPerPixel, height / unitsPerPixel, width, height);
    DrawnRegionList regions;
    painter.SetRegionList(&regions);
    PagePainter(page, painter).Draw();
    painter.SetSurface(nullptr);
    return regions;
}

// Works by difference: the distance from the middle of the drawn end to the target is added to the
// offset the slur already has. With an offset of 5, an end at 400 and a head at 430, the new
// offset is 35.
void AimAtHead(const SlurBetweenStaves& slur, const DrawnRegionList& regions) {
    constexpr int gap = 12; // 1/32 spaces
    const bool goesUp = GoesUp(slur);
    // Notes of a chord count from the lowest, so a slur from below meets note 0 and one from above
    // meets the last.
    const int nearestHead = goesUp ? 0 : slur.last->Notes().Count() - 1;
    const DrawnRegion* const end = regions.FindRegionOf(slur.slur, Line::EndHandle);
    const DrawnRegion* const head = regions.FindRegionOf(slur.last, nearestHead);
    // Without both regions there is nothing to measure, and the end stays where it is.
    if (!end || !head) return;
    const int x = (head->left + head->right) / 2;
    const int y = goesUp ? head->bottom - gap : head->top + gap;
    const BarEditContext building = slur.slur->GetBar()->Context(EditContext());
    slur.slur->SetRhDx(
        static_cast<int16_t>(slur.slur->GetRhDx(kScore) + x - (end->left + end->right) / 2),
        building);
    slur.slur->SetRhDy(
        static_cast<int16_t>(slur.slur->GetRhDy(kScore) + y - (end->top + end->bottom) / 2),
        building);
}

} // namespace

void AimAtLastChords(Score& score, const std::vector<SlurBetweenStaves>& slurs) {
    std::map<int, std::vector<SlurBetweenStaves>> pages; // by index
    for (const SlurBetweenStaves& slur : slurs) {
        ChooseSide(slur);
        // The bar of the last chord decides the page, not that of the slur, since the two can be
        // on different pages.
        const int bar = slur.last->GetBar()->GetIndex();
        pages[score.GetPages().GetPageIndexForBar(kScore, bar)].push_back(slur);
    }
    for (const auto& [index, ending] : pages) {
        const Page* const page = score.GetPages().GetPage(kScore, index);
        if (!page) continue;
        const DrawnRegionList regions = DrawPage(*page, score.GetMusic());
        for (const SlurBetweenStaves& slur : ending)
            AimAtHead(slur, regions);
    }
}
