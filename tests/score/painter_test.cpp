/*
 * Checks the painter against small pictures: where ink lands, which regions it records for the
 * mouse, and which colour an item gets. The fixture ties one painter to a music, a picture, view
 * options and a region list; tests that measure ink swap in a fresh picture, repeat the viewport,
 * draw, and put the fixture's picture back. Regions are also tested on their own, for hits near
 * their edges and for priority, and colours are computed without a surface.
 */
#include "score/painting/music_painter.h"

#include "core/text/text.h"
#include "graphics/pixels.h"
#include "graphics/smoothing.h"
#include "score/housestyle/default_house_style.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/pen_style.h"
#include "score/housestyle/text_style.h"
#include "score/music.h"
#include "score/notes/note_rest.h"
#include "score/painting/drawn_region.h"
#include "score/painting/position_aids.h"
#include "score/painting/view_options.h"
#include "score/selection/music_selection_list.h"
#include "score/symbols/symbol_item.h"
#include "support/test_score.h"

#include <gtest/gtest.h>

namespace {

class MusicPainterTest : public testing::Test {
protected:
    // Two units go to a pixel, and heights are turned over: a height of 200 units is pixel row
    // (800 - 200) / 2 = 300.
    static constexpr int kPixels = 400;
    static constexpr int kUnits = 800;

    MusicPainterTest() : picture(kPixels, kPixels) {
        FillDefaultHouseStyle(music.GetHouseStyle());
        painter.SetSurface(&picture);
        painter.AttachMusic(&music);
        painter.SetViewport(kPixels, kPixels, kUnits, kUnits);
        painter.SetRegionList(&regions);
    }
    ~MusicPainterTest() override { painter.SetSurface(nullptr); }

    const PenStyle* Pen(const StyleId& id) const {
        return music.GetHouseStyle().PenStyles().Find(id);
    }

    Music music;
    PixelPicture picture;
    DrawnRegionList regions;
    // The painter reads these while drawing: a test changes them after it was built and expects an
    // effect. They must outlive it, so they are declared before it.
    ViewOptions options;
    MusicPainter painter{PartSelection(), ScreenPainting, options};
};

// Heights grow upwards, symbols stand on their point, and every shape leaves its ink in its box.
TEST_F(MusicPainterTest, DrawsWhereItIsAsked) {
    // Gives the box around the ink, in pixels, of whatever draw paints on an empty picture. The
    // fixture's picture has to come back before this one ends, or the painter would keep a dead
    // surface.
    const auto inkOf = [&](auto draw) {
        PixelPicture fresh(kPixels, kPixels);
        painter.SetSurface(&fresh);
        painter.SetViewport(kPixels, kPixels, kUnits, kUnits);
        draw();
        painter.SetSurface(&picture);
        return fresh.Ink();
    };
    // The units are left, top, right, bottom: 100 and 300 become columns 50 and 150, heights 200
    // and 100 become rows 300 and 350.
    RECT ink = inkOf([&] { painter.FillRect({100, 200, 300, 100}, 0x123456); });
    EXPECT_EQ(ink, (RECT{50, 300, 150, 350}));

    constexpr int noteHead = 322;
    ink = inkOf([&] { painter.DrawSymbolByIndex({}, noteHead, {400, 400}); });
    EXPECT_NEAR(ink.left, 200, 2);
    EXPECT_NEAR((ink.top + ink.bottom) / 2, 200, 2);
    EXPECT_NEAR(ink.bottom - ink.top, 16, 2);

    ink = inkOf([&] { painter.DrawBeamLine({}, {100, 400}, {300, 464}); });
    EXPECT_NEAR(ink.left, 50, 1);
    EXPECT_NEAR(ink.right, 150, 1);
    // The line rises by 64 units, which is 32 pixels; the other 8 are its thickness.
    EXPECT_NEAR(ink.bottom - ink.top, 32 + 8, 2);
}

TEST_F(MusicPainterTest, RecordsWhatCanBeClicked) {
    const NoteRest note;
    DrawRequest request;
    request.item = &note;
    painter.FrameItemRect(request, {100, 200, 300, 100});
    painter.FrameItemRect(request, {2000, 200, 2100, 100}); // out of view
    ASSERT_EQ(regions.Count(), 1);
    const DrawnRegion& region = *regions.begin();
    EXPECT_EQ(region.item, &note);
    EXPECT_EQ(region.left, 100);
    EXPECT_EQ(region.bottom, 100);
    EXPECT_EQ(region.top, 200);
}

// Only on the screen, and only as far as the user wants to see them.
TEST_F(MusicPainterTest, ShowsWhereSelectedObjectsBelong) {
    Music score;
    BuildEmptyScore(score, 1, 1);
    const EditContext edit;
    Stave& stave = score.GetStaveAt(0);
    Bar& bar = *stave.GetBarAt(1);
    const auto sign = std::make_shared<SymbolItem>(nullptr, 0);
    bar.AddItem(sign);
    painter.AttachMusic(&score);
    painter.SetYOrigin(200, 0);
    const auto countInk = [&](int height) {
        PixelPicture fresh(kPixels, kPixels);
        painter.SetSurface(&fresh);
        painter.SetViewport(kPixels, kPixels, kUnits, kUnits);
        DrawPositionAids(*sign, {300, height}, 64, painter);
        painter.SetSurface(&picture);
        const RECT ink = fresh.Ink();
        return std::max(ink.bottom - ink.top, 0);
    };
    EXPECT_EQ(countInk(400), 0);
    score.GetSelectionList().SelectItem(stave, bar, *sign, 0, edit);
    EXPECT_NEAR(countInk(400), 200, 12); // the arrow
    options.attachmentsInScores = false;
    EXPECT_EQ(countInk(400), 0);
    options.selectionRulers = true;
    // The ruler runs from the sign at 400 down to the upper edge of the stave at 64, thus over 168
    // pixels.
    EXPECT_NEAR(countInk(400), (400 - 64) / 2, 12);
    EXPECT_EQ(countInk(50), 0); // within the stave

    // Drawn further up than its item says: now, with the origin, or before.
    painter.SetYOrigin(260, 0);
    painter.SetLift(60);
    // An origin of 260 with a lift of 60 means a stave still at 200: the sign is 340 + 60 = 400
    // above its foot, so the ruler is as long as before.
    EXPECT_NEAR(countInk(340), (400 - 64) / 2, 12);
    // Records a region with the lift of 60; once lift and origin are back, the aids can take it
    // from there.
    painter.FrameItemRect({.item = sign.get()}, {300, 20, 310, 0});
    painter.SetLift(0);
    painter.SetYOrigin(200, 0);
    EXPECT_NEAR(countInk(340), (400 - 64) / 2, 12);

    // A footnote tells what it is about.
    options = ViewOptions();
    painter.SetYOrigin(0, 0);
    painter.AddRegion({.item = &bar}, {100, 464, 500, 336});
    PixelPicture page(kPixels, kPixels);
    painter.SetSurface(&page);
    painter.SetViewport(kPixels, kPixels, kUnits, kUnits);
    DrawArrowToBar(*sign, {100, 40}, 300, painter);
    painter.SetSurface(&picture);
    // The box of the bar reaches from 336 to 464, and the arrow goes from 40 to its middle at 400.
    EXPECT_NEAR(page.Ink().bottom - page.Ink().top, (400 - 40) / 2, 12);
    // The score is local and the painter outlives it, so the fixture's music is attached again.
    painter.AttachMusic(&music);
}

TEST(DrawnRegion, FindsTheBestUnderTheMouse) {
    DrawnRegion box;
    box.top = box.right = 10;
    // With 4 as the last argument, the box from 0 to 10 catches the mouse up to 2 beyond its
    // edges; 12 is just outside.
    const struct {
        int x, y;
        bool hit;
    } boxCases[] = {{-2, 5, true}, {11, 5, true}, {12, 5, false}};
    for (const auto& c : boxCases)
        EXPECT_EQ(box.IsHit(c.x, c.y, 4), c.hit) << c.x;

    DrawnRegion line;
    line.shape = DrawnRegion::Shape::Line;
    line.top = line.left = 0;
    line.right = line.bottom = 100;
    // These points are about 1.4 and 2.8 away from the diagonal, on either side of the limit of 2.
    EXPECT_TRUE(line.IsHit(50, 52, 2));
    EXPECT_FALSE(line.IsHit(50, 54, 2));
    line.bottom = line.top = 50; // a level stroke, in a rubber band
    EXPECT_TRUE(line.Intersects({20, 60, 40, 40}));
    EXPECT_FALSE(line.Intersects({20, 80, 40, 60}));

    DrawnRegionList list;
    for (uint8_t priority : {10, 20, 20}) {
        box.priority = priority;
        box.kind++;
        list.Add(box);
    }
    // With kind counting up from 0, the boxes are 1, 2 and 3; of the two that share priority 20
    // the earlier is found.
    EXPECT_EQ(list.FindRegionAt(5, 5, 0)->kind, 2);
    box.priority = DrawnRegion::kTopPriority;
    list.Add(box);
    EXPECT_EQ(list.FindRegionAt(5, 5, 0)->priority, DrawnRegion::kTopPriority);
    EXPECT_EQ(list.FindRegionAt(50, 5, 0), nullptr);
}

// An object that says what it is asked.
class Thing : public Editable {
public:
    int TypeId() const override { return TypeCode::NoteRest; }
    bool IsHiddenIn(const PartSelection&) const override { return isHidden; }
    uint32_t DrawColour(const PartSelection&, bool highlighted, bool ignoreOwn) const override {
        return highlighted ? 0x0000FF : ignoreOwn ? 0 : 0x102030;
    }
    bool isHidden = false;
};

TEST(MusicPainter, ColoursFollowHidingSelectionAndOutput) {
    Music music;
    Thing thing;
    const struct {
        const char* what;
        // Flags of the painter. With 0 it neither uses own colours nor shows hidden objects,
        // whatever the view options say, which is why the object hidden on paper has no colour.
        uint32_t painter;
        uint8_t request;
        bool isHidden;
        bool showsHidden;
        Colour colour;
        bool isRecorded;
    } cases[] = {
        {"plain", PaintsOwnColours, DrawRequest::Ordinary, false, false, 0x102030, true},
        {"hidden", PaintsHiddenObjects, DrawRequest::Ordinary, true, false, kNoColour, false},
        {"hidden, shown", PaintsHiddenObjects, DrawRequest::Ordinary, true, true, 0xC0C0C0, true},
        {"hidden on paper", 0, DrawRequest::Ordinary, true, true, kNoColour, false},
        {"black and white", 0, DrawRequest::Ordinary, false, false, 0, true},
        {"keeps its colour", 0, DrawRequest::KeepsColour, false, false, 0x102030, false},
        {"highlighted", 0, DrawRequest::Highlighted, false, false, 0x0000FF, false},
        {"handle", 0, DrawRequest::Handle | DrawRequest::Selectable, false, false, kNoColour, true},
    };
    for (const auto& c : cases) {
        ViewOptions options;
        options.hiddenObjects = c.showsHidden;
        MusicPainter painter(PartSelection(), c.painter, options);
        painter.AttachMusic(&music);
        thing.isHidden = c.isHidden;
        DrawRequest request;
        request.item = &thing;
        request.flags = c.request;
        bool isRecorded = false;
        EXPECT_EQ(painter.ItemColour(request, &isRecorded), c.colour) << c.what;
        EXPECT_EQ(isRecorded, c.isRecorded) << c.what;
    }
}

} // namespace
