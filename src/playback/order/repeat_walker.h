#pragma once

#include "playback/order/performance_order.h"
#include "playback/order/repeat_signs.h"

#include <map>
#include <set>
#include <vector>

// Walks through a score as its players do and writes down which bars they play.
//
// A repeat goes back to its start, or to where the last one ended. D.C. and D.S. are followed once
// each; from then on every repeat and ending goes as it went the last time, unless a later ending
// is marked for that.
class RepeatWalker {
public:
    // From a bar up to another one: every song of a book is played for itself.
    RepeatWalker(const Music& music, const std::vector<RepeatSign>& signs, int firstBar,
                 int endBar);

    // False when the instructions never come to an end.
    bool Walk(std::vector<PerformanceOrderEntry>& order);

private:
    struct Place {
        int bar;
        int position;
        auto operator<=>(const Place&) const = default;
    };
    static Place PlaceOf(const RepeatSign& sign) { return {sign.bar, sign.position}; }

    void PlayUntil(const Place& end, std::vector<PerformanceOrderEntry>& order);
    void AddSpan(int bar, int start, int end, std::vector<PerformanceOrderEntry>& order);
    void GoTo(const Place& place);
    // The place at the start of a bar, for one at the end of the bar before.
    Place Normalised(const Place& place) const;

    void Follow(const RepeatSign& sign);
    void FollowEndRepeat(const RepeatSign& sign);
    bool LeadsToNextEnding(const RepeatSign& repeat) const;
    bool BeginsLaterEnding(const Place& place) const;
    void FollowEnding(const RepeatSign& sign);
    bool IsTakenLast(const RepeatSign& ending) const;
    void FollowInstruction(const RepeatSign& sign);
    void GoBack(const RepeatSign& sign, const Place& target, RepeatBehaviour until);
    void EndSection(const Place& next);
    void MarkPieces(std::vector<PerformanceOrderEntry>& order) const;
    const RepeatSign* FindPlace(RepeatBehaviour behaviour, const RepeatSign& from, bool backwards,
                                const String& name) const;

    const Music& music_;
    const Place start_;
    const Place end_;
    std::vector<RepeatSign> signs_;

    Place place_ = start_;
    size_t next_ = 0; // sign
    Place sectionStart_ = start_;
    int pass_ = 1;
    bool hasGoneBack_ = false;                      // by D.C. or D.S.
    RepeatBehaviour until_ = RepeatBehaviour::None; // Fine or ToCoda, once it counts
    bool isFinished_ = false;
    const RepeatSign* ending_ = nullptr; // that is being played
    std::set<const RepeatSign*> taken_;
    std::map<const RepeatSign*, bool> lastChoice_; // of endings
    std::map<int, int> lastPass_;                  // by bar
    std::vector<size_t> passedFines_;              // entries of the order that end at a "Fine"
    bool isAtFine_ = false;
};
