#pragma once

#include "core/text/text.h"
#include "score/editable.h"
#include "score/instruments/default_instrument.h"
#include "score/parts/part_map.h"
#include "score/text/styled_string.h"

#include <vector>

class Music;
class Stave;

// An instrument of a score: what its staves share. The staves belong to the music.
class Instrument : public Editable {
public:
    explicit Instrument(Music& music) : music_(music) {}
    Instrument(Music& music, const DefaultInstrument& entry);
    int TypeId() const override { return TypeCode::Instrument; }

    // The entry of the catalogue that it was made from.
    const String& GetDefaultInstrumentName() const { return defaultInstrumentName_; }
    int GetOrder() const { return order_; } // place in the order of scores
    const BracketKind* GetBracketGroup() const { return group_; }
    const String& GetPartClef() const { return partClef_; } // empty: as in the score
    GlissType GetGlissType() const { return glissType_; }

    // From the top.
    const std::vector<Stave*>& GetStaves() const { return staves_; }
    int GetStaveCount() const { return static_cast<int>(staves_.size()); }
    int IndexOfStave(const Stave& stave) const; // -1 when it is another instrument's
    void InsertStave(Stave& stave, int index, const EditContext& edit);
    void AppendStave(Stave& stave, const EditContext& edit) {
        InsertStave(stave, GetStaveCount(), edit);
    }
    void RemoveStave(Stave& stave, const EditContext& edit);

    // What it can play, and play with ease, in quarter tones.
    enum class Limit : uint8_t { Top, Bottom, ComfTop, ComfBottom, Count };
    uint8_t GetLimit(Limit limit) const { return limits_[static_cast<size_t>(limit)]; }
    void SetLimit(Limit limit, uint8_t pitch, const EditContext& edit);

    // The names at the left of systems, and how far they are moved from their places (1/32 spaces).
    enum NameKind : int { FullName, ShortName, NameKinds };
    const StyledString& GetNameText(NameKind name, const PartSelection& part) const {
        return names_[name].text.Get(part);
    }
    void SetNameText(NameKind name, const StyledString& text, const EditContext& edit);
    // A part that gets the name of the score follows it again.
    void SetName(NameKind name, const String& text, const EditContext& edit);
    int GetNameDx(NameKind name, const PartSelection& part) const {
        return names_[name].dx.Get(part);
    }
    int GetNameDy(NameKind name, const PartSelection& part) const {
        return names_[name].dy.Get(part);
    }
    // While a name is edited on the page it is not drawn there: hidden in one part, shown again in
    // all. This is no edit of the score.
    void SetNameShown(NameKind name, bool shown, const PartSelection& part);
    // Size, font, bold, italic and underline (TextProperty).
    ItemCreateSpec GetNameProperty(NameKind name, int id, const PartSelection& part) const;
    void SetNameProperty(NameKind name, const ItemCreateSpec& value, const EditContext& edit);
    void SetNameDx(NameKind name, int dx, const EditContext& edit);
    void SetNameDy(NameKind name, int dy, const EditContext& edit);
    // Bit 0 of the selection is the full name, bit 1 the short one. False when neither is selected.
    bool MoveNames(int dx, int dy, const BitMask192& selected, const EditContext& edit);

    void Serialize(ScoreOutStream& stream) const override;
    void Read(ScoreInStream& stream);
    void ApplyPlainUndoValue(int32_t id, const PropertyValue& value,
                             const BarEditContext& context) override;
    void ApplyUndoValue(int32_t id, const PropertyValue& value,
                        const BarEditContext& context) override;
    bool DiffersInParts(const PartSelection& part, const Music& music, int index) const override;
    void ResetPosition(const BitMask192& selected, const StaveState& state,
                       const BarEditContext& context, bool horizontal, bool vertical) override;
    // The names look like their text style again; in a part that follows, like those of the score.
    void ResetDesign(const BitMask192& selected, const BarEditContext& context) override;
    // Those of the full name.
    ItemTypeSet GetUserPropertyIds() const override;
    ItemCreateSpec GetUserProperty(int id, const PartSelection& part) const override;
    void SetUserProperty(const ItemCreateSpec& value, const BarEditContext& context) override;

private:
    struct Name {
        PartMap<StyledString> text;
        PartMap<int16_t> dx;
        PartMap<int16_t> dy;
    };

    Music& music_;
    std::vector<Stave*> staves_;
    String defaultInstrumentName_;
    Name names_[NameKinds];
    uint8_t limits_[static_cast<size_t>(Limit::Count)] = {255, 0, 255, 0};
    int32_t order_ = 121;
    const BracketKind* group_ = nullptr;
    String partClef_;
    GlissType glissType_ = GlissType::Chromatic;
};

// How dialogs and labels name an instrument, or one of its staves (an index, or -1). Names that are
// too long for maxLength (-1: no limit) are cut.
String InstrumentDisplayName(const Instrument* instrument, const PartSelection& part,
                             int staveIndex, const String& defaultName, int maxLength,
                             bool shortName);
// The name of a stave: of its instrument, with a letter when that has several.
String StaveDisplayName(const Music& music, int stave, const PartSelection& part, bool shortName);

// An instrument's name as it is written in scores: "~b" becomes a flat of the music font.
StyledString MakeInstrumentNameText(const String& name, const Music& music);
