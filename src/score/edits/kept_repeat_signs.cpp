/*
 * Prepares the system stave for the loss of the bars from `first` to the one before `behind`, and
 * has to run while they still stand in the score. Jump instructions without a partner among these
 * bars move into the bar before; then the ending that follows is removed if it would be left
 * without its first one.
 */
#include "score/edits/kept_repeat_signs.h"

#include "score/bars/bar.h"
#include "score/bars/bar_spacing.h"
#include "score/edits/item_placer.h"
#include "score/lines/repeat_time_line.h"
#include "score/music.h"
#include "score/playback/repeat_instruction.h"
#include "score/staves/system_stave.h"
#include "score/text/page_texts.h"

#include <algorithm>
#include <memory>
#include <vector>

namespace {

struct Instruction {
    std::shared_ptr<Item> item;
    RepeatBehaviour behaviour;
};

std::vector<Instruction> FindInstructions(const Music& music, int first, int behind) {
    std::vector<Instruction> found;
    for (int bar = first; bar < behind; ++bar) {
        for (const std::shared_ptr<Item>& item :
             music.GetSystemStave().GetBarAt(bar)->Items().Copy()) {
            String name;
            const RepeatBehaviour behaviour = ReadRepeatInstruction(*item, music, name);
            if (behaviour != RepeatBehaviour::None) found.push_back({item, behaviour});
        }
    }
    return found;
}

// One of them means nothing without the other.
bool BelongTogether(RepeatBehaviour a, RepeatBehaviour b) {
    using enum RepeatBehaviour;
    constexpr RepeatBehaviour pairs[][2] = {{DaCapoAlCoda, ToCoda},  {DalSegnoAlCoda, ToCoda},
                                            {DaCapoAlFine, Fine},    {DalSegnoAlFine, Fine},
                                            {DalSegnoAlCoda, Segno}, {DalSegnoAlFine, Segno},
                                            {ToCoda, Coda},          {GoTo, Mark}};
    return std::ranges::any_of(pairs, [&](const auto& pair) {
        return (pair[0] == a && pair[1] == b) || (pair[0] == b && pair[1] == a);
    });
}

bool EndsSection(const Music& music, int bar) {
    return music.GetScoreBar(bar).IsSectionEnd(kFullScore) || HasTitles(music, bar + 1) ||
           music.GetSystemStave().GetBarAt(bar)->FindItem(TypeCode::SpecialBarline, kBarEnd,
                                                          kBarEnd);
}

// Those of a section that goes as a whole go with it.
void KeepInstructions(Music& music, int first, int behind, const EditContext& edit) {
    const auto isJump = [](const Instruction& one) { return !IsRepeatPlace(one.behaviour); };
    // Nothing moves when there is no bar before, when that bar closes another section, or when it
    // already holds a jump of its own.
    if (first == 1 || EndsSection(music, first - 1) ||
        std::ranges::any_of(FindInstructions(music, first - 1, first), isJump))
        return;
    // Taken as a list of its own, since each Move below changes the bars that it was read from.
    const std::vector<Instruction> removed = FindInstructions(music, first, behind);
    // The last position before the barline: in a bar of length 768, an instruction from position
    // 900 goes to 767.
    const auto last = static_cast<int16_t>(music.GetBarLength(first - 1) - 1);
    for (const auto& [item, behaviour] : removed) {
        const auto isPartner = [&](const Instruction& other) {
            return BelongTogether(behaviour, other.behaviour);
        };
        // When "To Coda" and its coda both go, there is nothing left to save; when "To Coda" has
        // no partner among the removed ones, it moves.
        if (IsRepeatPlace(behaviour) || std::ranges::any_of(removed, isPartner)) continue;
        ItemPlacer(music, edit)
            .Move(*item, music.GetSystemStave(), first - 1,
                  item->IsAtBarEnd() ? kBarEnd : std::min(item->Position(), last));
    }
}

RepeatTimeLine* FindEnding(const Music& music, int bar) {
    return static_cast<RepeatTimeLine*>(music.GetSystemStave().GetBarAt(bar)->FindItem(
        TypeCode::RepeatTimeLine, kBarStart, kBarEnd));
}

int32_t GetEnd(const Music& music, const RepeatTimeLine& ending) {
    return music.GetBarStartPosition(ending.GetBar()->GetIndex()) + ending.GetDuration();
}

void RemoveLoneEnding(Music& music, int first, int behind, const EditContext& edit) {
    constexpr int firstPass = 1;
    RepeatTimeLine* const next = behind <= music.GetNumBars() ? FindEnding(music, behind) : nullptr;
    // The ending has to begin with the first bar that stays, and must not be played on the first
    // pass, which is the lowest bit of PlayTimes.
    if (!next || next->Position() > 0 || next->PlayTimes() & firstPass) return;
    // One less than the end, so that an ending that stops at a barline does not reach into the
    // next bar: one over bar 5 alone gives 6 here.
    const int barBehind = music.PositionToBar(GetEnd(music, *next) - 1).bar + 1;
    if (barBehind <= music.GetNumBars() && FindEnding(music, barBehind)) return; // a third one
    for (int bar = first; bar < behind; ++bar) {
        const RepeatTimeLine* const ending = FindEnding(music, bar);
        // The first ending has to be over by the start of `behind`. If it goes on into bars that
        // stay, the next one stays too.
        if (!ending || !(ending->PlayTimes() & firstPass) ||
            GetEnd(music, *ending) > music.GetBarStartPosition(behind))
            continue;
        next->GetBar()->RemoveItem(*next, edit);
        return;
    }
}

} // namespace

void KeepRepeatSigns(Music& music, int first, int behind, const EditContext& edit) {
    KeepInstructions(music, first, behind, edit);
    RemoveLoneEnding(music, first, behind, edit);
}
