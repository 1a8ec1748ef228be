// Draws a sheet of music to a picture, to be looked at: engraving_proof PICTURE.png [PERCENT [LINE
// X]]
#include "graphics/smoothing.h"
#include "proof/save_picture.h"
#include "score/engraving/stave_drawer.h"
#include "score/painting/music_painter.h"
#include "score/signatures/stave_type_change.h"
#include "support/score_sketch.h"

#include <cstdio>
#include <cstdlib>
#include <vector>

namespace {

// One line of the sheet; a staff for each entry.
using Voices = std::vector<const char*>;
struct Sample {
    // DrawSample reads staves[0] and passes over further staves. In a bar, the first text goes to
    // voice 1 and the second to voice 2; a bar without texts becomes an empty bar.
    std::vector<std::vector<Voices>> staves; // staves, bars, voices
    int sharps = 0;
    bool bassClef = false;
    // Bar numbers count from 1. The sample with {3, 6} has empty bars from 2 to 6, so bar 2 stays
    // outside the range, right next to it.
    std::vector<BarRange> multirests = {};
    const WChar* staveType = nullptr; // from the second bar on
    bool isSmall = false;
};

// LINE on the command line is an index into this list, counted from 0: 4 picks the bass clef
// sample with key -4, 7 the one with multirests. Inserting a sample shifts the numbers of those
// after it.
const std::vector<Sample> kSamples = {
    {{{{"c4/4 a4/4 b4/4 a5/4"},
       {"c6/4 f4/8 g4/8 a5/8 f5/8 e4/2"},
       {"c4/16 d4/16 e4/16 f4/16 g4/8 e4/8 c5/8. d5/16 b5/8. a5/16"},
       {"c5/8 e5/8 g5/8 c6/8 a3/8 c4/8 e4/8 a4/8"}}}},
    {{{{"c5/4 c#5/4 d5+f#5/4 eb5/4", "e4/4 e4/8 f4/8 d5/4 f4/4"},
       {"e5/8 f5/8 g5/8 a5/8 r/4 b4/4", "c5/4 b4/4 a4/2"},
       {"c5/4. d5/8 e5/2", "c5/4 r/8 f4/8 c4/2"},
       {"c4+d4+e4/4 c5+d5+e5/4 c4+d4+e4+f4/2"}}}},
    {{{{"c#4+e4+g#4+c#5/4 f#4+a#4+c#5+e5/4 bb3+db4+f4+ab4/2"},
       {"{3:2 c5/8 d5/8 e5/8 } {3:2 f4/8 e4/8 d4/8 } c5/4~ c5/4"},
       {"g:d5/8 c5/4 g:b4/16 g:c5/16 d5/4 g:e4/8/ f4/2"},
       {"c5+e5+g5/2~ c5+e5+g5/2~"},
       {"c5+e5+g5/4 r/4 r/8 e4/8 r/16 c5/16 r/8"}}}},
    {{{{"c4/4!1 e4/4!4 b4/4!1 d5/4!5"},
       {"a4/4!1!5 f5/4!4!1 g4/4!13 c5/4!6"},
       {"c5/4.. d5/16 e4/2."},
       {"c4/8 r/8 f4/8. a5/32 b5/32 c6/4 g3/4"},
       {"c5/1*"},
       {"c4/4* e5/8* f5/8* d4/2*"}}},
     3},
    {{{{"d3/8 f3/8 a3/8 c4/8 e4/4 g2/4"},
       {"f2/16 g2/16 a2/16 b2/16 c3/32 d3/32 e3/32 f3/32 g3/8 a3/2"},
       {"c3/2. e3/4"}}},
     -4,
     true},
    {{{{"e5/8 d5/8 c5/8 b4/8 a4/8. b4/16 c5/4", "c5/2 f4/4 e4/4"},
       {"{3:2 a4/4 b4/4 c5/4 } {5:4 c5/16 d5/16 e5/16 f5/16 g5/16 } r/4"},
       {"g5/4 f5/8 e5/8 d5+f5/2", "r/4 c5/4 b4/2"},
       {"f#5/16 e5/16 d5/8 c#5/8 r/16 b4/16 a4/4. g4/8"},
       {"e4+g4+b4/4. a4/8 g4+b4+d5+f5/4. e5/8"}}},
     1},
    {{{{"c5/4~ c5/8 d5/8 e5/4.~ e5/8", "e4/4.~ e4/8 g4/2~"},
       {"c4+e4+g4/4.~ c4+e4+g4/8 f4+g4+a4/2~"},
       {"f4+g4+a4/2 a4/4.~ a4/8"},
       {"r/8 e4/8 g4/8 r/8 r/16 e5/16 d5/8 c5/32 b4/32 a4/32 g4/32 f4/8"},
       {"c5/8 a4/8 c5/8 a4/8 e5/8 c4/8 g5/8 e4/8"}}},
     -2},
    {{{{"c5/4 e5/2 r/4"}, {}, {}, {}, {}, {}, {"c5/4 e5/2 r/4"}, {"c5/1", ""}}},
     0,
     false,
     {{3, 6}}},
    {{{{"c5/16 d5/16 e5/16 f5/16 g5/8 f5/8 a5/4 g5/4",
        "b4/16 c5/16 d5/16 e5/16 f5/8 d5/8 g5/4 f5/4"},
       {"e5/8 r/8 e5/8 f5/8 g5/4. f5/8", "r/4 c5/8 b4/8 r/2"},
       {"c5+e5/4 d5+f5/4 e5+g5/2", "c5/4 c5+d5/4 d#5+f5/2"},
       {"c#5/4 eb5/4 f#5+g5/2", "bb4/4 c#5/4 e#5/2"}}},
     -1},
    {{{{"c4/4% g4/4 e5/8% c5/8 r/4"}, {"c4/2% a4/2"}, {"c5/4!13 b4/4 {3:2 a4/8 r/8 b4/8 } c4/4"}}}},
    {{{{"c5/4 e5/2 r/4"}, {"e3/8@1 g3/8@2 a3/4@2 c4/8@3 e4/8@4 g4/4@5"}, {"e5/4@5 r/4 e5/2@5"}}},
     0,
     false,
     {},
     u"stafftype.tab.6.guitar"},
    {.staves = {{{"c4/8 e4/8 g4/8. c5/16~ c5/4!1!5 g:d5/16 g:e5/16 c#5/4", "c4/2 e4/4 f4/4"},
                 {"{3:2 a4/8 c5/8 e5/8 } a5/4 f#5/2"},
                 {"r/2 e4+g4/4.~ e4+g4/8"}}},
     .sharps = 2,
     .isSmall = true},
    {.staves = {{{"c5/4 e5/2 r/4"}, {"b4/8 b4/8 b4/16 b4/16 b4/8 r/4 b4/4!5"}, {"b4/2* b4/2"}, {}}},
     .staveType = u"stafftype.percussion.1.bass.drum"},
    {.staves = {{{"e4/8. r/16 a4/8. r/16 c4/8.. r/32 g4/16. r/32 r/8"},
                 {"f4+a4/8. r/16 e4+f4/8. r/16 e4+f4+g4/4. r/8"},
                 {"a5/8. r/16 b5+c6/4. r/8 r/4"},
                 {"c5/4 r/4 r/8 e5/8 r/4", "r/4 a5/4 e5/4 f4/4"},
                 {"f4/4 g4/4 c4/8 d4/8 e4/4", "r/4 r/2 r/8 r/8"},
                 {"c4/8!1 c4/8!1 e5/8!1!5 d5/8!1 c5/8!4 b4/8!4 a4/8!4 g4/8!4"}}}},
};

// The band that one sample gets, 12.5 spaces high. Its stave is placed at the middle, 200 units
// from either edge.
constexpr int kLineHeight = 400; // 1/32 spaces
constexpr int kWidth = 3500;

struct View {
    int deviceWidth;
    int deviceHeight;
    int width;
    int height;
    // In music units, not pixels: the point of the line that comes to the left edge of the
    // picture.
    int left;
};

// Builds the sample as music of its own and draws it around y, which counts units upwards from the
// bottom of the picture. All samples share the painter, so music, viewport and origin are set anew
// here.
void DrawSample(const Sample& sample, int y, MusicPainter& painter, const View& view) {
    ScoreSketch sketch(1);
    if (sample.bassClef) sketch.SetClef(0, StyleIds::ClefBass);
    if (sample.sharps) sketch.SetKey(sample.sharps);
    int bars = 0;
    for (const auto& bar : sample.staves[0]) {
        ++bars;
        int voice = 0;
        for (const char* notes : bar)
            sketch.Write(0, bars, ++voice, notes);
        // The inner loop wrote nothing for a bar without voices, so the bar is made here. The
        // argument is the number of bars reached so far, not how many to add.
        if (bar.empty()) sketch.AddBars(bars);
    }
    // The change goes into bar 2, so a sample with a stave type needs at least two bars.
    if (sample.staveType)
        sketch.music.GetStaveAt(0).GetBarAt(2)->AddItem(std::make_shared<StaveTypeChange>(
            sketch.music.GetHouseStyle().StaveTypes().Find(StyleId(sample.staveType)), kBarStart));
    sketch.music.GetStaveAt(0).InvalidateStates(0);
    sketch.music.GetStaveAt(0).SetSmall(sample.isSmall, EditContext());
    // Comes after the last change to the music, since the layout further down works with the
    // spacings.
    sketch.Respace();

    painter.AttachMusic(&sketch.music);
    painter.SetViewport(view.deviceWidth, view.deviceHeight, view.width, view.height);
    // Shifts the music to the left: with X 500, unit 500 lands at the left edge.
    painter.SetOrigin(-view.left, 0);
    const EngravingStyles styles(sketch.music, PartSelection());
    StaveDrawer drawer(painter, styles);
    // The right end is still 0, because it depends on where the music can begin. DrawSystemStart
    // draws the opening and gives that place, LayOut spaces the bars from there and gives the
    // right end, and then lines and bars can be drawn.
    StaveDrawer::Stretch stretch{&sketch.music.GetStaveAt(0), y, 60, 0, 1, bars, sample.multirests};
    const int start = drawer.DrawSystemStart(stretch);
    stretch.right = sketch.LayOut(1, bars, start);
    drawer.DrawLines(stretch);
    drawer.DrawBars(stretch);
    const PenStyle* barline = sketch.music.GetHouseStyle().PenStyles().Find(StyleIds::PenBarline);
    for (int i = 1; i <= bars; ++i) {
        const int x = sketch.music.GetScoreBar(i).GetSpacings(kFullScore).BarEnd().GetX();
        // Heights are measured from the middle of the stave here: 64 to -64 is 128 units, the four
        // spaces of a five-line stave. This relies on the vertical origin that the stave drawing
        // left behind.
        painter.DrawStyledLine({}, barline, {x, 64}, {x, -64});
    }
    // The sketch dies with this function while the painter lives on, so the painter must let go of
    // the music.
    painter.AttachMusic(nullptr);
}

} // namespace

int main(int count, char** arguments) {
    // The comma operator drops the result of fprintf and makes the program return 2.
    if (count < 2)
        return std::fprintf(stderr, "engraving_proof PICTURE.png [PERCENT [LINE X]]\n"), 2;
    const int percent = count > 2 ? std::atoi(arguments[2]) : 100;
    const int onlyLine = count > 3 ? std::atoi(arguments[3]) : -1;
    const int left = count > 4 ? std::atoi(arguments[4]) : 0;
    // At 100 %, a stave of 7 mm on a screen of 96 dots per inch.
    constexpr double pixelsPerUnit = 7.0 / 25.4 * 96 / 128;
    // Pixels per unit: about 0.207 at 100 %, which makes a stave of 128 units 26.5 pixels high.
    const double scale = pixelsPerUnit * percent / 100;
    const int lines = onlyLine < 0 ? static_cast<int>(kSamples.size()) : 1;
    constexpr int widest = 1800; // pixels
    // At 200 % all 3500 units fit into 1446 pixels. At 300 % they would need 2170, so the picture
    // is cut to 1800 pixels and shows 2902 units; X then selects which part.
    const int width = std::min(static_cast<int>(kWidth * scale), widest);
    const int height = static_cast<int>(kLineHeight * lines * scale);
    PixelPicture picture(width, height);
    MusicPainter painter{PartSelection(), ScreenPainting};
    painter.SetSurface(&picture);
    painter.SetTextQuality(SmoothsPaths | SmoothsLargeText | SmoothsAllText);
    for (int i = 0; i < lines; ++i) {
        const int line = onlyLine < 0 ? i : onlyLine;
        // Dividing the final pixel width by the scale keeps the horizontal scale equal to the
        // vertical one, even when the width was cut.
        const View view{width, height, static_cast<int>(width / scale), kLineHeight * lines, left};
        // The first line belongs at the top, where y is greatest: of two lines, the first gets 2 *
        // 400 - 200 = 600 and the second 200.
        DrawSample(kSamples[line], kLineHeight * (lines - i) - kLineHeight / 2, painter, view);
    }
    painter.SetSurface(nullptr);
    SavePicture(picture, width, height, arguments[1]);
}
