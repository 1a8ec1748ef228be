/*
 * Writes items, bars and pictures into memory and reads them back, to hold the stored form of a
 * score steady. Tests of single items go through the fixture: Write stores one record with an end
 * mark behind it, and Read creates the item from the stored type, fills it and expects the mark
 * next. Both use the style and picture lists of one score, since items refer to entries of these
 * lists. The tests after them need no fixture and cover beam groups, the order of items, captions,
 * rehearsal marks and the casts between item classes.
 */
#include "score/bars/bar.h"
#include "score/bars/bar_number.h"
#include "score/housestyle/default_house_style.h"
#include "score/housestyle/house_style.h"
#include "score/lines/box_line.h"
#include "score/lines/hairpin.h"
#include "score/lines/repeat_time_line.h"
#include "score/lines/slur.h"
#include "score/lines/trill_line.h"
#include "score/lyrics/lyric_item.h"
#include "score/music.h"
#include "score/music_extras.h"
#include "score/notes/note_rest.h"
#include "score/pictures/graphic.h"
#include "score/signatures/key_signature.h"
#include "score/staves/system_stave.h"
#include "score/stream/score_in_stream.h"
#include "score/stream/score_out_memory.h"
#include "score/stream/score_stream_errors.h"
#include "score/symbols/rehearsal_mark.h"
#include "score/symbols/symbol_item.h"
#include "score/text/system_text_item.h"
#include "support/file_of_version.h"
#include "support/sample_items.h"

#include <gtest/gtest.h>

#include <set>

namespace {

using Bytes = std::vector<uint8_t>;

// Holds the score that items are written from and read into. GoogleTest makes a new one for each
// test, so a test may change the lists freely.
class ItemForms : public testing::Test {
protected:
    ItemForms() {
        FillDefaultHouseStyle(house);
        // Six pixels at a width of three, a picture of two rows, for items that need one to point
        // to.
        graphics.push_back(std::make_unique<GraphicData>(TVArray<GuiColor>(6), 3, 4.0F, 4.0F));
    }

    // The lists must be set before the record is written, because symbols and pictures are stored
    // as places in them. A smaller saveKind gives the form of older files.
    Bytes Write(const Item& item, int saveKind = kCurrentSaveKind) {
        ScoreOutForm form;
        form.saveKind = saveKind;
        ScoreOutMemory out(form);
        out.SetList(ScoreList::Symbols, house.Symbols());
        out.SetList(ScoreList::GraphicData, graphics);
        out.WriteRecord(item);
        out.WriteInt32(kEnd);
        return out.Finish();
    }
    // The type stands in front of the record and is read first, as it decides which class is
    // created. The check of the end mark is an EXPECT, since ASSERT needs a function that returns
    // nothing.
    std::shared_ptr<Item> Read(const Bytes& bytes, bool isOfSystem) {
        ScoreInStream in(bytes);
        in.SetMusic(&music);
        std::shared_ptr<Item> item = CreateStoredItem(in.ReadObjectType(), isOfSystem);
        item->Read(in);
        // A value too many or too few, and everything behind it would be misread.
        EXPECT_EQ(in.ReadInt32(), kEnd);
        return item;
    }

    static constexpr int32_t kEnd = 0x2B0B1E5;
    // Must stay above the two references, which are bound to its parts in the order of
    // declaration.
    Music music;
    HouseStyle& house = music.GetHouseStyle();
    GraphicDataList& graphics = music.GetExtras().graphics;
};

TEST_F(ItemForms, EveryKindSurvivesAFile) {
    std::set<int> kinds{TypeCode::NoteRest}; // chords have tests of their own
    for (const auto& item : SampleItems(house, graphics)) {
        SCOPED_TRACE(item->TypeId());
        kinds.insert(item->TypeId());
        const Bytes stored = Write(*item);
        const std::shared_ptr<Item> read = Read(stored, item->IsSystemObject());
        EXPECT_EQ(read->TypeId(), item->TypeId());
        // Compares bytes instead of fields. A value that Read or Clone forgets changes the second
        // writing, without a list of fields to keep up here.
        EXPECT_TRUE(Write(*read) == stored);
        EXPECT_TRUE(Write(*item->Clone()) == stored);
    }
    // Works both ways: a code that CreateItem knows needs a sample, and a sample needs a code that
    // CreateItem knows. A new kind of item fails here until it has its sample.
    for (int code = 0; code < TypeCode::EndOfBarItems; ++code)
        EXPECT_EQ(kinds.contains(code), CreateItem(code) != nullptr)
            << "support/sample_items.h: " << code;
}

TEST_F(ItemForms, EveryKindSurvivesOlderFiles) {
    // Stops before the current form, which the test above compares in full.
    for (int saveKind = 1; saveKind < kCurrentSaveKind; ++saveKind) {
        for (const auto& item : SampleItems(house, graphics)) {
            // Puts both numbers into one: type 31 in form 2 shows as 312.
            SCOPED_TRACE(item->TypeId() * 10 + saveKind);
            const std::shared_ptr<Item> read = Read(Write(*item, saveKind), item->IsSystemObject());
            // Lyrics take their voices from a style, which isn't stored here.
            if (As<LyricItem>(item)) read->StoreVoices(item->Voices());
            // Only the place in the order of the bar is compared, and not the bytes, which are in
            // an older form here.
            EXPECT_EQ(read->SortKey(), item->SortKey());
        }
    }
}

// Else the picture would be gone with the next save.
TEST_F(ItemForms, FilesWithoutTheirPictureAreDamaged) {
    const Bytes stored = Write(Graphic(graphics[0].get()));
    // Destroys the picture after its place was stored. The file now names a place in an empty
    // list, and reading must throw instead of making an item without a picture.
    graphics.clear();
    EXPECT_THROW(Read(stored, false), ScoreInException);
}

// No int16_t is behind the last one: the next note would be the first one again.
TEST_F(ItemForms, NothingStandsOutsideItsBar) {
    // The ends of the 16 bit range are moved to the nearest end of the bar, so positions from a
    // file stay between kBarStart and kBarEnd.
    EXPECT_EQ(Read(Write(NoteRest(INT16_MAX, 1)), false)->Position(), kBarEnd);
    EXPECT_EQ(Read(Write(NoteRest(INT16_MIN, 1)), false)->Position(), kBarStart);
}

// Edits of one voice would take them along.
TEST_F(ItemForms, SignsOfAllVoicesStayThatInFilesThatNameOne) {
    for (const auto& item : SampleItems(house, graphics)) {
        SCOPED_TRACE(item->TypeId());
        item->StoreVoices(2);
        const std::shared_ptr<Item> read = Read(Write(*item), item->IsSystemObject());
        // Items that belong to a voice keep the 2 that was stored. The others come back with all
        // voices, whatever the file said.
        EXPECT_EQ(read->Voices(), item->IsVoiced() ? 2 : kAllVoices);
    }
}

// Of a later version of the editor.
class UnknownItem : public BarNumber {
public:
    int TypeId() const override { return TypeCode::UnusedItem1; }
    // A sized section tells its length, so a reader that can't make sense of the content can jump
    // over it.
    void Serialize(ScoreOutStream& stream) const override {
        stream.SizedSection([&] { stream.Text(u"Value", u"Unknown"); });
    }
};

TEST_F(ItemForms, BarsLeaveOutWhatTheyDoNotKnow) {
    music.AddBars(1, 2, 1024, EditContext());
    Bar& written = *music.GetSystemStave().GetBarAt(1);
    Bar& read = *music.GetSystemStave().GetBarAt(2);
    // The unknown item stands first on purpose. If its length were misjudged, the bar number
    // behind it would be lost or read wrongly.
    written.AddItem(std::make_shared<UnknownItem>());
    written.AddItem(std::make_shared<BarNumber>(7));
    ScoreOutMemory out;
    out.WriteRecord(written);
    out.WriteInt32(kEnd);
    ScoreInStream in(out.Finish());
    // Takes the type in front of the record, which the bar's own Read doesn't expect.
    in.BeginObject(TypeCode::Bar);
    read.Read(in);
    EXPECT_EQ(in.ReadInt32(), kEnd);
    // An ASSERT, since the next check needs an item at place 0.
    ASSERT_EQ(read.Items().Count(), 1);
    EXPECT_EQ(read.Items().At(0)->TypeId(), TypeCode::BarNumber);
}

// Other programs read them.
TEST_F(ItemForms, ABarIsStoredInTheseBytes) {
    music.AddBars(1, 1, 1024, EditContext());
    Bar& bar = *music.GetSystemStave().GetBarAt(1);
    bar.AddItem(std::make_shared<BoxLine>(int16_t{256}, uint8_t{1}, 512,
                                          house.LineStyles().Find(StyleIds::LineStaffPlain)));
    bar.AddItem(std::make_shared<SymbolItem>(&house.Symbols().At(3), 512));
    ScoreOutMemory out;
    out.SetList(ScoreList::Symbols, house.Symbols());
    out.WriteRecord(bar);
    ScoreInStream in(out.Finish());
    std::string bytes;
    // PeekByte falls below zero at the end of the data. Three characters hold the two digits of a
    // byte and the closing zero, and they are added after each round.
    for (char digits[3]; in.PeekByte() >= 0; bytes += digits)
        std::snprintf(digits, sizeof digits, "%02x", in.ReadUInt8());
    EXPECT_EQ(bytes,
              // Bar: gaps below, makes staves visible, two caches, count
              "050000000000000100000000000000000002"
              // Box: a line and nothing else
              "160100000000000000000000000000011e0000000000000000ff00000000000000000200000000000000"
              "00000000000000000020006c0069006e0065002e00730074006100660066002e0070006c00610069006e"
              "2000000000000000000000000000000000"
              // SymbolItem: the symbol is a place in 16 bits
              "1f02000000000000000000000000000f1e0000000000000000ff00000000000000030000"
              // The end of the items
              "00");
}

// Older editors wrote a rest option between them, and newer ones leave it out in 8.34.
TEST(BeamGroupsForm, HasNoRestOptionInWrittenVersions) {
    constexpr int32_t end = 0x2B0B1E5;
    const BeamGroups groups(7, 8);
    // One version that still has the option and two that don't. The end mark tells if a byte was
    // taken or left by mistake.
    for (const uint32_t version :
         {FileVersion(8, 33), SaveFormatVersion(2), SaveFormatVersion(3)}) {
        SCOPED_TRACE(version);
        FileOfVersion file(version);
        for (const WChar* const text : {u"2,2,3", u"", u"", u"", u""})
            file.WriteString(text);
        // The only difference between the three files. Everything around it is written alike and
        // in the order in which it is read.
        if (version == FileVersion(8, 33)) file.WriteBool(true);
        file.WriteBool(false);
        file.WriteBool(true);
        file.WriteInt32(groups.Top());
        file.WriteInt32(groups.Bottom());
        for (int level = 0; level < BeamGroups::kLevels; ++level)
            file.WriteInt32(0);
        file.WriteInt16(0);
        file.SizedSection([&] { file.WriteInt16(0); }); // two options
        file.WriteInt32(end);
        ScoreInStream in(file.Finish());
        BeamGroups read;
        read.Read(in);
        EXPECT_EQ(read.BarLength(), groups.BarLength());
        EXPECT_EQ(in.ReadInt32(), end);
    }
}

TEST(GraphicData, IsStoredFromTheBottomUp) {
    TVArray<GuiColor> pixels(2);
    pixels[0] = 0xFF0000;
    pixels[1] = 0x0000FF;
    // With a width of one each pixel is a row of its own, so the order of the rows can be seen in
    // the two numbers.
    const GraphicData picture(pixels, 1, 4, 4);
    const auto readBack = [](Bytes bytes) {
        ScoreInStream in(std::move(bytes));
        GraphicData read;
        in.Record(u"", read);
        return read.GetBits()[0];
    };
    ScoreOutMemory file;
    file.Record(u"", picture);
    const Bytes stored = file.Finish();
    ScoreInStream in(stored);
    // Reads the record by hand to see the rows as stored, without Read turning them round again.
    in.BeginObject(picture.TypeId());
    std::vector<int32_t> rows;
    in.Int32Array(u"", rows);
    EXPECT_EQ(rows, (std::vector<int32_t>{0x0000FF, 0xFF0000}));
    // Reading turns the rows back, and the upper pixel is first again.
    EXPECT_EQ(readBack(stored), pixels[0]);
}

// Damaged files bring items to places that no bar has.
TEST(ItemOrder, FollowsAnyPlace) {
    // In rising order, with places beyond both ends of a bar. Each key must be strictly greater
    // than the one before, so negative places may not wrap round to the end.
    constexpr int16_t places[] = {INT16_MIN, kBarStart, 0, 256, kBarEnd, INT16_MAX};
    for (size_t i = 1; i < std::size(places); ++i)
        EXPECT_LT(KeySignature(0, true, places[i - 1]).SortKey(),
                  KeySignature(0, true, places[i]).SortKey());
}

TEST(RepeatTimeLine, CaptionsNamePasses) {
    // A range includes what lies between its ends, so "1.-3." gives 1, 2 and 3. One that runs
    // backwards gives nothing, as does a caption without numbers.
    const struct {
        const WChar* caption;
        std::vector<int> passes;
    } cases[] = {{u"2.", {2}},           {u"1.-3.", {1, 2, 3}}, {u"1, 2.", {1, 2}}, {u"12.", {2}},
                 {u"1st & 2nd", {1, 2}}, {u"Fine", {}},         {u"3-1", {}}};
    for (const auto& row : cases)
        EXPECT_EQ(ParseEndingNumbers(row.caption), row.passes);
}

TEST(RehearsalMark, CountsOn) {
    // The count starts at 0, so 25 is Z. With repeated letters 52 is 2 * 26 and begins the third
    // round, AAA. With numbers 53 is 2 * 26 + 1, which makes B2. Bar numbers ignore the count and
    // show the bar, 17, and an unknown style gives no text.
    const struct {
        int32_t style;
        int32_t number;
        const WChar* text;
    } cases[] = {{RepeatedLetters, 25, u"Z"},
                 {RepeatedLetters, 52, u"AAA"},
                 {LettersWithNumbers, 26, u"A1"},
                 {LettersWithNumbers, 53, u"B2"},
                 {Numbers, 0, u"1"},
                 {BarNumbers, 5, u"17"},
                 {-1, 0, u""}};
    for (const auto& row : cases)
        EXPECT_TRUE(FormatMark(row.style, 17, row.number) == row.text);
    // One letter more for every 26 marks would make over 82 million letters here, so the length
    // has to have a limit.
    EXPECT_LT(FormatMark(RepeatedLetters, 17, INT32_MAX).Length(), 100);
}

// Compares the addresses from As and dynamic_cast for each class in the list, also where both must
// be null. The fold stops at the first class that differs.
template <typename... Kinds>
void ExpectSameAsCasts(Item& item) {
    EXPECT_TRUE(((As<Kinds>(item) == dynamic_cast<Kinds*>(&item)) && ...));
}

TEST(ItemKinds, AnItemIsTakenForWhatItsClassIs) {
    for (int code = 0; code < TypeCode::EndOfBarItems; ++code) {
        const std::shared_ptr<Item> item = CreateItem(code);
        // Some codes have no class, and CreateItem returns null for them.
        if (!item) continue;
        SCOPED_TRACE(item->TypeId());
        // A class that an item is derived from counts as well as its own, just as with
        // dynamic_cast. A new class has to be added to this list to be checked.
        ExpectSameAsCasts<ArpeggioLine, BarNumber, BarRest, BeamLine, BoxLine, Clef, CrescendoLine,
                          DiminuendoLine, GlissandoLine, Graphic, GuitarFrame, Hairpin, HighLight,
                          KeySignature, Line, LyricItem, NoteRest, OctavaLine, PedalLine,
                          RehearsalMark, RepeatTimeLine, RhythmItem, RitardLine, Slur,
                          SpecialBarline, StaveTypeChange, SymbolItem, SystemSymbolItem,
                          SystemTextItem, Text, TimeSignature, Transposition, TrillLine, Tuplet>(
            *item);
    }
    // Typed as a pointer to an item, so that As is called in its form for pointers. Null has to
    // come back as null.
    const Item* const none = nullptr;
    EXPECT_EQ(As<NoteRest>(none), nullptr);
}

} // namespace
