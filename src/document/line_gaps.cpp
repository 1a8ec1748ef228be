/*
 * Swaps the gaps stored in the bars for those that the pages really show, for as long as a
 * LineGaps object lives. The constructor walks the systems, collects the bars whose stored gap
 * differs from the laid-out one, and then changes them; the destructor puts the old gaps back.
 * Between the two, DescribeOwnGaps turns the old values into a tree, and RestoreOwnGaps applies
 * the numbers of one part from such a tree to a score that was read. Both sides share the order of
 * three numbers per gap.
 */
#include "document/line_gaps.h"

#include "core/tree/tree_node.h"
#include "document/bars_in_file.h"
#include "document/page_layouts.h"
#include "layout/page.h"
#include "score/music.h"
#include "score/music_parts.h"
#include "score/options/score_options.h"
#include "score/staves/stave.h"
#include "score/staves/system_stave.h"
#include "score/undo/edit_history.h"

#include <algorithm>

namespace {

constexpr const WChar* kPart = u"Part";
constexpr const WChar* kGaps = u"Gaps"; // a stave, a bar and a size each
// Differs from 0, which is a stored size too and stands for the usual distance.
constexpr int kNoGapOfItsOwn = -1;      // a part has that of the score

// Makes a bar's gaps equal to the given map: entries of parts that the map lacks go first, then
// the default and the remaining parts are written.
void SetGaps(Bar& bar, const PartMap<StaveGap>& gaps) {
    // A copy, because the loop changes the map that it would otherwise be walking through.
    const PartMap<StaveGap> before = bar.GapBelowStave();
    for (const auto& [part, gap] : before.Overrides()) {
        PartSelection own(part);
        own.clear = true;
        if (!gaps.HasOverride(part)) bar.SetGapBelowStave(gap, EditContext(own, nullptr));
    }
    bar.SetGapBelowStave(gaps.Default(), EditContext());
    for (const auto& [part, gap] : gaps.Overrides()) {
        PartSelection own(part);
        own.force = true;
        bar.SetGapBelowStave(gap, EditContext(own, nullptr));
    }
}

} // namespace

// All are found out before the first one changes: pages are laid out from them. Those of the parts
// of a score would take too long.
LineGaps::LineGaps(PageLayouts& pages, const Music& music, const ScoreOptions& options,
                   int32_t writtenPart)
    : music_(music), writtenPart_(writtenPart) {
    // Pages hear of an edit when it ends. Until then they show bars and staves that may be gone.
    if (music.GetHistory().HasOpenChanges()) return;
    const PartSelection part(writtenPart);
    // Sizes of 0 in the bars stand for these defaults, so Collect needs them to compare.
    const int usualAbove = options.GetDefaultSystemGap(part);
    const int usual = options.GetDefaultStaveGap(part);
    for (int i = 0; const Page* const page = pages.GetPage(part, i); ++i)
        for (int line = 0; line < page->GetSystemCount(); ++line) {
            const System& system = page->GetSystem(line);
            // The first system of a page has further room above it that its own gap does not
            // include.
            const int above = system.GetSystemGap() + (line == 0 ? page->GetRoomAbove() : 0);
            Collect(music_.GetSystemStave(), system, above, usualAbove);
            // The last stave of a system has no stave below it to measure a distance to.
            for (int k = 0; k + 1 < system.GetStaveCount(); ++k) {
                const StaveLayout& stave = system.GetStaves()[k];
                Collect(*stave.stave, system, stave.gapBelow, usual);
            }
        }
    for (const auto& [bar, gaps] : gaps_)
        SetGaps(*bar, gaps.inFile);
}

// The map holds plain pointers to bars, so the bars must still exist when this object goes.
LineGaps::~LineGaps() {
    for (const auto& [bar, gaps] : gaps_)
        SetGaps(*bar, gaps.own);
}

void LineGaps::Collect(const StaveBase& stave, const System& system, int gap, int usual) {
    const MusicParts& parts = music_.GetParts();
    for (int i = system.GetFirstBar(); i < system.GetEndBar(); ++i) {
        Bar& bar = *stave.GetBarAt(i);
        const PartMap<StaveGap>& own = bar.GapBelowStave();
        const int size = own.Get(writtenPart_).size;
        // Compares what the bar amounts to, not the raw number: with a usual gap of 304, a stored
        // 0 and a laid-out 304 agree and need no entry, while 340 does.
        if ((size == 0 ? usual : size) == gap) continue;
        // Both maps start as copies of what the bar has now; own stays that way for the
        // destructor, and inFile is changed here.
        PartMap<StaveGap>& inFile = gaps_.insert({&bar, {own, own}}).first->second.inFile;
        if (writtenPart_ == kFullScore) // parts keep what they have: their lines are others
            for (const int32_t other :
                 stave.IsSystemStave() ? parts.GetPartIds() : parts.GetPartsOfStave(stave))
                inFile.Override(other);
        inFile.Override(writtenPart_) = StaveGap(gap);
    }
}

// Lists the earlier gaps of the changed bars, grouped by part. Stave 2, bar 5 and size 0 become
// the numbers 2, 5, 0.
std::unique_ptr<TreeNode> LineGaps::DescribeOwnGaps() const {
    std::map<int32_t, std::vector<int16_t>> gapsOfParts;
    ForEachStaveInFile(music_, writtenPart_, [&](const StaveBase& stave, int number) {
        for (const auto& bar : stave.Bars()) {
            const auto found = gaps_.find(bar.get());
            if (found == gaps_.end()) continue;
            const auto& [own, inFile] = found->second;
            const auto add = [&](int32_t part, int size) {
                std::vector<int16_t>& gaps = gapsOfParts[part];
                for (const int value : {number, bar->GetIndex(), size})
                    gaps.push_back(static_cast<int16_t>(value));
            };
            // A part that is written alone takes the place of the full score in its file, so its
            // gap goes under that number and the other parts are left out.
            add(kFullScore, own.Get(writtenPart_).size);
            if (writtenPart_ != kFullScore) continue;
            // These include the entries that Collect added. A part that had none before is told as
            // -1, so that reading the file removes the entry again.
            for (const auto& [part, gap] : inFile.Overrides())
                add(part, own.HasOverride(part) ? own.Get(part).size : kNoGapOfItsOwn);
        }
    });

    auto node = std::make_unique<TreeNode>(kName);
    for (const auto& [part, gaps] : gapsOfParts)
        node->AddChild(kPart, part)->AddChild(kGaps)->SetInt16Array(gaps);
    return node;
}

// Expects the node of one part, the parent of the numbers. Without them nothing changes.
void RestoreOwnGaps(const TreeNode& node, Music& music, const EditContext& edit) {
    const TreeNode* const gaps = node.FindChild(kGaps);
    const std::vector<int16_t> numbers = gaps ? gaps->ValueAsInt16Array() : std::vector<int16_t>();
    // Takes complete groups of three: of seven numbers, the last is ignored.
    for (size_t i = 0; i + 2 < numbers.size(); i += 3) {
        Bar* const bar = FindBarInFile(music, numbers[i], numbers[i + 1]);
        if (!bar) continue;
        EditContext own(edit);
        // The size -1 takes the part's entry away; any other size, 0 included, is written as the
        // part's own.
        own.clear = numbers[i + 2] == kNoGapOfItsOwn;
        own.force = !own.clear;
        bar->SetGapBelowStave(numbers[i + 2], own);
    }
}
