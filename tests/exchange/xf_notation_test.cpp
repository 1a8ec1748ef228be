/*
 * Turns small sketched scores into the items of the XF notation and compares them with values
 * worked out by hand. LSFConverter describes the bars as written, with positions inside a bar;
 * LSFTimeline then follows the entries of a PerformanceOrder and makes timed messages, so a
 * repeated bar is converted once but told twice. Some tests stop at the converter's items and
 * others go on to the messages of a stave's track. Lines, barlines and signatures must be in the
 * music before the order is made and the conversion runs.
 */
#include "exchange/midi/notation/lsf_converter.h"
#include "exchange/midi/notation/lsf_timeline.h"

#include "score/lines/glissando_line.h"
#include "score/lines/hairpin.h"
#include "score/lines/line_kinds.h"
#include "score/lines/slur.h"
#include "score/signatures/special_barline.h"
#include "score/staves/stave_units.h"
#include "score/staves/system_stave.h"
#include "score/text/score_text_source.h"
#include "score/text/styled_string_parser.h"
#include "score/text/system_text_item.h"
#include "support/score_sketch.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace {

// What is told about the notes of the first stave's first bar: heads as their lengths, keys and
// accidentals; stems as number of notes, direction and flags (whole, left, right).
std::string NotesIn(const Music& music) {
    // Asking for two bars is enough to reach bar 1, since bar 0 counts as well. The bar is kept by
    // value because the converted score is gone after this statement.
    LSFBar bar = LSFConverter(music, 0).Convert(2).staves[0].bars[1];
    // Items that are equal in position, rank and subOrder keep the order in which the converter
    // made them, so the sort adds no chance to the text.
    std::ranges::stable_sort(bar.items, {}, [](const LSFItem& item) {
        return std::tuple(item.position, item.rank, item.subOrder);
    });
    constexpr std::pair<LSFItem::Type, const char*> kNames[] = {{LSFItem::Stem, "stem"},
                                                                {LSFItem::Head, "head"},
                                                                {LSFItem::HeadDot, "dot"},
                                                                {LSFItem::Tie, "tie"},
                                                                {LSFItem::Rest, "rest"},
                                                                {LSFItem::PerformanceInfo, "mark"},
                                                                {LSFItem::DecorationNote, "grace"},
                                                                {LSFItem::Tremolo, "tremolo"},
                                                                {LSFItem::Attribute, "attribute"}};
    std::string text;
    int position = -1;
    for (const LSFItem& item : bar.items) {
        const auto* const name =
            std::ranges::find(kNames, item.type, &std::pair<LSFItem::Type, const char*>::first);
        // Kinds without a name in the table are left out, so a case doesn't have to list them.
        if (name == std::end(kNames)) continue;
        // The position is written once for a group of items. Starting from -1 lets the first item
        // open a group even at position 0.
        if (item.position != position)
            text += (text.empty() ? "" : " | ") + std::to_string(position = item.position) + ":";
        text += std::string(" ") + name->second;
        // Bytes are shown as signed numbers, so 255 reads -1, as in the stem of the semibreve
        // below.
        for (const uint8_t number : item.data)
            text += "," + std::to_string(static_cast<int8_t>(number));
    }
    return text;
}

} // namespace

TEST(XFNotation, TellsHowNotesLook) {
    // A crotchet is 256 long. In the first case the dotted one lasts 384 and the quavers 128 each,
    // which gives the positions 384, 512, 640 and 768. The first c# has 5 for its accidental,
    // while the second has 1 like the natural notes, since the sharp still holds in the bar.
    const std::pair<const char*, const char*> cases[] = {
        // A dotted crotchet on its own flag, quavers under a beam.
        {"c#5/4. c#5/8 d4/8 e4/8 r/4",
         "0: stem,1,2,0,0,0 head,4,73,5,0 dot,1 | 384: stem,1,2,1,0,0 head,5,73,1,0 | "
         "512: stem,1,1,0,0,1 head,5,62,1,0 | 640: stem,1,1,0,1,0 head,5,64,1,0 | 768: rest,4,0"},
        // The highest note comes first; ties go up and down.
        {"f4+a4/2~ f4+a4/2!1", "0: stem,2,1,0,0,0 head,3,69,1,0 tie,1 head,3,65,1,0 tie,2 | "
                               "512: stem,2,1,0,0,0 mark,0 head,3,69,1,0 head,3,65,1,0"},
        // The semiquaver after a dotted quaver has a short beam of its own.
        {"b4/8.= b4/16- r/4 b4/2*",
         "0: stem,1,2,0,0,1 head,5,71,1,0 dot,1 | 192: stem,1,2,0,2,0 head,6,71,1,0 | "
         "256: rest,4,0 | 512: stem,1,2,0,0,0 tremolo,0,2,0 head,3,71,1,0"},
        {"g:d5/16/ c5/1",
         "0: grace,1,1 stem,1,1,2,0,0 head,6,74,1,0 grace,2,1 stem,1,2,-1,0,0 head,2,72,1,0"},
    };
    for (const auto& [notes, expected] : cases) {
        // A new sketch for each case, so that no notes or accidentals carry over from the one
        // before.
        ScoreSketch sketch;
        sketch.Write(0, 1, 1, notes);
        EXPECT_EQ(NotesIn(sketch.music), expected) << notes;
    }
}

TEST(XFNotation, FollowsThePlayedOrder) {
    ScoreSketch sketch;
    sketch.Write(0, 1, 1, "c5/4 d5/4 e5/4 f5/4");
    sketch.Write(0, 2, 1, "g5/1");
    Music& music = sketch.music;
    const LineStyle* const octave =
        music.GetHouseStyle().LineStyles().Find(StyleIds::LineStaffOctavaPlus8);
    Bar& bar = *music.GetStaveAt(0).GetBarAt(1);
    // Covers the second half of bar 1, so the keys of e5 and f5 are told an octave higher: 76
    // becomes 88 and 77 becomes 89.
    bar.AddItem(std::make_shared<OctavaLine>(512, 1, 512, const_cast<LineStyle*>(octave)));
    // Runs from the second note to the end of the bar, as 256 and 768 make 1024.
    bar.AddItem(std::make_shared<Slur>(256, 1, 1024 - 256));
    music.GetSystemStave().GetBarAt(1)->AddItem(
        std::make_shared<SpecialBarline>(BarlineType::EndRepeat, kBarEnd));
    music.GetSystemStave().GetBarAt(2)->AddItem(
        std::make_shared<SpecialBarline>(BarlineType::Final, kBarEnd));

    // Made after the repeat is in, because its entries tell the timeline which bars to go through
    // and how often.
    const PerformanceOrder order(music, true);
    const LSFScore score = LSFConverter(music, 0).Convert(3);
    // The music begins behind 1024 units of setting up. Bar 1 therefore runs from 1024 and again
    // from 2048, and bar 2 starts at 3072.
    const LSFTimeline timeline(score, music, order.Entries(), {.setUp = 1024, .upbeat = 0});
    std::string heads;
    std::string lines;
    for (const LSFTimeline::Message& message : timeline.MakeStaveTrack(score.staves[0])) {
        // Byte 6 tells the kind of message. For a head, byte 8 is its key.
        const auto code = static_cast<uint8_t>(message.bytes[6]);
        if (code == 0x31)
            heads += std::to_string(message.time) + ":" + std::to_string(message.bytes[8]) + " ";
        // Byte 8 is 1 at a beginning and 2 at an end. Byte 9 tells the two lines apart: 1 for the
        // slur, 13 for the octave line.
        if (code == 0x42) // a slur begins or ends
            lines += std::to_string(message.time) + ":" + std::to_string(message.bytes[8]) + "," +
                     std::to_string(message.bytes[9]) + " ";
    }
    EXPECT_EQ(heads, "1024:72 1280:74 1536:88 1792:89 2048:72 2304:74 2560:88 2816:89 3072:79 ");
    // Both lines end with the first pass at 2048 and are begun anew in the second, 1024 later than
    // before.
    EXPECT_EQ(lines, "1280:1,1 1536:1,13 2048:2,1 2048:2,13 "
                     "2304:1,1 2560:1,13 3072:2,1 3072:2,13 ");
}

// The key holds before the music begins.
TEST(XFNotation, TellsTheKeyAtTheStart) {
    ScoreSketch sketch;
    sketch.Write(0, 1, 1, "c5/1");
    // The signature is put at the end of bar 0, ahead of the first bar of music, but has to be
    // told at position 0.
    sketch.music.GetSystemStave().GetBarAt(0)->AddItem(
        std::make_shared<KeySignature>(2, true, kBarEnd));
    const LSFScore score = LSFConverter(sketch.music, 0).Convert(2);
    const auto& items = score.system.bars[0].items;
    const auto key = std::ranges::find(items, LSFItem::KeySignature, &LSFItem::type);
    ASSERT_NE(key, items.end());
    EXPECT_EQ(key->position, 0);
}

// Words stand before a bar's first note, lines behind its last one, and some go on after the music.
TEST(XFNotation, StaysWithinTheMusic) {
    ScoreSketch sketch;
    sketch.Write(0, 1, 1, "c5/1");
    Music& music = sketch.music;
    const HouseStyle& house = music.GetHouseStyle();
    Bar& bar = *music.GetStaveAt(0).GetBarAt(1);
    const StyledString words(u"C"_s, house.TextStyles().Find(StyleIds::TextStaffTechnique),
                             &music.GetTextSource());
    bar.AddItem(std::make_shared<Text>(kBarStart, words, kAllVoices));
    // Starts at the end of the bar and is 256 long, so by itself it would go from 2048 to 2304.
    // Both of its messages are held at 2048, where the track ends.
    bar.AddItem(std::make_shared<PedalLine>(kBarEnd, 1, 256,
                                            house.LineStyles().Find(StyleIds::LineStaffPedal)));
    const PerformanceOrder order(music, true);
    const LSFScore score = LSFConverter(music, 0).Convert(2);
    // The order is cut to its first two entries, which matches the two bars asked of the
    // converter.
    const LSFTimeline timeline(score, music, {order.Entries().data(), 2}, {.setUp = 1024});
    std::string times;
    for (const LSFTimeline::Message& message : timeline.MakeStaveTrack(score.staves[0])) {
        // The message that ends the track is too short to have a byte 6, so the size is looked at
        // before the code is read.
        const bool isOwn = message.bytes.size() > 6;
        const int code = isOwn ? static_cast<uint8_t>(message.bytes[6]) : 0;
        if (code == 0x51) times += "text " + std::to_string(message.time) + " ";
        if (code == 0x45) times += "pedal " + std::to_string(message.time) + " ";
        if (!isOwn) times += "end " + std::to_string(message.time);
    }
    EXPECT_EQ(times, "text 1024 pedal 2048 pedal 2048 end 2048");
}

// Marks that the format can't write count crotchets. Brackets around a mark go with it.
TEST(XFNotation, TellsTempiAsNumbers) {
    // The double-dotted crotchet is worth 1.75 crotchets, so 40 of them make 70 crotchets. The
    // dotted minim can be written as it is and keeps its 40. The beats fill the last two bytes.
    const struct {
        const WChar* note;
        const WChar* beats;
        std::vector<uint8_t> tempo; // note value, dots, beats
    } cases[] = {{u"q", u"90", {4, 0, 0, 90}},
                 {u"h.", u"40", {3, 1, 0, 40}},
                 {u"q..", u"40", {4, 0, 0, 70}},
                 {u"W", u"30", {1, 0, 0, 30}}};
    for (const auto& each : cases) {
        ScoreSketch sketch;
        Music& music = sketch.music;
        sketch.Write(0, 1, 1, "c5/1");
        const HouseStyle& house = music.GetHouseStyle();
        // The order of these steps matters: the bracket comes in the style's own font, the note's
        // letter in the music font, and the rest after a change back. Without the font codes the q
        // would be a plain letter and not a note.
        StyledString mark(String(u"("), house.TextStyles().Find(StyleIds::TextSystemMetronome),
                          &music.GetTextSource());
        mark.AppendFontCodes(music.GetTextSource().GetMusicTextFont());
        mark.AppendText(each.note);
        mark.AppendStyleChange(DefaultFontChange());
        mark.AppendText(String(u" = ") + each.beats + u")");
        music.GetSystemStave().GetBarAt(1)->AddItem(
            std::make_shared<SystemTextItem>(int16_t{0}, mark));
        const LSFScore score = LSFConverter(music, 0).Convert(2);
        const auto& items = score.system.bars[1].items;
        const auto tempo = std::ranges::find(items, LSFItem::TempoMark, &LSFItem::type);
        ASSERT_NE(tempo, items.end());
        EXPECT_EQ(tempo->data, each.tempo);
        // The whole mark goes into the tempo, so nothing of it, brackets included, may turn up as
        // words on the stave.
        for (const LSFItem& item : score.staves[0].bars[1].items)
            EXPECT_NE(item.type, LSFItem::TextItem);
    }
}

// From a rest to a note: the line itself says where it begins.
TEST(XFNotation, GlissandiFromRestsBeginWhereTheirLineDoes) {
    ScoreSketch sketch;
    sketch.Write(0, 1, 1, "r/2 c6/2");
    Bar& bar = *sketch.music.GetStaveAt(0).GetBarAt(1);
    LineStyle* const style =
        sketch.music.GetHouseStyle().LineStyles().Find(StyleIds::LineStaffGlissStraight);
    auto line = std::make_shared<GlissandoLine>(0, 1, 512, style);
    // The middle line is b4, key 71. One space down is two steps, over 69 to 67, which is the
    // start expected below; the end is the key of c6, 84. The rest has no key that could serve as
    // a start.
    line->SetDy(-kSpace, bar.Context(EditContext())); // the G below the middle line
    bar.AddItem(line);
    const LSFScore score = LSFConverter(sketch.music, 0).Convert(2);
    const auto& spans = score.staves[0].bars[1].spans;
    ASSERT_EQ(spans.size(), 1U);
    EXPECT_EQ(spans[0].start.data[2], 67);
    EXPECT_EQ(spans[0].start.data[3], 84);
}
