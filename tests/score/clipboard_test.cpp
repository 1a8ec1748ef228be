#include "core/progress_callback.h"
#include "score/bar_editor.h"
#include "score/clipboard/bar_rewriter.h"
#include "score/clipboard/passage_filler.h"
#include "score/clipboard/paster.h"
#include "score/edits/item_placer.h"
#include "score/edits/item_state.h"
#include "score/edits/new_line.h"
#include "score/edits/score_append.h"
#include "score/edits/selection_editor.h"
#include "score/fret_chooser.h"
#include "score/housestyle/stave_type.h"
#include "score/housestyle/style_edits.h"
#include "score/lines/trill_line.h"
#include "score/options/music_options.h"
#include "score/selection/music_selection_list.h"
#include "score/signatures/clef.h"
#include "score/signatures/key_signature.h"
#include "score/signatures/special_barline.h"
#include "score/signatures/stave_type_change.h"
#include "score/signatures/time_signature.h"
#include "score/signatures/transposition.h"
#include "score/signatures/tuplet.h"
#include "score/stave_state.h"
#include "score/text/system_text_item.h"
#include "score/undo/edit_history.h"
#include "support/score_text.h"
#include "support/test_score.h"

#include <gtest/gtest.h>

namespace {

class ClipboardTest : public testing::Test {
protected:
    ClipboardTest() { BuildEmptyScore(music, 4, 8); }

    Bar& BarOf(int stave, int bar) { return *music.GetStaveAt(stave).GetBarAt(bar); }
    std::string Text(int stave, int bar) { return BarText(BarOf(stave, bar)); }
    void Enter(int stave, int bar, const std::shared_ptr<NoteRest>& chord) {
        BarEditor(BarOf(stave, bar), music.GetMeter(bar), EditContext()).InsertNoteRest(chord);
    }
    void Select(const SelectionRange& range) {
        music.GetSelectionList().SelectRange(range, EditContext());
    }
    CopiedMusic Copy() {
        CopiedMusic copied;
        EXPECT_TRUE(CopySelection(music, PartSelection(), copied));
        return copied;
    }

    Music music;
};

TEST_F(ClipboardTest, ALongerAndHigherPassageIsFilledWithCopies) {
    Enter(0, 1, MakeChord(0, {42}, 1024));
    Enter(1, 2, MakeChord(0, {35}, 512));
    Select(SelectionRange(0, 1, kBarStart, 1, 2, kBarEnd));
    const CopiedMusic copied = Copy();
    Select(SelectionRange(0, 5, kBarStart, 3, 8, kBarEnd));
    {
        const ScopedEdit edit(music, u"Paste");
        PassageFiller filler(music, copied, edit);
        EXPECT_TRUE(filler.Fill({0, 5, 0, false}));
        EXPECT_EQ(filler.GetFilled(), SelectionRange(0, 5, kBarStart, 3, 8, kBarEnd));
    }
    for (int top : {0, 2}) {
        for (int bar : {5, 7}) {
            EXPECT_EQ(Text(0, 1), Text(top, bar));
            EXPECT_EQ(Text(1, 2), Text(top + 1, bar + 1));
        }
    }
}

TEST_F(ClipboardTest, APassageIsAsLongWhereItIsPasted) {
    ItemPlacer(music, EditContext())
        .Add(music.GetSystemStave(), 7, std::make_shared<TimeSignature>(1, 4));
    Enter(0, 7, MakeChord(0, {42}, 256));
    Select(SelectionRange(0, 7, kBarStart, 1, 8, kBarEnd));
    const CopiedMusic copied = Copy();

    Music other;
    BuildEmptyScore(other, 3, 4);
    const EditContext edit;
    other.GetSelectionList().SelectRange(SelectionRange(1, 2, kBarStart, 1, 2, 255), edit);
    PassageFiller filler(other, copied, edit);
    EXPECT_TRUE(filler.Fill({1, 2, 0, false}));
    EXPECT_EQ(filler.GetFilled(), SelectionRange(1, 2, kBarStart, 2, 2, 511)); // two crotchets
}

class ProgressCounter : public ProgressCallback {
public:
    void SetRange(int low, int high) override {
        position = low;
        end = high;
    }
    bool SetPositionAndMessage(int to, const String&) override { return SetPosition(to); }
    bool SetPosition(int to) override { return position = to, true; }
    void SetStages(const std::vector<int>&) override {}
    bool Advance(int delta) override { return position += delta, true; }
    void SetMessage(const String&) override {}

    int position = 0;
    int end = 0;
};

TEST_F(ClipboardTest, LongWorkTellsHowItGoesOn) {
    const auto expectEnd = [](const ProgressCounter& progress, const char* work) {
        EXPECT_GT(progress.end, 1) << work;
        EXPECT_EQ(progress.position, progress.end) << work;
    };
    Enter(0, 1, MakeChord(0, {42}, 256));
    Select(SelectionRange(0, 1, kBarStart, 1, 2, kBarEnd));
    ProgressCounter copying;
    CopiedMusic copied;
    EXPECT_TRUE(CopySelection(music, PartSelection(), copied, &copying));
    expectEnd(copying, "copying");
    const EditContext edit;
    ProgressCounter pasting;
    EXPECT_TRUE(Paster(music, edit).Paste(copied, {2, 3, 0, false}, &pasting).isPasted);
    expectEnd(pasting, "pasting");
    Select(SelectionRange(0, 5, kBarStart, 3, 8, kBarEnd));
    ProgressCounter filling;
    EXPECT_TRUE(PassageFiller(music, copied, edit).Fill({0, 5, 0, false}, &filling));
    expectEnd(filling, "filling");
}

TEST_F(ClipboardTest, RewrittenBarsKeepTheSignsForWhatFollowsAtTheirEnd) {
    const EditContext edit;
    Enter(0, 1, MakeChord(0, {42}, 1024));
    ItemPlacer placer(music, edit);
    placer.Add(music.GetSystemStave(), 2, std::make_shared<TimeSignature>(4, 4));
    placer.Add(music.GetStaveAt(0), 2, std::make_shared<Clef>());
    placer.Add(music.GetSystemStave(), 1, std::make_shared<TimeSignature>(3, 4));
    ASSERT_TRUE(RewriteBars(music, 1, edit)); // four beats in two bars of three
    EXPECT_TRUE(BarOf(0, 2).FindItem(TypeCode::Clef, kBarEnd, kBarEnd)) << Text(0, 2);
}

TEST_F(ClipboardTest, NotesThatABarlineHadCutAreOneInTheirNewBar) {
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

TEST_F(ClipboardTest, ATremoloEndsWhereABarlinePartsItsChords) {
    const EditContext edit;
    for (const int16_t length : {512, 256}) {
        const int bar = length == 512 ? 1 : 2;
        Enter(0, bar, MakeChord(0, {42}, length));
        Enter(0, bar, MakeChord(length, {44}, length));
        BarOf(0, bar).FindNoteRestAt(0, 1)->SetDoubleTremolos(3, BarOf(0, bar).Context(edit));
    }
    ItemPlacer(music, edit).Add(music.GetSystemStave(), 1, std::make_shared<TimeSignature>(3, 4));
    ASSERT_TRUE(RewriteBars(music, 1, edit));
    EXPECT_EQ(0, BarOf(0, 1).FindNoteRestAt(0, 1)->DoubleTremolos());
    EXPECT_EQ(3, BarOf(0, 2).FindNoteRestAt(256, 1)->DoubleTremolos());
}

TEST_F(ClipboardTest, WholeBarsGoWithTheirKey) {
    const EditContext edit;
    ItemPlacer(music, edit).Add(music.GetStaveAt(0), 1, std::make_shared<KeySignature>(1));
    Enter(0, 1, MakeChord(0, {42}, 1024));
    Select(SelectionRange(Music::kSystemStaveNumber, 1, kBarStart, 3, 2, kBarEnd));
    const CopiedMusic copied = Copy();
    for (const int bar : {1, 3}) {
        Music other;
        BuildEmptyScore(other, 4, 4);
        EXPECT_TRUE(Paster(other, edit).Paste(copied, {.bar = bar}).isPasted);
        const auto sharpsAt = [&](int at) {
            return other.GetStaveAt(3)
                .GetPartStateAtBar(PartSelection(), at, kBeforeBarStart)
                .GetDisplaySharps();
        };
        EXPECT_EQ(1, sharpsAt(bar));
        EXPECT_EQ(0, sharpsAt(bar + 2));
    }
}

TEST_F(ClipboardTest, ABarlineStandsAloneWhereTheKeyBehindItWasNotCopied) {
    const EditContext edit;
    SystemStave& system = music.GetSystemStave();
    ItemPlacer placer(music, edit);
    const auto barlineDx = [&](int bar) {
        return system.GetBarAt(bar)
            ->FindItem(TypeCode::SpecialBarline, kBarEnd, kBarEnd)
            ->GetDx(edit);
    };
    placer.Add(system, 8, std::make_shared<SpecialBarline>(BarlineType::Double));
    placer.Add(system, 4, std::make_shared<SpecialBarline>(BarlineType::Double));
    placer.Add(music.GetStaveAt(0), 5, std::make_shared<KeySignature>(4));
    ASSERT_NE(barlineDx(4), barlineDx(8));
    Select(SelectionRange(Music::kSystemStaveNumber, 4, kBarStart, 3, 4, kBarEnd));
    EXPECT_TRUE(Paster(music, edit).Paste(Copy(), {.bar = 2}).isPasted);
    EXPECT_EQ(barlineDx(2), barlineDx(9));
}

TEST_F(ClipboardTest, ATimeIsToldAgainWhereAPieceBegins) {
    const ScopedEdit edit(music, u"Paste");
    const EditContext& context = edit;
    SystemStave& system = music.GetSystemStave();
    ItemPlacer(music, context).Add(system, 1, std::make_shared<TimeSignature>(4, 4));
    music.GetScoreBar(6).SetSectionEnd(true, context);
    Select(SelectionRange(Music::kSystemStaveNumber, 1, kBarStart, 3, 1, kBarEnd));
    const CopiedMusic copied = Copy();
    for (const int bar : {7, 3}) {
        EXPECT_TRUE(Paster(music, context).Paste(copied, {.bar = bar}).isPasted);
        EXPECT_EQ(bar == 7, system.GetBarAt(bar)->FindItem(TypeCode::TimeSignature, kBarStart,
                                                           kBarStart) != nullptr);
    }
}

TEST_F(ClipboardTest, WhatAllStavesShareIsPastedOnce) {
    const EditContext building;
    Enter(0, 1, MakeChord(0, {42}, 256));
    Item* const text = music.GetSystemStave().GetBarAt(1)->AddItem(
        std::make_shared<SystemTextItem>(0, StyledString(u"Allegro", nullptr)));
    MusicSelectionList& selection = music.GetSelectionList();
    selection.SelectItem(music.GetStaveAt(0), BarOf(0, 1), *BarOf(0, 1).FindNoteRestAt(0, 1), 0,
                         building);
    selection.AddItem(music.GetSystemStave(), *text->GetBar(), *text, 0, building);
    const CopiedMusic copied = Copy();
    Select(SelectionRange(0, 5, kBarStart, 2, 5, kBarEnd));
    EXPECT_TRUE(PassageFiller(music, copied, building).Fill({0, 5, 0, false}));
    for (int stave : {0, 1, 2})
        EXPECT_EQ(Text(0, 1), Text(stave, 5));
    EXPECT_EQ(1, music.GetSystemStave().GetBarAt(5)->Items().Count());
}

// The copy in the last bar finds no room for its triplet: the whole step goes.
TEST_F(ClipboardTest, ARefusedPasteLeavesNothingBehind) {
    ItemPlacer(music, EditContext())
        .Add(music.GetSystemStave(), 8, std::make_shared<TimeSignature>(1, 4));
    BarEditor(BarOf(0, 1), music.GetMeter(1), EditContext()).CreateTuplet(0, 1, 3, 2, 256);
    Select(SelectionRange(0, 1, kBarStart, 0, 1, 511));
    const CopiedMusic copied = Copy();
    Select(SelectionRange(0, 7, kBarStart, 0, 8, kBarEnd));
    const std::string before = DumpScore(music);
    {
        const ScopedEdit edit(music, u"Paste");
        EXPECT_TRUE(Paster(music, edit).Paste(copied, {0, 7, 0, false}).isPasted);
        EXPECT_FALSE(Paster(music, edit).Paste(copied, {0, 8, 0, false}).isPasted);
        music.GetHistory().TakeBackEdit();
    }
    EXPECT_EQ(before, DumpScore(music));
    EXPECT_EQ(0, music.GetHistory().UndoSteps().GetCount());
    EXPECT_EQ(0, music.GetHistory().RedoSteps().GetCount());
}

TEST_F(ClipboardTest, CopiedStavesKeepTheirDistances) {
    Enter(1, 1, MakeChord(0, {42}, 1024));
    Enter(3, 1, MakeChord(0, {35}, 1024));
    SelectionRange range(1, 1, kBarStart, 1, 1, kBarEnd);
    range.AddStave(3, false);
    Select(range);
    const CopiedMusic copied = Copy();
    const EditContext edit;
    music.GetSelectionList().Clear(edit);
    EXPECT_TRUE(Paster(music, edit).Paste(copied, {0, 5, 0, false}).isPasted);
    EXPECT_EQ(Text(1, 1), Text(0, 5));
    EXPECT_EQ(Text(3, 1), Text(2, 5));
    EXPECT_TRUE(Paster(music, edit).Paste(copied, {2, 6, 0, false}).isPasted); // the other has none
    EXPECT_EQ(Text(1, 1), Text(2, 6));
}

// Staves 0 and 1 are for a guitar, 2 for a bass, 3 shows notes.
TEST_F(ClipboardTest, StringsStayWhereTheyAreTunedAlike) {
    const EditContext building;
    StyleTable<StaveType>& types = music.GetHouseStyle().StaveTypes();
    const auto addTab = [&](const WChar* name, const StaveType::Tuning& tuning) {
        auto type = std::make_unique<StaveType>(types.At(0));
        type->Category = StaveType::Tab;
        type->SetName(name);
        type->SetStaveLines(static_cast<int>(tuning.size()));
        type->SetTuning(tuning, {});
        return AddStyle(types, std::move(type), NewStyleId::Derive, building);
    };
    StaveType* const guitar = addTab(u"Guitar", {80, 90, 100, 110, 118, 128});
    StaveType* const bass = addTab(u"Bass", {56, 66, 76, 86});
    StaveType* const tabs[] = {guitar, guitar, bass};
    for (int i = 0; i < 3; ++i)
        BarOf(i, 1).AddItem(std::make_shared<StaveTypeChange>(tabs[i], kBarStart));

    // The fifth fret of the second lowest string; the open third one sounds the same.
    const auto chord = std::make_shared<NoteRest>(int16_t{0}, uint8_t{1}, 256);
    Note note(31, 100);
    note.SetStringNum(1);
    chord->BuildNotes().Insert(note);
    Enter(0, 1, chord);
    Select(SelectionRange(0, 1, 0, 0, 1, 255));
    const CopiedMusic copied = Copy();
    music.GetSelectionList().Clear(building);
    const auto pasteInto = [&](int stave) {
        EXPECT_TRUE(Paster(music, building).Paste(copied, {stave, 2, 256, false}).isPasted);
        return BarOf(stave, 2).FindNoteRestAt(256, 1)->Notes()[0].StringNum();
    };
    EXPECT_EQ(pasteInto(1), 1);
    EXPECT_EQ(pasteInto(2), FretChooser(*bass->GetTuning()).ChooseString(100));
    EXPECT_EQ(pasteInto(3), 1);
    Paster::keepsFingering = false;
    EXPECT_EQ(pasteInto(3), kNoString);
    Paster::keepsFingering = true;
}

// Words that are copied alone leave the music alone, and a second copy takes the place of the
// first.
TEST_F(ClipboardTest, TrillsGoToTheNextNoteOfTheKeyWhereTheyAre) {
    constexpr int8_t third = 8; // quarter tones
    const auto findTrill = [&](int bar) {
        return static_cast<TrillLine*>(BarOf(0, bar).FindItem(TypeCode::Trill, 0, 0));
    };
    const auto getStep = [&](int bar) {
        return GetStepAbove(*BarOf(0, bar).FindNoteRestAt(0, 1), music.GetStaveAt(0), bar);
    };
    const EditContext edit;
    ItemPlacer(music, edit).Add(music.GetSystemStave(), 4, std::make_shared<KeySignature>(5));
    Enter(0, 1, MakeChord(0, {37}, 1024)); // E
    LineStyle& style = *music.GetHouseStyle().LineStyles().Find(StyleIds::LineStaffTrill);
    const std::shared_ptr<Line> trill = MakeLine(style, {0, 1, 1024, {}, {}, false});
    FitTrillToKey(*trill, music.GetStaveAt(0), 1, edit);
    BarOf(0, 1).AddItem(trill);
    const int inC = findTrill(1)->GetDeltaQuarterTones();
    Select(SelectionRange(0, 1, kBarStart, 0, 1, kBarEnd));
    Paster(music, edit).Paste(Copy(), {.stave = 0, .bar = 6});
    EXPECT_NE(getStep(6), inC);
    EXPECT_EQ(findTrill(6)->GetDeltaQuarterTones(), getStep(6));

    SelectionEditor(music, edit).MoveNotesBySteps(1);
    EXPECT_NE(getStep(1), inC);
    EXPECT_EQ(findTrill(1)->GetDeltaQuarterTones(), getStep(1));

    // One that the user chose stays.
    findTrill(1)->SetDeltaQuarterTones(third, BarOf(0, 1).Context(edit));
    Paster(music, edit).Paste(Copy(), {.stave = 0, .bar = 7});
    SelectionEditor(music, edit).MoveNotesBySteps(1);
    for (const int bar : {1, 7})
        EXPECT_EQ(findTrill(bar)->GetDeltaQuarterTones(), third);
}

TEST_F(ClipboardTest, SignsReplaceOnlySignsOfTheirKind) {
    const EditContext building;
    const StyleTable<TextStyle>& styles = music.GetHouseStyle().TextStyles();
    const auto put = [&](int stave, const WChar* words, const StyleId& style) {
        return BarOf(stave, 1).AddItem(
            std::make_shared<::Text>(0, StyledString(words, styles.Find(style)), uint8_t{1}));
    };
    Enter(1, 1, MakeChord(0, {42}, 1024));
    put(1, u"p", StyleIds::TextStaffExpression);
    put(1, u"dolce", StyleIds::TextStaffExpression);
    put(1, u"pizz.", StyleIds::TextStaffTechnique);
    Item* const copiedText = put(0, u"mf", StyleIds::TextStaffExpression);
    music.GetSelectionList().SelectItem(music.GetStaveAt(0), BarOf(0, 1), *copiedText, 0, building);
    const CopiedMusic copied = Copy();
    music.GetSelectionList().Clear(building);
    const auto words = [&] {
        std::string all;
        for (const Item* item : BarOf(1, 1).Items())
            if (item->IsText())
                all += Utf8Buffer(static_cast<const ::Text*>(item)->GetStyledString().GetText())
                           .Chars() +
                       std::string(" ");
        return all;
    };
    for (int time = 0; time < 2; ++time) {
        EXPECT_TRUE(Paster(music, building).Paste(copied, {1, 1, 0}).isPasted);
        EXPECT_EQ(words(), "dolce pizz. mf ");
        EXPECT_TRUE(BarOf(1, 1).FindNoteRestAt(0, 1)->HasNotes());
    }
    EXPECT_TRUE(
        Paster(music, building).Paste(copied, {.stave = 1, .replacesSigns = false}).isPasted);
    EXPECT_EQ(words(), "dolce pizz. mf mf ");
}

TEST_F(ClipboardTest, TimesOfOneStaveComeAlongWhereTheyTellSomething) {
    const EditContext edit;
    ItemPlacer(music, edit).Add(music.GetSystemStave(), 1, std::make_shared<TimeSignature>(6, 8));
    TextStyle* const style =
        music.GetHouseStyle().TextStyles().Find(StyleIds::TextStaffTimesigOnestaffonly);
    const auto addTime = [&](int bar, const WChar* top, const WChar* bottom) {
        const StyledString words(TimeSignature::MakeStackedText(top, bottom), style);
        BarOf(0, bar).AddItem(std::make_shared<::Text>(kBarStart, words));
    };
    addTime(2, u"3", u"4");
    addTime(4, u"6", u"8");
    const auto paste = [&](int from, int stave, int to) {
        Select(SelectionRange(0, from, kBarStart, 0, from, kBarEnd));
        const CopiedMusic copied = Copy();
        music.GetSelectionList().Clear(edit);
        EXPECT_TRUE(Paster(music, edit).Paste(copied, {stave, to, 0, false}).isPasted);
        return std::ranges::count(BarOf(stave, to).Items(), TypeCode::Text, &Item::TypeId);
    };
    EXPECT_EQ(paste(4, 0, 6), 0);
    EXPECT_EQ(paste(4, 1, 3), 0) << "all staves have it";
    EXPECT_EQ(paste(2, 1, 5), 1);
    EXPECT_EQ(paste(2, 0, 7), 1);
    EXPECT_EQ(paste(2, 0, 7), 1) << "one takes the place of the other";
}

TEST_F(ClipboardTest, PickedNotesReplaceThoseOfTheirVoice) {
    const EditContext building;
    Enter(0, 1, MakeChord(0, {42}, 512));
    const auto lower = MakeChord(0, {35}, 1024);
    lower->StoreVoices(2);
    Enter(1, 1, MakeChord(0, {40}, 1024));
    Enter(1, 1, lower);
    // A stem alone means its chord.
    music.GetSelectionList().SelectItem(music.GetStaveAt(0), BarOf(0, 1),
                                        *BarOf(0, 1).FindNoteRestAt(0, 1), NoteRestPart::Stem,
                                        building);
    const CopiedMusic copied = Copy();
    music.GetSelectionList().Clear(building);
    EXPECT_TRUE(Paster(music, building).Paste(copied, {1, 1, 0}).isPasted);
    EXPECT_EQ(BarOf(1, 1).FindNoteRestAt(0, 1)->GetTopNote().Diat(), 42);
    EXPECT_EQ(BarOf(1, 1).FindNoteRestAt(0, 2)->GetDuration(), 1024);
}

TEST_F(ClipboardTest, PickedNotesKeepTheirTuplets) {
    const EditContext building;
    Enter(0, 1, MakeChord(0, {42}));
    BarEditor(BarOf(0, 1), music.GetMeter(1), building).CreateTuplet(0, 1, 3, 2);
    for (const int index : {1, 2})
        Enter(0, 1, MakeChord(BarOf(0, 1).FindNoteRestItem(index, 1)->Position(), {42 + index}, 256));
    Enter(0, 1, MakeChord(512, {42}, 512));
    MusicSelectionList& selection = music.GetSelectionList();
    selection.Clear(building);
    for (Item* const item : BarOf(0, 1).Items())
        if (item->TypeId() == TypeCode::NoteRest)
            selection.AddItem(music.GetStaveAt(0), BarOf(0, 1), *item, NoteRestPart::Notes, building);
    const CopiedMusic copied = Copy();
    selection.Clear(building);
    EXPECT_TRUE(Paster(music, building).Paste(copied, {1, 2, 0}).isPasted);
    EXPECT_EQ(Text(1, 2), Text(0, 1));
}

// Stave 1 is for a clarinet in B flat, 2 has a bass clef.
TEST_F(ClipboardTest, CopiesAreReadAsTheirStaveIs) {
    const EditContext building;
    music.GetEngravingRules().SetTransposingScore(true, building);
    BarOf(1, 0).AddItem(
        std::make_shared<Transposition>(TransposingInterval{-1, -4}, TransposingInterval{}));
    BarOf(2, 0).AddItem(
        std::make_shared<Clef>(music.GetHouseStyle().ClefStyles().Find(StyleIds::ClefBass)));
    TextStyle* const chords =
        music.GetHouseStyle().TextStyles().Find(StyleIds::TextStaffSpaceChordsymbol);
    BarOf(1, 1).AddItem(std::make_shared<::Text>(0, StyledString(u"Bm7/A", chords), uint8_t{1}));
    const auto slash = MakeChord(0, {41}, 1024);
    slash->BuildNotes()[0].SetNoteStyle(3);
    Enter(1, 1, slash);
    const auto heightOf = [&](int stave, int bar) {
        const NoteRest& chord = *BarOf(stave, bar).FindNoteRestAt(0, 1);
        return GetStateAt(chord, PartSelection()).GetNoteStavePosition(chord.Notes()[0]);
    };
    Select(SelectionRange(1, 1, kBarStart, 1, 1, kBarEnd));
    const CopiedMusic copied = Copy();
    music.GetSelectionList().Clear(building);
    for (const int stave : {0, 2}) {
        EXPECT_TRUE(Paster(music, building).Paste(copied, {stave, 2, 0}).isPasted);
        const Item* const symbol = BarOf(stave, 2).FindItem(TypeCode::Text, 0, 0);
        ASSERT_TRUE(symbol);
        EXPECT_EQ(static_cast<const ::Text*>(symbol)->GetStyledString().GetText(), u"Am7/G");
        EXPECT_EQ(heightOf(stave, 2), heightOf(1, 1));
    }
}

TEST_F(ClipboardTest, GraceNotesKeepTheirOrder) {
    const EditContext building;
    Enter(0, 1, MakeChord(256, {42}));
    for (int step : {37, 36, 35}) { // each is put before the last one
        const auto grace = MakeChord(256, {step});
        grace->StoreGraceNote(true);
        Enter(0, 1, grace);
    }
    Select(SelectionRange(0, 1, 256, 0, 1, 511));
    const CopiedMusic copied = Copy();
    music.GetSelectionList().Clear(building);
    EXPECT_TRUE(Paster(music, building).Paste(copied, {0, 3, 512, false}).isPasted);
    const auto graceNotes = [&](int bar) {
        std::vector<int> steps;
        for (const Item* item : BarOf(0, bar).Items())
            if (item->TypeId() == TypeCode::NoteRest &&
                static_cast<const NoteRest*>(item)->IsGraceNote())
                steps.push_back(static_cast<const NoteRest*>(item)->Notes()[0].Diat());
        return steps;
    };
    EXPECT_EQ(graceNotes(1).size(), 3U);
    EXPECT_EQ(graceNotes(1), graceNotes(3));
}

TEST_F(ClipboardTest, AnAppendedScoreStartsAsItDidOnItsOwn) {
    const std::string before = DumpScore(music);
    Music other;
    BuildEmptyScore(other, 4, 3, 768);
    const EditContext building;
    ItemPlacer placer(other, building);
    placer.Add(other.GetSystemStave(), 1, std::make_shared<TimeSignature>(3, 4));
    placer.Add(other.GetStaveAt(0), 1, std::make_shared<KeySignature>(2));
    placer.Add(other.GetStaveAt(1), 1,
               std::make_shared<Clef>(other.GetHouseStyle().ClefStyles().Find(StyleIds::ClefBass)));
    BarEditor(*other.GetStaveAt(1).GetBarAt(2), other.GetMeter(2), building)
        .InsertNoteRest(MakeChord(0, {30}));
    const std::string note = BarText(*other.GetStaveAt(1).GetBarAt(2));
    {
        const ScopedEdit edit(music, u"Append");
        Music fewer;
        BuildEmptyScore(fewer, 3, 1);
        EXPECT_FALSE(AppendScore(music, fewer, edit));
        EXPECT_TRUE(AppendScore(music, other, edit));
    }
    EXPECT_EQ(11, music.GetNumBars());
    EXPECT_EQ(1024, music.GetBarLength(8));
    EXPECT_EQ(768, music.GetBarLength(9));
    EXPECT_EQ(note, Text(1, 10));
    EXPECT_TRUE(music.GetScoreBar(8).IsSectionEnd(kFullScore));
    for (int stave = Music::kSystemStaveNumber; stave < 4; ++stave)
        EXPECT_TRUE(
            music.GetStave(stave).GetBarAt(8)->FindItem(TypeCode::KeySignature, kBarEnd, kBarEnd));
    EXPECT_FALSE(BarOf(0, 8).FindItem(TypeCode::Clef, kBarStart, kBarEnd));
    EXPECT_TRUE(BarOf(1, 8).FindItem(TypeCode::Clef, kBarEnd, kBarEnd));
    music.GetHistory().Undo();
    EXPECT_EQ(before, DumpScore(music));
}

TEST_F(ClipboardTest, AMovedSongIsFollowedByTheSameBreakAsTheOneBeforeIt) {
    const auto addTitle = [&](int bar) {
        music.GetSystemStave().GetBarAt(bar)->AddItem(std::make_shared<SystemTextItem>(
            0, StyledString(u"Song", music.GetHouseStyle().TextStyles().Find(
                                         StyleIds::TextSystemPageAlignedTitle))));
    };
    const auto paste = [&](int from, int to) {
        Select(SelectionRange(-1, from, kBarStart, 3, from + 1, kBarEnd));
        const CopiedMusic copied = Copy();
        const ScopedEdit edit(music, u"Paste");
        EXPECT_TRUE(Paster(music, edit).Paste(copied, {.bar = to}).isPasted);
    };
    addTitle(5);
    music.GetScoreBar(2).SetBreakType(BarBreak::EndOfPage, EditContext());
    music.GetScoreBar(2).SetSectionEnd(true, EditContext());
    paste(7, 3); // music without a title belongs to the song there
    EXPECT_FALSE(music.GetScoreBar(4).IsSectionEnd(kFullScore));
    paste(7, 3);
    EXPECT_TRUE(music.GetScoreBar(4).IsSectionEnd(kFullScore));
    EXPECT_EQ(music.GetScoreBar(4).GetOwnBreak(kFullScore), BarBreak::EndOfPage);
}

} // namespace
