#pragma once

#include "core/text/text.h"
#include "score/bars/spacing.h"
#include "score/edit_context.h"
#include "score/editable.h"
#include "score/parts/part_map.h"

#include <array>
#include <cstdint>
#include <vector>

class MusicOptions;
class SpacingTable;

// What the user chose for the end of a bar.
enum class BarBreak : int32_t {
    Unmarked,
    MiddleOfSystem, // no break here
    EndOfSystem,
    MiddleOrEndOfSystem,
    EndOfPage,
    MiddleSystemEndPage,
    EndOfSystemOrPage, // a system break, which may also end the page
    None,              // nothing: the layout decides
};
// 2 for the end of a page, 1 for that of a line, else 0.
constexpr int RankBreak(BarBreak type) {
    if (type == BarBreak::EndOfPage) return 2;
    return type == BarBreak::EndOfSystem || type == BarBreak::EndOfSystemOrPage ? 1 : 0;
}

// Where the break comes from that a bar shows.
enum class BreakKind : uint8_t {
    Own, // or none
    AutoSystem,
    AutoPage,
    ScoreSystem, // a part takes over the full score's
    ScorePage,
    ScoreOther,
};

// What is drawn at the start of a system that begins with the bar.
enum class SystemStart : uint8_t { Bracket, TimeSig, KeySig, Clef, SystemicBarline, Count };

// What all staves share about one bar: its place in the score, its horizontal spacing, breaks and
// indents. Nearly all of it can differ in every part. Lengths are in 1/32 spaces.
class BarSpacing : public Editable {
public:
    BarSpacing(int index, int length);
    // With spacing of its own for every part.
    BarSpacing(int index, int length, const PartIdSet& parts);
    int TypeId() const override { return TypeCode::BarSpacing; }

    // Its parts that can be selected, besides the barline: the squares at both ends of the system
    // that begins with the bar, and the number.
    enum Handle : uint8_t { LeftIndent = 1, Number = 2, RightIndent = 3 };

    // The index in the score's bar list; 0 is the zero-length place before the first real bar.
    int BarNum() const { return barNum_; }
    int32_t GetStartPosition() const { return startPosition_; }
    int GetBarLength() const { return GetSpacings(kFullScore).GetBarLength(); }
    // Music keeps both in step with its bars.
    void SetBarNum(int index) { barNum_ = static_cast<int16_t>(index); }
    void SetStartPosition(int32_t position) { startPosition_ = position; }
    // A part came into the score: it is spaced for itself.
    void MakeOwnValues(int32_t part);
    // For all parts.
    void SetBarLength(int length, const EditContext& edit);

    // Horizontal spacing.
    const SpacingList& GetSpacings(int32_t part) const { return spacings_.Get(part); }
    bool IsEmpty(int32_t part) const { return GetSpacings(part).IsEmpty(); }
    bool IsEmptyInAllParts() const;
    int GetXForPosition(int32_t part, int position, bool emptyBarAllowance = false) const {
        return GetSpacings(part).GetX(position, emptyBarAllowance);
    }
    // Any change of a part's list: notes what has to be laid out again, and can be undone.
    template <typename Change>
    void ChangeSpacings(const EditContext& edit, Change change) {
        SpacingList list = GetSpacings(edit.part);
        change(list);
        SetSpacings(std::move(list), edit);
    }
    void SetSpacings(SpacingList list, const EditContext& edit);
    // Items come and go at a position, in every part that shows their stave.
    void AddPosition(int position, const PartEditContext& edit, const SpacingTable& table);
    void RemovePosition(int position, const PartEditContext& edit, const SpacingTable& table);
    // Gives the time between two positions the width that its length asks for, in the edit's part.
    // The second width is what notes of two voices need to stand clear of each other.
    void ApplyNoteSpace(int from, int to, int voiceConflictWidth, const EditContext& edit,
                        const SpacingTable& table);
    // The layout writes the places of a part here; nothing is recorded.
    SpacingList& LayoutSpacings(int32_t part) { return spacings_.EditInForce(part); }

    // Breaks (bar_breaks.cpp).
    BarBreak GetOwnBreak(int32_t part) const { return breakType_.Get(part); }
    // Parts can take over breaks of the full score: the rules say which.
    BarBreak GetBreakType(int32_t part, const MusicOptions& rules) const;
    BarBreak GetInheritedBreakType(int32_t part, const MusicOptions& rules) const;
    BreakKind GetBreakKind(int32_t part, const MusicOptions& rules) const;
    void SetBreakType(BarBreak type, const EditContext& edit, bool clearSuppression = true);
    bool SuppressesAutoLayout(int32_t part) const { return suppressAutoLayout_.Get(part); }
    void SetSuppressAutoLayout(bool on, const EditContext& edit);
    bool IsSectionEnd(int32_t part) const { return sectionEnd_.Get(part); }
    void SetSectionEnd(bool on, const EditContext& edit);
    bool EndsSystem(int32_t part, const MusicOptions& rules) const; // by a break that was chosen
    // Whether the next section begins on a system of its own: no sign at the end of this one tells
    // beforehand what it begins with.
    bool EndsSectionAndSystem(int32_t part, const MusicOptions& rules) const;
    // A part can make a system break of the full score's page break. Not where a section ends: the
    // title of the next one would lie on the music.
    void KeepPageBreakOfSection(const MusicOptions& rules, const EditContext& inPart);
    bool EndsMultirest(int32_t part) const { return !doesNotEndMultirest_.Get(part); }
    void SetEndsMultirest(bool on, const EditContext& edit);
    int32_t GetPauseType() const { return pauseType_; }
    void SetPauseType(int32_t type, const EditContext& edit);

    // When a system begins with the bar.
    int GetLhsIndent(int32_t part) const { return lhsIndent_.Get(part); }
    // A part can keep the full score's gap before a coda.
    int GetEffectiveLhsIndent(int32_t part, const MusicOptions& rules) const;
    void SetLhsIndent(int indent, const EditContext& edit);
    int GetRhsIndent(int32_t part) const { return rhsIndent_.Get(part); }
    void SetRhsIndent(int indent, const EditContext& edit);
    bool DrawsAtSystemStart(SystemStart what, int32_t part) const {
        return systemStarts_[static_cast<size_t>(what)].Get(part);
    }
    void SetDrawsAtSystemStart(SystemStart what, bool on, const EditContext& edit);
    int GetExtraGapAtStartOfSystem(int32_t part) const { return extraGap_.Get(part); }
    void SetExtraGapAtStartOfSystem(int gap, const EditContext& edit);

    int GetBarNumDx(int32_t part) const { return barNumDx_.Get(part); }
    void SetBarNumDx(int dx, const EditContext& edit);
    int GetBarNumDy(int32_t part) const { return barNumDy_.Get(part); }
    void SetBarNumDy(int dy, const EditContext& edit);

    // What the layout of a part found out; not stored.
    struct LayoutResult {
        int16_t x = 0; // in its system
        int16_t leadIn = 0;
        bool goodPageBreak = false;
        bool autoPageBreak = false;
        bool autoSystemBreak = false;
    };
    const LayoutResult& GetLayout(int32_t part) const { return layout_.Get(part); }
    LayoutResult& EditLayout(int32_t part) { return layout_.Override(part); }
    void SetFollowsMultirestEnd(bool on) { followsMultirestEnd_ = on; }

    void Serialize(ScoreOutStream& stream) const override;
    void Read(ScoreInStream& stream);

    void ApplyPlainUndoValue(int32_t id, const PropertyValue& value,
                             const BarEditContext& context) override;
    void ApplyUndoValue(int32_t id, const PropertyValue& value,
                        const BarEditContext& context) override;
    void ResetPosition(const BitMask192& selected, const StaveState& state,
                       const BarEditContext& context, bool horizontal, bool vertical) override;
    ItemTypeSet GetUserPropertyIds() const override;
    ItemCreateSpec GetUserProperty(int id, const PartSelection& part) const override;
    void SetUserProperty(const ItemCreateSpec& value, const BarEditContext& context) override;

private:
    template <typename T>
    bool ChangeInPlace(PartMap<T>& map, T value, int32_t id, const EditContext& edit);
    template <typename T>
    bool ChangeForPart(PartMap<T>& map, T value, int32_t id, const EditContext& edit);
    BarSpacing MakePartsOwn(int32_t part, const MusicOptions& rules) const;
    void Write(ScoreOutStream& stream) const;
    void ReadOldFlags(ScoreInStream& stream);
    void WriteOldFlags(ScoreOutStream& stream) const;
    // The values that came with separate settings for parts.
    template <typename Stream, typename Self>
    static void Settings(Stream& stream, Self& self);
    void MendSpacings(int storedLength);

    int16_t barNum_;
    int32_t startPosition_ = 0;
    int32_t pauseType_ = 0;
    PartMap<SpacingList> spacings_;
    PartMap<int16_t> lhsIndent_;
    PartMap<int16_t> rhsIndent_;
    PartMap<int16_t> extraGap_;
    PartMap<int16_t> numBarRestExcepItems_;
    PartMap<int16_t> barNumDx_;
    PartMap<int16_t> barNumDy_;
    PartMap<BarBreak> breakType_{BarBreak::None};
    PartMap<bool> sectionEnd_;
    std::array<PartMap<bool>, static_cast<size_t>(SystemStart::Count)> systemStarts_;
    PartMap<bool> doesNotEndMultirest_{true};
    PartMap<bool> suppressAutoLayout_;
    PartMap<LayoutResult> layout_;
    bool followsMultirestEnd_ = false;
};
