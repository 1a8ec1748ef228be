#pragma once

#include <cstdint>
#include <memory>

class ChordEvent;
class MeterPlayState;
class MIDIRenderer;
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
    // Performed twice, it would count twice.
    virtual bool AddsUp() const { return false; }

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
    // The tick of a chord that it keeps until another one comes: the music from there on is not
    // complete yet.
    virtual int32_t GetWaitingTick() const { return INT32_MAX; }
    virtual void FinishOnStave(StavePlayState&, MIDIRenderer&, bool /*sounds*/) {}
    // Playing starts while it lasts.
    virtual void ResumeOnStave(StavePlayState&, MIDIRenderer&) {}
    // Time has gone on in a bar of the system stave, to the second position.
    virtual void ApplyOnMeter(MeterPlayState&, MIDIRenderer&, int /*from*/, int /*to*/) {}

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
    SongStart = 15,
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

// A kind of effect: gives it its place and its copies.
template <typename Effect, int Key, typename Base = PlayEffect>
class PlayEffectOfKind : public Base {
public:
    using Base::Base;
    int SortKey() const override { return Key; }
    std::unique_ptr<PlayEffect> Clone() const override {
        return std::make_unique<Effect>(static_cast<const Effect&>(*this));
    }
};

// Lasts for a length. A jump to a place before it ends it too.
class LengthRangedPlayEffect : public PlayEffect {
public:
    explicit LengthRangedPlayEffect(int length) : length_(length) {}
    int GetLength() const { return length_; }
    int GetElapsed(const PlayTime& now) const { return now.Total() - GetTime().Total(); }
    bool IsExpired(const PlayTime& now) const override {
        const int elapsed = GetElapsed(now);
        return elapsed < 0 || elapsed >= length_;
    }

private:
    int length_;
};

// Acts on what begins where it stands.
class PlacePlayEffect : public PlayEffect {
public:
    bool IsExpired(const PlayTime& now) const override { return !(now == GetTime()); }
};
