/*
 * Writes and reads the tables of a house style, either as records with identifiers or as the plain
 * lists of older files. For writing an old list, OldList puts styles with a fixed place there and
 * fills the gaps; for reading one, the place or the name of each entry leads back to an
 * identifier. Places holds what differs between the kinds of styles. Both directions tell the
 * stream which identifier stands at which place, so the lists have to be handled before anything
 * that refers to them by number.
 */
#include "score/housestyle/style_lists.h"

#include "score/housestyle/clef_style.h"
#include "score/housestyle/default_house_style.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/legacy_style_numbers.h"
#include "score/housestyle/line_style.h"
#include "score/housestyle/pen_style.h"
#include "score/housestyle/stave_type.h"
#include "score/housestyle/stave_type_lookup.h"
#include "score/housestyle/swing_pattern.h"
#include "score/housestyle/text_style.h"
#include "score/stream/score_in_stream.h"
#include "score/stream/score_out_stream.h"

#include <map>
#include <set>

namespace {

const HouseStyle& GetDefaults() {
    static const HouseStyle* const defaults = [] {
        auto* const style = new HouseStyle; // stays: others may be read at the very end
        FillDefaultHouseStyle(*style);
        return style;
    }();
    return *defaults;
}

// What the old lists know of a kind of styles: its fixed places, and which identifier an entry had.
template <typename Style>
struct Places;

// Later entries have no fixed place, but their names tell them.
template <typename Style>
StyleId FindLater(const StyleTable<Style>& defaults, const String& name) {
    // A default style that is not compulsory does not count, so an entry with its name remains the
    // user's.
    const Style* const known = defaults.FindByName(name);
    return known && known->IsCompulsory() ? known->GetId() : StyleId();
}

// Find goes from identifier to place and is used for writing; GetId goes from place to identifier
// and is used for reading. An unset identifier makes the entry a user's one.
template <>
struct Places<TextStyle> {
    static constexpr ScoreList kList = ScoreList::TextStyles;
    static bool Find(const TextStyle& style, int32_t& place) {
        return TextHasLegacyIndex(style.GetId(), place);
    }
    static StyleId GetId(const TextStyle& style, int place) {
        if (IsTextLegacyIndex(place)) return TextLegacyId(place);
        return FindLater(GetDefaults().TextStyles(), style.GetName());
    }
};

template <>
struct Places<LineStyle> {
    static constexpr ScoreList kList = ScoreList::LineStyles;
    static bool Find(const LineStyle& style, int32_t& place) {
        return LineHasLegacyIndex(style.GetId(), place);
    }
    static StyleId GetId(const LineStyle& style, int place) {
        // In these places the name comes first, then the category. An entry whose name is unknown
        // gets the identifier of the place only if its category does not contradict it.
        if (IsLaterLineLegacyIndex(place)) {
            const StyleId later = FindLater(GetDefaults().LineStyles(), style.GetName());
            if (later.IsSet()) return later;
            // Another kind of line in its place is the score's own.
            const LineStyle* const known = GetDefaults().LineStyles().Find(LineLegacyId(place));
            if (known && known->Category != style.Category) return {};
        }
        return IsLineLegacyIndex(place) ? LineLegacyId(place) : StyleId();
    }
};

template <>
struct Places<ClefStyle> {
    static constexpr ScoreList kList = ScoreList::ClefStyles;
    static bool Find(const ClefStyle& style, int32_t& place) {
        return ClefHasLegacyIndex(style.GetId(), place);
    }
    static StyleId GetId(const ClefStyle&, int place) {
        // The limit is tested before the cast, in which a place of 256 would turn into 0.
        const bool isKnown = place < static_cast<int>(StyleIds::Clefs().size());
        return isKnown ? ClefLegacyId(static_cast<uint8_t>(place)) : StyleId();
    }
};

template <>
struct Places<PenStyle> {
    static constexpr ScoreList kList = ScoreList::Count; // nothing refers to them
    static bool Find(const PenStyle& style, int32_t& place) {
        return PenHasLegacyIndex(style.GetId(), place);
    }
    static StyleId GetId(const PenStyle&, int place) {
        int32_t found = 0;
        const StyleId id = PenLegacyId(place);
        // The identifier counts only if it leads back to the same place; otherwise the pen is
        // taken for the score's own.
        return PenHasLegacyIndex(id, found) && found == place ? id : StyleId();
    }
};

template <>
struct Places<StaveType> {
    static constexpr ScoreList kList = ScoreList::StaveTypes;
    // Stave types have no fixed places, so they are written with the compulsory ones first and
    // otherwise in table order. Reading goes by name, with the place as a help for shared names.
    static bool Find(const StaveType&, int32_t&) { return false; }
    static StyleId GetId(const StaveType& type, int place) {
        const StyleId known =
            TranslateStaveTypeName(GetDefaults().StaveTypes(), type.GetName(), place);
        // An entry that is not recognised keeps the identifier it has, if any.
        return known.IsSet() ? known : type.GetId();
    }
};

template <>
struct Places<SwingPattern> {
    static constexpr ScoreList kList = ScoreList::Count;
    static bool Find(const SwingPattern& pattern, int32_t& place) {
        place = GetSwingPresetIndex(pattern.GetId());
        // The index alone does not show that the pattern is a preset, so it must lead back to the
        // same identifier.
        return pattern.GetId() == GetSwingPresetId(place);
    }
    static StyleId GetId(const SwingPattern&, int place) {
        return place < SwingPattern::kPresetCount ? GetSwingPresetId(place) : StyleId();
    }
};

// A list in which every entry with a fixed place stands there. Where others are too few to fill the
// places between them, copies of a plain one do.
template <typename Style>
class OldList {
public:
    explicit OldList(const StyleTable<Style>& table) {
        std::map<int32_t, const Style*> fixed;
        for (const auto& style : table)
            if (int32_t place = 0; Places<Style>::Find(*style, place)) fixed[place] = style.get();
        std::vector<const Style*> free;
        // Compulsory styles without a place go ahead of the user's, so they are the first to fill
        // gaps.
        for (const bool isCompulsory : {true, false})
            for (const auto& style : table) {
                int32_t place = 0;
                const bool isFixed =
                    Places<Style>::Find(*style, place) && fixed[place] == style.get();
                if (!isFixed && style->IsCompulsory() == isCompulsory) free.push_back(style.get());
            }
        auto next = free.begin();
        // The map runs through the places in ascending order, so the list is exactly as long as
        // the place when its style is added. With fixed styles at 0 and 3 and one free style, the
        // list becomes fixed, free, "Unused 1", fixed. Free styles that are left over follow at
        // the end.
        for (const auto& [place, style] : fixed) {
            while (static_cast<int32_t>(entries_.size()) < place)
                entries_.push_back(next != free.end() ? *next++ : MakeFiller(*style));
            entries_.push_back(style);
        }
        entries_.insert(entries_.end(), next, free.end());
    }

    const std::vector<const Style*>& GetEntries() const { return entries_; }

private:
    // The copy is made of the fixed style that follows the gap. The list owns it through a
    // pointer, so its address holds while more fillers are added, but only as long as the list
    // itself lives.
    const Style* MakeFiller(const Style& model) {
        auto filler = std::make_unique<Style>(model);
        filler->SetName(u"Unused " + String(static_cast<int>(fillers_.size()) + 1));
        fillers_.push_back(std::move(filler));
        return fillers_.back().get();
    }

    std::vector<const Style*> entries_;
    std::vector<std::unique_ptr<Style>> fillers_;
};

} // namespace

template <typename Style>
void WriteStyleList(ScoreOutStream& stream, const WChar* key, const StyleTable<Style>& table) {
    if (stream.HasIdsOf(Places<Style>::kList)) return stream.Records(key, table);
    const OldList<Style> list(table);
    stream.Records(key, list.GetEntries());
    // Pens and swing patterns have no list that others refer to by number, so their records are
    // all that is needed.
    if (Places<Style>::kList == ScoreList::Count) return;
    const std::vector<const StyleWithId*> places(list.GetEntries().begin(),
                                                 list.GetEntries().end());
    stream.SetList(Places<Style>::kList, places);
    // Fillers are included, as an identifier must have the same index here as its record has in
    // the file.
    std::vector<StyleId> ids;
    for (const Style* const style : list.GetEntries())
        ids.push_back(style->GetId());
    stream.SetNumberedStyles(Places<Style>::kList, std::move(ids));
}

template <typename Style>
void ReadStyleList(ScoreInStream& stream, const WChar* key, StyleTable<Style>& table) {
    constexpr ScoreList kind = Places<Style>::kList;
    if (stream.HasIdsOf(kind)) return stream.Records(key, table);
    // The entries are read into a list of their own first, because their identifiers depend on
    // their order and are needed before they enter the table.
    std::vector<std::unique_ptr<Style>> list;
    stream.Records(key, list);
    std::vector<StyleId> places;
    int32_t userNumber = 0;
    for (auto& style : list) {
        // Each round adds one identifier to the places, so their count is the index of the entry
        // at hand.
        const StyleId id = Places<Style>::GetId(*style, static_cast<int>(places.size()));
        // A second entry that leads to the same identifier does not get it and becomes a user's
        // entry.
        const bool isOwn = id.IsSet() && !table.Find(id);
        style->SetId(isOwn ? id : StyleId());
        // A stave type can come with a user's identifier; it keeps that but does not become
        // compulsory.
        style->SetCompulsory(isOwn && !id.IsOfUser());
        if (!isOwn) {
            do {
                // Cleared in each round, because MakeUserId of a stave type leaves an existing
                // identifier alone and the loop would not end. Numbers start from 0 and go on
                // through the list; one that is taken in the table is passed over.
                style->SetId(StyleId());
                style->MakeUserId(userNumber++);
            } while (table.Find(style->GetId()));
        }
        // Noted before the entry moves into the table. Its name is made unique first too, while
        // the table does not yet hold the entry itself.
        places.push_back(style->GetId());
        table.MakeNameUnique(*style);
        table.Add(std::move(style));
    }
    // Later references by number are looked up in these places, including the identifiers that
    // users' entries have just received.
    if (kind != ScoreList::Count) stream.SetNumberedStyles(kind, std::move(places));
}

// Another kind of style needs a specialisation of Places as well as a line here.
#define STYLE_LIST(Style)                                                                          \
    template void WriteStyleList(ScoreOutStream&, const WChar*, const StyleTable<Style>&);         \
    template void ReadStyleList(ScoreInStream&, const WChar*, StyleTable<Style>&);
STYLE_LIST(TextStyle)
STYLE_LIST(PenStyle)
STYLE_LIST(LineStyle)
STYLE_LIST(ClefStyle)
STYLE_LIST(StaveType)
STYLE_LIST(SwingPattern)
#undef STYLE_LIST
