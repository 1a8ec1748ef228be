// The stored form of a bar's shared side.
#include "score/bars/bar_spacing.h"

#include "score/bars/bar_rest.h"
#include "score/options/music_options.h"
#include "score/stream/part_map_stream.h"

#include <algorithm>

namespace {

// The last resort of MendSpacings, when neither the default list nor the file gives a usable
// length.
constexpr int kFullBar = 1024;
// Older versions let bar numbers stray.
constexpr int16_t kOldBarNumLimit = 96;

// Calls change on the full score's value first, then on that of each part with one of its own, and
// change may write to it.
template <typename T>
void ForEachValue(PartMap<T>& map, const auto& change) {
    change(map.Override(kFullScore));
    // Part ids are copied out first, so that Override is not called while Overrides() is being
    // walked.
    std::vector<int32_t> parts;
    for (const auto& own : map.Overrides())
        parts.push_back(own.part);
    for (int32_t part : parts)
        change(map.Override(part));
}

} // namespace

// Found by part_map_stream.h.
void WriteValue(ScoreOutStream& stream, BarBreak value) {
    stream.WriteInt32(static_cast<int32_t>(value));
}

// Numbers below 0 or above BarBreak::None come from damaged or foreign data and are read as None,
// so that no enum value out of range gets into the score.
void ReadValue(ScoreInStream& stream, BarBreak& value) {
    const int32_t stored = stream.ReadInt32(static_cast<int32_t>(value));
    const bool known = stored >= 0 && stored <= static_cast<int32_t>(BarBreak::None);
    value = known ? static_cast<BarBreak>(stored) : BarBreak::None;
}

// Reading and writing share this one list, with Self const when writing, so keys and their order
// cannot drift apart. Write and Read both call it inside the sized section, after the extra gap.
template <typename Stream, typename Self>
void BarSpacing::Settings(Stream& stream, Self& self) {
    stream.PerPart(u"BreakType", self.breakType_);
    stream.PerPart(u"SectionEnd", self.sectionEnd_);
    stream.Int32(u"PauseType", self.pauseType_);
    constexpr const WChar* keys[] = {u"DrawBracket", u"DrawTimeSig", u"DrawKeySig", u"DrawClef",
                                     u"DrawSystemicBarline"};
    // Keys and entries are paired by index: another entry in systemStarts_ needs another key at
    // the same place, or the loop runs past the keys.
    for (size_t i = 0; i < self.systemStarts_.size(); ++i)
        stream.PerPart(keys[i], self.systemStarts_[i]);
    stream.PerPart(u"DoesNotEndMultirest", self.doesNotEndMultirest_);
}

// Packs the settings into two bytes for formats that have no values per part, so the current
// part's values are the ones that get stored.
void BarSpacing::WriteOldFlags(ScoreOutStream& stream) const {
    const int32_t part = stream.GetCurrentPartId();
    const int breakType = static_cast<int>(GetOwnBreak(part));
    // Break in the low bits, section end in bit 5, pause in bits 6 and 7: break 2 with a section
    // end and pause 1 gives 2 + 32 + 64 = 98.
    stream.UInt8(u"Flags", breakType | sectionEnd_.Get(part) << 5 | pauseType_ << 6);
    // Bit 5 is the multirest flag, and the bits from 0 up follow the order of systemStarts_:
    // entries 0 and 2 with the flag give 1 + 4 + 32 = 37.
    int draws = doesNotEndMultirest_.Get(part) << 5;
    for (size_t i = 0; i < systemStarts_.size(); ++i)
        draws |= systemStarts_[i].Get(part) << i;
    stream.UInt8(u"DrawFlags", draws);
}

// Undoes WriteOldFlags. The bytes know no parts, so every map is replaced by one with a single
// value. Both start at 0, which means no flag set.
void BarSpacing::ReadOldFlags(ScoreInStream& stream) {
    uint8_t flags = 0;
    uint8_t draws = 0;
    stream.UInt8(u"Flags", flags);
    stream.UInt8(u"DrawFlags", draws);
    // The field has room for 0 to 15, but anything above 7 is cut to 7 before the cast.
    breakType_ = PartMap(static_cast<BarBreak>(std::min(flags & 15, 7)));
    sectionEnd_ = PartMap<bool>((flags & 32) != 0);
    pauseType_ = flags >> 6;
    for (size_t i = 0; i < systemStarts_.size(); ++i)
        systemStarts_[i] = PartMap<bool>((draws >> i & 1) != 0);
    doesNotEndMultirest_ = PartMap<bool>((draws & 32) != 0);
}

// A part that is saved as a score of its own keeps the breaks and gaps that it took over.
BarSpacing BarSpacing::MakePartsOwn(int32_t part, const MusicOptions& rules) const {
    BarSpacing own = *this;
    // Both values are worked out with the rules while the full score is still at hand. The other
    // members stay as copied.
    own.breakType_ = PartMap(GetBreakType(part, rules));
    own.lhsIndent_ = PartMap(static_cast<int16_t>(GetEffectiveLhsIndent(part, rules)));
    return own;
}

void BarSpacing::Serialize(ScoreOutStream& stream) const {
    const MusicOptions* const rules = stream.GetEngravingRules();
    // Without engraving rules the inherited values cannot be worked out, so the bar is then
    // written as it stands, like that of the full score.
    if (stream.GetCurrentPartId() == kFullScore || !rules) return Write(stream);
    MakePartsOwn(stream.GetCurrentPartId(), *rules).Write(stream);
}

// The order of the calls is the file format, and Read has to ask for the same fields in the same
// order. Old formats get the flag bytes before the spacings, newer ones the settings inside the
// sized section, never both.
void BarSpacing::Write(ScoreOutStream& stream) const {
    const bool hasParts = stream.GetFormatVersion() >= kCurrentSaveKind;
    stream.Int16(u"BarNum", barNum_);
    stream.PerPart(u"LhsIndent", lhsIndent_);
    stream.PerPart(u"RhsIndent", rhsIndent_);
    if (!hasParts) WriteOldFlags(stream);
    stream.PerPart(u"Spacings", spacings_);
    stream.PerPart(u"NumBarRestExcepItems", numBarRestExcepItems_);
    stream.SizedSection([&] {
        stream.PerPart(u"BarNumDx", barNumDx_);
        stream.PerPart(u"BarNumDy", barNumDy_);
        stream.PerPart(u"ExtraGapAtStartOfSystem", extraGap_);
        if (hasParts) Settings(stream, *this);
        stream.PerPart(u"SuppressAutoLayout", suppressAutoLayout_);
    });
}

void BarSpacing::Read(ScoreInStream& stream) {
    const bool tree = stream.IsTreeNodeMode();
    // Read to move past it and then dropped: barNum_ keeps the value it had before.
    int16_t number = 0; // follows from the place in the file
    stream.Int16(u"BarNum", number);
    stream.PerPart(u"LhsIndent", lhsIndent_);
    stream.PerPart(u"RhsIndent", rhsIndent_);
    // A tree can be asked whether it has the key. Other files cannot, so there the version
    // decides: those before 11.0 hold the flag bytes.
    if (tree ? stream.HasKey(u"Flags") : !stream.IsFrom(11, 0)) ReadOldFlags(stream);
    if (!tree || stream.HasKey(u"Spacings")) stream.PerPart(u"Spacings", spacings_);
    if (stream.IsFrom(0, 7)) stream.PerPart(u"NumBarRestExcepItems", numBarRestExcepItems_);
    // Stays 0 unless the file is a tree, and MendSpacings takes 0 as unknown.
    int32_t length = 0;
    if (tree) stream.Int32(u"BarLength", length);
    stream.SizedSection([&] {
        if (stream.IsFrom(3, 12)) {
            stream.PerPart(u"BarNumDx", barNumDx_);
            stream.PerPart(u"BarNumDy", barNumDy_);
        }
        if (stream.IsFrom(10, 31)) stream.PerPart(u"ExtraGapAtStartOfSystem", extraGap_);
        if (stream.IsFrom(11, 0)) Settings(stream, *this);
        if (stream.IsFrom(26, 9)) stream.PerPart(u"SuppressAutoLayout", suppressAutoLayout_);
    });
    // Pulls offsets from before 27.27 into -96 to 96, for the full score and the parts alike: 300
    // becomes 96.
    if (!stream.IsFrom(27, 27)) {
        const auto limit = [](int16_t& offset) {
            offset = std::clamp<int16_t>(offset, -kOldBarNumLimit, kOldBarNumLimit);
        };
        ForEachValue(barNumDx_, limit);
        ForEachValue(barNumDy_, limit);
    }

    // Has to follow both ways of reading the pause, from the flag bytes and from Settings.
    if (pauseType_ < 0 || pauseType_ > BarRest::kPauseKinds) pauseType_ = 0;
    // Lists are mended before MakeOwnValues runs for the parts that have lists of their own, so
    // that it finds sound ones.
    MendSpacings(length);
    std::vector<int32_t> parts;
    for (const auto& own : spacings_.Overrides())
        parts.push_back(own.part);
    for (int32_t part : parts)
        MakeOwnValues(part);
}

// Whatever a damaged file holds, every list has its fixed entries afterwards. Music rebuilds the
// others when the staves are there.
void BarSpacing::MendSpacings(int storedLength) {
    const auto known = [&](const SpacingList& list) {
        return list.Count() >= SpacingList::kFixedEntries && list.GetBarLength() > 0 &&
               list.GetBarLength() < kBarEnd;
    };
    // Settled before the loop below, which may replace the default list it is taken from. With
    // that list broken, a stored length of 768 gives 768, and one of 0 gives 1024.
    const int length = known(spacings_.Default()) ? spacings_.Default().GetBarLength()
                       : storedLength > 0 && storedLength < kBarEnd ? storedLength
                                                                    : kFullBar;
    ForEachValue(spacings_, [&](SpacingList& list) {
        // Sound lists stay untouched. Bar 0 gets no length, whatever the file says, which is why
        // barNum_ must be right before reading.
        if (!list.IsSound())
            list = SpacingList(barNum_ == 0 ? 0 : length, SpacingList::kEmptyBarGap);
    });
}
