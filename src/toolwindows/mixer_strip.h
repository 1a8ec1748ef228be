#pragma once

#include "graphics/gui_font.h"
#include "gui/controls/fader.h"
#include "gui/controls/tri_state_bitmap_button.h"
#include "gui/custom_control.h"
#include "playback/player/stave_mix.h"

class Music;
class MixerStrip;

// Changes a sound of the score while the user moves something, as one step to undo.
class MixValueEditor {
public:
    virtual void StartChange(int staveIndex, MixValue what) = 0;
    virtual void ChangeTo(int value) = 0; // a pan from 0 to 127
    virtual void EndChange() = 0;
    virtual void PreviewSound(int staveIndex) = 0;
    virtual void Reset() = 0;      // all staves, when the user is sure
    virtual void UseEnded() = 0;   // the score has the keyboard again
    virtual void ShowStaves() = 0; // after changes of what is shown of them
    // Staves of one instrument are told apart by letters.
    virtual String GetStaveName(int staveIndex) const = 0;

protected:
    ~MixValueEditor() = default;
};

// What the user does with a strip; the parent changes the score and shows the strip anew.
class MixerStripParent : public MixValueEditor {
public:
    virtual void SoloPressed(MixerStrip& strip) = 0;
    virtual void MutePressed(MixerStrip& strip) = 0;
    virtual void StripSelected(MixerStrip& strip) = 0;
    // What the strip tells of a stave's output: its channel there, or the sample player's slot.
    virtual String GetChannelLabel(int staveIndex) const = 0;

protected:
    ~MixerStripParent() = default;
};

// The sound of one stave: solo, mute, its place between left and right, its volume with a meter
// beside it, its MIDI channel and its name.
class MixerStrip : public CustomControl,
                   private TriStateBitmapButtonCallback,
                   private FaderCallback {
public:
    static constexpr int kWidth = 36; // pixels
    static constexpr int kHeight = 179;

    MixerStrip(EventWindow* window, MixerStripParent& parent, int id, int x, int y);

    int GetStave() const { return staveIndex_; } // -1: the click
    void ShowStave(const Music& music, int staveIndex);
    void ShowSelected(bool isSelected);
    void ShowLevel(int level); // 0 to 127; it falls by and by
    bool LetLevelFall();       // false: it lies at the bottom

    void OnPaint(WindowPaintSurface& surface) override;

private:
    void ButtonClicked(TriStateBitmapButton* button) override;
    void FaderDragStarted(Fader* fader) override;
    void FaderValueChanged(Fader* fader) override;
    void FaderDragEnded(Fader* fader) override;

    void ShowName(const String& name);
    void SetMeter(int picture);

    MixerStripParent& parent_;
    const GuiFont font_;
    TriStateBitmapButton solo_;
    TriStateBitmapButton mute_;
    Fader pan_;
    Fader volume_;
    TriStateBitmapButton name_;
    String nameText_;
    String channelText_;
    int staveIndex_ = -1;
    int meter_ = 0; // the picture that shows
};
