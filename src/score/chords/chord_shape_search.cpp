/*
 * Finds the playable shapes of a chord by trying frets string by string. FindChordShapes looks in
 * its cache first and otherwise runs a Search: StartWith puts a bass note on a string, Continue
 * and PlaceString call each other for the strings above it, and Evaluate judges the finished
 * shape. The whole search shares one fingering_, overwritten as it goes, while each level has its
 * own Hand, so going back needs no undoing. Fingering decides whether four fingers are enough and
 * where a barre can lie.
 */
#include "score/chords/chord_shape_search.h"

#include "core/maths.h"
#include "score/chords/chord_name.h"
#include "score/chords/chord_type_table.h"

#include <algorithm>
#include <bit>
#include <map>
#include <numeric>
#include <tuple>

namespace {

using Tuning = std::vector<uint8_t>;

constexpr int kOctave = 24; // in quarter tones
constexpr int kSemitone = 2;
constexpr int kFingers = 4;
constexpr int kHighestFret = 24;
constexpr int kHighestBassFret = 11;
constexpr int kHighestFretWithOpenStrings = 3; // of the lowest finger

constexpr uint32_t Bit(int interval) {
    return 1U << interval;
}

// Strings as they are numbered, with the frets that they are stopped at. A string that is not
// played keeps the fret that was given up there: see BlocksBarre.
class Fingering {
public:
    explicit Fingering(const Tuning& tuning) : tuning_(tuning), strings_(tuning.size()) {}

    FrameString& operator[](int string) { return strings_[string]; }
    const FrameStringArray& GetStrings() const { return strings_; }
    int Count() const { return static_cast<int>(strings_.size()); }
    int FretOf(int string) const { return (strings_[string].chrom2 - tuning_[string]) / kSemitone; }

    // Bars strings, from the first fret on, until four fingers are enough. False when they are not.
    bool MakePlayable() {
        while (CountFingers() > kFingers)
            if (!MakeBarre()) return false;
        return true;
    }
    bool IsComfortable() const {
        // Stays above kHighestFret when no string is fretted, which the last test relies on.
        int lowest = kHighestFret + 1;
        bool hasOpenString = false;
        for (int string = 0; string < Count(); ++string) {
            if (!strings_[string].IsPlayed()) continue;
            const int fret = FretOf(string);
            if (strings_[string].fretState == FrameString::UnderBarre && BlocksBarre(string, fret))
                return false;
            if (fret == 0)
                hasOpenString = true;
            else
                lowest = std::min(lowest, fret);
        }
        // Beside open strings a shape whose lowest finger is at fret 3 passes, one at fret 4 does
        // not.
        return !hasOpenString || lowest <= kHighestFretWithOpenStrings ||
               lowest > kHighestFret; // open strings alone
    }

private:
    bool IsAt(int string, FrameString::State state, int fret) const {
        return strings_[string].fretState == state && FretOf(string) == fret;
    }
    bool BlocksBarre(int string, int fret) const {
        for (int later = string + 1; later < Count(); ++later)
            if (strings_[later].chrom2 && FretOf(later) < fret) return true;
        return false;
    }
    // The string after the last one that a finger across the fret can hold.
    int EndOfBarre(int string, int fret, FrameString::State lower) const {
        for (int later = string + 1; later < Count(); ++later) {
            // NotPlayed stands for no particular state here: whatever string is played can end the
            // barre.
            const bool counts = lower == FrameString::NotPlayed
                                    ? strings_[later].IsPlayed()
                                    : strings_[later].fretState == lower;
            if (counts && FretOf(later) < fret) return later;
        }
        return Count();
    }

    int CountFingers() const {
        int fingers = 0;
        for (int string = 0; string < Count(); ++string)
            if (strings_[string].fretState == FrameString::Played && FretOf(string) > 0) ++fingers;
        for (int fret = 1; fret <= kHighestFret; ++fret) {
            for (int string = 0; string < Count(); ++string) {
                if (!IsAt(string, FrameString::UnderBarre, fret)) continue;
                ++fingers;
                string = EndOfBarre(string, fret, FrameString::NotPlayed) - 1;
            }
        }
        return fingers;
    }

    // Bars the lowest fret that has two strings to hold and leaves higher frets alone, so that
    // MakePlayable can count again. Frets 1 3 3 2 1 1 need six fingers; barring fret 1 makes one
    // finger of three, and with the three others that is four.
    bool MakeBarre() {
        for (int fret = 1; fret < kHighestFret; ++fret) {
            bool isMade = false;
            for (int string = 0; string < Count(); ++string) {
                if (!IsAt(string, FrameString::Played, fret)) continue;
                const int end = EndOfBarre(string, fret, FrameString::Played);
                int last = string;
                for (int later = string + 1; later < end; ++later)
                    if (IsAt(later, FrameString::Played, fret)) last = later;
                if (last == string) continue;
                for (int barred = string; barred <= last; ++barred)
                    if (IsAt(barred, FrameString::Played, fret))
                        strings_[barred].fretState = FrameString::UnderBarre;
                isMade = true;
                string = last;
            }
            if (isMade) return true;
        }
        return false;
    }

    // Only referred to, also by copies, so the tuning has to outlive them.
    const Tuning& tuning_;
    FrameStringArray strings_;
};

// Goes through the strings from the lowest to the highest, and through the notes of the chord on
// each.
class Search {
public:
    Search(const ChordName& chord, const Tuning& tuning, int span)
        : tuning_(tuning), span_(span), root_(chord.GetRootPitchClass()),
          bass_(chord.GetBassPitchClass()),
          allowed_(ChordTypeTable::GetIntervals(chord.GetQuality())),
          required_(ChordTypeTable::GetRequired(chord.GetQuality())),
          notDoubled_(ChordTypeTable::GetNotDoubled(chord.GetQuality())), order_(tuning.size()),
          fingering_(tuning) {
        std::iota(order_.begin(), order_.end(), 0);
        std::sort(order_.begin(), order_.end(), [&](int a, int b) {
            return tuning[a] != tuning[b] ? tuning[a] < tuning[b] : a > b;
        });
        // A bass that is foreign to the chord sounds once.
        const uint32_t bass = Bit(IntervalOf(bass_));
        // With a C major chord, intervals 0, 8 and 14, a D in the bass adds 4 here. It needn't be
        // required, since CanBeLowest lets no other note start such a shape.
        if (!(allowed_ & bass)) notDoubled_ |= bass;
        allowed_ |= bass;
    }

    std::vector<FrameStringArray> Run() {
        // An unknown type requires nothing, and every shape would pass.
        if (order_.empty() || required_ == 0) return {};
        const int lowest = tuning_[order_.front()];
        const int highest = tuning_[order_.back()];
        // The starting notes rise in pitch, and the stable partition below keeps that order within
        // both groups.
        for (int pitch = lowest; pitch <= highest; ++pitch)
            if (CanBeLowest(pitch)) StartWith(pitch);
        std::ranges::stable_partition(
            found_, [this](const FrameStringArray& strings) { return SoundsRoot(strings); });
        return std::move(found_);
    }

private:
    int IntervalOf(int pitch) const { return Modulo(pitch - root_, kOctave); }

    // Where the lowest string lies between others, as on a ukulele, no note is heard as the bass,
    // and two strings often sound the same.
    bool IsReentrant() const {
        return order_.front() != 0 && order_.front() + 1 != static_cast<int>(order_.size());
    }

    bool CanBeLowest(int pitch) const {
        if (IsReentrant() && bass_ == root_) return allowed_ & Bit(IntervalOf(pitch));
        return IntervalOf(pitch) == IntervalOf(bass_);
    }

    // Tries the bass on each string that reaches it at a whole fret up to kHighestBassFret. The
    // strings that come before that one in order_ are cleared and stay out of the shape.
    void StartWith(int bass) {
        for (int place = static_cast<int>(order_.size()) - 1; place >= 0; --place) {
            const int string = order_[place];
            const int distance = bass - tuning_[string];
            if (distance < 0 || distance % kSemitone || distance / kSemitone > kHighestBassFret)
                continue;
            for (int lower = 0; lower < place; ++lower)
                fingering_[order_[lower]] = {};
            fingering_[string] = {static_cast<uint8_t>(bass), FrameString::Played};
            const int fret = distance / kSemitone;
            // An open bass string gives 0 and 0, which leaves the hand free to settle anywhere.
            Continue(place, {.lowest = fret, .highest = fret, .sounding = Bit(IntervalOf(bass))});
        }
    }

    struct Hand {
        int lowest = 0; // fretted; 0: none
        int highest = 0;
        uint32_t sounding = 0;
    };

    void Continue(int place, const Hand& hand) {
        if (place + 1 == static_cast<int>(order_.size()))
            Evaluate(hand);
        else if (CanComplete(place + 1, hand))
            PlaceString(place + 1, hand);
    }

    // More notes than strings never sound.
    bool CanComplete(int place, const Hand& hand) const {
        // With 6, 14 and 20 required and only 6 sounding, two are missing, so two strings or more
        // must be left.
        const int missing = std::popcount(required_ & ~hand.sounding);
        return missing <= static_cast<int>(order_.size()) - place;
    }

    // Tries the chord notes of one string from the open string upwards and goes on to the next
    // string with each. The last round leaves the string out, so there is a way on even when no
    // fret fits. The place must not be the first, since the note before it is read.
    void PlaceString(int place, const Hand& hand) {
        const int string = order_[place];
        const int previous = fingering_[order_[place - 1]].chrom2;
        const int open = tuning_[string];
        for (int fret = 0;; ++fret) {
            const int pitch = open + fret * kSemitone;
            const uint32_t interval = Bit(IntervalOf(pitch));
            const bool isTooHigh = pitch > UINT8_MAX;
            // A pitch beyond a byte passes this test whatever its interval, because it has to
            // reach the end of the loop below.
            if (!isTooHigh && (!(allowed_ & interval) || (pitch == previous && !IsReentrant())))
                continue;
            // With fingers at frets 3 to 5 and a span of 3, the first chord note at fret 7 or
            // higher ends the loop. Together with isInReach this keeps the highest finger within
            // the span of the lowest.
            const bool isLast =
                isTooHigh || fret > kHighestFret ||
                (hand.lowest > 0 && fret > hand.highest && fret > hand.lowest + span_);
            const bool isInReach = fret == 0 || hand.lowest == 0 || fret >= hand.highest - span_;
            const bool isPlayed = !isLast && isInReach;
            // An unplayed string keeps its pitch too. Given up at a low fret, it can rule out a
            // barre in BlocksBarre; given up in the last round, beyond the reach, it can lie muted
            // beneath one.
            fingering_[string] = {static_cast<uint8_t>(std::min(pitch, int{UINT8_MAX})),
                                  isPlayed ? FrameString::Played : FrameString::NotPlayed};
            Hand next = hand;
            if (isPlayed) {
                // The note sounds already and may not sound twice. The last round is never a
                // played one, so this can't skip it.
                if (hand.sounding & interval & notDoubled_) continue;
                next.sounding |= interval;
                if (fret > 0) {
                    next.lowest = hand.lowest ? std::min(hand.lowest, fret) : fret;
                    next.highest = std::max(hand.highest, fret);
                }
            }
            Continue(place, next);
            if (isLast) return;
        }
    }

    void Evaluate(const Hand& hand) {
        if ((hand.sounding & required_) != required_) return;
        // A copy, since barring changes states and the search goes on with fingering_ as it was.
        Fingering candidate(fingering_);
        if (!candidate.MakePlayable() || !candidate.IsComfortable()) return;
        FrameStringArray strings = candidate.GetStrings();
        for (FrameString& string : strings)
            if (!string.IsPlayed()) string = {};
        AddFullest(std::move(strings));
    }

    bool SoundsRoot(const FrameStringArray& strings) const {
        return std::ranges::any_of(strings, [this](const FrameString& string) {
            return string.IsPlayed() && IntervalOf(string.chrom2) == 0;
        });
    }

    // Whether b leaves out some strings of a, and is the same otherwise.
    static bool Covers(const FrameStringArray& a, const FrameStringArray& b) {
        // Equal shapes cover each other, so AddFullest drops repeats as well. Pitches are
        // compared, not states: a barre makes no difference.
        for (size_t i = 0; i < a.size(); ++i)
            if (b[i].IsPlayed() && (!a[i].IsPlayed() || a[i].chrom2 != b[i].chrom2)) return false;
        return true;
    }
    // Keeps found_ free of shapes that another one covers; a new shape can take the place of
    // several smaller ones.
    void AddFullest(FrameStringArray strings) {
        for (const FrameStringArray& each : found_)
            if (Covers(each, strings)) return;
        std::erase_if(found_, [&](const auto& each) { return Covers(strings, each); });
        found_.push_back(std::move(strings));
    }

    const Tuning& tuning_;
    int span_;
    int root_;
    int bass_;
    uint32_t allowed_;
    uint32_t required_;
    uint32_t notDoubled_;
    std::vector<int> order_; // of the strings, by their pitch
    Fingering fingering_;
    std::vector<FrameStringArray> found_;
};

} // namespace

const std::vector<FrameStringArray>& FindChordShapes(const ChordName& chord, const Tuning& tuning,
                                                     int span) {
    using Key = std::tuple<int, int, int, int, Tuning>;
    constexpr size_t most = 1000;
    static std::map<Key, std::vector<FrameStringArray>> known;
    // By pitch class, so that C# and Db share one entry.
    const Key key(chord.GetQuality(), chord.GetRootPitchClass(), chord.GetBassPitchClass(), span,
                  tuning);
    const auto found = known.find(key);
    if (found != known.end()) return found->second;
    // Done before the new entry goes in, so that the answer returned now survives. std::map leaves
    // references alone when it grows; clearing ends all of them.
    if (known.size() >= most) known.clear();
    return known.emplace(key, Search(chord, tuning, span).Run()).first->second;
}
