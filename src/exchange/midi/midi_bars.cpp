/*
 * Turns the time signatures of a MIDI file into the bars of a score. The constructor collects them
 * from all tracks, sorts them, and moves each to the barline or grid point it is likely meant for,
 * measured from the one before. MakeIn then walks from change to change and fills each span with
 * whole bars and at most one shorter bar.
 */
#include "exchange/midi/midi_bars.h"

#include "score/bars/bar.h"
#include "score/bars/bar_spacing.h"
#include "score/music.h"
#include "score/signatures/time_signature.h"
#include "score/staves/system_stave.h"

#include <algorithm>
#include <cstdlib>

namespace {

constexpr int kHighestTop = 126;
constexpr int kHighestBottomPower = 6; // 64
constexpr int kLongestBar = 32768;

} // namespace

// Without a signature at the start the music is in 4/4; one that lands on position 0 replaces
// this.
MIDIBars::MIDIBars(const MIDIInFile& file) : signatures_{{0, 4, 4}} {
    std::vector<Signature> found;
    for (const MIDIChunk& chunk : file.GetChunks())
        for (const MIDIFileEvent& event : chunk.events) {
            if (!event.IsMeta(MIDIFileEvent::TimeSignature) || event.data.size() < 2) continue;
            const int top = event.GetByte(0);
            const int power = event.GetByte(1);
            if (top == 0 || top > kHighestTop || power > kHighestBottomPower) continue;
            const Signature signature{file.ToPosition(event.ticks), top, 1 << power};
            if (signature.GetBarLength() < kLongestBar) found.push_back(signature);
        }
    // Stable, so that of several at one position the last one read wins below.
    std::ranges::stable_sort(found, {}, &Signature::position);
    for (const Signature& signature : found) {
        Signature& last = signatures_.back();
        const int64_t position = FindMeantPosition(last, signature.position);
        if (position == last.position)
            last = {position, signature.top, signature.bottom};
        else if (signature.top != last.top || signature.bottom != last.bottom)
            signatures_.push_back({position, signature.top, signature.bottom});
    }
}

// Where files are converted, or their music begins a moment late, signatures can stand a little
// beside their barlines. Bars count in hemidemisemiquavers.
int64_t MIDIBars::FindMeantPosition(const Signature& before, int64_t position) {
    // After 4/4 at 0, a signature at 1000 is 24 from the barline at 1024 and moves there; one at
    // 970 is 54 away and only goes to the nearest multiple of 16, 976.
    constexpr int64_t kUnit = 16;
    // The one before may have moved past it.
    const int64_t offset = std::max<int64_t>(position - before.position, 0);
    const auto round = [&](int64_t unit) { return (offset + unit / 2) / unit * unit; };
    const int64_t barline = round(before.GetBarLength());
    return before.position + (std::abs(offset - barline) < kNearBarline ? barline : round(kUnit));
}

// Up to the next change. Files count bars from their first note: what is left over is an upbeat at
// the start, and later a short bar before the change.
std::vector<MIDIBars::Run> MIDIBars::DivideSpan(const Signature& signature, int64_t length) {
    const int barLength = signature.GetBarLength();
    const Run whole{barLength, length / barLength};
    // In 4/4 a span of 2300 has two bars of 1024 and a rest of 252, which comes first only at the
    // start of the file. A count of 0 means no such bar.
    const Run rest{static_cast<int>(length % barLength), length % barLength ? 1 : 0};
    return signature.position == 0 ? std::vector{rest, whole} : std::vector{whole, rest};
}

bool MIDIBars::MakeIn(Music& music, int64_t end) const {
    const EditContext building;
    int bar = 1;
    bool isComplete = true;
    for (size_t i = 0; i < signatures_.size() && isComplete; ++i) {
        const Signature& signature = signatures_[i];
        const bool isLast = i + 1 == signatures_.size();
        if (i > 0 && signature.position >= end) break;
        const int firstBar = bar;
        const int64_t barLength = signature.GetBarLength();
        // The last span is rounded up to whole bars, at least one: an end of 2500 in 4/4 gives
        // 3072.
        const int64_t length =
            isLast || signatures_[i + 1].position >= end
                ? std::max((end - signature.position + barLength - 1) / barLength, int64_t{1}) *
                      barLength
                : signatures_[i + 1].position - signature.position;
        for (const Run& run : DivideSpan(signature, length)) {
            // The new bars and the empty one still behind them make up the number in bar. When
            // room runs out, the count falls short and the outer loop ends.
            const int64_t room = Music::kMostBars - bar;
            const int count = static_cast<int>(std::min(run.count, room));
            isComplete = isComplete && count == run.count;
            if (count > 0) music.AddBars(bar, count, run.length, building);
            bar += count;
        }
        // If no bar was added, firstBar is still the empty one that is deleted below.
        if (bar > firstBar)
            music.GetSystemStave().GetBarAt(firstBar)->AddItem(
                std::make_shared<TimeSignature>(signature.top, signature.bottom));
    }
    music.DeleteBars(bar, 1, building); // the one that was there
    return isComplete;
}
