/*
 * Walks through the bars in the order in which they are played and gives their items and spans
 * times. AddBars fills a Track and leaves the total time in its end, which Finish then needs to
 * cut late events, close the track and sort it. The system track and the stave tracks go through
 * the same walk, so their bars fall at the same times.
 */
#include "exchange/midi/notation/lsf_timeline.h"

#include "score/music.h"

#include <algorithm>
#include <tuple>

// Events are collected as they come and sorted once.
class LSFTimeline::Track {
public:
    void Add(int32_t time, LSFItem item) { events_.push_back({time, std::move(item)}); }
    std::vector<Message> Finish(int32_t end) {
        // Lines that go on behind the last bar end with it.
        for (Event& event : events_)
            event.time = std::min(event.time, end);
        Add(end, {LSFItem::EndOfTrack, 0, {}});
        // Cutting has to come first, as time decides the order before rank and sub-order. The sort
        // is stable, so events equal in all three stay as they were added, such as a sign and its
        // hidden mark.
        std::ranges::stable_sort(events_, {}, [](const Event& event) {
            return std::tuple(event.time, event.item.rank, event.item.subOrder);
        });
        std::vector<Message> messages;
        messages.reserve(events_.size());
        for (const Event& event : events_)
            messages.push_back({event.time, event.item.GetEvent()});
        return messages;
    }

    int32_t end = 0;

private:
    std::vector<Event> events_;
};

// The staves of an event, as bits.
static LSFItem MakeStaveMask(LSFItem::Type type, size_t staveCount) {
    constexpr size_t kMostStaves = 32;
    LSFItem item(type, 0, {});
    if (type == LSFItem::Brace) item.data.push_back(0); // its kind
    // Three staves give 7, written as 0, 0, 0, 7. In 64 bits the shift by 32 is still defined, so
    // 32 staves or more set all bits of the four bytes.
    const uint64_t mask = (uint64_t{1} << std::min(staveCount, kMostStaves)) - 1;
    for (int shift = 24; shift >= 0; shift -= 8)
        item.data.push_back(static_cast<uint8_t>(mask >> shift));
    return item;
}

template <typename AddBarStart>
void LSFTimeline::AddBars(const LSFStave& stave, Track& track, AddBarStart addBarStart) const {
    int32_t time = 0;
    int number = 0;
    for (const PerformanceOrderEntry& span : order_) {
        const LSFBar& bar = stave.bars[static_cast<size_t>(span.bar)];
        // A bar entered in the middle gets no new barline and no number.
        const bool isWhole = span.start <= 0;
        if (isWhole) {
            if (span.bar > 0) track.Add(time, {LSFItem::BarLine, 0, {bar.barline}});
            addBarStart(time, number++);
        }
        const bool isSetUp = span.bar == 0;
        const bool isFirstOfMusic = &span == order_.data() + 1;
        // The barline and number are already placed, so they stand where the full bar would begin.
        // With an upbeat of one crotchet in 4/4, the notes come 768 later.
        if (isFirstOfMusic) time += lead_.upbeat;
        const int length = isSetUp ? lead_.setUp : music_.GetBarLength(span.bar);
        // This is the time at which position 0 would fall. A bar entered at 512 at time 2000
        // counts from 1488, so position 512 comes to 2000.
        const auto getTime = [&, start = time - std::max<int>(span.start, 0)](int position) {
            return start + std::clamp(position, 0, length);
        };
        // Of a bar that is entered in the middle, what stands before was told.
        const auto isPlayed = [&](int position) {
            // The end is exclusive, except when the bar is played to its end: then what stands at
            // its full length is told too.
            return position >= span.firstNew && (position < span.end || span.end == kBarEnd);
        };
        for (const LSFItem& item : bar.items)
            if (isPlayed(item.position)) track.Add(getTime(item.position), item);
        for (const LSFSpan& line : bar.spans) {
            if (!isPlayed(line.start.position)) continue;
            const int32_t start = getTime(line.start.position);
            track.Add(start, line.start);
            // The end follows from the length alone, even over later bars of the order; Finish
            // cuts it at the end of the track.
            track.Add(start + line.length, line.end);
        }
        time += isSetUp ? lead_.setUp : span.GetTimeToNext(music_);
    }
    track.end = time;
}

std::vector<LSFTimeline::Message> LSFTimeline::MakeSystemTrack() const {
    Track track;
    const size_t count = score_.staves.size();
    track.Add(0, MakeStaveMask(LSFItem::Brace, count));
    AddBars(score_.system, track, [&](int32_t time, int number) {
        // There is no bar 0.
        int shown = number - (lead_.upbeat > 0 ? 1 : 0);
        if (shown <= 0) --shown;
        track.Add(time, {LSFItem::BarNumber, 0, {shown >> 8, shown}});
        track.Add(time, MakeStaveMask(LSFItem::StaveNumber, count));
    });
    return track.Finish(track.end);
}

std::vector<LSFTimeline::Message> LSFTimeline::MakeStaveTrack(const LSFStave& stave) const {
    Track track;
    track.Add(0, {LSFItem::Channel, 0, {stave.channel}});
    AddBars(stave, track, [](int32_t, int) {});
    return track.Finish(track.end);
}
