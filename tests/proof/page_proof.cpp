// Draws a page of a small piece to a picture, to be looked at: page_proof PICTURE.png [PERCENT]
#include "core/settings/configuration_file.h"
#include "core/tree/tree_node.h"
#include "graphics/smoothing.h"
#include "layout/page.h"
#include "layout/page_painter.h"
#include "proof/save_picture.h"
#include "score/instruments/default_instrument_list.h"
#include "score/instruments/instrument_list.h"
#include "score/instruments/name_margins.h"
#include "score/lines/hairpin.h"
#include "score/lines/slur.h"
#include "score/music_summary.h"
#include "score/options/score_options.h"
#include "score/painting/music_painter.h"
#include "score/signatures/time_signature.h"
#include "score/staves/system_stave.h"
#include "score/text/score_text_source.h"
#include "score/text/system_text_item.h"
#include "support/score_sketch.h"

#include <cstdio>

namespace {

// Must run before main looks up Violin and Piano by name. The tree belongs to the temporary that
// the reader returns, which lives until the loading call has ended.
void LoadCatalogue() {
    LoadDefaultInstruments(ReadConfigurationFile(u"resources/trees/142-instruments.tree").get());
}

// Fills 24 bars with a phrase of four bars, written six times. Stave 0 is the violin, 1 and 2 are
// the piano, so both instruments must have been created before.
void WritePiece(ScoreSketch& sketch) {
    // Each text is one bar and adds up to 4/4; the first is 3/8 + 1/8 + 1/4 + 1/4.
    const char* const violin[] = {"c5/4. d5/8 e5/4 g5/4", "f5/8 e5/8 d5/4 r/4 g4/4",
                                  "c#5/4 d5/8. e5/16 f5/2", "e5/4~ e5/8 d5/8 c5/2"};
    const char* const right[] = {"e4+g4/4 e4+g4/4 e4+g4/4 e4+g4/4", "f4+a4/2 g3/8> b3/8> d4/8 g4/8",
                                 "{3:2 a4/8 c#5/8 e5/8 } {3:2 a4/8 d5/8 f5/8 } a4+d5/2",
                                 "c3/16> e3/16> g3/16> c4/16 e4/16 g4/16 c5/16 e5/16 e4+c5/2"};
    const char* const left[] = {"c3/2 c3/2", "f2/4 f3/4 g2/4 g3/4", "a2/4 g2/4 f2/8 g2/8 a2/8 b2/8",
                                "g2/4 g2/4 c2+c3/2"};
    for (int bar = 1; bar <= 24; ++bar) {
        // Bars count from 1 and the texts from 0: bars 1, 5 and 21 take text 0, bar 24 takes text
        // 3.
        const int i = (bar - 1) % 4;
        sketch.Write(0, bar, 1, violin[i]);
        sketch.Write(1, bar, 1, right[i]);
        sketch.Write(2, bar, 1, left[i]);
    }
    sketch.SetKey(2, 0);
    sketch.music.GetSystemStave().GetBarAt(1)->AddItem(std::make_shared<TimeSignature>(4, 4));
    sketch.Respace();
}

// Slurs, hairpins and words, as players need them.
void WriteExpression(ScoreSketch& sketch) {
    Music& music = sketch.music;
    const HouseStyle& house = music.GetHouseStyle();
    const auto words = [&](const StyleId& style, const WChar* text) {
        return StyledString(text, house.TextStyles().Find(style), &music.GetTextSource());
    };
    // Stave -1 is the system stave, which takes the title, composer and tempo; 0 to 2 are the
    // staves of the instruments.
    const auto add = [&](int stave, int bar, std::shared_ptr<Item> item) {
        music.GetStave(stave).GetBarAt(bar)->AddItem(std::move(item));
    };
    // The word Sonatina is stored here; the text item that follows holds a code naming the title
    // in its place.
    music.GetMusicSummary().Set(MusicSummary::Title, u"Sonatina", EditContext());
    add(-1, 1,
        std::make_shared<SystemTextItem>(
            0, words(StyleIds::TextSystemPageAlignedTitle, u"\\$Title\\")));
    add(-1, 1,
        std::make_shared<SystemTextItem>(
            0, words(StyleIds::TextSystemPageAlignedComposer, u"Anonymous")));
    add(-1, 1,
        std::make_shared<SystemTextItem>(0, words(StyleIds::TextSystemTempo, u"Andante con moto")));

    // Ten spaces, at 32 units to a space.
    constexpr int16_t roomForTitle = 320;
    music.GetSystemStave().GetBarAt(1)->SetGapBelowStave(roomForTitle, EditContext());

    // Negative offsets point down. The word and both hairpins share this height, 5.5 spaces, so
    // they stand in one row.
    constexpr int16_t below = -176;
    // Keeps step with the phrases of WritePiece, which start at bars 1, 5 and so on to 21. The
    // furthest slur ends in bar + 3, which is bar 24 in the last round.
    for (int bar = 1; bar <= 24; bar += 4) {
        // Position and duration count 1024 to a whole note, so 256 is a quarter. The position is
        // measured from the start of firstBar, and the duration may run past the end of that bar.
        const auto slur = [&](int stave, int firstBar, int16_t position, int duration) {
            const auto line = std::make_shared<Slur>(
                position, 1, duration, house.LineStyles().Find(StyleIds::LineStaffSlurUp), 0, 0, 0,
                0, Slur::Magnetic::Yes);
            line->AppendMidPoint({SlurMidPoint::kMiddle, SlurMidPoint::kStandardHeight});
            add(stave, firstBar, line);
        };
        // From c5 at 0 to g5 at 768, the last quarter of the bar.
        slur(0, bar, 0, 768);
        slur(0, bar + 1, 0, 256);
        // Begins at g4, after the rest, and spans the whole next bar: 768 + 1280 = 2048 is two
        // bars on, at the e5 that opens bar + 3.
        slur(0, bar + 1, 768, 256 + 1024);
        // Ends at 896, the last eighth of this bar in the left hand.
        slur(2, bar + 2, 0, 896);
        add(0, bar,
            std::make_shared<Text>(0, words(StyleIds::TextStaffExpression, u"dolce"), 1, 0, below));
        add(0, bar + 2,
            std::make_shared<CrescendoLine>(
                0, 1, 512, house.LineStyles().Find(StyleIds::LineStaffHairpinCrescendo), 0, below,
                0, below));
        // Takes over at 512, the middle of the bar, where the long f5 of the violin begins.
        add(0, bar + 2,
            std::make_shared<DiminuendoLine>(
                512, 1, 1024, house.LineStyles().Find(StyleIds::LineStaffHairpinDiminuendo), 0,
                below, 0, below));
    }
}

} // namespace

int main(int count, char** arguments) {
    if (count < 2) return std::fprintf(stderr, "page_proof PICTURE.png [PERCENT]\n"), 2;
    const int percent = count > 2 ? std::atoi(arguments[2]) : 100;
    LoadCatalogue();
    // Starts without staves, because the instruments bring their own: one for the violin and two
    // for the piano.
    ScoreSketch sketch(0);
    const EditContext building;
    InstrumentList& instruments = sketch.music.GetInstruments();
    instruments.Create(*GetDefaultInstruments().FindByName(u"Violin"), 0, building);
    instruments.Create(*GetDefaultInstruments().FindByName(u"Piano"), 1, building);
    // Both instruments must be there already, for the margins are fitted to their names.
    FitNameMargins(sketch.music, building);
    WritePiece(sketch);
    WriteExpression(sketch);

    ScoreOptions options;
    const LayoutSource source{sketch.music, options, PartSelection()};
    // Comes after all writing, since the page is laid out from the music as it stands.
    const Page page(source, 1, 1);

    constexpr double pixelsPerUnit = 7.0 / 25.4 * 96 / 128;
    const int pageWidth = source.Rules().GetPageW(source.part);
    const int pageHeight = source.Rules().GetPageH(source.part);
    // About 0.207 pixels per unit at 100 %: a length of 1000 units becomes 206 pixels, with the
    // fraction cut off.
    const int width = static_cast<int>(pageWidth * pixelsPerUnit * percent / 100);
    const int height = static_cast<int>(pageHeight * pixelsPerUnit * percent / 100);
    PixelPicture picture(width, height);
    MusicPainter painter{PartSelection(), ScreenPainting};
    painter.SetSurface(&picture);
    painter.SetTextQuality(SmoothsPaths | SmoothsLargeText | SmoothsAllText);
    painter.AttachMusic(&sketch.music);
    // Maps the whole page to the whole picture, so that PagePainter can work in page units at any
    // percentage.
    painter.SetViewport(width, height, pageWidth, pageHeight);
    PagePainter(page, painter).Draw();
    painter.SetSurface(nullptr);
    SavePicture(picture, width, height, arguments[1]);
}
