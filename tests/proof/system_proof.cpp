// Draws systems with all kinds of signs to a picture, to be looked at: system_proof PICTURE.png
// [PERCENT]
#include "graphics/smoothing.h"
#include "proof/save_picture.h"
#include "score/bars/bar_number.h"
#include "score/engraving/stave_drawer.h"
#include "score/engraving/system_drawer.h"
#include "score/instruments/instrument_list.h"
#include "score/lines/box_line.h"
#include "score/lines/hairpin.h"
#include "score/lines/line_kinds.h"
#include "score/lines/repeat_time_line.h"
#include "score/lines/ritard_line.h"
#include "score/lines/trill_line.h"
#include "score/painting/music_painter.h"
#include "score/signatures/special_barline.h"
#include "score/signatures/time_signature.h"
#include "score/staves/system_stave.h"
#include "score/symbols/rehearsal_mark.h"
#include "score/symbols/symbol_item.h"
#include "support/score_sketch.h"

#include <cstdio>
#include <cstdlib>
#include <vector>

namespace {

// At the default of 200 % this becomes 1612 pixels.
constexpr int kWidth = 3900; // 1/32 spaces
// Room for one scene. It must hold the 300 units over the first stave and the distances between
// the others: the four staves of WriteKeys reach down to 300 + 3 * 260 = 1080.
constexpr int kSceneHeight = 1500;

using Sign = std::shared_ptr<Item>;
void AddToSystem(ScoreSketch& sketch, int bar, Sign item) {
    sketch.music.GetSystemStave().GetBarAt(bar)->AddItem(std::move(item));
}

// Gives each stave a clone, so that no two staves share one item. The caller keeps the original,
// which may be a temporary.
void AddToStaves(ScoreSketch& sketch, int bar, const Item& item) {
    for (const auto& stave : sketch.music.Staves())
        stave->GetBarAt(bar)->AddItem(item.Clone());
}

// Groups the first staves of the sketch, as many as asked for, under one barline. The group is
// founded on stave 0, which is why the loop starts at 1; staves beyond the number stay outside.
void JoinBarlines(ScoreSketch& sketch, int staves) {
    auto group = std::make_shared<Barline>(sketch.music.GetStaveAt(0));
    for (int i = 1; i < staves; ++i)
        group->InsertStaveAtIndex(sketch.music.GetStaveAt(i), i, EditContext());
    sketch.music.GetInstruments().GetBarlines().Append(group, EditContext());
}

// Repeats, changes of clef, key and time.
void WriteChanges(ScoreSketch& sketch) {
    // A row for each bar and a column for each stave, from the top stave down.
    const char* notes[][3] = {
        {"c5/4 e5/4 g5/2", "c4/2 e4/2", "r/2 a4/2"},
        {"c#5/8 e5/8 g5/8 e5/8 c5/2", "c4/1", "{3:2 a4/8 b4/8 c5/8 } {3:2 c5/8 b4/8 a4/8 } a4/2"},
        {"c5/4 e5/4 g5/4 a5/4", "f#4/2 e4/2", "a4/4 a4/4 b4/2"},
        {"c5/2. d5/4", "c4/4 e4/4 f4/4 b4/4", "a4/1"},
        {"c5/4 e5/4 g5/2", "c4/2 e4/2", "bb4/2 a4/2"},
        {"c5/4 e5/4 g5/2", "c4/2 e4/2", "b4/2 a4/2"}};
    for (int bar = 1; bar <= 6; ++bar)
        for (int stave = 0; stave < 3; ++stave)
            sketch.Write(stave, bar, 1, notes[bar - 1][stave]);
    // The bass clef holds from the start. In bar 3 the stave changes to treble at 512, the middle
    // of the bar, and back to bass at the bar's end, so the e4 there is read in treble and bar 4
    // in bass again.
    sketch.SetClef(1, StyleIds::ClefBass);
    sketch.SetKey(2);
    AddToSystem(sketch, 1, std::make_shared<TimeSignature>(4, 4));
    // One repeat closes in bar 2 and the next opens at the start of bar 3, so the two signs come
    // next to each other.
    AddToSystem(sketch, 2, std::make_shared<SpecialBarline>(BarlineType::EndRepeat));
    AddToSystem(sketch, 3, std::make_shared<SpecialBarline>(BarlineType::StartRepeat, kBarStart));
    sketch.SetClef(1, StyleIds::ClefTreble, 3, 512);
    sketch.SetClef(1, StyleIds::ClefBass, 3, kBarEnd);
    // Placed at the end of bar 4, so the new key applies from bar 5, where the notes first have a
    // plain bb4.
    AddToStaves(sketch, 4, KeySignature(-3, true, kBarEnd));
    // Two halves last as long as four quarters, so the notes of bars 5 and 6 still fill their
    // bars.
    AddToSystem(sketch, 5, std::make_shared<TimeSignature>(2, 2, TimeSignature::CutTime));
    AddToSystem(sketch, 5, std::make_shared<SpecialBarline>(BarlineType::Double, kBarEnd));
    AddToSystem(sketch, 6, std::make_shared<SpecialBarline>(BarlineType::Final, kBarEnd));
    // Joins the upper two of the three staves, so the picture shows both a joined and a separate
    // stave.
    JoinBarlines(sketch, 2);
}

// All accidentals of keys in the four usual clefs, and barlines of every type.
void WriteKeys(ScoreSketch& sketch) {
    // Bars with nothing but a rest leave the signs as their main content.
    for (int stave = 0; stave < 4; ++stave)
        for (int bar = 1; bar <= 6; ++bar)
            sketch.Write(stave, bar, 1, "r/1");
    // Stave 0 keeps the clef that the sketch starts with.
    sketch.SetClef(1, StyleIds::ClefAlto);
    sketch.SetClef(2, StyleIds::ClefTenor);
    sketch.SetClef(3, StyleIds::ClefBass);
    // The order matters, as each key follows the one before: from seven sharps straight to seven
    // flats, and at last to none. Bar 1 takes the first entry of both lists, bar 5 the last.
    const int keys[] = {7, -7, 3, 1, 0};
    const BarlineType types[] = {BarlineType::Double, BarlineType::Dotted, BarlineType::Ticks,
                                 BarlineType::Short, BarlineType::BetweenStaves};
    // Stops at bar 5, because the keys stand at the ends of their bars; bar 6 is there to follow
    // the last change.
    for (int bar = 1; bar <= 5; ++bar) {
        AddToStaves(sketch, bar, KeySignature(keys[bar - 1], true, kBarEnd));
        AddToSystem(sketch, bar, std::make_shared<SpecialBarline>(types[bar - 1]));
    }
    AddToSystem(sketch, 2, std::make_shared<TimeSignature>(12, 8));
    JoinBarlines(sketch, 4);
}

// What stands over a system.
void WriteMarks(ScoreSketch& sketch) {
    for (int stave = 0; stave < 2; ++stave)
        for (int bar = 1; bar <= 6; ++bar)
            sketch.Write(stave, bar, 1, "c5/4 a4/4 e5/4 c5/4");
    HouseStyle& house = sketch.music.GetHouseStyle();
    const auto line = [&](const StyleId& id) { return house.LineStyles().Find(id); };
    AddToSystem(sketch, 1, std::make_shared<TimeSignature>(3, 4));
    AddToSystem(sketch, 1, std::make_shared<RehearsalMark>());
    // The item gets the address of a symbol in the house style, which belongs to the same sketch.
    AddToSystem(sketch, 2, std::make_shared<SystemSymbolItem>(&house.Symbols().At(1), 0, 0, 120));
    // The first ending covers the 1024 units of bar 3, which also closes the repeat; the second
    // ending covers bar 4 at the same height, 130.
    AddToSystem(sketch, 3,
                std::make_shared<RepeatTimeLine>(0, 1024, line(StyleIds::LineSystemRepeat1st), 0,
                                                 130, 0, 130));
    AddToSystem(sketch, 3, std::make_shared<SpecialBarline>(BarlineType::EndRepeat));
    AddToSystem(sketch, 4,
                std::make_shared<RepeatTimeLine>(0, 1024, line(StyleIds::LineSystemRepeat2nd), 0,
                                                 130, 0, 130));
    AddToSystem(sketch, 5, std::make_shared<RehearsalMark>());
    // 1536 is a bar and a half, so the line starts in bar 5 and crosses the barline to the middle
    // of bar 6.
    AddToSystem(
        sketch, 5,
        std::make_shared<RitardLine>(0, 1536, line(StyleIds::LineSystemTempoRit), 0, 130, 0, 130));
    AddToSystem(sketch, 6, std::make_shared<BarNumber>(100));
}

// A song with two verses' worth of long and short syllables, and the lines of its singer.
void WriteSong(ScoreSketch& sketch) {
    const char* notes[] = {"c5/4 d5/8 e5/8 f5/4 e5/4", "d5/8 c5/8 b4/8 c5/8 d5/4 g4/4",
                           "e5/4 f5/4 g5/8 f5/8 e5/8 d5/8", "c5/2. r/4"};
    for (int bar = 1; bar <= 4; ++bar)
        sketch.Write(0, bar, 1, notes[bar - 1]);
    // There are 18 notes without the rest, and 18 syllables. A hyphen parts syllables, and an
    // underscore takes one more note for the syllable before it: the last one, a, starts on g5 in
    // bar 3 and is held over four more notes to the c5 of bar 4. When the notes change, the words
    // must be counted again.
    sketch.Sing(0, 1, u"Hal-le-lu-jah, sing through long-winded words _ and glo-ri-a _ _ _ _");
    StyleTable<LineStyle>& lines = sketch.music.GetHouseStyle().LineStyles();
    const auto add = [&](int bar, const std::shared_ptr<Item>& item) {
        sketch.music.GetStaveAt(0).GetBarAt(bar)->AddItem(item);
    };
    add(1, std::make_shared<CrescendoLine>(
               0, 1, 1024, lines.Find(StyleIds::LineStaffHairpinCrescendo), 0, 130, 0, 130));
    add(3, std::make_shared<TrillLine>(0, 1, 512, lines.Find(StyleIds::LineStaffTrill), 0, 140, 0,
                                       140));
    add(2, std::make_shared<OctavaLine>(0, 1, 1024, lines.Find(StyleIds::LineStaffOctavaPlus8), 0,
                                        150, 0, 150));
    // Starts at the middle of bar 1 and lasts a whole bar, so the box crosses a barline. Its
    // corners lie 90 units over and under the middle, and its left side is moved 20 units
    // outwards.
    add(1, std::make_shared<BoxLine>(512, 1, 1024, lines.Find(StyleIds::LineStaffBox), -20, 90, 0,
                                     -90));
    // The two ends differ in height, -120 and -90, so this line slants.
    add(3, std::make_shared<BeamLine>(256, 1, 512, lines.Find(StyleIds::LineStaffPlain), 0, -120, 0,
                                      -90));
}

// One system of the picture. The function must fill the given staves and bars; it can leave states
// and spacing alone, as main renews both after the call.
struct Scene {
    int staves;
    int bars;
    int distance; // between staves
    void (*write)(ScoreSketch& sketch);
};
// Drawn from top to bottom in this order. The height of the picture follows from the size of this
// list, so another scene makes it 1500 units higher.
constexpr Scene kScenes[] = {{3, 6, 320, WriteChanges},
                             {4, 6, 260, WriteKeys},
                             {2, 6, 320, WriteMarks},
                             {1, 4, 320, WriteSong}};

// Draws in two rounds. The first draws the opening of every stave to find the widest, since all
// staves must begin their bars at the same place; after one common layout, the second draws lines
// and bars. What belongs to the system as a whole comes last.
void DrawMusic(ScoreSketch& sketch, const Scene& scene, int top, MusicPainter& painter) {
    const EngravingStyles styles(sketch.music, PartSelection());
    StaveDrawer drawer(painter, styles);
    SystemDrawer::System system;
    system.left = 60;
    int start = 0;
    for (int i = 0; i < scene.staves; ++i) {
        const Stave& stave = sketch.music.GetStaveAt(i);
        // With top at 6000 and a distance of 320, the staves lie at 5700, 5380 and 5060.
        const int y = top - 300 - i * scene.distance;
        const bool isLast = i == scene.staves - 1;
        // The test for the first stave wins, so the single stave of WriteSong gets 1 and not 16.
        system.staves.push_back({&stave, y, static_cast<uint8_t>(i == 0 ? 1 : isLast ? 16 : 0)});
        // Draws and measures at once. The right end is passed as 0, as it isn't known before
        // LayOut.
        start = std::max(start, drawer.DrawSystemStart({&stave, y, system.left, 0, 1, 1}));
    }
    system.right = sketch.LayOut(1, scene.bars, start);
    for (int bar = 1; bar <= scene.bars; ++bar)
        system.bars.push_back({bar, bar});
    for (const DrawnStave& drawn : system.staves) {
        const StaveDrawer::Stretch stretch{drawn.stave,  drawn.y, system.left,
                                           system.right, 1,       scene.bars};
        drawer.DrawLines(stretch);
        drawer.DrawBars(stretch);
    }
    // Drawing a stave moves the vertical origin to that stave. The system has the full heights of
    // its staves, so without this they would be added to the last stave's origin.
    painter.ClearYOrigin();
    SystemDrawer(painter).Draw(system);
}

} // namespace

int main(int count, char** arguments) {
    if (count < 2) return std::fprintf(stderr, "system_proof PICTURE.png [PERCENT]\n"), 2;
    // The default is 200 here, twice that of the other proofs.
    const int percent = count > 2 ? std::atoi(arguments[2]) : 200;
    constexpr double pixelsPerUnit = 7.0 / 25.4 * 96 / 128; // a stave of 7 mm
    const double scale = pixelsPerUnit * percent / 100;
    // Four scenes of 1500 units make 6000.
    constexpr int unitHeight = kSceneHeight * static_cast<int>(std::size(kScenes));
    const int width = static_cast<int>(kWidth * scale);
    const int height = static_cast<int>(unitHeight * scale);
    PixelPicture picture(width, height);
    MusicPainter painter{PartSelection(), ScreenPainting};
    painter.SetSurface(&picture);
    painter.SetTextQuality(SmoothsPaths | SmoothsLargeText | SmoothsAllText);

    // Heights count upwards, so the first scene starts at the greatest one: 6000, then 4500, 3000
    // and 1500.
    int top = unitHeight;
    for (const Scene& scene : kScenes) {
        ScoreSketch sketch(scene.staves);
        scene.write(sketch);
        // The scenes put items straight into the bars, so states are renewed from the beginning,
        // in the staves and in the system stave, before the spacing is made.
        for (const auto& stave : sketch.music.Staves())
            stave->InvalidateStates(0);
        sketch.music.GetSystemStave().InvalidateStates(0);
        sketch.Respace();
        painter.AttachMusic(&sketch.music);
        // Each scene gets the whole picture as its viewport; what moves it down is top.
        painter.SetViewport(width, height, kWidth, unitHeight);
        DrawMusic(sketch, scene, top, painter);
        // The sketch ends with this round of the loop, and the painter must not keep hold of its
        // music.
        painter.AttachMusic(nullptr);
        top -= kSceneHeight;
    }
    painter.SetSurface(nullptr);
    SavePicture(picture, width, height, arguments[1]);
}
