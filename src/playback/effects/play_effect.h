#pragma once

#include <cstdint>
#include <memory>

class ChordEvent;
class MeterPlayState;
class MIDIRenderer;
class PlayState;
class StavePlayState;

// A moment of the music: a position in a bar, and where the bar starts in the score.
struct PlayTime {
    int32_t barStart = 0;
    int position = 0;

    int32_t Total() const { return barStart + position; }
    bool operator==(const PlayTime&) const = default;
};

// What an item of the score asks of playing: to sound a chord, to change the sound, to alter the
// notes that follow. Effects of one place are performed in the order of their keys. One that lasts
// then stays with the state of its stave, and sees every chord until it expires.
class PlayEffect {
public:
    virtual ~PlayEffect() = default;

    virtual int SortKey() const = 0;
    virtual std::unique_ptr<PlayEffect> Clone() const = 0;

    // Playing has reached the effect. True: it lasts. `sounds` is false where the music is only
    // followed, up to the place where playing starts.
    virtual bool PerformOnStave(StavePlayState&, MIDIRenderer&, bool /*sounds*/) { return true; }
    virtual bool PerformOnMeter(MeterPlayState&, MIDIRenderer&, bool /*sounds*/) { return true; }

    // The rest is asked of effects that last.
    virtual bool IsExpired(const PlayTime& /*now*/) const { return true; }
    // Changes a chord before it sounds. True: the chord is the effect's now, and is not sounded.
    virtual bool ProcessChord(ChordEvent&, StavePlayState&, MIDIRenderer&, bool /*sounds*/) {
        return false;
    }
    // Once for every stretch of a bar, after its items.
    virtual void Apply(PlayState&, MIDIRenderer&, int /*from*/, int /*to*/) {}
    virtual void Finish(PlayState&, MIDIRenderer&, bool /*sounds*/) {}
    // Playing starts while it lasts.
    virtual void Resume(PlayState&, MIDIRenderer&) {}

    const PlayTime& GetTime() const { return time_; }
    bool HasTime() const { return hasTime_; }
    void SetTime(const PlayTime& time) {
        time_ = time;
        hasTime_ = true;
    }

private:
    PlayTime time_;
    bool hasTime_ = false;
};

// The places that effects take among those of one position.
namespace EffectOrder {
enum : int {
    Controller = 2,
    Patch = 3,
    NamedPatch = 4,
    NoteMessage = 5,
    PitchWheel = 6,
    KeyPressure = 7,
    ChannelPressure = 8,
    Bend = 9,
    Program = 11,
    TimeSignature = 14,
    Tempo = 16,
    TextMessage = 17,
    TempoRamp = 19,
    TempoPulse = 21,
    Lyric = 24,
    KeySignature = 25,
    SustainPedal = 26,
    Transpose = 27,
    VoiceNoteLength = 28,
    Velocity = 29,
    NoteLength = 30,
    Arpeggio = 31,
    Trill = 32,
    Tremolo = 32,
    StepRitard = 32,
    DoubleTremolo = 33,
    Hairpin = 34,
    Glissando = 35,
    Slide = 36,
    Chord = 37,
};
}
