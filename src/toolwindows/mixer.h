#pragma once

#include "gui/application/gui_timer.h"
#include "gui/controls/gui_scroll_bar.h"
#include "midi/input/midi_in_remote.h"
#include "playback/player/midi_play_callback.h"
#include "toolwindows/mixer_panel.h"
#include "toolwindows/mixer_strip.h"
#include "toolwindows/vellomar_tool_window.h"

#include <map>
#include <memory>
#include <vector>

// A strip for each stave and one for the click: how loud they are, where they stand between left
// and right, and which of them sound. What moves here is heard at once.
class Mixer : public VellomarToolWindow,
              private MixerStripParent,
              private ScrollbarCallback,
              private TriStateBitmapButtonCallback,
              private MIDIPlayCallback,
              private MIDIInRemoteCallback,
              private TimerCallback {
public:
    explicit Mixer(ToolWindowHost& host);
    ~Mixer() override;

    void Show() override;
    void ActiveViewChanged(ScoreView* view) override;
    void ScoreClosed(OpenScore& score) override;
    void ViewPartChanged(ScoreView& view) override;
    void ViewChanged(ScoreView& view, const EditContext* edit) override;
    void PlaybackStarted(ScoreView&) override { ShowStaves(); } // the slots are known now
    void OutputsChanged() override { ShowStaves(); }
    void OnGetMinMaxInfo(int& minWidth, int& maxWidth, int& minHeight, int& maxHeight) override;
    bool OnWindowPosChanging(RECT& place) override;
    void SavePlacement(TreeNode& node) const override;
    void LoadPlacement(const TreeNode& node) override;
    void OnSize(int width, int height) override;
    void OnExitSizeMove() override;
    void OnPaint(WindowPaintSurface& surface) override;

private:
    void SoloPressed(MixerStrip& strip) override;
    void MutePressed(MixerStrip& strip) override;
    void StripSelected(MixerStrip& strip) override;
    String GetChannelLabel(int staveIndex) const override;
    String GetStaveName(int staveIndex) const override;
    void StartChange(int staveIndex, MixValue what) override;
    void ChangeTo(int value) override;
    void EndChange() override;
    void PreviewSound(int staveIndex) override;
    void Reset() override;
    void UseEnded() override { ReturnFocus(); }
    void ButtonClicked(TriStateBitmapButton* button) override;
    void OnScrollBar(GuiScrollBar* bar, ScrollCode code, int position) override;
    void OnStaveLevel(int staveIndex, int level) override;
    bool OnRemoteCommand(const RemoteCommand& command) override;
    void OnTimer(GuiTimer* timer) override;

    int CountStrips() const { return static_cast<int>(strips_.size()); }
    SIZE GetFrameSize() const;
    bool IsPlayed() const; // the score in front
    std::vector<int> ListLinkedStaves(int staveIndex) const;
    void SetStripCount(int count);
    void ScrollTo(int firstStave);
    void SelectStave(int stave);
    void KeepSelected(int stave);
    void ShowStaves() override;
    void ShowWantedStrips();

    int WidthOf(int strips) const;
    int CountFitting(int clientWidth) const;
    int GetClientHeight() const;
    void ShowPanel(bool isShown);

    std::vector<std::unique_ptr<MixerStrip>> strips_;
    GuiScrollBar scrollBar_;
    int mostStrips_ = 1; // a strip for each stave and the click
    int firstStave_ = -1;
    int selectedStave_ = -1;
    std::map<const Music*, int> selectedStaves_; // of the open scores
    OwnedTimer timer_;                           // while a meter falls

    TriStateBitmapButton panelButton_;
    std::unique_ptr<MixerPanel> panel_; // null: it is not shown

    // What is being changed, and what it was before.
    struct Changing {
        int staveIndex;
        int before;
    };
    std::vector<Changing> changing_; // none: nothing
    MixValue changed_ = MixValue::Volume;
    int value_ = 0; // that it has come to
};
