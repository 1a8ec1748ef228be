#pragma once

#include <array>
#include <cstdint>

class TreeNode;

// How scores are played with the GPO library. Volumes and attacks go up to 127.
struct GPOPlaybackSettings {
    enum Dynamic { PPP, PP, P, MP, MF, F, FF, FFF, DynamicCount };

    void Load(const TreeNode& section); // what is missing keeps its value
    void Store(TreeNode& section) const;
    void Clamp(); // brings every value into its range

    std::array<int32_t, DynamicCount> volumes{12, 32, 48, 64, 86, 100, 116, 127};
    std::array<int32_t, DynamicCount> attacks{12, 48, 70, 84, 96, 105, 120, 127};
    int32_t defaultAttack = 100;
    bool changeAttackWithDynamics = false;

    // What the signs at a note add to its attack, where they do.
    bool modifyArticulationAttack = false;
    int32_t staccatissimoAttackOffset = 0;
    int32_t staccatoAttackOffset = 15;
    int32_t marcatoAttackOffset = 0;
    int32_t tenutoAttackOffset = 10;
    int32_t accentAttackOffset = 30;
    int32_t wedgeAttackOffset = 60;

    // Accents swell by a boost, and fall back over a part of their note.
    float fpDecay = 0.25F;
    int32_t fzBoost = 60;
    float fzDecay = 0.7F;
    int32_t sfzBoost = 70;
    float sfzDecay = 0.7F;

    int32_t minUnmeasuredTremolos = 4; // strokes, flags of short notes counted in
    int32_t trillAndTremoloAttack = 86;

    // What becomes of velocities that were recorded.
    bool convertLiveVelocitiesToVolume = true;
    bool convertLiveVelocitiesToAttack = false;
};
