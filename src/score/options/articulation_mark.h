/*
 * Holds the playback changes of one articulation as an object that can be stored with the score.
 */
#pragma once

#include "score/editable.h"

// How an articulation changes the notes that carry it, in playback.
class ArticulationMark : public Editable {
public:
    // A percentage, so the initial 100 stands for the full length.
    uint8_t LengthPercent = 100;
    float VolumeChange = 0;
    float PauseLength = 0;  // crotchets
    float StressAmount = 0; // 0 to 1

    ArticulationMark() = default;
    ArticulationMark(uint8_t lengthPercent, float volumeChange, float pauseLength, float stress)
        : LengthPercent(lengthPercent), VolumeChange(volumeChange), PauseLength(pauseLength),
          StressAmount(stress) {}

    int TypeId() const override { return TypeCode::ArticulationMark; }
    void Serialize(ScoreOutStream& stream) const override;
    void Read(ScoreInStream& stream);

private:
    // Templated on stream and object, so that one list of fields can serve a const object being
    // written and a changeable one being read.
    template <typename Stream, typename Self>
    static void Fields(Stream& stream, Self& self);
};
