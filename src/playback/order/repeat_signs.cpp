/*
 * Collects what can change the playing order from the items of the system stave, bar by bar:
 * repeat barlines, ending brackets, and instructions in text or symbols. The reading methods of
 * the finder fill two lists, one of signs and one of play counts. Sorting has to come before the
 * two closing steps, since both rely on the signs standing in score order. RepeatWalker needs the
 * result in that order too.
 */
#include "playback/order/repeat_signs.h"

#include "core/text/regular_expression.h"
#include "score/bars/bar.h"
#include "score/housestyle/text_style.h"
#include "score/lines/repeat_time_line.h"
#include "score/music.h"
#include "score/signatures/special_barline.h"
#include "score/staves/system_stave.h"
#include "score/text/system_text_item.h"

#include <algorithm>
#include <tuple>

namespace {

// Passes are kept as the bits of a uint8_t, so there is no room for a ninth.
constexpr int kMostPasses = 8;

class SignFinder {
public:
    explicit SignFinder(const Music& music) : music_(music) {}

    std::vector<RepeatSign> Find() {
        for (int bar = 0; bar < music_.GetNumBarEntries(); ++bar)
            for (const auto& item : music_.GetSystemStave().GetBarAt(bar)->Items())
                Read(*item, bar);
        // At one place the order of Kind decides, so an end repeat is met before an instruction on
        // the same barline, and a start repeat comes last.
        std::stable_sort(signs_.begin(), signs_.end(), [](const auto& a, const auto& b) {
            return std::tie(a.bar, a.position, a.kind) < std::tie(b.bar, b.position, b.kind);
        });
        JoinEndings();
        ApplyPlayCounts();
        return std::move(signs_);
    }

private:
    // "Play 3 times" or "3x", and where it stands.
    struct PlayCount {
        int bar;
        int position;
        int count;
    };

    void Read(const Item& item, int bar) {
        switch (item.TypeId()) {
        case TypeCode::SpecialBarline:
            return ReadBarline(static_cast<const SpecialBarline&>(item), bar);
        case TypeCode::RepeatTimeLine:
            return ReadEnding(static_cast<const RepeatTimeLine&>(item), bar);
        case TypeCode::SystemSymbolItem:
        case TypeCode::SystemTextItem:
            return ReadInstruction(item, bar);
        }
    }

    int PositionOf(const Item& item, int bar) const {
        return ResolveBarPosition(item.Position(), 0, music_.GetBarLength(bar));
    }

    void ReadBarline(const SpecialBarline& barline, int bar) {
        RepeatSign sign{
            .bar = bar, .position = PositionOf(barline, bar), .passes = barline.PlayTimes()};
        // Other special barlines make no sign, though NextBarline still stops at them.
        if (barline.GetBarlineType() == BarlineType::StartRepeat)
            sign.kind = RepeatSign::Kind::StartRepeat;
        else if (barline.GetBarlineType() == BarlineType::EndRepeat)
            sign.kind = RepeatSign::Kind::EndRepeat;
        else
            return;
        signs_.push_back(sign);
    }

    void ReadEnding(const RepeatTimeLine& line, int bar) {
        if (!line.GetRepeatMarker()) return;
        RepeatSign sign{.bar = bar,
                        .position = PositionOf(line, bar),
                        .kind = RepeatSign::Kind::Ending,
                        .passes = line.PlayTimes(),
                        .isForLastTime = line.IsLastTimeEnding()};
        const BarPlace end = music_.PositionToBar(line.GetEnd());
        // Brackets often stop at the last note, or just before the barline that they mean.
        const bool isInBar = end.position > 0 && end.bar <= music_.GetNumBars();
        // In a bar of 1024 units without inner barlines, a bracket that stops at 1000 in bar 4 is
        // taken to end at 1024, and so at {5, 0}. In that form the end compares equal with the
        // start of an ending in bar 5, which JoinEndings needs.
        const int barline = isInBar ? NextBarline(end.bar, end.position) : 0;
        const bool isBarEnd = isInBar && barline == music_.GetBarLength(end.bar);
        sign.endBar = isBarEnd ? end.bar + 1 : end.bar;
        sign.endPosition = isBarEnd ? 0 : barline;
        signs_.push_back(sign);
    }

    void ReadInstruction(const Item& item, int bar) {
        const auto* const text = As<SystemTextItem>(item);
        String name;
        const RepeatBehaviour behaviour = ReadRepeatInstruction(item, music_, name);
        // Places that others lead to hold where they stand.
        if (behaviour != RepeatBehaviour::None)
            return AddInstruction(behaviour, item, bar,
                                  !IsRepeatPlace(behaviour) && WaitsForBarline(item), name);
        // Play counts come second, so a text that was read as an instruction never counts as one.
        // Symbols end here, as text is null for them.
        if (!text || !text->GetTextStyle() || !CanSayRepeats(*text)) return;
        if (const int count = ReadPlayCount(text->GetStyledString().GetPlainText(PartSelection())))
            playCounts_.push_back({bar, PositionOf(item, bar), count});
    }

    // Only of texts that say nothing else: "2x: f" and "Tacet 1x" tell how to play a pass.
    static int ReadPlayCount(const String& text) {
        static const RegularExpression patterns[] = {
            RegularExpression(u"^[( ]*(play |repeat )?([0-9]+) ?(times|x|\u00d7)[). ]*$"),
            RegularExpression(u"^[( ]*(x|\u00d7) ?([0-9]+)[). ]*$")};
        constexpr int number = 2; // its part of both
        for (const RegularExpression& pattern : patterns) {
            int start = 0;
            int end = 0;
            if (!pattern.RegexSearch(text, start, end, number)) continue;
            const int count = text.Mid(start, end - start).ToInt();
            // "3x" gives 3 and "12 times" is cut to 8. "1x" gives 0, which the caller drops, so
            // the repeat stays as it is.
            return count > 1 ? std::min(count, kMostPasses) : 0;
        }
        return 0;
    }

    void AddInstruction(RepeatBehaviour behaviour, const Item& item, int bar, bool atBarline,
                        const String& name = {}) {
        const int position = PositionOf(item, bar);
        signs_.push_back({.bar = bar,
                          .position = atBarline ? NextBarline(bar, position) : position,
                          .kind = RepeatSign::Kind::Instruction,
                          .behaviour = behaviour,
                          .passes = item.PlayTimes(),
                          .name = name});
    }

    // Gives the nearest special barline at or behind the position, or the bar's length where there
    // is none. One at the very start of the bar is passed over, as it closes nothing within it.
    int NextBarline(int bar, int position) const {
        int next = music_.GetBarLength(bar);
        for (const auto& item : music_.GetSystemStave().GetBarAt(bar)->Items()) {
            if (item->TypeId() != TypeCode::SpecialBarline) continue;
            const int place = PositionOf(*item, bar);
            if (place > 0 && place >= position) next = std::min(next, place);
        }
        return next;
    }

    // Endings that stand side by side belong together.
    void JoinEndings() {
        RepeatSign* before = nullptr;
        for (RepeatSign& sign : signs_) {
            if (sign.kind != RepeatSign::Kind::Ending) continue;
            // An ending belongs to the one before only if it starts exactly where that one stops;
            // otherwise it opens a group with the next number.
            const bool isNext =
                before && sign.bar == before->endBar && sign.position == before->endPosition;
            if (isNext) before->isLastEnding = false;
            sign.group = before ? before->group + (isNext ? 0 : 1) : 0;
            before = &sign;
        }
        // Groups are complete only now, so this needs a loop of its own. On an ending that stands
        // alone the mark is dropped.
        for (RepeatSign& sign : signs_)
            sign.isForLastTime &= std::ranges::count(signs_, sign.group, &RepeatSign::group) > 1;
    }

    // Such a text changes how often the next repeat is taken.
    void ApplyPlayCounts() {
        for (const PlayCount& text : playCounts_) {
            const auto next = std::find_if(signs_.begin(), signs_.end(), [&](const auto& sign) {
                return sign.kind == RepeatSign::Kind::EndRepeat &&
                       std::tie(sign.bar, sign.position) >= std::tie(text.bar, text.position);
            });
            // Bit n - 1 sends the players back after pass n. A count of 3 gives (1 << 2) - 1 = 3,
            // which is bits 0 and 1: back after passes 1 and 2, on after pass 3. The highest
            // count, 8, gives 127 and still fits.
            if (next != signs_.end())
                next->passes = static_cast<uint8_t>((1 << (text.count - 1)) - 1);
        }
    }

    const Music& music_;
    std::vector<RepeatSign> signs_;
    std::vector<PlayCount> playCounts_;
};

} // namespace

std::vector<RepeatSign> FindRepeatSigns(const Music& music) {
    return SignFinder(music).Find();
}
