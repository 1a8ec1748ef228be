#pragma once

#include "score/editable.h"
#include "score/housestyle/style_id.h"

#include <span>

class EditContext;
class Score;

// The look of a dynamic part: its page, what it keeps of the score's breaks, what it leaves out.
// The page is held in portrait. New parts start with the look that their score keeps for them.
class PartAppearance : public Editable {
public:
    bool Landscape = false;
    float PageHmm = 297;
    float PageWmm = 210;
    float StaveHeightmm = 7;
    int16_t LhsIndentOfFirstBar = 0; // 1/32 spaces, as all distances
    int16_t GapAboveFirstSystem = 512;
    float MinHeightToJustify = 0.65f;
    int32_t MultiRestStyle = 0;
    bool OneBarMultirests = false;
    int32_t BarNumberFreq = 3;
    bool CentreBarNumbers = false;
    bool UseScorePageBreaksInPart = true;
    bool PageBreaksBecomeSystemBreaksInPart = true;
    bool UseScoreSystemBreaksInPart = false;
    bool UseOtherScoreBreaksInPart = false;
    bool KeepGapsBeforeCodasInPart = true;
    bool OmitNoLinesStaveTypeChangesInPart = false;
    bool OmitClefsInPart = true;
    int32_t PartClefOmitRule = 0;
    bool ShowPartNameOnFirstPage = true;
    bool ShowPartNameOnSubsequentPages = true;
    bool ShowHitPoints = false;
    int32_t TimeCodeDisplay = 0;    // 0 none, 1 over every bar, 2 at the start of systems
    int32_t TimeSignatureStyle = 0; // 0 normal, 1 large, 2 huge
    StyleId BarNumberTextStyleId = StyleIds::TextSystemBarnumber;
    int16_t DefaultSystemGap = 144;
    int16_t DefaultStaveGap = 304; // not stored

    int TypeId() const override { return TypeCode::PartAppearance; }
    bool Equals(const PartAppearance& other) const;
    void Serialize(ScoreOutStream& stream) const override;
    void Read(ScoreInStream& stream);

    static PartAppearance ReadFromScore(const Score& score, int32_t part);
    // Gives it to the edit's part. When the look from before is known, only what differs from it is
    // set: a look cannot say everything that a part may have.
    void ApplyToScore(Score& score, const EditContext& edit,
                      const PartAppearance* before = nullptr) const;
    // Takes over every value on which all looks agree.
    void MergeCommon(std::span<const PartAppearance> looks);

private:
    template <typename Stream, typename Self>
    static void Fields(Stream& stream, Self& self);
};
