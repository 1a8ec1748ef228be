/*
 * Checks the wrappers of GDI brushes, pens, regions and fonts, and the lookup of installed faces
 * by name. LiveCount is compared with its value at the start of a test, so objects made elsewhere
 * do not matter, and GetObject shows what GDI was really given. The expected names and sizes rest
 * on the fonts installed on the machine.
 */
#include "core/text/text.h"
#include "graphics/font_family_list.h"
#include "graphics/font_lookup.h"
#include "graphics/font_table.h"
#include "graphics/gui_brush.h"
#include "graphics/gui_pen.h"
#include "graphics/gui_region.h"
#include "platform/fonts.h"
#include "platform/gdi.h"

#include <gtest/gtest.h>

TEST(GuiBrush, OnlyColoursWithoutAStockBrushMakeOne) {
    const int before = GuiBrush::LiveCount();
    {
        const GuiBrush stock(0xC0C0C0);
        EXPECT_EQ(GuiBrush::LiveCount(), before);
        const GuiBrush own(0xC0C0C1);
        // The copy shares the handle of its source, so two objects add one brush to the count.
        const GuiBrush copy = own;
        EXPECT_EQ(GuiBrush::LiveCount(), before + 1);
        LOGBRUSH record{};
        GetObject(own.GetHandle(), sizeof record, &record);
        // GDI keeps red in the lowest byte, so C0C0C1 turns into C1C0C0. The 02 on top is the
        // PALETTERGB mark, which must be gone when the colour is read back.
        EXPECT_EQ(record.lbColor, 0x02C1C0C0u);
        EXPECT_EQ(GuiBrush(own.GetHandle()).GetColour(), 0xC0C0C1u);
    }
    EXPECT_EQ(GuiBrush::LiveCount(), before);
}

TEST(GuiPen, WidthInPixels) {
    // Widths are divided by the scale: 40 / 8 is 5, and 1 / 4 is raised to 1 by atLeastOne. 3 / 2
    // gives 2 pixels with style 2 but 1 with style 1.
    const struct {
        int width, style;
        float scale;
        bool atLeastOne;
        int pixels;
    } cases[] = {
        {3, 2, 2, false, 2}, {3, 1, 2, false, 1}, {1, 1, 4, true, 1}, {40, 5, 8, false, 5}};
    for (const auto& c : cases) {
        const GuiPen pen = MakePen(0, c.width, c.style, c.scale, c.atLeastOne);
        LOGPEN record{};
        GetObject(pen.GetHandle(), sizeof record, &record);
        EXPECT_EQ(record.lopnWidth.x, c.pixels);
        EXPECT_EQ(pen.GetDeviceWidth(), c.pixels);
    }
    const int before = GuiPen::LiveCount();
    EXPECT_TRUE(MakePen(GuiColors::None).GetHandle());
    EXPECT_EQ(GuiPen::LiveCount(), before);
}

TEST(GuiRegion, BoundsOfNothingAreZero) {
    EXPECT_EQ(GuiRegion().GetBounds().right, 0);
    GuiRegion region(RECT{1, 2, 3, 4});
    GuiRegion copy = GuiRegion::CopyOf(region.GetHandle());
    copy.Offset(10, 0);
    EXPECT_EQ(region.GetBounds().right, 3);
    EXPECT_EQ(copy.GetBounds().right, 13);
}

TEST(FontLookup, FindsAnInstalledFaceForEveryName) {
    AddDefaultSubstitutions();
    const struct {
        const WChar* asked;
        const WChar* found;
    } cases[] = {{u"Arial", u"Arial"},
                 {u"aRIAL", u"Arial"},
                 {u"Orlan", u"Orlan"},
                 {u"times roman", u"Times New Roman"},
                 {u"No Such Face", u"Times New Roman"}};
    for (const auto& c : cases)
        EXPECT_EQ(ResolveFaceName(c.asked), String(c.found));
}

TEST(FontFamilyList, FamiliesInDemandComeToTheFront) {
    FontFamilyList list;
    list.Fill(nullptr);
    ASSERT_GT(list.Count(), 7);
    int place = 6; // some families have capitals alone
    // The last checks need a name that changes in capitals, so names already in capitals are
    // passed over.
    while (place + 1 < list.Count() && list[place].name == list[place].name.ToUpper())
        ++place;
    const String fifth = list[4].name, later = list[place].name;
    list.Lookup(fifth);
    // Looking up the family at index 4 leaves it in place, while one from index 6 or later moves
    // to index 0.
    EXPECT_EQ(list[4].name, fifth);
    list.Lookup(later);
    EXPECT_EQ(list[0].name, later);
    EXPECT_FALSE(list.Lookup(later.ToUpper()));
    EXPECT_TRUE(list.Find(later.ToUpper(), false));
}

TEST(MusicFonts, WrittenBracesAndBracketsAreNoDigits) {
    FontSpec printed, written;
    printed.faceName = u"Orlan Special";
    written.faceName = u"Scrivet2 Special";
    printed.size = written.size = 1000;
    for (char16_t code = 0xF030; code <= 0xF038; ++code)
        EXPECT_EQ(GuiFont(written).GetExtent(String(&code, 1)).width,
                  GuiFont(printed).GetExtent(String(&code, 1)).width)
            << int{code};
}

TEST(GuiFont, KeepsOneHandleAScale) {
    FontSpec spec;
    spec.faceName = u"Arial";
    spec.size = 100;
    const int before = GuiFont::LiveCount();
    {
        const GuiFont font(spec);
        const HFONT handle = font.GetHFONT(2.5f);
        EXPECT_EQ(font.GetHFONT(2.5f), handle);
        // This is the next float above 2.5, and it already counts as another scale with a second
        // handle.
        EXPECT_NE(font.GetHFONT(2.5000002f), handle);
        // 100 / 2.5 = 40; the minus asks GDI for the height of the characters, not of the cell.
        EXPECT_EQ(font.GetLogFont(2.5f).lfHeight, -40);
        EXPECT_EQ(GuiFont::LiveCount(), before + 2);
    }
    EXPECT_EQ(GuiFont::LiveCount(), before);
    // An equal copy of the spec finds the same font, so the table goes by value.
    EXPECT_TRUE(FontTable::Get().GetShared(spec) == FontTable::Get().GetShared(FontSpec(spec)));
}

TEST(GuiFont, MeasuresTheSameTextAtEverySize) {
    FontSpec spec;
    spec.faceName = u"Times New Roman";
    const String text = u"Andante cantabile";
    spec.size = 800;
    const int large = GuiFont(spec).GetExtent(text).width;
    spec.size = 100;
    const GuiFont small(spec);
    EXPECT_NEAR(small.GetExtent(text).width, large / 8.0, 1);
    EXPECT_GT(small.GetAscent(), small.GetDescent());
    // A digit is about two thirds as high as its font's size.
    EXPECT_NEAR(small.GetDigitHeight(), 67, 4);
}
