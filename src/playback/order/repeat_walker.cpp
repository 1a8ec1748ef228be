/*
 * Turns the sorted signs into the list of bars as they are played. Walk alternates between two
 * steps: PlayUntil writes entries up to the next sign, then Follow decides what that sign does,
 * often by moving place_ and next_ through GoTo. pass_ and sectionStart_ describe the repeat under
 * way, while lastChoice_ and lastPass_ remember what was done, for the time after a D.C. or D.S.
 * Signs are remembered by their address in signs_, so that list must not change after the
 * constructor. Nothing resets this state, so a walker serves for one Walk.
 */
#include "playback/order/repeat_walker.h"

#include "score/music.h"

#include <algorithm>
#include <iterator>
#include <utility>

namespace {

constexpr int kLeastLimit = 1000;
constexpr int kLimitPerBar = 4;

} // namespace

RepeatWalker::RepeatWalker(const Music& music, const std::vector<RepeatSign>& signs, int firstBar,
                           int endBar)
    : music_(music), start_{firstBar, 0}, end_{endBar, 0} {
    std::ranges::copy_if(signs, std::back_inserter(signs_), [&](const RepeatSign& sign) {
        return sign.bar >= firstBar && sign.bar < endBar;
    });
}

bool RepeatWalker::Walk(std::vector<PerformanceOrderEntry>& order) {
    // The limit counts the entries that this walk adds: 100 bars allow 1000, 300 bars allow 1200.
    // When it is reached, the entries written so far stay in the order.
    const size_t limit =
        order.size() + std::max(kLeastLimit, kLimitPerBar * (end_.bar - start_.bar));
    GoTo(start_);
    while (!isFinished_) {
        if (next_ == signs_.size()) {
            PlayUntil(end_, order);
            break;
        }
        const RepeatSign& sign = signs_[next_++];
        PlayUntil(PlaceOf(sign), order);
        Follow(sign);
        // Two "Fine"s with nothing played between them count once. The numbers in passedFines_
        // thus strictly rise, which the countdown in MarkPieces needs to stop at each of them.
        const bool isNewFine = passedFines_.empty() || passedFines_.back() + 1 < order.size();
        if (std::exchange(isAtFine_, false) && isNewFine) passedFines_.push_back(order.size() - 1);
        if (order.size() >= limit) return false;
    }
    MarkPieces(order);
    return true;
}

// Where a "Fine" is passed and nothing before it comes again, a piece has ended.
void RepeatWalker::MarkPieces(std::vector<PerformanceOrderEntry>& order) const {
    // The search runs backwards, so at each "Fine" this already covers what is played behind it.
    // With a "Fine" at the end of bar 8 and only later bars to come, the piece ends there; if a
    // D.C. brings back bar 1 afterwards, it doesn't.
    Place earliest{music_.GetNumBars() + 1, 0}; // that is played behind the entry
    size_t entry = order.size();
    for (auto fine = passedFines_.rbegin(); fine != passedFines_.rend(); ++fine) {
        while (--entry > *fine)
            earliest = std::min(earliest, Place{order[entry].bar, order[entry].start});
        const bool isLast = *fine + 1 == order.size() && end_.bar > music_.GetNumBars();
        order[entry].endsPiece =
            !isLast && earliest >= Place{order[entry].bar, std::max<int>(order[entry].end, 0)};
        earliest = std::min(earliest, Place{order[entry].bar, order[entry].start});
    }
}

void RepeatWalker::PlayUntil(const Place& end, std::vector<PerformanceOrderEntry>& order) {
    while (place_.bar < end.bar) {
        AddSpan(place_.bar, place_.position, music_.GetBarLength(place_.bar), order);
        place_ = {place_.bar + 1, 0};
    }
    if (place_ >= end) return;
    AddSpan(end.bar, place_.position, end.position, order);
    place_ = end;
}

void RepeatWalker::AddSpan(int bar, int start, int end, std::vector<PerformanceOrderEntry>& order) {
    const int length = music_.GetBarLength(bar);
    // Empty spans come from signs at the edge of a bar. Bars without length have no other span, so
    // they are kept.
    if (start >= end && length > 0) return;

    // Repeats of music that comes for the first time, as in a coda, are taken.
    if (hasGoneBack_ && !lastPass_.contains(bar)) {
        hasGoneBack_ = false;
        EndSection({bar, start});
    }
    int pass = pass_;
    if (hasGoneBack_ && lastPass_.contains(bar))
        pass = lastPass_[bar];
    else
        lastPass_[bar] = pass;

    const auto from = start == 0 ? kBarStart : static_cast<int16_t>(start);
    const auto to = end == length ? kBarEnd : static_cast<int16_t>(end);
    // Signs in mid-bar that lead nowhere leave the bar whole.
    const bool isBehindFine = !passedFines_.empty() && passedFines_.back() + 1 == order.size();
    // A sign at 512 in a bar of 1024 first gives an entry that stops at 512; if nothing came of
    // the sign, the rest is joined on. Behind a "Fine" a new entry begins instead, since
    // passedFines_ points to the one that ends there.
    if (!order.empty() && !isBehindFine && from != kBarStart && order.back().bar == bar &&
        order.back().end == from && order.back().pass == pass)
        order.back().end = to;
    else
        order.push_back({bar, from, to, pass});
}

RepeatWalker::Place RepeatWalker::Normalised(const Place& place) const {
    const bool isAtEnd = place.bar > 0 && place.position >= music_.GetBarLength(place.bar);
    return isAtEnd ? Place{place.bar + 1, 0} : place;
}

void RepeatWalker::GoTo(const Place& place) {
    place_ = place;
    ending_ = nullptr;
    next_ = std::lower_bound(
                signs_.begin(), signs_.end(), place,
                [](const RepeatSign& sign, const Place& at) { return PlaceOf(sign) < at; }) -
            signs_.begin();
    // Within a bar, what ends at the place has ended before.
    while (next_ < signs_.size() && PlaceOf(signs_[next_]) == place &&
           signs_[next_].kind == RepeatSign::Kind::EndRepeat)
        ++next_;
}

void RepeatWalker::EndSection(const Place& next) {
    pass_ = 1;
    sectionStart_ = next;
}

void RepeatWalker::Follow(const RepeatSign& sign) {
    // An end repeat on the barline that closes bar 4 stands before {5, 0}, where its bracket ends,
    // so the ending is still in force when that repeat is followed.
    if (ending_ && PlaceOf(sign) >= Place{ending_->endBar, ending_->endPosition}) {
        if (ending_->isLastEnding) EndSection({ending_->endBar, ending_->endPosition});
        ending_ = nullptr;
    }
    switch (sign.kind) {
    case RepeatSign::Kind::StartRepeat:
        // Coming back to it begins the next pass, not a new section.
        if (sectionStart_ != PlaceOf(sign)) EndSection(PlaceOf(sign));
        return;
    case RepeatSign::Kind::EndRepeat:
        return FollowEndRepeat(sign);
    case RepeatSign::Kind::Ending:
        return FollowEnding(sign);
    case RepeatSign::Kind::Instruction:
        return FollowInstruction(sign);
    }
}

void RepeatWalker::FollowEndRepeat(const RepeatSign& sign) {
    if (hasGoneBack_) return;
    if (!LeadsToNextEnding(sign) && !(sign.passes >> (pass_ - 1) & 1)) {
        const Place behind = Normalised(PlaceOf(sign));
        // pass_ has to survive for a later ending that begins right here, or FollowEnding would
        // test it against pass 1 and skip it.
        if (!BeginsLaterEnding(behind)) EndSection(behind);
        return;
    }
    ++pass_;
    GoTo(sectionStart_);
}

// "1. 3." and "2. 4." take turns.
bool RepeatWalker::LeadsToNextEnding(const RepeatSign& repeat) const {
    if (!ending_) return false;
    // Shifting by pass_, without the - 1, tests the next pass. "1. 3." is 5 and "2. 4." is 10: in
    // pass 2, under the last bracket, 5 >> 2 & 1 is 1, so a third pass follows; in pass 4 both
    // give 0.
    return !ending_->isLastEnding ||
           std::any_of(signs_.begin(), signs_.end(), [&](const RepeatSign& sign) {
               return sign.kind == RepeatSign::Kind::Ending && PlaceOf(sign) >= sectionStart_ &&
                      PlaceOf(sign) < PlaceOf(repeat) && (sign.passes >> pass_ & 1);
           });
}

// A second ending is played after the second pass, also where no first one stands.
bool RepeatWalker::BeginsLaterEnding(const Place& place) const {
    return std::any_of(signs_.begin(), signs_.end(), [&](const RepeatSign& sign) {
        return sign.kind == RepeatSign::Kind::Ending && PlaceOf(sign) == place &&
               !(sign.passes & 1) && (sign.passes >> (pass_ - 1) & 1);
    });
}

void RepeatWalker::FollowEnding(const RepeatSign& sign) {
    bool isPlayed = sign.passes >> (pass_ - 1) & 1;
    // Until a D.C. or D.S. each pass overwrites the choice, so IsTakenLast finds that of the last
    // pass.
    if (hasGoneBack_)
        isPlayed = IsTakenLast(sign);
    else
        lastChoice_[&sign] = isPlayed;
    if (isPlayed) {
        ending_ = &sign;
        return;
    }
    GoTo({sign.endBar, sign.endPosition});
    if (sign.isLastEnding) EndSection(place_);
}

bool RepeatWalker::IsTakenLast(const RepeatSign& ending) const {
    const RepeatSign* taken = nullptr;
    // The last match in the group wins. After "1." and "2." were played in turn, their choices
    // stand at false and true, so "2." is taken. Where nothing matches, an ending that was not met
    // before is played if none follows it.
    for (const RepeatSign& sign : signs_) {
        if (sign.kind != RepeatSign::Kind::Ending || sign.group != ending.group) continue;
        const auto choice = lastChoice_.find(&sign);
        if (sign.isForLastTime || (choice != lastChoice_.end() && choice->second)) taken = &sign;
    }
    return taken ? taken == &ending : !lastChoice_.contains(&ending) && ending.isLastEnding;
}

const RepeatSign* RepeatWalker::FindPlace(RepeatBehaviour behaviour, const RepeatSign& from,
                                          bool backwards, const String& name) const {
    const auto fits = [&](const RepeatSign& sign) {
        return sign.behaviour == behaviour && (name.IsEmpty() || sign.name == name);
    };
    // The index comes from the address, so `from` must be an element of signs_. Searching
    // backwards leaves it out; searching forwards begins with it.
    const auto here = signs_.begin() + (&from - signs_.data());
    if (backwards) {
        const auto found = std::find_if(std::make_reverse_iterator(here), signs_.rend(), fits);
        return found == signs_.rend() ? nullptr : &*found;
    }
    const auto found = std::find_if(here, signs_.end(), fits);
    return found == signs_.end() ? nullptr : &*found;
}

void RepeatWalker::GoBack(const RepeatSign& sign, const Place& target, RepeatBehaviour until) {
    taken_.insert(&sign);
    hasGoneBack_ = true;
    until_ = until;
    GoTo(Normalised(target));
}

void RepeatWalker::FollowInstruction(const RepeatSign& sign) {
    using enum RepeatBehaviour;
    // Once players have gone back, the passes of an instruction no longer matter. taken_ still
    // holds each jump to a single time, which keeps a D.C. from starting over for ever.
    const bool counts = hasGoneBack_ || (sign.passes >> (pass_ - 1) & 1);
    if (!counts || taken_.contains(&sign)) return;

    const RepeatSign* target = nullptr;
    switch (sign.behaviour) {
    case DaCapoAlCoda:
        return GoBack(sign, start_, ToCoda);
    case DaCapoAlFine:
        return GoBack(sign, start_, Fine);
    case DalSegnoAlCoda:
    case DalSegnoAlFine:
        target = FindPlace(Segno, sign, true, String());
        if (target)
            GoBack(sign, PlaceOf(*target), sign.behaviour == DalSegnoAlCoda ? ToCoda : Fine);
        return;
    case Fine:
        // "Fine" ends the walk only after an "al Fine"; before that it is just noted for Walk.
        isFinished_ = until_ == Fine;
        isAtFine_ = !isFinished_;
        return;
    case ToCoda:
        target = until_ == ToCoda ? FindPlace(Coda, sign, false, String()) : nullptr;
        break;
    case GoTo:
        target = FindPlace(Mark, sign, false, sign.name);
        if (!target) target = FindPlace(Mark, sign, true, sign.name);
        break;
    case Coda:
    case Segno:
    case Mark:
    case None:
        return;
    }
    if (!target) return;
    taken_.insert(&sign);
    // `using enum` makes plain GoTo an enumerator in this method, hence the class name.
    RepeatWalker::GoTo(Normalised(PlaceOf(*target)));
}
