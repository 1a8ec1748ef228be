#pragma once

#include <array>
#include <cstdint>

class Music;
class TreeNode;

// What users want done to scores of older versions when they open them.
class ScoreUpdateOptions {
public:
    enum Update {
        ConvertSlurs,
        ConvertSlursOnCross, // also those over notes on other staves
        NewStemLengthRule,
        MagneticTuplets,
        V2VoicePositioningRule,
        FixEnharmonics,
        V4BeamAngleRule,
        V4TieOptions,
        RespaceScore,
        ContractSpacings,
        ResetSounds,
        CreateVirtualParts,
        kCount
    };

    ScoreUpdateOptions();

    bool Has(int update) const { return choices_.at(update); }
    void Set(int update, bool on) { choices_.at(update) = on; }

    void Load(const TreeNode& preferences); // without stored options they stay
    void Store(TreeNode& preferences) const;

private:
    std::array<bool, kCount> choices_;
};

// Whether a score has no need of an update: its file is newer, or its music is that far already.
bool IsScoreUpToDate(int update, uint32_t fileVersion, const Music& music);
