/*
 * Lays out the order in which bars are played. The score is split into songs, a RepeatWalker
 * appends the entries of each, and title pages are then removed and the rest numbered. Entry 0 is
 * always put in first, so the music starts at index 1. If repeats are not followed, or the order
 * misses the bar asked for, the bars are simply listed in a row.
 */
#include "playback/order/performance_order.h"

#include "playback/order/repeat_walker.h"
#include "score/bars/songs.h"
#include "score/bars/title_page_bar.h"
#include "score/music.h"
#include "score/playback/playback_data.h"

#include <algorithm>

namespace {

// What has to stand where the instruction leads; None for all others.
RepeatBehaviour GetAim(const RepeatSign& sign) {
    using enum RepeatBehaviour;
    if (sign.behaviour == DaCapoAlFine) return Fine;
    // A da capo needs no sign to go back to, so what has to exist is the place where it leaves for
    // the coda.
    if (sign.behaviour == DaCapoAlCoda) return ToCoda;
    return sign.behaviour == DalSegnoAlFine || sign.behaviour == DalSegnoAlCoda ? Segno : None;
}

// A trio can have a heading of its own: its "D.C. al Fine" leads to the Fine of the minuet, to which
// nothing else does.
bool GoesBackTo(int song, int next, int end, const std::vector<RepeatSign>& signs) {
    // The range includes its first bar but not the one behind.
    const auto isAnyOf = [&](int first, int behind, const auto& fits) {
        return std::ranges::any_of(signs, [&](const RepeatSign& sign) {
            return sign.bar >= first && sign.bar < behind && fits(sign);
        });
    };
    // With a minuet in bars 1 to 16, Fine in 16, and a trio in 17 to 32 ending in "D.C. al Fine",
    // the aim is Fine. The trio has none, the minuet has one, and no jump in the minuet leads to
    // it, so the two belong together.
    return isAnyOf(next, end, [&](const RepeatSign& jump) {
        const RepeatBehaviour aim = GetAim(jump);
        const auto isAim = [&](const RepeatSign& sign) { return sign.behaviour == aim; };
        const auto leadsThere = [&](const RepeatSign& sign) { return GetAim(sign) == aim; };
        return aim != RepeatBehaviour::None && !isAnyOf(next, end, isAim) &&
               isAnyOf(song, next, isAim) && !isAnyOf(song, next, leadsThere);
    });
}

// The bar behind the last one that is played together with the song's first.
int FindEndOfSong(const Music& music, int song, const std::vector<RepeatSign>& signs) {
    // Each song that joins widens the range searched for the next. In the example above this goes
    // from 17 to 33. The first song that does not lead back ends the search.
    int next = FindSong(music, song).end;
    while (next <= music.GetNumBars()) {
        const int end = FindSong(music, next).end;
        if (!GoesBackTo(song, next, end, signs)) break;
        next = end;
    }
    return next;
}

} // namespace

int PerformanceOrderEntry::GetLength(const Music& music) const {
    const int length = music.GetBarLength(bar);
    return ResolveBarPosition(end, 0, length) - ResolveBarPosition(start, 0, length);
}

int PerformanceOrderEntry::GetPause(const Music& music) const {
    if (!endsPiece) return 0;
    constexpr uint32_t longest = 1000; // beats
    // Limited while still unsigned: a huge stored value would otherwise turn negative in the cast
    // or overflow in the multiplication.
    const uint32_t beats = music.GetPlaybackData().options.GetFineLengthInBeats();
    return static_cast<int>(std::min(beats, longest)) * kQuarterNote;
}

PerformanceOrder::PerformanceOrder(const Music& music, bool followsRepeats, int startBar) {
    Build(music, followsRepeats, startBar);
    // Must come before the numbering, so that each entry's place equals its index.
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
        // Once the walk of one song is cut off, the songs behind it are not added.
        for (int song = 1; song <= lastBar && !isCutOff_;) {
            const int next = FindEndOfSong(music, song, signs);
            isCutOff_ = !RepeatWalker(music, signs, song, next).Walk(entries_);
            song = next;
        }
        if (startBar <= 1 || Find(startBar) >= 0) return;
        // Keeps just entry 0. If bar 20 is asked for but never reached, the order becomes 0, 20,
        // 21 and so on to the last bar, and a circle met earlier no longer matters.
        entries_.resize(1);
        isCutOff_ = false;
    }
    // Without repeats the list starts at bar 1 whatever bar was asked for, as that bar is in it
    // anyway.
    AppendStraight(followsRepeats ? startBar : 1, lastBar);
}

void PerformanceOrder::AppendStraight(int fromBar, int lastBar) {
    for (int bar = fromBar; bar <= lastBar; ++bar)
        entries_.push_back({bar, kBarStart, kBarEnd, 1});
}

PlayPosition PerformanceOrder::GetStart() const {
    // With nothing but entry 0 there is no first bar to read, so bar 1 stands in.
    return {1, GetCount() > 1 ? entries_[1].bar : 1, 0};
}

int PerformanceOrder::Find(int bar) const {
    // A repeated bar has several entries, and the earliest is found.
    const auto found = std::find_if(entries_.begin(), entries_.end(),
                                    [&](const auto& entry) { return entry.bar == bar; });
    return found == entries_.end() ? -1 : static_cast<int>(found - entries_.begin());
}
