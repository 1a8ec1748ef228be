#include "score/clipboard/bar_rewriter.h"

#include "score/clipboard_fixture.h"
#include "score/edits/item_placer.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/text_style.h"
#include "score/signatures/clef.h"
#include "score/signatures/special_barline.h"
#include "score/signatures/time_signature.h"
#include "score/staves/system_stave.h"
#include "score/text/system_text_item.h"
#include "score/text/text_item.h"
#include "score/undo/edit_history.h"
#include "support/test_score.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace {

using BarRewriterTest = ClipboardTest;

TEST_F(BarRewriterTest, RewrittenBarsKeepTheSignsForWhatFollowsAtTheirEnd) {
    const EditContext edit;
    Enter(0, 1, MakeChord(0, {42}, 1024));
    ItemPlacer placer(music, edit);
    placer.Add(music.GetSystemStave(), 2, std::make_shared<TimeSignature>(4, 4));
    placer.Add(music.GetStaveAt(0), 2, std::make_shared<Clef>());
    placer.Add(music.GetSystemStave(), 1, std::make_shared<TimeSignature>(3, 4));
    ASSERT_TRUE(RewriteBars(music, 1, edit)); // four beats in two bars of three
    EXPECT_TRUE(BarOf(0, 2).FindItem(TypeCode::Clef, kBarEnd, kBarEnd)) << Text(0, 2);
}

TEST_F(BarRewriterTest, NotesThatABarlineHadCutAreOneInTheirNewBar) {
    const auto cut = MakeChord(768, {35}, 256);
    cut->BuildNotes()[0].SetTied(true);
    Enter(0, 1, cut);
    Enter(0, 2, MakeChord(0, {35}, 256));
    const ScopedEdit edit(music, u"Time");
    music.GetSystemStave().GetBarAt(0)->AddItemUndoable(std::make_shared<TimeSignature>(3, 4),
                                                        edit);
    ASSERT_TRUE(RewriteBars(music, 1, edit));
    EXPECT_EQ(Text(0, 2).substr(0, 6), "0 h C4");
}

TEST_F(BarRewriterTest, MusicIsAsItWasWhenItsTimeComesBack) {
    const EditContext edit;
    for (const int bar : {1, 2, 3})
        Enter(0, bar, MakeChord(0, {int16_t(33 + 2 * bar)}, 1024));
    constexpr uint16_t pause = 0x1000;
    BarOf(0, 2).FindNoteRestAt(0, 1)->SetArtic(pause, BarOf(0, 2).Context(edit));
    for (const int beats : {6, 4}) {
        const auto time = std::make_shared<TimeSignature>(beats, beats == 6 ? 8 : 4);
        ItemPlacer(music, edit).Add(music.GetSystemStave(), 1, time);
        ASSERT_TRUE(RewriteBars(music, 1, edit));
        EXPECT_EQ(Text(0, 2), beats == 6 ? "0 q C4  256 e E4~  384 q. E4~" : "0 w E4");
    }
    EXPECT_EQ(Text(0, 1), "0 w C4");
    EXPECT_EQ(Text(0, 3), "0 w G4");
    EXPECT_EQ(BarOf(0, 2).FindNoteRestAt(0, 1)->Artic(), pause);
}

TEST_F(BarRewriterTest, ATremoloGoesOnBehindANewBarline) {
    const EditContext edit;
    for (const int16_t length : {512, 256}) {
        const int bar = length == 512 ? 1 : 2;
        Enter(0, bar, MakeChord(0, {42}, length));
        Enter(0, bar, MakeChord(length, {44}, length));
        BarOf(0, bar).FindNoteRestAt(0, 1)->SetDoubleTremolos(3, BarOf(0, bar).Context(edit));
    }
    ItemPlacer(music, edit).Add(music.GetSystemStave(), 1, std::make_shared<TimeSignature>(3, 4));
    ASSERT_TRUE(RewriteBars(music, 1, edit));
    EXPECT_EQ(Text(0, 1), "0 q. C5  384 q. E5");
    EXPECT_EQ(Text(0, 2), "0 e C5  128 e E5  256 q C5  512 q E5");
    EXPECT_EQ(3, BarOf(0, 1).FindNoteRestAt(0, 1)->DoubleTremolos());
    EXPECT_EQ(3, BarOf(0, 2).FindNoteRestAt(0, 1)->DoubleTremolos());
    EXPECT_EQ(3, BarOf(0, 2).FindNoteRestAt(256, 1)->DoubleTremolos());
}

TEST_F(BarRewriterTest, EmptyBarsKeepABarRestThatWasTypedAsRests) {
    const EditContext edit;
    Enter(0, 1, MakeChord(0, {}, 1024));
    Enter(0, 2, MakeChord(0, {}, 512));
    Enter(0, 3, MakeChord(768, {42}, 256));
    ItemPlacer(music, edit).Add(music.GetSystemStave(), 1, std::make_shared<TimeSignature>(3, 4));
    ASSERT_TRUE(RewriteBars(music, 1, edit));
    for (const int bar : {1, 2, 3})
        EXPECT_EQ(Text(0, bar), "0 BarRest") << bar;
    EXPECT_EQ(Text(0, 4), "0 h r  512 q C5");
}

TEST_F(BarRewriterTest, BarsThatBecomeOneHaveOneTimeOfAStave) {
    const EditContext edit;
    TextStyle* const style =
        music.GetHouseStyle().TextStyles().Find(StyleIds::TextStaffTimesigOnestaffonly);
    for (const int bar : {1, 2}) {
        Enter(0, bar, MakeChord(0, {42}, 1024));
        BarOf(0, bar).AddItem(std::make_shared<::Text>(kBarStart, StyledString(u"3", style)));
    }
    ItemPlacer(music, edit).Add(music.GetSystemStave(), 1, std::make_shared<TimeSignature>(4, 2));
    ASSERT_TRUE(RewriteBars(music, 1, edit));
    EXPECT_EQ(std::ranges::count(BarOf(0, 1).Items(), TypeCode::Text, &Item::TypeId), 1);
}

TEST_F(BarRewriterTest, OfTwoBarlinesThatMeetWithinABarTheRepeatStays) {
    SystemStave& system = music.GetSystemStave();
    Enter(0, 1, MakeChord(0, {42}, 1024));
    system.GetBarAt(1)->AddItem(std::make_shared<SpecialBarline>(BarlineType::Double));
    system.GetBarAt(2)->AddItem(
        std::make_shared<SpecialBarline>(BarlineType::StartRepeat, kBarStart));
    const ScopedEdit edit(music, u"Time");
    ItemPlacer(music, edit).Add(system, 1, std::make_shared<TimeSignature>(3, 4));
    ASSERT_TRUE(RewriteBars(music, 1, edit));
    const Item* const left = system.GetBarAt(2)->FindItem(TypeCode::SpecialBarline, 256, 256);
    ASSERT_TRUE(left);
    EXPECT_EQ(static_cast<const SpecialBarline*>(left)->GetBarlineType(), BarlineType::StartRepeat);
}

TEST_F(BarRewriterTest, NoTieLeadsIntoTheRestsBeforeTheNextTime) {
    const EditContext edit;
    const auto held = MakeChord(0, {42}, 1024);
    held->BuildNotes()[0].SetTied(true);
    Enter(0, 1, held);
    Enter(0, 2, MakeChord(0, {42}, 1024));
    ItemPlacer placer(music, edit);
    placer.Add(music.GetSystemStave(), 2, std::make_shared<TimeSignature>(4, 4));
    placer.Add(music.GetSystemStave(), 1, std::make_shared<TimeSignature>(3, 4));
    ASSERT_TRUE(RewriteBars(music, 1, edit));
    EXPECT_EQ(Text(0, 1), "0 h. C5~");
    EXPECT_EQ(Text(0, 2), "0 q C5  256 q r  512 q r");
}

TEST_F(BarRewriterTest, SongsByOneComposerKeepHisName) {
    const EditContext edit;
    TextStyle* const style =
        music.GetHouseStyle().TextStyles().Find(StyleIds::TextSystemPageAlignedComposer);
    for (const int bar : {1, 3}) {
        Enter(0, bar, MakeChord(0, {42}, 1024));
        music.GetSystemStave().GetBarAt(bar)->AddItem(
            std::make_shared<SystemTextItem>(0, StyledString(u"Trad.", style)));
    }
    ItemPlacer(music, edit).Add(music.GetSystemStave(), 3, std::make_shared<TimeSignature>(3, 4));
    ASSERT_TRUE(RewriteBars(music, 3, edit));
    EXPECT_TRUE(
        music.GetSystemStave().GetBarAt(3)->FindItem(TypeCode::SystemTextItem, kBarStart, kBarEnd));
}

} // namespace
