/*
 * Checks how MIDI events are filled, sorted and stored: the data bytes that the setters leave in
 * an event, the order of events that share a time, and the records that an EventBlock accepts and
 * hands back one after another.
 */
#include "score/signatures/meter.h"
#include "sounds/event_block.h"

#include <gtest/gtest.h>

namespace {

using Bytes = std::vector<uint8_t>;

MIDIEvent At(int time, int status, int velocity) {
    return MIDIEvent(time, 0, PackMessage(status, 60, velocity));
}

} // namespace

TEST(MIDIEvents, MetaEventsHoldTheBytesOfMidiFiles) {
    MIDIEvent event;
    event.SetTempo(500000);
    // 500000 is 0x07a120, stored in three bytes with the highest first.
    EXPECT_EQ(event.data, (Bytes{0x07, 0xa1, 0x20}));
    event.SetTimeCode(0x0123456789abcdef);
    EXPECT_EQ(event.data, (Bytes{0x01, 0x23, 0x45, 0x67, 0x89, 0xab, 0xcd, 0xef}));
    event.SetTimeSignature({6, 8, {}});
    // The denominator 8 is stored as its power of two, 3; 36 MIDI clocks, at 24 to a crotchet,
    // make a dotted crotchet.
    EXPECT_EQ(event.data, (Bytes{6, 3, 36, 8}));
    event.SetText(MetaType::Lyric, String(u"abc"), 0);
    EXPECT_EQ(event.data, (Bytes{'a', 'b', 'c'}));
}

TEST(MIDIEvents, NotesEndBeforeOthersBeginAtOneTime) {
    std::vector<MIDIEvent> events{At(256, kNoteOn, 90), At(256, kControlChange, 0),
                                  At(0, kNoteOn, 80), At(256, kNoteOn, 0)};
    SortEvents(events);
    std::vector<ShortMessage> order;
    for (const MIDIEvent& event : events)
        order.push_back(event.message);
    // At 256 the note-on with velocity 0 comes first because it ends a note; the other two stay in
    // the order they were given.
    EXPECT_EQ(order, (std::vector<ShortMessage>{
                         PackMessage(kNoteOn, 60, 80), PackMessage(kNoteOn, 60, 0),
                         PackMessage(kNoteOn, 60, 90), PackMessage(kControlChange, 60, 0)}));
}

TEST(MIDIEvents, BlocksTakeWhatOutputsPlay) {
    EventBlock block;
    MIDIEvent lyric;
    lyric.SetText(MetaType::Lyric, String(u"la"), 0);
    EXPECT_FALSE(block.AppendEvent(lyric, 0));

    MIDIEvent meter;
    meter.SetTimeSignature({6, 8, {}});
    MIDIEvent exclusive;
    exclusive.SetSystemExclusive(false, {0x7e, 0x7f, 0x09, 0x01, 0xf7});
    EXPECT_TRUE(block.AppendEvent(meter, 0));
    EXPECT_TRUE(block.AppendEvent(exclusive, 96));

    // The refused lyric has left no record, so the meter is the first.
    EXPECT_EQ(block.GetCurrent()->value, 384);
    block.MoveOn();
    const EventBlock::Record& record = *block.GetCurrent();
    EXPECT_EQ(record.delta, 96);
    EXPECT_EQ(Bytes(block.GetData(record), block.GetData(record) + record.dataLength),
              exclusive.data);
    block.MoveOn();
    EXPECT_EQ(block.GetCurrent(), nullptr);
}
