/*
 * Changes the engraving rules of a score so that each edit can be undone and the right things are
 * drawn again. Most setters come from engraving_rules.inc, which is included several times with
 * different macros; those with special needs are written out. A setter hands the old value, an
 * undo number and its notices to SetOption or SetPartOption, and undo finds the way back from the
 * number to the same setter. Extract options and the replacement of all rules use actions of their
 * own, which hold full copies.
 */
#include "score/options/music_options.h"

#include "score/housestyle/style_table.h"
#include "score/options/option_setters.h"

#include <algorithm>

using namespace OptionNotice;
using enum StoreKind;

namespace {

// Undo numbers of the properties whose setters are written out below. The others stand in
// engraving_rules.inc.
enum : int32_t {
    // Each number needs a case in ApplyPlainUndoValue or ApplyUndoValue. It also has to differ
    // from the numbers in the list of rules; the compiler notices a clash only within one switch.
    kBeamMaxGradient = 62020,
    kBeamMaxGradientUpTo8ve = 62021,
    kStemsPageFlag = 62074,
    kCentreWideSyllables = 62085,
    kTieWideSyllables = 62086,
    kStaccatosHalfCentred = 62093,
    kPageWmm = 62128,
    kPageHmm = 62129,
    kPageLMarginmm = 62130,
    kPageRMarginmm = 62131,
    kPageTMarginmm = 62132,
    kPageBMarginmm = 62133,
    kStaveHeightmm = 62134,
    kSmallStaveScale = 62135,
    kGraceNoteScale = 62136,
    kCueNoteScale = 62137,
    kShowBreaks = 62138,
    kRightPageLMarginmm = 62140,
    kRightPageRMarginmm = 62141,
    kShowBarRests = 62178,
    kDefaultPosition = 62205,
};

// What undo needs for a default position. All types share one undo number, so the type code has to
// travel with the old value.
struct TypePosition {
    int typeCode;
    EditableTypeOptions position;
};

// Copies the options when it is made, so it has to be made before they change. Undo goes through
// the setter, which records the state it replaces if the edit is recording. The rules are held by
// reference and have to outlive the action.
class ExtractOptionsChangeAction : public Action {
public:
    ExtractOptionsChangeAction(MusicOptions& rules)
        : Action(Kind::Changed), rules_(rules), old_(rules.GetExtractOptions()) {}
    void Undo(const EditContext& edit) override { rules_.SetExtractOptions(old_, edit); }

private:
    MusicOptions& rules_;
    ExtractOptions old_;
};

// As above, but with a copy of all rules. ReplaceAll adds a new action while undoing, which holds
// the state that was undone.
class RulesReplacedAction : public Action {
public:
    explicit RulesReplacedAction(MusicOptions& rules)
        : Action(Kind::Changed), rules_(rules), old_(rules) {}
    void Undo(const EditContext& edit) override { rules_.ReplaceAll(old_, edit); }

private:
    MusicOptions& rules_;
    MusicOptions old_;
};

} // namespace

MusicOptions::MusicOptions() {
    // The table is still empty here, so all built-in positions are filled in.
    FillDefaultPositions();
    RebuildScaleTable(PartSelection());
}

// Defines one setter for each rule in the list. Rules that can differ between parts also pass on
// how they are stored.
#define RULE(key, type, initial, id, notices, ...)                                                 \
    void MusicOptions::Set##key(const type& value, const EditContext& edit) {                      \
        SetOption(*this, key##_, value, id, notices, edit);                                        \
    }
#define PART_RULE(key, type, initial, id, notices, store, ...)                                     \
    void MusicOptions::Set##key(const type& value, const EditContext& edit) {                      \
        SetPartOption(*this, key##_, value, id, notices, store, edit);                             \
    }
#include "score/options/engraving_rules.inc"

void MusicOptions::SetTupletPos(bool withBracket, int32_t position, const EditContext& edit) {
    if (withBracket)
        SetTupletPosWithBracket(position, edit);
    else
        SetTupletPosWithoutBracket(position, edit);
}

void MusicOptions::SetBeamMaxGradientFloat(float gradient, const EditContext& edit) {
    // Written as a negation so that NaN becomes 1 as well, not just values below 1.
    if (!(gradient >= 1)) gradient = 1;
    // Only the float is recorded for undo. Undo comes through this setter again, so the whole
    // number follows: 2.7 gives 2, and 300 gives 255.
    if (!SetOption(*this, BeamMaxGradientFloat_, gradient, kBeamMaxGradient, Relayout, edit))
        return;
    // The whole number is the same limit for older versions.
    BeamMaxGradient_ = static_cast<uint8_t>(std::min(gradient, 255.0f));
}

void MusicOptions::SetBeamMaxGradientUpTo8veFloat(float gradient, const EditContext& edit) {
    // The same lower limit as above, NaN included, but there is no whole number to keep in step.
    if (!(gradient >= 1)) gradient = 1;
    SetOption(*this, BeamMaxGradientUpTo8veFloat_, gradient, kBeamMaxGradientUpTo8ve, Relayout,
              edit);
}

void MusicOptions::SetStaccatosHalfCentred(bool on, const EditContext& edit) {
    // Asks for a new layout even when SetOption returns false.
    if (!SetOption(*this, StaccatosHalfCentred_, on, kStaccatosHalfCentred, Relayout, edit))
        Notify(Relayout, edit);
}

void MusicOptions::SetExtractOptions(const ExtractOptions& options, const EditContext& edit) {
    Notify(Options, edit);
    // Has to come before the assignment, because the action copies the options that are in force.
    if (edit.IsRecording()) edit.AddAction(std::make_unique<ExtractOptionsChangeAction>(*this));
    extractOptions_ = options;
}

const EditableTypeOptions& MusicOptions::GetDefaultPosition(int typeCode) const {
    // Lives as long as the program, so a reference to it can be returned for a type code outside
    // the table.
    static const EditableTypeOptions none;
    // The cast turns a negative code into a huge number, so one comparison covers both ends.
    return static_cast<size_t>(typeCode) < defaultPositions_.size() ? defaultPositions_[typeCode]
                                                                    : none;
}

void MusicOptions::SetDefaultPosition(int typeCode, const EditableTypeOptions& position,
                                      const EditContext& edit) {
    // A code outside the table is ignored; the table does not grow here.
    if (static_cast<size_t>(typeCode) >= defaultPositions_.size()) return;
    EditableTypeOptions& stored = defaultPositions_[typeCode];
    if (stored == position) return;
    Notify(Options, edit);
    // Recorded while the reference still shows the old position; the assignment below overwrites
    // it.
    RecordProperty(*this, kDefaultPosition, TypePosition{typeCode, stored}, BarEditContext(edit, 0),
                   DrawAgain::Nothing);
    stored = position;
}

// Brings the table up to the present number of types. Entries that were there before keep their
// values, even where a built-in position exists.
void MusicOptions::FillDefaultPositions() {
    static constexpr struct {
        int typeCode;
        int16_t dx;
        int16_t dy;
    } positions[] = {
        {TypeCode::SymbolItem, 0, 96},
        {TypeCode::GuitarFrame, 22, 64},
        {TypeCode::StaveTypeChange, -32, 0},
        {TypeCode::Graphic, 0, 192},
    };
    // Taken before the table grows, as it separates kept entries from new ones below.
    const int oldCount = static_cast<int>(defaultPositions_.size());
    if (oldCount < TypeCode::Count) defaultPositions_.resize(TypeCode::Count);
    // Score and parts start with the same offsets, and no option flags are set.
    for (const auto& [typeCode, dx, dy] : positions)
        if (typeCode >= oldCount) defaultPositions_[typeCode] = {dx, dy, dx, dy, 0};
}

void MusicOptions::SetShowBreaks(bool on, const EditContext& edit) {
    // There are two rules for this, and the one that is changed depends on whether staves are in
    // focus for this edit.
    PartMap<bool>& rule = FocusOnStaves_.Get(edit) ? ShowBreaksFocusMode_ : ShowBreaks_;
    SetPartOption(*this, rule, on, kShowBreaks, Options | Redraw, InPlace, edit);
}

void MusicOptions::SetShowBarRests(bool on, const EditContext& edit) {
    SetPartOption(*this, ShowBarRests_, on, kShowBarRests, Options | Redraw, Set, edit);
}

void MusicOptions::SetCentreWideSyllables(bool on, const EditContext& edit) {
    SetOption(*this, centreWideSyllables_, on, kCentreWideSyllables, Relayout, edit);
}

void MusicOptions::SetTieWideSyllables(bool on, const EditContext& edit) {
    SetOption(*this, tieWideSyllables_, on, kTieWideSyllables, Relayout, edit);
}

void MusicOptions::SetStemsPageFlag(bool on, const EditContext& edit) {
    SetOption(*this, stemsPageFlag_, on, kStemsPageFlag, Options | Redraw, edit);
}

// Packs four switches into one byte: bit 0 bar rests, bit 1 centred syllables, bit 2 tied
// syllables, bit 3 the stems flag. Bar rests and tied syllables alone give 1 + 4 = 5. Only the
// first can differ between parts.
uint8_t MusicOptions::GetShowBarRestsPlus(PartNumber part) const {
    return ShowBarRests_.Get(part.number) | centreWideSyllables_ << 1 | tieWideSyllables_ << 2 |
           stemsPageFlag_ << 3;
}

// Stores the values directly, with neither undo nor notices.
void MusicOptions::StoreNameWidthDeltas(int16_t full, int16_t shortName, int16_t none) {
    FullNameWidthDelta_ = full;
    ShortNameWidthDelta_ = shortName;
    NoNameWidthDelta_ = none;
}

void MusicOptions::MakeOverridesForPart(int32_t part) {
    // The full score uses the defaults and needs no overrides.
    if (part == kFullScore) return;
// Goes through the fields that can differ between parts and gives the part an entry in each,
// except for those stored as Set.
#define PART_FIELD(key, type, initial, store, ...)                                                 \
    if (store != Set) key##_.Override(part);
#include "score/options/engraving_rules.inc"
}

void MusicOptions::ReplaceAll(const MusicOptions& rules, const EditContext& edit) {
    // Copies the present rules, so it has to stand before the assignment.
    edit.AddAction(std::make_unique<RulesReplacedAction>(*this));
    *this = rules;
    ++scaleVersion_;
    // Any rule may be different now, so options, stave sizes and spacing are all reported as
    // changed, whatever the actual differences are.
    edit.Changes().SetOptionsChanged(true);
    edit.Changes().SetStaveSizeChanged(true);
    edit.Changes().SetSpacingChanged(true);
    edit.Changes().RedrawAllStaves();
}

// Puts an ordinary style in place of each id that the table does not know, for single parts and
// for the default. Valid overrides stay even if the default has to be replaced.
void MusicOptions::ValidateTextStyleIds(const StyleTable<TextStyle>& styles) {
    const auto validate = [&](PartMap<StyleId>& rule, const StyleId& ordinary) {
        // A copy, because the loop writes to the map that the entries come from.
        const std::vector<PartMap<StyleId>::Entry> overrides = rule.Overrides();
        for (const auto& [part, id] : overrides)
            if (!styles.Find(id)) rule.Override(part) = ordinary;
        if (!styles.Find(rule.Default())) rule.Override(kFullScore) = ordinary;
    };
    validate(BarNumberTextStyleId_, StyleIds::TextSystemBarnumber);
    validate(TimeSignatureTextStyle_, StyleIds::TextSystemTimesigNormal);
}

// Takes back rules that have one value for the whole score; those with values for parts are
// handled in ApplyUndoValue. The old value goes through the ordinary setter, so its limits and
// notices apply to undo as well.
void MusicOptions::ApplyPlainUndoValue(int32_t id, const PropertyValue& value,
                                       const BarEditContext& context) {
    switch (id) {
// Makes a case for each plain rule, while the empty PART_RULE skips the others.
#define RULE(key, type, initial, id, notices, ...)                                                 \
    case id:                                                                                       \
        return Set##key(FromPropertyValue<type>(value), context);
#define PART_RULE(...)
#include "score/options/engraving_rules.inc"
    case kBeamMaxGradient:
        return SetBeamMaxGradientFloat(FromPropertyValue<float>(value), context);
    case kBeamMaxGradientUpTo8ve:
        return SetBeamMaxGradientUpTo8veFloat(FromPropertyValue<float>(value), context);
    case kStaccatosHalfCentred:
        return SetStaccatosHalfCentred(value.AsBool(), context);
    case kCentreWideSyllables:
        return SetCentreWideSyllables(value.AsBool(), context);
    case kTieWideSyllables:
        return SetTieWideSyllables(value.AsBool(), context);
    case kStemsPageFlag:
        return SetStemsPageFlag(value.AsBool(), context);
    case kDefaultPosition: {
        // The record names the type whose entry is to be restored.
        const TypePosition& old = value.AsRecord<TypePosition>();
        return SetDefaultPosition(old.typeCode, old.position, context);
    }
    default:
        return Editable::ApplyPlainUndoValue(id, value, context);
    }
}

void MusicOptions::ApplyUndoValue(int32_t id, const PropertyValue& value,
                                  const BarEditContext& context) {
    // Called only in the matching cases, because the type that the value holds depends on the
    // number.
    const auto mm = [&] { return FromPropertyValue<float>(value); };
    const auto percent = [&] { return FromPropertyValue<uint8_t>(value); };
    switch (id) {
// The reverse of the method above: here the plain rules are skipped and those for parts get the
// cases.
#define RULE(...)
#define PART_RULE(key, type, initial, id, notices, store, ...)                                     \
    case id:                                                                                       \
        return Set##key(FromPropertyValue<type>(value), context);
#include "score/options/engraving_rules.inc"
    case kPageWmm:
        return SetPageWmm(mm(), context);
    case kPageHmm:
        return SetPageHmm(mm(), context);
    case kPageLMarginmm:
        return SetPageLMarginmm(mm(), context);
    case kPageRMarginmm:
        return SetPageRMarginmm(mm(), context);
    case kPageTMarginmm:
        return SetPageTMarginmm(mm(), context);
    case kPageBMarginmm:
        return SetPageBMarginmm(mm(), context);
    case kRightPageLMarginmm:
        return SetRightPageLMarginmm(mm(), context);
    case kRightPageRMarginmm:
        return SetRightPageRMarginmm(mm(), context);
    case kStaveHeightmm:
        return SetStaveHeightmm(mm(), context);
    case kSmallStaveScale:
        return SetSmallStaveScale(percent(), context);
    case kGraceNoteScale:
        return SetGraceNoteScale(percent(), context);
    case kCueNoteScale:
        return SetCueNoteScale(percent(), context);
    case kShowBreaks:
        return SetShowBreaks(value.AsBool(), context);
    case kShowBarRests:
        return SetShowBarRests(value.AsBool(), context);
    // Numbers that are not known here are left to the base class.
    default:
        return Editable::ApplyUndoValue(id, value, context);
    }
}
