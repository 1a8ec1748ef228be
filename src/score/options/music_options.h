#pragma once

#include "core/text/text.h"
#include "score/editable.h"
#include "score/housestyle/style_id.h"
#include "score/options/editable_type_options.h"
#include "score/options/extract_options.h"
#include "score/options/part_number.h"
#include "score/parts/part_map.h"

#include <array>
#include <vector>

class EditContext;
template <typename Options>
class OptionReader;
template <typename Entry>
class StyleTable;
class TextStyle;

// The page of a part, in millimetres.
struct PageGeometry {
    float width = 210;
    float height = 297;
    float left = 11;
    float right = 11;
    float rightPageLeft = 11;
    float rightPageRight = 11;
    float top = 15;
    float bottom = 15;

    // Whether the page can hold five staves' height inside its margins, both ways.
    bool Fits(float staveHeight) const;
};

// Millimetres to 1/32 spaces, for a stave of that height.
int32_t MmToUnits(float mm, float staveHeight);

// The engraving rules of a score: about 240 settings that decide how it is laid out and drawn, many
// of which can differ in every part. engraving_rules.inc lists them all with their defaults. For
// every key there are GetKey and SetKey:
//
//     int16_t gap = rules.GetNoteDotGap();
//     bool transposing = rules.GetTransposingScore(part);
//     rules.SetNoteDotGap(20, edit);
//
// Setters record how to undo the change and note what the score has to do again.
class MusicOptions : public Editable {
public:
    MusicOptions();
    int TypeId() const override { return TypeCode::MusicOptions; }

#define FIELD(key, type, initial, ...)                                                             \
    const type& Get##key() const {                                                                 \
        return key##_;                                                                             \
    }
#define PART_FIELD(key, type, initial, store, ...)                                                 \
    const type& Get##key(PartNumber part) const {                                                  \
        return key##_.Get(part.number);                                                            \
    }
#include "score/options/engraving_rules.inc"

#define RULE(key, type, initial, id, notices, ...)                                                 \
    void Set##key(const type& value, const EditContext& edit);
#define PART_RULE(key, type, initial, id, notices, store, ...)                                     \
    void Set##key(const type& value, const EditContext& edit);
#include "score/options/engraving_rules.inc"

    void SetTupletPos(bool withBracket, int32_t position, const EditContext& edit);
    // Gradients are at least 1.
    void SetBeamMaxGradientFloat(float gradient, const EditContext& edit);
    void SetBeamMaxGradientUpTo8veFloat(float gradient, const EditContext& edit);
    // Asks for a new layout even when nothing changes.
    void SetStaccatosHalfCentred(bool on, const EditContext& edit);

    const ExtractOptions& GetExtractOptions() const {
        return extractOptions_;
    }
    void SetExtractOptions(const ExtractOptions& options, const EditContext& edit);

    // Default positions, one for every type code.
    const EditableTypeOptions& GetDefaultPosition(int typeCode) const;
    void SetDefaultPosition(int typeCode, const EditableTypeOptions& position,
                            const EditContext& edit);

    // Of the mixer's window; not undone.
    void SetMixerNumVisibleStrips(int32_t count) {
        MixerNumVisibleStrips_ = count;
    }

    // Breaks are shown or not in two ways, with and without the focus on some staves.
    void SetShowBreaks(bool on, const EditContext& edit);
    void SetShowBarRests(bool on, const EditContext& edit);
    // East Asian ones.
    bool GetCentreWideSyllables() const {
        return centreWideSyllables_;
    }
    void SetCentreWideSyllables(bool on, const EditContext& edit);
    bool GetTieWideSyllables() const {
        return tieWideSyllables_;
    }
    void SetTieWideSyllables(bool on, const EditContext& edit);
    bool GetStemsPageFlag() const {
        return stemsPageFlag_;
    }
    void SetStemsPageFlag(bool on, const EditContext& edit);
    // The four above as files keep them: bit 0 bar rests (of one part), then the flags.
    uint8_t GetShowBarRestsPlus(PartNumber part = kFullScore) const;

    // Sizes. The index of the factors has bit 0 for a small stave, 1 for cue and 2 for grace size;
    // 8192 is full size.
    void SetSmallStaveScale(uint8_t percent, const EditContext& edit);
    void SetCueNoteScale(uint8_t percent, const EditContext& edit);
    void SetGraceNoteScale(uint8_t percent, const EditContext& edit);
    int32_t GetScaleFactor(PartNumber part, int sizeIndex) const {
        return scales_.Get(part.number)[sizeIndex & 7];
    }
    int32_t ScaleForSize(PartNumber part, int32_t length, int sizeIndex) const {
        return (GetScaleFactor(part, sizeIndex) * int64_t{length} + 4096) >> 13;
    }
    // Rises whenever a factor may have changed: for whoever keeps scaled lengths.
    static uint32_t GetScaleVersion() {
        return scaleVersion_;
    }

    // Page and stave size. Every length is held in millimetres and in 1/32 spaces; the setters keep
    // the two in step.
    PageGeometry GetPageGeometry(PartNumber part) const;
    void SetPageGeometry(const PageGeometry& page, uint8_t marginType, const EditContext& edit);
    void SetPageWmm(float mm, const EditContext& edit);
    void SetPageHmm(float mm, const EditContext& edit);
    void SetPageLMarginmm(float mm, const EditContext& edit);
    void SetPageRMarginmm(float mm, const EditContext& edit);
    void SetPageTMarginmm(float mm, const EditContext& edit);
    void SetPageBMarginmm(float mm, const EditContext& edit);
    void SetRightPageLMarginmm(float mm, const EditContext& edit);
    void SetRightPageRMarginmm(float mm, const EditContext& edit);
    void SetStaveHeightmm(float mm, const EditContext& edit);
    int32_t MmToUnitsForPart(PartNumber part, float mm) const;
    float UnitsToMmForPart(PartNumber part, int32_t units) const;

    // Without undo: for measuring names, and for rules that only other versions know.
    void StoreNameWidthDeltas(int16_t full, int16_t shortName, int16_t none);
    void StoreFrameDy(int16_t dy) { FrameDy_ = dy; }
    void StoreFingeringsFontSize(int16_t size) { FingeringsFontSize_ = size; }

    // All rules at once: those of another house style.
    void ReplaceAll(const MusicOptions& rules, const EditContext& edit);
    // Gives a part a value of its own for every rule that parts hold for themselves.
    void MakeOverridesForPart(int32_t part);
    // Rules that name a text style that the score lacks get the ordinary one.
    void ValidateTextStyleIds(const StyleTable<TextStyle>& styles);

    void Serialize(ScoreOutStream& stream) const override;
    void Read(ScoreInStream& stream) {
        Read(stream, {});
    }
    void Read(ScoreInStream& stream, const ImportTarget<MusicOptions>& target);

    void ApplyPlainUndoValue(int32_t id, const PropertyValue& value,
                             const BarEditContext& context) override;
    void ApplyUndoValue(int32_t id, const PropertyValue& value,
                        const BarEditContext& context) override;

private:
    using ScaleTable = std::array<int32_t, 8>;

#define FORM(name)                                                                                 \
    void Read##name(ScoreInStream& stream, MusicOptions* target);                                  \
    void Write##name(ScoreOutStream& stream) const;
#include "score/options/engraving_rules.inc"
    void ReadFirstRules(ScoreInStream& stream, OptionReader<MusicOptions>& read,
                        MusicOptions* target);
    void ReadLaterRules(ScoreInStream& stream, OptionReader<MusicOptions>& read,
                        MusicOptions* target);
    void UpdateOldValues(ScoreInStream& stream);
    void MendRules();

    int16_t PageUnits(PartNumber part, float mm) const;
    void ConvertMargin(const PartMap<float>& mm, PartMap<int16_t>& units) const;
    void SetPageLength(PartMap<float> MusicOptions::*mm, PartMap<int16_t> MusicOptions::*units,
                       float length, int32_t id, const EditContext& edit);
    void SetScale(PartMap<uint8_t> MusicOptions::*scale, uint8_t percent, int32_t id,
                  const EditContext& edit);
    void RebuildScaleTable(const PartSelection& part);
    void RebuildAllScaleTables();
    void SetOlderSlurDefaults();
    void FillDefaultPositions();

    static uint32_t scaleVersion_;

#define FIELD(key, type, initial, ...) type key##_ = initial;
#define PART_FIELD(key, type, initial, store, ...) PartMap<type> key##_{initial};
#include "score/options/engraving_rules.inc"

    bool centreWideSyllables_ = true;
    bool tieWideSyllables_ = true;
    bool stemsPageFlag_ = false;
    ExtractOptions extractOptions_;
    std::vector<EditableTypeOptions> defaultPositions_;
    PartMap<ScaleTable> scales_;
};
