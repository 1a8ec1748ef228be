/*
 * Carries settings between the music and nodes of a data tree, in both directions. Storing
 * describes each kind of value as a node with children, and a kind without children isn't written.
 * Restoring looks the nodes up by name, applies them and removes them from the tree. Widened gaps
 * and bar rests are kept by part, while earlier places belong to styles and item types and hold
 * for the whole music.
 */
#include "document/unplaced_values.h"

#include "document/bars_in_file.h"
#include "document/line_gaps.h"
#include "document/pellux_options.h"
#include "score/bars/bar.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/line_style.h"
#include "score/housestyle/text_style.h"
#include "score/music.h"
#include "score/music_parts.h"
#include "score/options/music_options.h"
#include "score/staves/stave.h"
#include "score/staves/system_stave.h"

#include <map>
#include <vector>

namespace {

// These names are the format: storing and restoring find each other's nodes by them, so data
// written under a changed name would no longer be found.
constexpr const WChar* kWidenedGaps = u"WidenedGaps";
constexpr const WChar* kOtherBarRests = u"OtherBarRests";
constexpr const WChar* kEarlierPlaces = u"EarlierPlaces";
constexpr const WChar* kPart = u"Part";
constexpr const WChar* kPlaces = u"Places"; // pairs of a stave and a bar
constexpr const WChar* kStyle = u"Style";
constexpr const WChar* kType = u"Type";
constexpr const WChar* kDx = u"Dx";
constexpr const WChar* kDy = u"Dy";

std::unique_ptr<TreeNode> DescribeWidenedGaps(const Music& music, int32_t writtenPart) {
    const MusicParts& parts = music.GetParts();
    std::map<int32_t, std::vector<int16_t>> placesOfParts;
    ForEachStaveInFile(music, writtenPart, [&](const StaveBase& stave, int number) {
        for (const auto& bar : stave.Bars()) {
            const auto addFor = [&](int32_t part, const StaveGap& gap) {
                if (!gap.isUsual) return;
                std::vector<int16_t>& places = placesOfParts[part];
                places.push_back(static_cast<int16_t>(number));
                places.push_back(static_cast<int16_t>(bar->GetIndex()));
            };
            const PartMap<StaveGap>& gap = bar->GapBelowStave();
            // The written part takes the place of the full score in its own file, so its gaps are
            // listed under that number. Overrides of other parts go along only with the full
            // score, and only for parts that still exist.
            addFor(kFullScore, gap.Get(writtenPart));
            if (writtenPart != kFullScore) continue;
            for (const auto& [part, own] : gap.Overrides())
                if (parts.GetPartIds().Contains(part)) addFor(part, own);
        }
    });

    auto gaps = std::make_unique<TreeNode>(kWidenedGaps);
    // A part whose stave 2 has widened gaps at bars 5 and 9 gets the numbers 2, 5, 2, 9.
    for (const auto& [part, places] : placesOfParts)
        gaps->AddChild(kPart, part)->AddChild(kPlaces)->SetInt16Array(places);
    return gaps;
}

void RestoreWidenedGaps(const TreeNode& places, Music& music, const EditContext& edit) {
    const std::vector<int16_t> numbers = places.ValueAsInt16Array();
    // Read in pairs; a last number without a partner is ignored.
    for (size_t i = 0; i + 1 < numbers.size(); i += 2) {
        // Only the mark is stored, so the size is the one that the gap has now for this part.
        // Places that the music doesn't have are skipped.
        if (Bar* const bar = FindBarInFile(music, numbers[i], numbers[i + 1]))
            bar->SetGapBelowStave(StaveGap(bar->GapBelowStave().Get(edit).size, true), edit);
    }
}

std::unique_ptr<TreeNode> DescribeOtherBarRests(const Music& music) {
    auto others = std::make_unique<TreeNode>(kOtherBarRests);
    const MusicOptions& rules = music.GetEngravingRules();
    // Only the part is noted, not its setting: as there are two states, being listed means the
    // opposite of the score. The full score can't differ from itself and is never listed.
    for (const int32_t part : music.GetParts().GetPartIds())
        if (rules.GetShowBarRests(part) != rules.GetShowBarRests(kFullScore))
            others->AddChild(kPart, part);
    return others;
}

std::unique_ptr<TreeNode> DescribeEarlierPlaces(const Music& music) {
    auto places = std::make_unique<TreeNode>(kEarlierPlaces);
    const auto add = [&](const WChar* kind, const auto& id, const EditableTypeOptions& position) {
        // Most entries would be empty, so a node is written only if one of the directions has
        // values. It then gets both arrays, even if one is empty.
        if (position.EarlierDx.empty() && position.EarlierDy.empty()) return;
        TreeNode* const node = places->AddChild(kind, id);
        node->AddChild(kDx)->SetInt16Array(position.EarlierDx);
        node->AddChild(kDy)->SetInt16Array(position.EarlierDy);
    };
    const HouseStyle& house = music.GetHouseStyle();
    for (const auto& style : house.TextStyles())
        add(kStyle, style->GetId().Text(), style->GetDefaultPosition());
    for (const auto& style : house.LineStyles())
        add(kStyle, style->GetId().Text(), style->TypeOptions);
    for (int32_t type = 0; type < TypeCode::Count; ++type)
        add(kType, type, music.GetEngravingRules().GetDefaultPosition(type));
    return places;
}

void RestoreEarlierPlaces(const TreeNode& node, Music& music) {
    // Works on a copy of the current position, so that everything but the two lists stays as it
    // is. A direction without a node keeps its list.
    const auto restore = [&](EditableTypeOptions position) {
        if (const TreeNode* const dx = node.FindChild(kDx))
            position.EarlierDx = dx->ValueAsInt16Array();
        if (const TreeNode* const dy = node.FindChild(kDy))
            position.EarlierDy = dy->ValueAsInt16Array();
        return position;
    };
    if (node.Label() == kType) {
        MusicOptions& rules = music.GetEngravingRules();
        const int32_t type = node.ValueAsInt();
        rules.SetDefaultPosition(type, restore(rules.GetDefaultPosition(type)), EditContext());
        return;
    }
    HouseStyle& house = music.GetHouseStyle();
    const StyleId id(node.Value());
    // The node doesn't tell which kind of style it means, so the id is looked up in both tables.
    // If neither has it, nothing happens.
    if (TextStyle* const style = house.TextStyles().Find(id))
        style->SetDefaultPosition(restore(style->GetDefaultPosition()));
    if (LineStyle* const style = house.LineStyles().Find(id))
        style->TypeOptions = restore(style->TypeOptions);
}

} // namespace

void StoreUnplacedValues(const Music& music, int32_t writtenPart, PelluxOptions& data) {
    const auto store = [&](std::unique_ptr<TreeNode> values) {
        if (values->ChildCount() > 0) data.Set(std::move(values));
    };
    store(DescribeWidenedGaps(music, writtenPart));
    store(DescribeEarlierPlaces(music));
    // This list compares the parts with the full score, so it is of use only in the file that
    // holds them all.
    if (writtenPart == kFullScore) store(DescribeOtherBarRests(music));
}

void RestoreUnplacedValues(PelluxOptions& data, Music& music) {
    const auto forEachPart = [&](const WChar* name, auto restore) {
        TreeNodeIterator parts(data.Find(name));
        while (const TreeNode* const part = parts.Next()) {
            const int32_t id = part->ValueAsInt();
            if (music.GetParts().GetPartIds().Contains(id)) restore(*part, EditContext(id));
        }
        // Only after the loop, which still walks through the children of this node. Entries of
        // parts that the music doesn't have go with it.
        data.Remove(name);
    };
    forEachPart(LineGaps::kName, [&](const TreeNode& part, const EditContext& edit) {
        RestoreOwnGaps(part, music, edit);
    });
    // RestoreWidenedGaps keeps the sizes it finds, so whatever sets sizes has to run before it.
    forEachPart(kWidenedGaps, [&](const TreeNode& part, const EditContext& edit) {
        if (const TreeNode* const places = part.FindChild(kPlaces))
            RestoreWidenedGaps(*places, music, edit);
    });
    TreeNodeIterator places(data.Find(kEarlierPlaces));
    while (const TreeNode* const place = places.Next())
        RestoreEarlierPlaces(*place, music);
    data.Remove(kEarlierPlaces);
    MusicOptions& rules = music.GetEngravingRules();
    forEachPart(kOtherBarRests, [&](const TreeNode&, const EditContext& inPart) {
        // The score's own setting must be in place by now, as the parts get its opposite: if the
        // score shows bar rests, a listed part hides them.
        rules.SetShowBarRests(!rules.GetShowBarRests(kFullScore), inPart);
    });
}
