/*
 * Measures the signs at one position of a bar and packs them into columns from right to left, so
 * that they keep clear of each other and of the notes. The constructor goes through the staves of
 * the part and then the system stave; AddStave notes how far left the notes reach and collects the
 * signs, which are then sorted by rank. After that nothing changes, and the other methods only
 * read this list. Offsets count from the position itself, so negative ones lie to its left.
 * GetDefaultPlaces does the packing, and GetCollisions compares its result with where the signs
 * stand now.
 */
#include "score/edits/sign_columns.h"

#include "score/bars/bar.h"
#include "score/music.h"
#include "score/music_parts.h"
#include "score/options/music_options.h"
#include "score/signatures/special_barline.h"
#include "score/staves/stave.h"
#include "score/staves/stave_state.h"
#include "score/staves/system_stave.h"

#include <algorithm>
#include <climits>

namespace {

constexpr int kFree = INT_MAX; // nothing stands further right
constexpr int kOrdinaryBarline = TypeCode::SpecialBarline;
// As the highest rank there is, it comes first in the sorted list and gets the place nearest to
// the notes.
constexpr int kStartRepeat = INT_MAX; // behind the time signature

constexpr int kBarlineClearance = 12; // to a clef, in 1/32 spaces
constexpr int kKeyClearance = 12;     // from a key to the next bar
constexpr int kNoteClearance = 16;    // to the note behind the signs, or to its accidental
constexpr int kRepeatClearance = 16;  // from a time signature to the repeat behind it

// The order on the page is that of the type codes, so renumbering them would move signs past each
// other.
int RankOf(const Item& item) {
    if (item.TypeId() == TypeCode::Text) return TypeCode::TimeSignature; // of the stave alone
    const auto* barline = As<SpecialBarline>(item);
    const bool isStart = barline && barline->GetBarlineType() == BarlineType::StartRepeat;
    return isStart ? kStartRepeat : item.TypeId();
}

bool IsShared(int rank) {
    return rank == kStartRepeat || rank == TypeCode::SpecialBarline ||
           rank == TypeCode::TimeSignature || rank == TypeCode::KeySignature;
}

} // namespace

SignColumns::SignColumns(const Music& music, const PartSelection& part, int barIndex,
                         int16_t position)
    : part_(part), position_(position) {
    // Each sign is measured with the ones before it already applied, as AddStave updates the state
    // on the way.
    const auto before = static_cast<int16_t>(position - 1); // the signs themselves come in turn
    for (const Stave* stave : music.GetParts().GetPartStaves(part.part)) {
        StaveState state = stave->GetPartStateAtBar(part, barIndex, before);
        AddStave(*stave->GetBarAt(barIndex), state);
    }
    const SystemStave& system = music.GetSystemStave();
    StaveState state(part, &system);
    state.SetEngravingRules(&music.GetEngravingRules());
    AddStave(*system.GetBarAt(barIndex), state);

    const bool hasBarline = std::any_of(signs_.begin(), signs_.end(), [](const Sign& sign) {
        return sign.rank == kOrdinaryBarline;
    });
    // This barline has no item, so it gets no place, but it still takes 12 from the columns to its
    // left. A clef behind which it stands, with right at 20, gets -12 - 20 = -32.
    if (position == kBarEnd && !hasBarline)
        signs_.push_back({nullptr, 0, kOrdinaryBarline, -kBarlineClearance, 0});
    // GetDefaultPlaces needs signs of equal rank next to each other to see them as one column.
    std::stable_sort(signs_.begin(), signs_.end(),
                     [](const Sign& a, const Sign& b) { return a.rank > b.rank; });
}

void SignColumns::AddStave(const Bar& bar, StaveState& state) {
    const int stave = static_cast<int>(noteEdges_.size());
    noteEdges_.push_back(kFree);
    const ItemList& items = bar.Items();
    // The items are in order of position, so the first one elsewhere ends the search.
    for (int i = items.FindFirstAtOrAfter(position_); i < items.Count(); ++i) {
        Item& item = *items.At(i);
        if (item.Position() != position_) break;
        const bool takesRoom =
            item.IsEnabledInPart(part_, *state.GetEngravingRules(), bar.GetIndex());
        int16_t left = 0;
        int16_t right = 0;
        // The staves' copies of a key take its room, not the system's.
        const bool isCopy =
            bar.GetStave().IsSystemStave() && item.TypeId() == TypeCode::KeySignature;
        // The copy keeps left and right at 0: it gets the place of its column without widening it.
        const bool hasExtent = takesRoom && (isCopy || item.GetExtent(part_, state, left, right));
        if (hasExtent && item.TypeId() == TypeCode::NoteRest)
            noteEdges_[stave] =
                std::min(noteEdges_[stave], left + item.GetDx(part_) - kNoteClearance);
        else if (hasExtent)
            signs_.push_back({&item, stave, RankOf(item),
                              RankOf(item) == kStartRepeat ? -kRepeatClearance : left, right});
        // A sign that takes no room still changes the state for those after it.
        if (!bar.GetStave().IsSystemStave()) item.ApplyToState(state, bar.GetIndex());
    }
}

std::vector<SignColumns::Place> SignColumns::GetDefaultPlaces(const Item* without) const {
    std::vector<Place> places;
    std::vector<int> edges = noteEdges_; // of what stands furthest left so far
    // The key of the next song takes no room here.
    const bool hasKey = std::ranges::any_of(signs_, [](const Sign& sign) {
        return sign.rank > TypeCode::SpecialBarline && sign.right > sign.left;
    });
    // At the end of a bar the notes don't matter: the edge is the end itself, or 12 before it if a
    // key stands behind the barline.
    if (position_ == kBarEnd) std::fill(edges.begin(), edges.end(), hasKey ? -kKeyClearance : 0);

    for (auto column = signs_.begin(); column != signs_.end();) {
        const bool shared = IsShared(column->rank);
        // A shared column takes in all signs of its rank, any other just one sign.
        const auto end = std::find_if(column, signs_.end(), [&](const Sign& sign) {
            return sign.rank != column->rank || (!shared && &sign != &*column);
        });
        int left = INT_MAX;
        int right = 0;
        for (auto sign = column; sign != end; ++sign) {
            // Without the second test, a null argument would match the ordinary barline, which has
            // no item either.
            if (sign->item == without && without) continue;
            left = std::min(left, sign->left);
            right = std::max(right, sign->right);
        }
        if (left != INT_MAX) {
            int& own = edges[column->stave];
            // The stave with the least room decides for a shared column, and afterwards all staves
            // go on from its left side.
            const int edge = shared ? *std::min_element(edges.begin(), edges.end()) : own;
            // Signs move only to the left. With an edge of -26 and right at 20 the offset is -46;
            // with left at 0, the next column then ends at -46.
            const int dx = edge == kFree ? 0 : std::min(edge - right, 0);
            for (auto sign = column; sign != end; ++sign)
                if (sign->item && sign->item != without) places.push_back({sign->item, dx});
            if (shared)
                std::fill(edges.begin(), edges.end(), dx + left);
            else
                own = dx + left;
        }
        column = end;
    }
    return places;
}

// Where a key and a transposition begin together, either can show the change.
static bool ShowsKey(int rank) {
    return rank == TypeCode::KeySignature || rank == TypeCode::Transposition;
}

bool SignColumns::EndsWithKey() const {
    return position_ == kBarEnd &&
           std::ranges::any_of(signs_, [](const Sign& sign) { return ShowsKey(sign.rank); });
}

std::vector<SignColumns::Place> SignColumns::GetCollisions() const {
    // Once a key reaches over the end of the bar, the places of all signs there depend on its
    // width, so all are returned and not just those that collide. The system's copy has no width
    // and doesn't count.
    const bool reachesIntoNextBar =
        EndsWithKey() && std::ranges::any_of(signs_, [&](const Sign& sign) {
            return sign.item && ShowsKey(sign.rank) && sign.right > sign.left &&
                   sign.item->GetDx(part_) + sign.right > 0;
        });
    if (reachesIntoNextBar) return GetDefaultPlaces();
    // Notes of any stave can stand behind what all of them share.
    const int nearestNote = *std::ranges::min_element(noteEdges_);
    const auto edgeBehind = [&](const Sign& sign) {
        // A copied clef can come from elsewhere: at the end of a bar it stands before the barline.
        if (position_ == kBarEnd && sign.rank == TypeCode::Clef) return 0;
        return IsShared(sign.rank) ? nearestNote : noteEdges_[sign.stave];
    };
    // Signs are compared with what stands behind them all, not with each other. With no note
    // there, nothing can collide.
    const bool isClear = std::ranges::none_of(signs_, [&](const Sign& sign) {
        const int edge = edgeBehind(sign);
        return sign.item && edge != kFree && sign.item->GetDx(part_) + sign.right > edge;
    });
    if (isClear) return {};
    std::vector<Place> places = GetDefaultPlaces();
    // A sign that stands at its default place or further left, say at -50 for a place of -46, is
    // left alone.
    std::erase_if(places, [&](const Place& place) { return place.item->GetDx(part_) <= place.dx; });
    return places;
}
