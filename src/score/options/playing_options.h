#pragma once

#include "score/editable.h"
#include "score/housestyle/style_id.h"
#include "score/options/articulation_mark.h"

#include <vector>

// How a score is played: note lengths, articulations, swing, what is sent to the device.
// playing_options.inc lists the settings; there are GetKey and SetKey for each.
class PlayingOptions : public Editable {
public:
    int TypeId() const override { return TypeCode::PlayOptions; }

#define OPTION(key, type, initial, id)                                                             \
    const type& Get##key() const {                                                                 \
        return key##_;                                                                             \
    }                                                                                              \
    void Set##key(const type& value, const EditContext& edit);
#include "score/options/playing_options.inc"

    // 0 plays as written, 1 to 4 more and more freely.
    int GetPerformanceStyle() const;
    void SetPerformanceStyle(int style, const EditContext& edit);

    // By the number of the articulation.
    const std::vector<ArticulationMark>& Articulations() const {
        return articulations_;
    }
    std::vector<ArticulationMark>& Articulations() {
        return articulations_;
    }

    // Of the player and the mixer; not undone.
    int32_t GetFirstStaveOnMixer() const {
        return firstStaveOnMixer_;
    }
    void SetFirstStaveOnMixer(int32_t stave) {
        firstStaveOnMixer_ = stave;
    }
    int32_t GetStartDelay() const {
        return startDelay_;
    } // milliseconds
    int32_t GetPlaybackTempoPercent() const {
        return playbackTempoPercent_;
    }
    void SetPlaybackTempoPercent(int32_t percent) {
        playbackTempoPercent_ = percent;
    }

    void Serialize(ScoreOutStream& stream) const override;
    void Read(ScoreInStream& stream);
    void ApplyPlainUndoValue(int32_t id, const PropertyValue& value,
                             const BarEditContext& context) override;

private:
    template <typename Stream, typename Self>
    static void Fields(Stream& stream, Self& self);

#define OPTION(key, type, initial, id) type key##_ = initial;
#include "score/options/playing_options.inc"

    std::vector<ArticulationMark> articulations_;
    int32_t firstStaveOnMixer_ = -1;
    int32_t startDelay_ = 200;
    int32_t playbackTempoPercent_ = 100;
};
