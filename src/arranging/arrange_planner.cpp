/*
 * Shares streams out among the staves of a style's sections. Plan matches staves to sections,
 * compares the streams, chains them so that neighbours are alike, gives up sections or lines that
 * don't fit, cuts the chain into one run for each section and shares each run among the section's
 * leaders; doubling staves then copy their leader. The steps hand their results on through the
 * members, so their order matters: the differences must be there before the chain, and groups are
 * places in that chain. Assignments point into the caller's streams, which must stay where they
 * are while the assignments are used.
 */
#include "arranging/arrange_planner.h"

#include "arranging/arrange_style.h"
#include "arranging/left_notes.h"
#include "core/progress_callback.h"
#include "score/instruments/default_instrument.h"
#include "score/notes/note.h"
#include "score/notes/note_rest.h"
#include "transcription/pending_item_list.h"

#include <algorithm>
#include <limits>
#include <numeric>
#include <ranges>

namespace {

constexpr int kNoLimit = std::numeric_limits<int>::max();
constexpr int kProgressOfPlanning = 5;

// What most of its notes lie around, whatever some bars do.
int MiddleOf(const PendingItemList& stream) {
    std::vector<int> pitches;
    for (const PendingItem& event : stream.Items())
        if (event.GetNoteRest())
            for (const Note& note : event.GetNoteRest()->Notes())
                pitches.push_back(note.Chrom2());
    if (pitches.empty()) return 0;
    std::ranges::sort(pitches);
    // The median, so a few extreme notes hardly move it. An even count takes the mean of the two
    // middle pitches: 100, 120, 130 and 200 give 125. With an odd count both indexes are the same.
    return (pitches[(pitches.size() - 1) / 2] + pitches[pitches.size() / 2]) / 2;
}

// Notes that the stave doesn't play with ease. A few of a long line don't count.
int CountUneasyNotes(const PendingItemList& stream, int octaves, const StaveMatch& match) {
    constexpr int kFew = 16; // one in so many
    const int shift = octaves * kQuarterTonesInOctave;
    int count = 0;
    for (const PendingItem& event : stream.Items()) {
        if (!event.GetNoteRest()) continue;
        count += static_cast<int>(
            std::ranges::count_if(event.GetNoteRest()->Notes(), [&](const Note& note) {
                return note.Chrom2() + shift < match.lowest ||
                       note.Chrom2() + shift > match.highest;
            }));
    }
    // Up to one uneasy note in sixteen is forgiven: for a note count of 160, 10 of them give 0,
    // but 11 give 11, not 1.
    return count * kFew > stream.GetNoteCount() ? count : 0;
}

// Cellos and what is lower, but no harps and pianos.
bool IsLow(const StaveMatch& match) {
    constexpr int kLowestOfCello = 72;
    constexpr int kHighestOfCello = 162;
    const DefaultInstrument* const entry = match.instrument->instrument;
    // Both ends are tested, since a wide instrument may reach as low as a cello and is ruled out
    // only by its top note. An instrument that nobody knows isn't low.
    return entry && entry->comfBottomNote <= kLowestOfCello &&
           entry->comfTopNote <= kHighestOfCello;
}

// Octaves that bring a stream near a pitch, or to the nearest place where the stave can play it.
int ChooseOctave(const PendingItemList& stream, int middle, const StaveMatch& match) {
    // The division cuts towards zero, so less than an octave of distance moves nothing: from 130
    // to 150 is 20 / 24 = 0, from 130 to 90 is -40 / 24 = -1.
    const int wanted = (middle - MiddleOf(stream)) / kQuarterTonesInOctave;
    int chosen = wanted;
    int least = CountUneasyNotes(stream, wanted, match);
    // Looks further and further from the wanted octave, up before down, until a place is easy.
    // Only a smaller count replaces the choice, so of equal places the one tried first stays. If
    // none is easy, the least bad one is taken.
    for (const int step : {1, -1, 2, -2, 3, -3}) {
        if (least == 0) break;
        const int count = CountUneasyNotes(stream, wanted + step, match);
        if (count < least) chosen = wanted + step;
        least = std::min(least, count);
    }
    // Low instruments read high notes on many ledger lines.
    const int height = MiddleOf(stream) + chosen * kQuarterTonesInOctave;
    // The bound is half an octave above the middle of the range: for 60 to 156 it is (60 + 156 +
    // 24) / 2 = 120, while the middle is 108.
    const bool isHigh = height > (match.lowest + match.highest + kQuarterTonesInOctave) / 2;
    // Both the chosen place and the one below it must be easy, so ledger lines are never saved at
    // the cost of notes out of reach.
    const bool isLowered =
        least == 0 && isHigh && IsLow(match) && CountUneasyNotes(stream, chosen - 1, match) == 0;
    return isLowered ? chosen - 1 : chosen;
}

// Double basses and their like, which sound an octave lower than written.
bool IsOctaveBass(const StaveMatch& match) {
    const DefaultInstrument* const entry = match.instrument->instrument;
    return entry && entry->scoreDiat == -kStepsInOctave && IsLow(match);
}

// Whether two lines have the same chords when the first one is moved by some quarter tones.
bool IsUnison(const PendingItemList& line, int shift, const PendingItemList& other) {
    constexpr auto isChord = [](const PendingItem& event) {
        return event.GetNoteRest() && event.GetNoteRest()->HasNotes();
    };
    // The shift is added to the first line only, so swapping the lines means negating it: 120
    // matches 144 with a shift of 24. Notes are compared pair by pair, in the order in which their
    // chords hold them.
    const auto isSame = [&](const PendingItem& a, const PendingItem& b) {
        return a.position == b.position &&
               a.GetNoteRest()->GetDuration() == b.GetNoteRest()->GetDuration() &&
               std::ranges::equal(a.GetNoteRest()->Notes(), b.GetNoteRest()->Notes(),
                                  [&](const Note& mine, const Note& theirs) {
                                      return mine.Chrom2() + shift == theirs.Chrom2();
                                  });
    };
    // Rests and other events are filtered out first, so lines that differ only in those still
    // count as the same.
    return std::ranges::equal(line.Items() | std::views::filter(isChord),
                              other.Items() | std::views::filter(isChord), isSame);
}

// The first voice and the third have their stems up. Of the lines that a stave has from the top, the
// lowest one that plays most of the time is the second voice, those above it are the inner ones.
void GiveSecondVoiceToLowest(std::span<StreamAssignment> assignments, int stave) {
    // A line qualifies if it lasts at least half as long as the longest one so far, itself
    // included. Starting at 1 means that the second line from the top becomes the second voice
    // even when it is short.
    int64_t longest = 0;
    int lowest = 1;
    for (const StreamAssignment& line : assignments) {
        if (line.stave != stave || !line.isPrimary) continue;
        longest = std::max(longest, line.stream->GetDurationSum());
        if (line.stream->GetDurationSum() * 2 >= longest) lowest = std::max(lowest, line.voice);
    }
    // Voices 1 to lowest are rotated, so no two of them end up with the same number. With lowest
    // 3, voice 1 becomes 2, 2 becomes 3 and 3 becomes 1; with lowest 2, voices 1 and 2 swap and 3
    // stays. Lines that aren't primary are renumbered too, and so stay with the voice that they
    // share.
    for (StreamAssignment& line : assignments)
        if (line.stave == stave && line.voice > 0 && line.voice <= lowest)
            line.voice = line.voice == lowest ? 1 : line.voice + 1;
}

} // namespace

ArrangePlanner::ArrangePlanner(const Music& music, std::vector<PendingItemList>& streams,
                               const ArrangeStyle& style, ProgressCallback* progress)
    : music_(music), streams_(streams), style_(style), progress_(progress) {
    // The caller's vector may be shorter from here on, so indexes and pointers into it that were
    // taken earlier no longer hold.
    BunchStreams();
}

void ArrangePlanner::BunchStreams() {
    constexpr int kSimilarShare = 10; // one event in so many may differ
    if (style_.bunching == ArrangeStyle::Bunch::Never) return;
    std::vector<PendingItemList> kept;
    for (PendingItemList& stream : streams_) {
        const bool isOfSameVoice = !kept.empty() &&
                                   stream.GetSourceStave() == kept.back().GetSourceStave() &&
                                   stream.GetVoice() == kept.back().GetVoice();
        // The comparison below is strict, so 1 lets only streams without a difference through.
        // Otherwise 50 and 40 events give 4, which allows up to 3 differences. Asking for the same
        // voice first also keeps kept.back() from being read while nothing is kept.
        const int allowed = style_.bunching == ArrangeStyle::Bunch::Equal || !isOfSameVoice
                                ? 1
                                : std::min(stream.Count(), kept.back().Count()) / kSimilarShare;
        // Only the stream kept last is compared, so the streams of one voice have to stand next to
        // each other to be joined.
        if (isOfSameVoice && kept.back().CountDifferences(stream) < allowed)
            kept.back().SubLists().push_back(std::move(stream));
        else
            kept.push_back(std::move(stream));
    }
    streams_ = std::move(kept);
}

void ArrangePlanner::CompareStreams() {
    const size_t count = streams_.size();
    // A square table in which each pair is compared once and entered on both sides of the
    // diagonal, so CountDifferences can be asked in either order. The diagonal stays 0.
    differences_.assign(count * count, 0);
    for (size_t a = 0; a < count; ++a)
        for (size_t b = 0; b < a; ++b)
            differences_[a * count + b] = differences_[b * count + a] =
                streams_[a].CountDifferences(streams_[b]);
}

int ArrangePlanner::CountDifferences(int a, int b) const {
    return differences_[a * streams_.size() + b];
}

// Of two neighbours in the order.
double ArrangePlanner::GetDifference(int before, int stream) const {
    const int notes = streams_[stream].GetNoteCount();
    const int notesBefore = streams_[before].GetNoteCount();
    // Differences for each note of the shorter stream, made heavier by unequal note counts: 100
    // and 90 notes with 45 differences give 11 * 45 / 90 = 5.5. Without the + 1, streams with
    // equally many notes would seem identical; the max keeps a stream without notes from dividing
    // by zero.
    return static_cast<double>(std::abs(notes - notesBefore) + 1) *
           CountDifferences(before, stream) / std::max(1, std::min(notes, notesBefore));
}

// A chain that grows at both ends, by whatever is most like one of them.
void ArrangePlanner::OrderStreams() {
    std::vector<int> left;
    for (int i = 1; i < static_cast<int>(streams_.size()); ++i)
        left.push_back(i);
    // Stream 0 is the seed of the chain. Plan returns early when there are no streams, so it
    // exists.
    order_ = {0};
    const auto compare = [&](int stream, int end) {
        const int notes = std::min(streams_[stream].GetNoteCount(), streams_[end].GetNoteCount());
        return static_cast<double>(CountDifferences(stream, end)) / std::max(1, notes);
    };
    while (!left.empty()) {
        // Each round takes the best match between a stream that is left and an end of the chain.
        // Only a smaller value wins, so ties go to the lower stream index, and to the head before
        // the tail.
        double best = std::numeric_limits<double>::infinity();
        size_t chosen = 0;
        bool isHead = true;
        for (size_t i = 0; i < left.size(); ++i) {
            for (const bool atHead : {true, false}) {
                const double value = compare(left[i], atHead ? order_.front() : order_.back());
                if (value >= best) continue;
                best = value;
                chosen = i;
                isHead = atHead;
            }
        }
        order_.insert(isHead ? order_.begin() : order_.end(), left[chosen]);
        left.erase(left.begin() + static_cast<ptrdiff_t>(chosen));
    }
}

StreamDivision::Limits ArrangePlanner::GetLimits(const SectionStaves& staves, int instruments) {
    const ArrangeSection& section = *staves.section;
    StreamDivision::Limits limits;
    // Each section asks for at least one line, whatever the style says. A maximum of 0 in the
    // style means that it sets none. With 3 instruments, a maximum of 8 and one of 2 per
    // instrument, most becomes min(8, 6) = 6.
    limits.least = std::max({1, section.minStreams, instruments * section.minStreamsPerInst});
    if (section.maxStreams > 0) limits.most = section.maxStreams;
    if (section.maxStreamsPerInst > 0)
        limits.most = std::min(limits.most, instruments * section.maxStreamsPerInst);
    return limits;
}

// Sections that have no stave, or for which there are too few lines, go, from the last one on. One
// that takes any number of lines would leave the others without.
ArrangeResult ArrangePlanner::FitSections() {
    std::erase_if(sections_,
                  [](const SectionStaves& section) { return section.CountLeaders() == 0; });
    if (sections_.empty()) return ArrangeResult::NoInstruments;
    for (; !sections_.empty(); sections_.pop_back()) {
        int64_t least = 0;
        int64_t most = 0;
        for (const SectionStaves& section : sections_) {
            const StreamDivision::Limits limits = GetLimits(section, section.CountLeaders());
            least += limits.least;
            // One section without a limit makes the whole sum unlimited. The marker must not be
            // added to, because most is wider than int and would go past it without matching it
            // any more.
            most = limits.most == kNoLimit || most == kNoLimit ? kNoLimit : most + limits.most;
        }
        const bool isShort = static_cast<int64_t>(order_.size()) < least;
        if (isShort && most == kNoLimit) break;
        if (isShort) continue;
        // With sections that take at most 4 and 6 lines, 12 lines come down to 10 here, before
        // anything is divided.
        if (most != kNoLimit) DropSimilarStreams(static_cast<int>(most));
        return ArrangeResult::Fine;
    }
    return ArrangeResult::TooFewLines;
}

// Too many lines: each time the one goes that is most like the one before it.
void ArrangePlanner::DropSimilarStreams(int wanted) {
    // The first line of the order has none before it and is never dropped, so at least one
    // remains. Each removal makes new neighbours, which is why the differences are looked up
    // afresh in each round. Of equal ones the earliest goes.
    while (static_cast<int>(order_.size()) > std::max(wanted, 1)) {
        size_t chosen = 1;
        for (size_t i = 2; i < order_.size(); ++i)
            if (GetDifference(order_[i - 1], order_[i]) <
                GetDifference(order_[chosen - 1], order_[chosen]))
                chosen = i;
        order_.erase(order_.begin() + static_cast<ptrdiff_t>(chosen));
    }
}

double ArrangePlanner::GetRank(const PendingItemList& stream) const {
    // Pitch only breaks ties: 40 notes at pitch 120 rank 40.47, still below 41 notes at pitch 60
    // with 41.24. Notes per time can differ by far less than 1, so Busiest divides the pitch by
    // much more.
    constexpr double kPitches = 255; // below the whole numbers in front of them
    constexpr double kFractions = 65536;
    const double pitch = stream.GetMeanPitch();
    // At least 1, as Busiest divides by it.
    const double duration = static_cast<double>(std::max<int64_t>(stream.GetDurationSum(), 1));
    switch (style_.sectionize) {
    case ArrangeStyle::Order::Highest:
        return pitch;
    case ArrangeStyle::Order::LongestSounding:
        return duration + pitch / kPitches;
    case ArrangeStyle::Order::Busiest:
        return stream.GetNoteCount() / duration + pitch / kFractions;
    case ArrangeStyle::Order::MostNotes:
        return stream.GetNoteCount() + pitch / kPitches;
    }
    return 0; // a value that only a file holds
}

// No section leaves lines out while another one has voices to spare, or more lines than voices
// while the players of another one double each other. Lines that go elsewhere do so by their rank.
void ArrangePlanner::EvenOutGroups() {
    std::vector<int> voices;
    for (const SectionStaves& section : sections_)
        voices.push_back(section.CountLeaders() * section.section->maxVoices);
    int left = static_cast<int>(order_.size());
    const bool isEnough = left <= std::accumulate(voices.begin(), voices.end(), 0);
    std::vector<int> sizes;
    for (size_t i = 0; i < groups_.size(); ++i) {
        const int size = groups_[i].Count();
        // With enough voices, sections are cut down to theirs and the surplus is handed on: voices
        // 4 and 4 with groups 6 and 1 start as 4 and 1, with 2 left, and end as 4 and 3. With too
        // few, sections are filled up and left goes negative: voices 2 and 4 with groups 7 and 1
        // start as 7 and 4, with -3 left, and end as 4 and 4.
        sizes.push_back(isEnough ? std::min(size, voices[i]) : std::max(size, voices[i]));
        left -= sizes.back();
    }
    // Nothing has to move, so the division that was found stays, and with it the order by
    // likeness.
    if (left == 0) return;
    for (size_t i = 0; i < groups_.size(); ++i) {
        const int room = voices[i] - sizes[i];
        const int moved = isEnough ? std::min(left, room) : std::max(left, room);
        sizes[i] += moved;
        left -= moved;
        const StreamDivision::Limits limits =
            GetLimits(sections_[i], static_cast<int>(sections_[i].matches.size()));
        // One size outside its section's limits gives up the whole exchange. Neither order_ nor
        // groups_ has been changed at this point, so the division found before still holds.
        if (sizes[i] < limits.least || sizes[i] > limits.most) return;
    }
    // From here on order_ runs by rank, and neighbours need no longer be alike. Nothing after this
    // may rely on the chain.
    std::ranges::stable_sort(order_, std::greater(),
                             [&](int stream) { return GetRank(streams_[stream]); });
    int first = 0;
    for (size_t i = 0; i < groups_.size(); ++i) {
        // Groups are half-open and follow each other without gaps: sizes 4 and 3 become 0 to 4 and
        // 4 to 7.
        groups_[i] = {first, first + sizes[i]};
        first += sizes[i];
    }
}

ArrangeResult ArrangePlanner::DivideStreams() {
    // Each section needs at least one line, so FitSections has left just one section for a single
    // line.
    if (order_.size() == 1) {
        groups_ = {{0, 1}};
        return ArrangeResult::Fine;
    }
    std::vector<StreamDivision::Stream> streams;
    for (size_t i = 0; i < order_.size(); ++i)
        streams.push_back(
            {i ? GetDifference(order_[i - 1], order_[i]) : 0, GetRank(streams_[order_[i]])});
    std::vector<StreamDivision::Limits> limits;
    for (const SectionStaves& section : sections_)
        limits.push_back(GetLimits(section, static_cast<int>(section.matches.size())));
    StreamDivision division(std::move(streams), std::move(limits));
    // The position reported stays the same; the call is there to learn whether the user wants to
    // stop. WasStopped has to be asked before the result, or a cancelled search would be reported
    // as having no division.
    const auto found =
        division.Find([&] { return !progress_ || progress_->SetPosition(kProgressOfPlanning); });
    if (division.WasStopped()) return ArrangeResult::Cancelled;
    if (!found) return ArrangeResult::NoDivision;
    groups_ = *found;
    EvenOutGroups();
    return ArrangeResult::Fine;
}

// Lines that several players of a band have: once each, while there are enough for the staves.
void ArrangePlanner::DropUnisons(std::vector<int>& streams, size_t wanted) const {
    // Runs from the back down to index 1, so erasing shifts only places already visited, and the
    // first line always stays. A stream with sub-lists stays too, since dropping it would drop the
    // lines bunched into it.
    for (size_t i = streams.size(); i-- > 1 && streams.size() > wanted;) {
        const PendingItemList& stream = streams_[streams[i]];
        const auto plays = [&](int other) { return IsUnison(streams_[other], 0, stream); };
        if (stream.SubLists().empty() && std::any_of(streams.begin(), streams.begin() + i, plays))
            streams.erase(streams.begin() + i);
    }
}

// The last assignment would write what its stave has already.
bool ArrangePlanner::IsLastRepeated(size_t firstOfStave) const {
    const StreamAssignment& last = assignments_.back();
    return last.stream->SubLists().empty() &&
           std::any_of(assignments_.begin() + firstOfStave, assignments_.end() - 1,
                       [&](const StreamAssignment& other) {
                           // Compares the notes as they would be written. If the other line is
                           // moved up by 24 and the last one not at all, they agree where the last
                           // one's source lies 24 above the other's.
                           return IsUnison(*other.stream,
                                           other.chromTransposition - last.chromTransposition,
                                           *last.stream);
                       });
}

ArrangePlanner::Range ArrangePlanner::GetRange(const ArrangeSection& section,
                                               const std::vector<int>& streams) const {
    // A limit of 0 means that the section has none, and that end then starts where the first
    // stream will replace it. The ends are independent: without a minimum and with a maximum of
    // 180, streams from 90 to 200 give 90 to 180.
    Range range{section.minChrom2 ? section.minChrom2 : 255, section.maxChrom2};
    for (const int stream : streams) {
        if (!section.minChrom2)
            range.lowest = std::min(range.lowest, streams_[stream].GetLowestPitch());
        if (!section.maxChrom2)
            range.highest = std::max(range.highest, streams_[stream].GetHighestPitch());
    }
    return range;
}

void ArrangePlanner::Assign(PendingItemList& stream, const StaveMatch& match, int octaves,
                            int voice, bool isPrimary) {
    const ArrangeInstrument& instrument = *match.instrument;
    const auto linesOfStave =
        std::ranges::count(streams_, stream.GetSourceStave(), &PendingItemList::GetSourceStave);
    // Octaves go into both transpositions, as steps and as quarter tones; changing just one would
    // part the spelling from the pitch. The last value is true only when the source stave has this
    // one stream and nothing is bunched into it.
    assignments_.push_back({&stream, match.stave, voice, isPrimary,
                            instrument.diatTransposition + octaves * kStepsInOctave,
                            instrument.chromTransposition + octaves * kQuarterTonesInOctave,
                            linesOfStave == 1 && stream.SubLists().empty()});
}

// Of the lines that share a stave, the higher one stays the higher one.
int ArrangePlanner::KeepOrder(const PendingItemList& stream, const StaveMatch& match,
                              int octaves) const {
    for (const StreamAssignment& other : assignments_) {
        if (other.stave != match.stave) continue;
        // Gets the other line's octaves back out of its transposition: with -4 for the instrument
        // and 20 stored, (20 + 4) / 24 = 1.
        const int ofOther = (other.chromTransposition - match.instrument->chromTransposition) /
                            kQuarterTonesInOctave;
        const float before = stream.GetMeanPitch() - other.stream->GetMeanPitch();
        const float after =
            before + static_cast<float>((octaves - ofOther) * kQuarterTonesInOctave);
        // Different signs mean that the lines have changed places. A stream 10 above the other,
        // which went up an octave while this one did not, would lie 14 below it; taking over the
        // other's octave restores the distance of 10. Equal means give 0 and change nothing.
        if (before * after < 0) octaves = ofOther;
    }
    return octaves;
}

void ArrangePlanner::ShareOut(const SectionStaves& staves, std::vector<int> streams) {
    const ArrangeSection& section = *staves.section;
    const Range range = GetRange(section, streams);
    // Streams and leaders are both sorted from high to low, so that equal places in the two lists
    // belong together.
    std::ranges::stable_sort(streams, std::greater(),
                             [&](int stream) { return streams_[stream].GetMeanPitch(); });
    std::vector<StaveMatch> leaders;
    std::ranges::copy_if(staves.matches, std::back_inserter(leaders), &StaveMatch::IsLeader);
    std::ranges::stable_sort(leaders, std::greater(), [](const StaveMatch& match) {
        return (match.lowest + match.highest) / 2;
    });

    DropUnisons(streams, leaders.size());
    // Not zero, because FitSections has removed the sections without leaders; the divisions below
    // depend on that.
    const int leaderCount = static_cast<int>(leaders.size());
    const int streamCount = static_cast<int>(streams.size());
    // Each leader aims at the middle of its slice: a range of 80 to 200 among three leaders has
    // slices 200 to 160, 160 to 120 and 120 to 80, with middles 180, 140 and 100.
    const int span = range.highest - range.lowest;
    const auto assign = [&](int leader, int which, int voice, bool isPrimary) {
        const StaveMatch& match = leaders[leader];
        PendingItemList& stream = streams_[streams[which]];
        // The range of the section is cut into slices, one for each leader.
        const int top = range.highest - leader * span / leaderCount;
        const int bottom = range.highest - (leader + 1) * span / leaderCount;
        int octaves = ChooseOctave(stream, (top + bottom) / 2, match);
        // A bass that shares its line with others plays below them.
        const bool isShared = streamCount < leaderCount;
        if (isShared && IsOctaveBass(match) && CountUneasyNotes(stream, octaves - 1, match) == 0)
            --octaves;
        Assign(stream, match, KeepOrder(stream, match, octaves), voice, isPrimary);
    };
    if (streamCount < leaderCount) {
        // Neighbouring leaders double each other: 2 lines for 5 leaders go out as 0, 0, 0, 1, 1.
        // Each stave has one line only, so the voices need no further work.
        for (int i = 0; i < leaderCount; ++i)
            assign(i, i * streamCount / leaderCount, 0, true);
        return;
    }
    // A harmony without its bass is another one: of the lines that the lowest player has to share a
    // voice for, the lowest is heard.
    if (leaderCount > 1 && section.maxVoices == 1) {
        // Counts the lines that go to the leaders before the last one: 7 lines for 3 leaders give
        // 2 * 8 / 3 = 5, which leaves two for the last. Reversing those puts the lowest first, and
        // the first line of a stave is the primary one.
        const int ofOthers = (leaderCount - 1) * (streamCount + 1) / leaderCount;
        std::reverse(streams.begin() + ofOthers, streams.end());
    }
    const size_t first = assignments_.size();
    int before = -1;
    int voice = 0;
    bool isPrimary = true;
    size_t firstOfStave = 0;
    for (int i = 0; i < streamCount; ++i) {
        // Never falls as i grows, so the lines of a leader form one run, and a change of leader is
        // enough to start a new stave. 5 lines for 2 leaders give 0, 0, 0, 1, 1.
        const int leader = i * leaderCount / streamCount;
        if (leader != before) {
            voice = 0;
            isPrimary = true;
            firstOfStave = assignments_.size();
            before = leader;
        }
        assign(leader, i, voice, isPrimary);
        // The line has to be assigned before it can be compared, as its octave is known only then.
        // Taking it back leaves voice as it was, so the next line gets that voice.
        if (IsLastRepeated(firstOfStave)) {
            assignments_.pop_back();
            continue;
        }
        // With two voices, five lines get 0, 1, 0, 1, 0. Once the number has wrapped round, the
        // rest of the stave's lines share a voice and are not primary.
        voice = (voice + 1) % section.maxVoices;
        isPrimary = isPrimary && voice != 0;
    }
    // Made only after the last push_back, which could move the array and leave the span pointing
    // at the old one.
    const std::span ofSection = std::span(assignments_).subspan(first);
    GiveLeftNotesToFreePlayers(ofSection, leaders);
    for (const StaveMatch& leader : leaders)
        GiveSecondVoiceToLowest(ofSection, leader.stave);
}

// Of the assignments that were made before there were any.
void ArrangePlanner::AddDoublings(const SectionStaves& staves, size_t assignments) {
    for (const StaveMatch& match : staves.matches) {
        if (match.IsLeader()) continue;
        const auto leader = std::ranges::find(staves.matches, match.leader, &StaveMatch::stave);
        // Stops at the count from before the doublings, so copies are not doubled again. Indexes
        // and the copy below are needed because push_back may move the array.
        for (size_t i = 0; i < assignments; ++i) {
            if (assignments_[i].stave != match.leader) continue;
            StreamAssignment doubled = assignments_[i];
            doubled.stave = match.stave;
            doubled.diatTransposition +=
                match.instrument->diatTransposition - leader->instrument->diatTransposition;
            // Swaps the leader's own transposition for that of the doubling instrument and keeps
            // the octaves: a leader at -4, moved up an octave, has 20; an instrument with 6 that
            // doubles it gets 30, which is 6 + 24.
            doubled.chromTransposition +=
                match.instrument->chromTransposition - leader->instrument->chromTransposition;
            assignments_.push_back(doubled);
        }
    }
}

ArrangeResult ArrangePlanner::Plan(const std::vector<int>& staves) {
    // Emptied first, so that an early return doesn't leave the assignments of a former plan
    // behind.
    assignments_.clear();
    if (streams_.empty()) return ArrangeResult::NothingToArrange;
    if (progress_ && !progress_->SetPosition(kProgressOfPlanning)) return ArrangeResult::Cancelled;
    sections_ = MatchStaves(music_, staves, style_);
    CompareStreams();
    OrderStreams();
    ArrangeResult result = FitSections();
    if (result == ArrangeResult::Fine) result = DivideStreams();
    if (result != ArrangeResult::Fine) return result;
    // Groups and sections belong together by index.
    for (size_t i = 0; i < groups_.size(); ++i)
        ShareOut(sections_[i],
                 {order_.begin() + groups_[i].first, order_.begin() + groups_[i].end});
    const size_t count = assignments_.size();
    for (const SectionStaves& section : sections_)
        AddDoublings(section, count);
    // The assignments are complete by now, so after a late cancel only the result tells the caller
    // not to use them.
    if (progress_ && !progress_->SetPosition(2 * kProgressOfPlanning))
        return ArrangeResult::Cancelled;
    return ArrangeResult::Fine;
}
