#pragma once

#include "core/text/text.h"
#include "score/editable.h"

#include <utility>
#include <vector>

// What the user changed in one sound of the sample player.
class SamplerCustomSound : public Editable {
public:
    struct Param {
        bool isChanged = false;
        int32_t value = 0;
    };

    explicit SamplerCustomSound(size_t paramCount = 0, uint32_t soundNumber = 0)
        : SoundNum(soundNumber), Params(paramCount) {}
    int TypeId() const override { return TypeCode::SamplerCustomSound; }
    void Serialize(ScoreOutStream& stream) const override;
    void Read(ScoreInStream& stream); // as many parameters as it has

    uint32_t SoundNum;
    std::vector<Param> Params;

private:
    template <typename Stream, typename Self>
    static void Fields(Stream& stream, Self& self);
};

// The sounds of the sample player that were changed for a score, by their numbers.
class SamplerCustomSounds : public Editable {
public:
    static constexpr uint32_t kFewestParams = 12;

    explicit SamplerCustomSounds(uint32_t paramCount = kFewestParams) : paramCount_(paramCount) {}
    int TypeId() const override { return TypeCode::SamplerCustomSounds; }

    void SetParam(uint32_t soundNumber, size_t param, int32_t value);
    // Parameters and their values, in order.
    std::vector<std::pair<size_t, int32_t>> GetChangedParams(uint32_t soundNumber) const;
    const std::vector<SamplerCustomSound>& Sounds() const { return sounds_; }
    // They are sounds of one library, and go when another one is in use.
    void UseLibrary(const String& name);

    void Serialize(ScoreOutStream& stream) const override;
    void Read(ScoreInStream& stream);

private:
    auto Place(uint32_t soundNumber);

    uint32_t paramCount_;
    String collectionName_; // the library; empty in scores from before it was noted
    std::vector<SamplerCustomSound> sounds_; // in the order of their numbers
};
