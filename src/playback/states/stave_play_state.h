#pragma once

#include "playback/states/other_sound.h"
#include "playback/states/play_state.h"
#include "score/bars/bar_position.h"
#include "score/playback/midi_patch.h"

#include <array>
#include <map>
#include <vector>

class Note;
class NoteRest;
class Stave;
class StaveOutputs;
class StaveType;
struct PlayedBarChanges;

constexpr int kVoiceCount = 4;

// What playing remembers of one voice. Volumes go from 0 to 100.
struct VoicePlayState {
    static constexpr uint8_t kFirstEspressivoLevel = 115;

    float volume = 0;
    int lengthPercent = 100;
    uint8_t espressivoLevel = kFirstEspressivoLevel; // 128 plays as written
    uint8_t lastTopPitch = 0;                        // of the chord before; 0: there was none
};

// Ends of tuplets are rounded: so many ticks away, a note still takes over from the one before.
constexpr int kTieTolerance = 2;

// A note that was begun and is tied on: it ends when no note takes it over.
struct HeldNote {
    uint8_t pitch; // in quarter tones
    int voice;
    int32_t end; // as written, in ticks since playing began
    OtherSound sound;
    int32_t keyUp = INT32_MAX; // of a recorded one that came up before the last tied note
};

// Where playing stands on a stave: its voices, the sound in force, the notes that are held.
class StavePlayState : public PlayState {
public:
    explicit StavePlayState(const Stave& stave);

    const Stave& GetStave() const { return stave_; }

    void Reset() override;

    VoicePlayState& GetVoice(int voice) { return voices_[voice]; }
    const VoicePlayState& GetVoice(int voice) const { return voices_[voice]; }
    void SetVolume(int voice, float volume);

    const MIDIPatch& GetSound() const { return sound_; }
    // One that makes no choice brings the stave's own back.
    void SelectSound(const MIDIPatch& sound) { sound_ = sound.defined ? sound : ownSound_; }

    // How the music is played: what dynamics, lengths and techniques have said so far.
    struct Expression {
        std::array<float, kVoiceCount> volumes;
        std::array<int, kVoiceCount> lengthPercents;
        MIDIPatch sound;
        const StaveType* staveType;
        PlaySet swells; // hairpins that began before
    };
    Expression GetExpression();
    void SetExpression(const Expression& expression);

    // Controllers that texts have set.
    void NoteController(int controller, int value) { controllers_[controller] = value; }
    const std::map<int, int>& GetControllers() const { return controllers_; }

    // Of a sample library: what the bar at hand plays differently, null for nothing, and the key
    // that chose its sound, -1 for none.
    void SetLibraryChanges(const PlayedBarChanges* changes) { libraryChanges_ = changes; }
    const PlayedBarChanges* GetLibraryChanges() const { return libraryChanges_; }
    void SetKeySwitch(int key) { keySwitch_ = key; }
    int GetKeySwitch() const { return keySwitch_; }

    // Null before the stave has one.
    const StaveType* GetStaveType() const { return staveType_; }
    // The drums, while a player of pitched notes has changed to a percussion stave; a pitched
    // sound, while a drummer has changed to lines with pitches.
    OtherSound FindOtherSound(const StaveOutputs& outputs) const;
    void SetStaveType(const StaveType* type) { staveType_ = type; }

    // The key to press for a note, in quarter tones: on a percussion stave that of the drum at its
    // place, or nearest to it, else the note's own.
    uint8_t MapNotePitch(const Note& note, const StaveOutputs& outputs);

    // Grace notes take their time from the note before them, which can be in the bar before. They
    // are gathered before a bar is played; those of the next one stand behind its end.
    void ClearGraceNotes();
    void GatherGraceNotes(const Bar& bar, const Bar* before, int16_t from, int16_t to, int offset);
    struct GraceNote {
        int position;
        int16_t dx;
        int longestTime; // ticks, of all that stand there
    };
    const std::vector<GraceNote>& GetGraceNotes(int voice) const { return graceNotes_[voice]; }

    std::vector<HeldNote>& GetHeldNotes() { return heldNotes_; }
    // Ends those that should have been taken over before the time.
    void EndHeldNotes(MIDIRenderer& renderer, int32_t before);

    // Playing starts here: lines that have begun before go on.
    void ResumeEffects(MIDIRenderer& renderer);

private:
    bool Perform(PlayEffect& effect, MIDIRenderer& renderer, bool sounds) override {
        return effect.PerformOnStave(*this, renderer, sounds);
    }
    void Finish(PlayEffect& effect, MIDIRenderer& renderer, bool sounds) override {
        effect.FinishOnStave(*this, renderer, sounds);
    }

    const Stave& stave_;
    std::array<VoicePlayState, kVoiceCount> voices_;
    std::array<std::vector<GraceNote>, kVoiceCount> graceNotes_;
    std::vector<HeldNote> heldNotes_;
    std::map<int, int> controllers_;
    const PlayedBarChanges* libraryChanges_ = nullptr;
    int keySwitch_ = -1;
    const StaveType* staveType_ = nullptr;
    // The keys of its drums, while the stave has that type and sound.
    struct DrumKeys {
        const StaveType* type = nullptr;
        MIDIPatch sound;
        std::map<std::pair<int, int>, uint8_t> keys; // by notehead and place
    };
    DrumKeys drumKeys_;
    MIDIPatch ownSound_;
    MIDIPatch sound_;
};

// The voice that plays an item: the first of several.
int FirstVoice(uint8_t voices);
