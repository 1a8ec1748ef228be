// Draws systems with all kinds of signs to a picture, to be looked at: system_proof PICTURE.png
// [PERCENT]
#include "graphics/pixels.h"
#include "graphics/smoothing.h"
#include "platform/gdi/pixel_surface.h"
#include "score/engraving/stave_drawer.h"
#include "score/engraving/system_drawer.h"
#include "score/instruments/instrument_list.h"
#include "score/painting/music_painter.h"
#include "score/signatures/special_barline.h"
#include "score/signatures/time_signature.h"
#include "score/system_stave.h"
#include "support/score_sketch.h"

#include <cstdio>
#include <cstdlib>
#include <vector>

namespace {

constexpr int kWidth = 3900; // 1/32 spaces
constexpr int kHeight = 1500;
constexpr int kStaves[] = {1200, 900, 500}; // middles

void AddToSystem(ScoreSketch& sketch, int bar, std::shared_ptr<Item> item) {
    sketch.music.GetSystemStave().GetBarAt(bar)->AddItem(std::move(item));
}

void WriteMusic(ScoreSketch& sketch) {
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
    sketch.SetClef(1, StyleIds::ClefBass);
    sketch.SetKey(2);
    AddToSystem(sketch, 1, std::make_shared<TimeSignature>(4, 4));
    AddToSystem(sketch, 2, std::make_shared<SpecialBarline>(BarlineType::EndRepeat));
    AddToSystem(sketch, 3, std::make_shared<SpecialBarline>(BarlineType::StartRepeat, kBarStart));
    sketch.SetClef(1, StyleIds::ClefTreble, 3, 512);
    sketch.SetClef(1, StyleIds::ClefBass, 3, kBarEnd);
    for (const auto& stave : sketch.music.Staves())
        stave->GetBarAt(4)->AddItem(std::make_shared<KeySignature>(-3, true, kBarEnd));
    AddToSystem(sketch, 5, std::make_shared<TimeSignature>(2, 2, TimeSignature::CutTime));
    AddToSystem(sketch, 5, std::make_shared<SpecialBarline>(BarlineType::Double, kBarEnd));
    AddToSystem(sketch, 6, std::make_shared<SpecialBarline>(BarlineType::Final, kBarEnd));
    for (const auto& stave : sketch.music.Staves())
        stave->InvalidateStates(0);
    sketch.music.GetSystemStave().InvalidateStates(0);
    auto group = std::make_shared<Barline>(sketch.music.GetStaveAt(0));
    group->InsertStaveAtIndex(sketch.music.GetStaveAt(1), 1, EditContext());
    sketch.music.GetInstruments().GetBarlines().Append(group, EditContext());
    sketch.Respace();
}

void DrawMusic(ScoreSketch& sketch, MusicPainter& painter) {
    const EngravingStyles styles(sketch.music, PartSelection());
    StaveDrawer drawer(painter, styles);
    SystemDrawer::System system;
    system.left = 60;
    int start = 0;
    for (int i = 0; i < 3; ++i) {
        const Stave& stave = sketch.music.GetStaveAt(i);
        system.staves.push_back({&stave, kStaves[i], static_cast<uint8_t>(i == 0)});
        start = std::max(start, drawer.DrawSystemStart({&stave, kStaves[i], system.left, 0, 1, 6}));
    }
    system.right = sketch.LayOut(1, 6, start);
    for (int bar = 1; bar <= 6; ++bar)
        system.bars.push_back({bar, bar});
    for (const DrawnStave& drawn : system.staves) {
        const StaveDrawer::Stretch stretch{drawn.stave, drawn.y, system.left, system.right, 1, 6};
        drawer.DrawLines(stretch);
        drawer.DrawBars(stretch);
    }
    painter.ClearYOrigin();
    SystemDrawer(painter).Draw(system);
}

void SavePicture(PixelPicture& picture, int width, int height, const char* path) {
    const std::vector<GuiColor> pixels = picture.Pixels();
    platform::PixelSurface copy(width, height);
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x)
            copy.Row(y)[x] = 0xFF000000 | pixels[static_cast<size_t>(y) * width + x];
    copy.SavePng(path);
}

} // namespace

int main(int count, char** arguments) {
    if (count < 2) return std::fprintf(stderr, "system_proof PICTURE.png [PERCENT]\n"), 2;
    const int percent = count > 2 ? std::atoi(arguments[2]) : 200;
    constexpr double pixelsPerUnit = 7.0 / 25.4 * 96 / 128;
    const double scale = pixelsPerUnit * percent / 100;
    const int width = static_cast<int>(kWidth * scale);
    const int height = static_cast<int>(kHeight * scale);
    PixelPicture picture(width, height);
    MusicPainter painter{PartSelection(), ScreenPainting};
    painter.SetSurface(&picture);
    painter.SetTextQuality(SmoothsPaths | SmoothsLargeText | SmoothsAllText);

    ScoreSketch sketch(3);
    WriteMusic(sketch);
    painter.AttachMusic(&sketch.music);
    painter.SetViewport(width, height, kWidth, kHeight);
    DrawMusic(sketch, painter);
    painter.AttachMusic(nullptr);
    painter.SetSurface(nullptr);
    SavePicture(picture, width, height, arguments[1]);
}
