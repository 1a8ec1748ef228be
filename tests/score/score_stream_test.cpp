/*
 * Checks that what is written to a score stream comes back the same, in the binary form and in the
 * text form, and that the binary layout stays as it is. Sample holds the test data; Write puts it
 * in a list with a number behind it, Read takes both out in the same order, and Describe turns a
 * Sample into text for comparison. Other tests look at single bytes, at sections with unknown
 * content, at values kept per part, and at files that are too new or damaged.
 */
#include "core/tree/tree_node.h"
#include "score/items/type_codes.h"
#include "score/stream/part_map_stream.h"
#include "score/stream/score_out_memory.h"
#include "score/stream/score_stream_errors.h"
#include "support/damage.h"

#include <gtest/gtest.h>

namespace {

// A record with a value of every kind.
class Sample {
public:
    int TypeId() const { return TypeCode::Note; }
    void Serialize(ScoreOutStream& stream) const { Fields(stream, *this); }
    void Read(ScoreInStream& stream) { Fields(stream, *this); }

    bool flag = false;
    int8_t tiny = 0;
    uint16_t word = 0;
    int32_t number = 0;
    uint32_t colour = 0;
    int64_t time = 0;
    float factor = 0;
    String text;
    int16_t x = 0, y = 0;
    std::vector<int16_t> shorts;
    std::vector<int32_t> longs;
    PartMap<int16_t> dx;
    PartMap<std::vector<int32_t>> staves;
    std::vector<std::unique_ptr<Sample>> children;

private:
    // One list of fields serves both directions, so writing and reading can't get out of step.
    // Self is const Sample when Serialize calls it and Sample when Read does. The order of the
    // calls is the order in the stream; a new field has to be added here, and to MakeSample if the
    // tests are to see it with a value.
    template <typename Stream, typename Self>
    static void Fields(Stream& stream, Self& self) {
        stream.Bool(u"Flag", self.flag);
        stream.Int8(u"Tiny", self.tiny);
        stream.UInt16(u"Word", self.word);
        stream.Int32(u"Number", self.number);
        stream.UInt32(u"Colour", self.colour);
        stream.Int64(u"Time", self.time);
        stream.Float(u"Factor", self.factor);
        stream.Text(u"Text", self.text);
        stream.Point16(u"Point", self.x, self.y);
        stream.SizedSection([&] {
            stream.Int16Array(u"Shorts", self.shorts);
            stream.Int32Array(u"Longs", self.longs);
            stream.PerPart(u"Dx", self.dx);
            stream.PerPart(u"Staves", self.staves);
            stream.Records(u"Children", self.children);
        });
    }
};

Sample MakeSample() {
    Sample sample;
    sample.flag = true;
    // The values sit near the limits of their types or outside the next smaller one: 65535 fills
    // the 16 bits, and -5'000'000'000 doesn't fit into 32.
    sample.tiny = -100;
    sample.word = 65535;
    sample.number = -123456;
    sample.colour = 0xFFC0C0C0;
    sample.time = -5'000'000'000;
    sample.factor = 1.5f;
    sample.text = u"Say \"hi\" \\B\\é漢 {x}\n}";
    sample.x = -48;
    sample.y = 300;
    sample.shorts = {1, -2, 3};
    sample.longs = {100000};
    sample.dx.Set(PartSelection(), 7);
    sample.dx.Set(PartSelection(3), -8);
    sample.dx.Set(PartSelection(5), 9);
    sample.staves.Set(PartSelection(3), {0, 2});
    return sample;
}

// Sample has no comparison of its own, so two of them are compared through their text form. The
// bytes of that form are taken as WChar, two bytes each, hence the division by 2.
String Describe(const Sample& sample) {
    ScoreOutForm form;
    form.text = true;
    ScoreOutMemory out(form);
    out.WriteRecord(sample);
    const std::vector<uint8_t> bytes = out.Finish();
    return String(reinterpret_cast<const WChar*>(bytes.data()), static_cast<int>(bytes.size() / 2));
}

std::vector<uint8_t> Write(const Sample& sample, const ScoreOutForm& form = {}) {
    ScoreOutMemory out(form);
    out.BeginList(u"Root", 2);
    out.Record(u"Sample", sample);
    // The number behind the record shows whether reading it stopped at the right place: if Read
    // took a byte too few or too many, 42 would not come back.
    out.Int32(u"After", 42);
    out.EndList();
    return out.Finish();
}

Sample Read(ScoreInStream& in) {
    Sample sample;
    in.BeginUnnamedList();
    in.Record(u"Sample", sample);
    int32_t after = 0;
    in.Int32(u"After", after);
    EXPECT_EQ(after, 42);
    return sample;
}

TEST(ScoreStream, ReturnsEveryValue) {
    Sample sample = MakeSample();
    sample.children.push_back(std::make_unique<Sample>(MakeSample()));
    sample.children.push_back(nullptr); // left out, and not counted
    sample.children.push_back(std::make_unique<Sample>());
    // Index 2 is the empty Sample, as the null pointer still takes index 1 in the vector. Each ten
    // letters a become one b, which leaves a text of 10,000 letters.
    sample.children[2]->text = String(u'a', 100'000).Replace(u"aaaaaaaaaa", u"b");
    const String expected = Describe(sample);

    ScoreInStream typed(Write(sample));
    EXPECT_TRUE(Describe(Read(typed)) == expected);

    ScoreInForm allowText;
    allowText.allowText = true;
    ScoreOutForm text;
    text.text = true;
    std::vector<uint8_t> file = Write(sample, text);
    // Without allowText the text form is refused by the constructor, before anything is read from
    // it.
    EXPECT_THROW(ScoreInStream{file}, ScoreInException);
    ScoreInStream tree(file, allowText);
    EXPECT_TRUE(Describe(Read(tree)) == expected);
}

TEST(ScoreStream, HasTheHeaderOfAScoreFile) {
    const std::vector<uint8_t> file = Write(MakeSample());
    const auto minor = static_cast<uint8_t>(SaveFormatVersion(kCurrentSaveKind));
    const std::vector<uint8_t> expected = {0x0F, 'V', 'E', 'L', 'L', 'O', 'M',
                                           'A',  'R', 0,   0,   27,  0,   minor};
    EXPECT_EQ(std::vector<uint8_t>(file.begin(), file.begin() + 14), expected);
    // Puts four bytes together with the highest first, so the bytes 0, 0, 1, 2 give 258.
    const auto word = [&](size_t at) {
        return uint32_t{file[at]} << 24 | uint32_t{file[at + 1]} << 16 | file[at + 2] << 8 |
               file[at + 3];
    };
    // Bytes 14 to 17 hold the sum of all bytes from 18 to the end. The sum starts behind its own
    // place, so storing it doesn't change it.
    uint32_t sum = 0;
    for (size_t i = 18; i < file.size(); ++i)
        sum += file[i];
    EXPECT_EQ(word(14), sum);
    EXPECT_EQ(word(18), 0x3Au);
}

TEST(ScoreStream, SkipsWhatLaterVersionsAdd) {
    ScoreOutMemory out;
    out.SizedSection([&] {
        out.Int8(u"Known", 5);
        // The reader below asks for Known alone. Leaving the outer section has to take it past
        // this text and the empty section too, or After would be read from the middle of them.
        out.SizedSection([&] { out.Text(u"New", String(u'x', 300)); });
        out.SizedSection([&] {});
    });
    out.Int8(u"After", 6);

    ScoreInStream in(out.Finish());
    int8_t known = 0, after = 0;
    in.SizedSection([&] { in.Int8(u"Known", known); });
    in.Int8(u"After", after);
    EXPECT_EQ(known, 5);
    EXPECT_EQ(after, 6);
}

TEST(ScoreStream, WritesLengthsInSevenBitGroups) {
    // Each byte carries seven bits of the length, lowest group first, moved up by one; bit 0 says
    // that another byte follows. 127 is 127 * 2 = 0xFE in one byte. 300 is 2 * 128 + 44, so the
    // first byte is 44 * 2 + 1 = 0x59 and the second 2 * 2 = 0x04.
    const std::pair<uint32_t, std::vector<uint8_t>> cases[] = {
        {0, {0}}, {127, {0xFE}}, {128, {0x01, 0x02}}, {300, {0x59, 0x04}}};
    for (const auto& [length, bytes] : cases) {
        ScoreOutMemory out;
        out.SizedSection([&] {
            for (uint32_t i = 0; i < length; ++i)
                out.WriteUInt8(0);
        });
        ScoreInStream in(out.Finish());
        for (uint8_t byte : bytes)
            EXPECT_EQ(in.ReadUInt8(), byte) << length;
    }
}

TEST(ScoreStream, KeepsThePartsThatAreAskedFor) {
    const Sample sample = MakeSample();
    ScoreOutForm form;
    form.leftOutParts = {5};
    ScoreInStream some(Write(sample, form));
    const Sample without = Read(some);
    EXPECT_TRUE(without.dx.HasOverride(3));
    EXPECT_FALSE(without.dx.HasOverride(5));

    // One part written as a score of its own: what it shows becomes the default.
    ScoreOutMemory part;
    // Part 3 has the override -8, and that is what must arrive as the default, with no overrides
    // beside it.
    part.SetCurrentPartId(3);
    part.PerPart(u"Dx", sample.dx);
    ScoreInStream in(part.Finish());
    PartMap<int16_t> dx;
    in.PerPart(u"Dx", dx);
    EXPECT_EQ(dx.Default(), -8);
    EXPECT_TRUE(dx.Overrides().empty());

    // Music from another score: parts are renumbered, unknown ones dropped.
    ScoreInStream pasted(Write(sample));
    // Part 3 becomes 12. Part 5 has no entry, so its value 9 is dropped and one override is left.
    const ScoreInStream::PartIdMap parts = {{3, 12}};
    pasted.SetPartIdMap(&parts);
    const Sample moved = Read(pasted);
    EXPECT_EQ(moved.dx.Get(12), -8);
    EXPECT_EQ(moved.dx.Overrides().size(), 1u);
}

TEST(ScoreStream, KeepsDefaultsThatATreeLacks) {
    // The number of the root node gives the version: 10080034 is read as 8 and 34.
    auto root = std::make_unique<TreeNode>(u"VmfFileVersion", 10080034);
    root->AddChild(u"Here", 3);
    ScoreInStream in(std::move(root));
    EXPECT_EQ(in.GetFileVersion(), FileVersion(8, 34));
    // The variables start with values of their own. A key that the tree has replaces the value,
    // and a key that it lacks leaves it alone, so missing stays 2.
    int here = 1, missing = 2;
    in.Int16(u"Here", here);
    in.Int16(u"Missing", missing);
    EXPECT_EQ(here, 3);
    EXPECT_EQ(missing, 2);
    EXPECT_FALSE(in.HasKey(u"Missing"));
    EXPECT_THROW(ScoreInStream(std::make_unique<TreeNode>(u"VmfFileVersion", 20000000)),
                 ScoreInVersionTooNewException);
}

TEST(ScoreStream, RefusesNewerVersions) {
    std::vector<uint8_t> file = Write(MakeSample());
    // Byte 11 is the 27 that the header test expects. With 28 the file is still accepted, as
    // version 27, 21; 29 is the first value refused here.
    file[11] = 28;
    EXPECT_EQ(ScoreInStream(file).GetFileVersion(), FileVersion(27, 21));
    file[11] = 29;
    EXPECT_THROW(ScoreInStream{file}, ScoreInVersionTooNewException);
}

// Whatever happens to a file, reading it ends in a record or in a message.
TEST(ScoreStream, SurvivesDamage) {
    Sample sample = MakeSample();
    // Twenty children make the file longer and give damage more nested records and lengths to hit.
    for (int i = 0; i < 20; ++i)
        sample.children.push_back(std::make_unique<Sample>(MakeSample()));
    const int refused = ReadDamaged(Write(sample), 1500, [](ScoreInStream& in) {
        Sample read;
        in.BeginUnnamedList();
        in.Record(u"Sample", read);
    });
    EXPECT_GT(refused, 1500);
}

} // namespace
