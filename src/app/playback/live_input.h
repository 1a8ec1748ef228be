#pragma once

#include "midi/input/midi_in_play.h"
#include "score/music.h"
#include "toolwindows/main_window_callback.h"

struct KeyboardPreferences;
struct RenotationOptions;
class MainWindowObservers;
class ScoreViewOwner;
class TreeNode;

// Lets the MIDI keyboard play with the sound of the stave at hand: of the caret, else of what is
// selected, else of the one before that.
class LiveInput : private VellomarMainWindowCallback {
public:
    LiveInput(const ScoreViewOwner& owner, MainWindowObservers& observers, PlayOutput& output,
              const KeyboardPreferences& preferences, const RenotationOptions& notation);
    ~LiveInput();
    LiveInput(const LiveInput&) = delete;
    LiveInput& operator=(const LiveInput&) = delete;

    void Load(const TreeNode& preferences);
    void Store(TreeNode& preferences) const;

    void Open(); // the chosen input; throws a MIDIException
    bool IsThru() const { return isThru_; }
    void SetThru(bool isOn);
    void Close() { input_.Close(); }
    MIDIInPlay& GetInput() { return input_; }

    void Update(); // after edits, and when devices have changed

    // Keys play for them while they are recorded. Two instruments share the keyboard: low keys are
    // for the lower one.
    void BeginRecording(const Music& music, const std::vector<int>& staves, BarPlace start,
                        bool hasTwoInstruments);
    void EndRecording();

private:
    void ActiveViewChanged(ScoreView*) override { Update(); }
    void ViewPartChanged(ScoreView&) override { Update(); }
    void CaretChanged(const Caret&) override { Update(); }
    void PropertiesChanged() override { Update(); }

    struct Place {
        int stave = 0;
        int bar = 1;
        int16_t position = 0;
    };
    Place FindPlace(const ScoreView& view) const;
    MIDIInPlay::Target MakeTarget(const Music& music, const Place& place) const;
    MIDIInPlay::Split MakeSplit(const Music& music) const;

    const ScoreViewOwner& owner_;
    MainWindowObservers& observers_;
    const KeyboardPreferences& preferences_;
    const RenotationOptions& notation_;
    MIDIInPlay input_;
    Place place_;
    const Music* recordedMusic_ = nullptr; // another score can come to the front
    std::vector<Place> recorded_;
    bool hasTwoInstruments_ = false;
    bool isThru_ = true;
};
