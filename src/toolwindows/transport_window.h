/*
 * Declares a window that sits between the transport and the user. The private bases are its ears:
 * transport, player, MIDI keyboard, buttons, sliders and timer all report to it, and outside code
 * cannot call it through them. Reports end in ShowPosition, at once or through RefreshIn, and user
 * actions leave through transport_ or the view in front.
 */
#pragma once

#include "gui/application/gui_timer.h"
#include "gui/controls/custom_slider.h"
#include "gui/toolbar/bitmap_button.h"
#include "playback/player/midi_play_callback.h"
#include "sounds/midi_in_play_callback.h"
#include "toolwindows/activity_light.h"
#include "toolwindows/digit_display.h"
#include "toolwindows/transport_host.h"
#include "toolwindows/vellomar_tool_window.h"

// Starts, stops and winds the music, and shows where it stands: in bars, in time, and as a part of
// the whole.
class TransportWindow : public VellomarToolWindow,
                        private TransportHostCallback,
                        private MIDIPlayCallback,
                        private MIDIInPlayCallback,
                        private BitmapButtonCallback,
                        private CustomSliderCallback,
                        private TimerCallback {
public:
    explicit TransportWindow(ToolWindowHost& host);
    ~TransportWindow() override;

    void Show() override;
    void ActiveViewChanged(ScoreView* view) override;
    void ViewChanged(ScoreView& view, const EditContext* edit) override;
    void RecordingStarted(ScoreView& view) override;
    bool OnCommand(int id, int code, HWND control) override;
    void OnPaint(WindowPaintSurface& surface) override;

private:
    void TransportChanged(const TransportState& state) override;
    void PlayPositionChanged() override;
    void OnStaveLevel(int staveIndex, int level) override;
    void OnMIDIIn(const MIDIInEvent& event) override;
    void ButtonPressed(BitmapButton* button) override;
    void ButtonReleased(BitmapButton* button) override;
    void OnSliderDragStarted(CustomSlider* slider) override;
    void OnSliderValueChanged(CustomSlider* slider) override;
    void OnSliderDragEnded(CustomSlider* slider) override;
    void OnTimer(GuiTimer* timer) override;

    void MakeButtons();
    void Arrange();
    BitmapButton* FindButton(int command) const;
    void ShowDown(int command, bool isDown);
    void ShowRecording(bool isRecording);
    // Replaces a refresh that is still waiting, so callers need not check for one.
    void RefreshIn(int milliseconds);
    // Can be called at any time: it returns early when the window is hidden or nothing has been
    // played.
    void ShowPosition();
    void ShowLivePlayback();
    void MoveToSlider();

    // Must outlive the window, whose destructor still takes its listeners off it.
    TransportHost& transport_;
    // May lack entries of the table, so look buttons up with FindButton, not by index.
    std::vector<std::unique_ptr<BitmapButton>> buttons_;
    TimeCodeControl time_;
    BarBeatControl barBeat_;
    TempoDisplayControl tempo_;
    ActivityLight midiIn_;
    ActivityLight midiOut_;
    std::unique_ptr<CustomSlider> position_;
    std::unique_ptr<CustomSlider> speed_;
    OwnedTimer timer_;        // while something is to be shown later
    // Dragging the speed sets it too, which keeps TransportChanged from moving that thumb.
    bool isDragging_ = false; // the position
};
