/*
 * Widens the spacing of bars until their lyrics fit. The syllables of a bar are sorted into verses
 * by text style, and each verse is walked from the start of the bar to its end, asking for width
 * before the first syllable, between neighbours and after the last. The verses are handled one
 * after the other on the same spacing list. Nothing happens if the house style leaves lyrics out
 * of the spacing for this part.
 */
#include "score/edits/lyric_spacing.h"

#include "score/bars/bar.h"
#include "score/bars/spacing.h"
#include "score/housestyle/house_style.h"
#include "score/instruments/instrument_list.h"
#include "score/lyrics/lyric_item.h"
#include "score/music.h"
#include "score/music_parts.h"
#include "score/options/music_options.h"
#include "score/signatures/special_barline.h"
#include "score/staves/stave.h"
#include "score/staves/stave_units.h"

#include <algorithm>
#include <iterator>
#include <utility>

namespace {

constexpr int kSpacesInEm = 4;
constexpr int kGapBesideBarline = kSpace * 3 / 4;

struct Syllable {
    int position;
    int left;  // how far it reaches from its note
    int right; // with the space after a word
    bool endsWord;
};
// The syllables of each verse in their order.
using Verses = std::vector<std::pair<const TextStyle*, std::vector<Syllable>>>;

// Verses are told apart by the address of their style, and a null style makes a verse as well. An
// entry is made only when a syllable goes into it, so none is empty and the caller may take its
// front and back.
Verses CollectVerses(const Bar& bar, const Music& music, const PartSelection& part) {
    Verses verses;
    for (const Item* item : bar.Items()) {
        const auto* lyric = As<LyricItem>(item);
        if (!lyric || item->IsHiddenIn(part)) continue;
        const TextStyle* const style = lyric->GetTextStyle();
        auto verse = std::find_if(verses.begin(), verses.end(),
                                  [&](const auto& entry) { return entry.first == style; });
        if (verse == verses.end()) verse = verses.insert(verse, {style, {}});
        const bool endsWord = lyric->GetSyllableType() == LyricItem::Syllable::EndOfWord;
        // A quarter of the em follows a word: 12 for a size of 48. Syllables inside a word get
        // none.
        const int space = style && endsWord ? style->GetScaledSize(part) / kSpacesInEm : 0;
        verse->second.push_back({lyric->Position(), lyric->GetLeftExtent(part, music),
                                 lyric->GetRightExtent(part, music) + space, endsWord});
    }
    return verses;
}

bool IsSungBefore(const Bar& bar, const TextStyle* verse) {
    const Bar* const before = bar.GetStave().GetBarAt(bar.GetIndex() - 1);
    return before && std::any_of(before->Items().begin(), before->Items().end(), [&](auto* item) {
               const auto* lyric = As<LyricItem>(item);
               return lyric && lyric->GetTextStyle() == verse;
           });
}

// Whether the barline before the bar goes through the words below its stave.
bool CrossesWords(const Bar& bar, const Music& music, const PartSelection& part) {
    const auto& staves = music.GetParts().GetPartStaves(part.part);
    const auto stave = std::ranges::find(staves, &bar.GetStave());
    // Below the last stave there is no other one that a barline could lead to.
    if (stave == staves.end() || std::next(stave) == staves.end()) return false;
    if (music.GetEngravingRules().GetDefaultBarlineType() ==
        static_cast<int32_t>(BarlineType::BetweenStaves))
        return true;
    // Otherwise the barline goes through only if one group holds both this stave and the next.
    const Barline* const group =
        FindContaining(music.GetInstruments().GetBarlines(part.part), **stave);
    return group && group->Contains(**std::next(stave));
}

} // namespace

void MakeRoomForLyrics(SpacingList& list, const std::vector<const Bar*>& bars, const Music& music,
                       const PartSelection& part) {
    const SpacingTable& table = music.GetHouseStyle().Spacing();
    if (!table.GetIncludeLyrics(part)) return;
    const int between = music.GetEngravingRules().GetSpaceBetweenLyrics();
    const auto makeRoom = [&](int from, int to, int right, int left) {
        // An extent can be negative, so the sum decides: 10 to the right and -4 to the left ask
        // for 6. Syllables at the same position get nothing, as there is no space between them to
        // widen.
        if (from < to && right + left > 0)
            list.DistributeWidth(from, to, right + left, std::max(right, 0), std::max(left, 0),
                                 SpaceKind::Auto);
    };
    for (const Bar* bar : bars) {
        const bool isCrossed = CrossesWords(*bar, music, part);
        for (const auto& [style, syllables] : CollectVerses(*bar, music, part)) {
            // Only the first syllable of a verse may stand over the barline.
            if (isCrossed || !table.GetAllowFirstLyricOverhang(part) || IsSungBefore(*bar, style))
                makeRoom(kBarStart, syllables.front().position, isCrossed ? kGapBesideBarline : 0,
                         syllables.front().left);
            for (size_t i = 1; i < syllables.size(); ++i) {
                const Syllable& before = syllables[i - 1];
                // Inside a word the gap is left out unless hyphens get space, so its syllables may
                // touch.
                const int gap = before.endsWord || table.GetAllowSpaceForHyphen(part) ? between : 0;
                makeRoom(before.position, syllables[i].position, before.right + gap,
                         syllables[i].left);
            }
            makeRoom(syllables.back().position, list.GetBarLength(),
                     syllables.back().right + between, 0);
        }
    }
}
