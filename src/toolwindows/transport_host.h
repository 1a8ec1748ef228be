#pragma once

#include "document/score_data_cache.h"

#include <cstdint>

class MIDIInPlay;
class MIDIInRemote;
class MIDIPlay;
class OpenScore;

enum class WindMode { Normal, Rewind, FastForward };

struct TransportState {
    bool isPlaying = false;
    WindMode wind = WindMode::Normal;
    int speedPercent = 100;

    bool operator==(const TransportState&) const = default;
};

class TransportHostCallback {
public:
    virtual void TransportChanged(const TransportState& state) = 0;
    virtual void PlayPositionChanged() {} // by a command; while it plays, ask for it

protected:
    ~TransportHostCallback() = default;
};

// What plays, winds and positions the score, as the transport window and its displays see it. Times
// count 10 microseconds on the score's clock.
class TransportHost {
public:
    virtual ~TransportHost() = default;

    virtual const TransportState& GetTransportState() const = 0;
    virtual OpenScore* GetPlayedScore() const = 0; // null: none yet
    virtual bool IsPlaying() const = 0;            // a pause is none
    virtual PlayPosition GetPlayPosition() const = 0;

    virtual void Play() = 0;
    virtual void Stop() = 0;
    virtual void SetWindMode(WindMode mode) = 0;
    virtual void SetSpeed(int percent) = 0;
    virtual void SetTime(int64_t time) = 0;
    virtual void MoveTo(const PlayPosition& place) = 0;
    virtual void GoToStart() = 0;
    virtual void GoToEnd() = 0;

    virtual void PreviewSound(int staveIndex) = 0; // of the played score; -1: the click

    virtual MIDIPlay& GetPlayer() = 0;
    virtual MIDIInPlay& GetKeyboard() = 0;        // of MIDI
    virtual MIDIInRemote& GetRemoteControl() = 0; // by MIDI
    virtual void AddTransportListener(TransportHostCallback& listener) = 0;
    virtual void RemoveTransportListener(TransportHostCallback& listener) = 0;
};
