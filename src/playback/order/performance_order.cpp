#include "playback/order/performance_order.h"

#include "playback/order/repeat_walker.h"
#include "score/bars/title_page_bar.h"
#include "score/music.h"
#include "score/playback/playback_data.h"
#include "score/text/page_texts.h"

#include <algorithm>

static int FindNextSong(const Music& music, int bar) {
    do
        ++bar;
    while (bar <= music.GetNumBars() && !BeginsSong(music, bar));
    return bar;
}

int PerformanceOrderEntry::GetLength(const Music& music) const {
    const int length = music.GetBarLength(bar);
    return ResolveBarPosition(end, 0, length) - ResolveBarPosition(start, 0, length);
}

int PerformanceOrderEntry::GetPause(const Music& music) const {
    if (!endsPiece) return 0;
    constexpr uint32_t longest = 1000; // beats
    const uint32_t beats = music.GetPlaybackData().options.GetFineLengthInBeats();
    return static_cast<int>(std::min(beats, longest)) * kQuarterNote;
}

PerformanceOrder::PerformanceOrder(const Music& music, bool followsRepeats, int startBar) {
    Build(music, followsRepeats, startBar);
    std::erase_if(entries_, [&](const auto& entry) { return IsTitlePage(music, entry.bar); });
    for (int i = 0; i < GetCount(); ++i)
        entries_[i].played = i;
}

void PerformanceOrder::Build(const Music& music, bool followsRepeats, int startBar) {
    const int lastBar = music.GetNumBars();
    if (startBar > lastBar) startBar = 0;
    entries_.push_back({0, kBarStart, kBarEnd, 1});
    if (followsRepeats) {
        const std::vector<RepeatSign> signs = FindRepeatSigns(music);
        for (int song = 1; song <= lastBar && !isCutOff_;) {
            const int next = FindNextSong(music, song);
            isCutOff_ = !RepeatWalker(music, signs, song, next).Walk(entries_);
            song = next;
        }
        if (startBar <= 1 || Find(startBar) >= 0) return;
        entries_.resize(1);
        isCutOff_ = false;
    }
    AppendStraight(followsRepeats ? startBar : 1, lastBar);
}

void PerformanceOrder::AppendStraight(int fromBar, int lastBar) {
    for (int bar = fromBar; bar <= lastBar; ++bar)
        entries_.push_back({bar, kBarStart, kBarEnd, 1});
}

PlayPosition PerformanceOrder::GetStart() const {
    return {1, GetCount() > 1 ? entries_[1].bar : 1, 0};
}

int PerformanceOrder::Find(int bar) const {
    const auto found = std::find_if(entries_.begin(), entries_.end(),
                                    [&](const auto& entry) { return entry.bar == bar; });
    return found == entries_.end() ? -1 : static_cast<int>(found - entries_.begin());
}
