#include "toolwindows/mixer.h"

#include "commands/command.h"
#include "core/res_id.h"
#include "core/resource_number.h"
#include "document/open_score.h"
#include "gui/screen.h"
#include "gui/surfaces/window_paint_surface.h"
#include "platform/window.h"
#include "playback/playback_preferences.h"
#include "playback/player/midi_play.h"
#include "playback/player/stave_mix.h"
#include "score/changed_bars.h"
#include "score/instruments/stave_channel.h"
#include "score/music.h"
#include "score/options/music_options.h"
#include "score/options/playing_options.h"
#include "score/playback/playback_data.h"
#include "score/undo/edit_history.h"
#include "toolwindows/tool_window_host.h"
#include "toolwindows/transport_host.h"
#include "view/score_view.h"

#include <algorithm>
#include <utility>

namespace {

constexpr int kScrollBarId = 128;
constexpr int kFirstStripId = 4001;
constexpr int kIdsOfStrip = 10;

constexpr int kLeft = 3; // pixels
constexpr int kTop = 5;
constexpr int kScrollBarHeight = 15;
constexpr int kScrollBarTop = kTop + MixerStrip::kHeight;
constexpr int kHeight = kScrollBarTop + kScrollBarHeight + 4;
constexpr int kMostAtFirst = 8; // strips
constexpr int kFall = 55;       // ms for each picture of a meter

constexpr int WidthOf(int strips) {
    return 2 * kLeft + strips * MixerStrip::kWidth;
}

} // namespace

Mixer::Mixer(ToolWindowHost& host)
    : VellomarToolWindow(host, {.command = Command::Mixer,
                                .settingsName = u"Mixer",
                                .size = {WidthOf(kMostAtFirst), kHeight},
                                .horizontal = WindowAnchors::Centre,
                                .vertical = WindowAnchors::Bottom,
                                .style = kUsualStyle | kSizingBorder}),
      scrollBar_(this, kScrollBarId, this, kLeft, kScrollBarTop, MixerStrip::kWidth,
                 kScrollBarHeight, false) {
    SetText(ResId(9813_text).GetString());
    SetClientSize(WidthOf(kMostAtFirst), kHeight);
    host.GetTransport().GetPlayer().AddCallback(*this);
}

Mixer::~Mixer() {
    GuiTimer::Delete(timer_);
    GetHost().GetTransport().GetPlayer().RemoveCallback(*this);
}

// --- Which staves it shows ---

void Mixer::Show() {
    VellomarToolWindow::Show();
    ShowStaves();
}

void Mixer::ActiveViewChanged(ScoreView* view) {
    dragged_.clear();
    const bool isOther = view && (!GetView() || &view->GetMusic() != &GetView()->GetMusic());
    if (isOther) {
        const Music& music = view->GetMusic();
        firstStave_ = music.GetPlaybackData().options.GetFirstStaveOnMixer();
        selectedStave_ = kClickStave;
        const int wanted = music.GetEngravingRules().GetMixerNumVisibleStrips();
        mostStrips_ = music.GetNumStaves() + 1;
        SetClientSize(WidthOf(std::clamp(wanted, 1, mostStrips_)), kHeight);
    }
    VellomarToolWindow::ActiveViewChanged(view);
    ShowStaves();
}

void Mixer::ViewPartChanged(ScoreView& view) {
    if (&view == GetView()) ShowStaves();
}

void Mixer::ViewChanged(ScoreView& view, const EditContext* edit) {
    if (&view != GetView() || !edit) return;
    const ChangedBars& changes = edit->Changes();
    if (changes.StavePlaybackChanged() || changes.InstrumentsChanged() || changes.StavesReordered())
        ShowStaves();
}

void Mixer::SetStripCount(int count) {
    while (CountStrips() > count)
        strips_.pop_back();
    while (CountStrips() < count) {
        MixerStripParent& parent = *this;
        const int i = CountStrips();
        strips_.push_back(std::make_unique<MixerStrip>(
            this, parent, kFirstStripId + kIdsOfStrip * i, kLeft + MixerStrip::kWidth * i, kTop));
    }
}

void Mixer::ShowStaves() {
    if (!GetView() || !IsVisible()) return;
    mostStrips_ = GetView()->GetMusic().GetNumStaves() + 1;
    const int fitting = (GetClientRectangle().right - 2 * kLeft) / MixerStrip::kWidth;
    SetStripCount(std::clamp(fitting, 1, mostStrips_));
    firstStave_ = std::clamp(firstStave_, kClickStave, mostStrips_ - 1 - CountStrips());
    for (int i = 0; i < CountStrips(); ++i) {
        strips_[i]->ShowStave(GetView()->GetMusic(), GetView()->GetPart(), firstStave_ + i);
        strips_[i]->ShowSelected(firstStave_ + i == selectedStave_);
    }
    scrollBar_.SetBounds(kLeft, kScrollBarTop, CountStrips() * MixerStrip::kWidth,
                         kScrollBarHeight);
    scrollBar_.SetRange(0, mostStrips_, CountStrips());
    scrollBar_.SetPosition(firstStave_ - kClickStave);
    if (CountStrips() < mostStrips_)
        scrollBar_.Show();
    else
        scrollBar_.Hide();
}

void Mixer::ScrollTo(int firstStave) {
    firstStave_ = firstStave;
    ShowStaves();
    GetView()->GetMusic().GetPlaybackData().options.SetFirstStaveOnMixer(firstStave_);
}

void Mixer::OnScrollBar(GuiScrollBar*, ScrollCode code, int position) {
    if (!GetView()) return;
    switch (code) {
    case ScrollCode::LineUp:
        return ScrollTo(firstStave_ - 1);
    case ScrollCode::LineDown:
        return ScrollTo(firstStave_ + 1);
    case ScrollCode::PageUp:
        return ScrollTo(firstStave_ - CountStrips());
    case ScrollCode::PageDown:
        return ScrollTo(firstStave_ + CountStrips());
    case ScrollCode::ThumbPosition:
    case ScrollCode::ThumbTrack:
        return ScrollTo(position + kClickStave);
    case ScrollCode::EndScroll:
        return ReturnFocus();
    }
}

// --- Its size: whole strips ---

SIZE Mixer::GetFrameSize() const {
    const RECT client = GetClientRectangle();
    return {GetWidth() - client.right, GetHeight() - client.bottom};
}

void Mixer::OnGetMinMaxInfo(int& minWidth, int& maxWidth, int& minHeight, int& maxHeight) {
    if (!GetView()) return;
    const SIZE frame = GetFrameSize();
    minWidth = frame.cx + WidthOf(std::min(2, mostStrips_));
    maxWidth = frame.cx + WidthOf(mostStrips_);
    minHeight = maxHeight = frame.cy + kHeight;
}

bool Mixer::OnWindowPosChanging(RECT& place) {
    if (!GetView()) return false;
    const SIZE frame = GetFrameSize();
    const int fitting = (place.right - place.left - frame.cx - 2 * kLeft) / MixerStrip::kWidth;
    place.right = place.left + frame.cx + WidthOf(std::clamp(fitting, 1, mostStrips_));
    place.bottom = place.top + frame.cy + kHeight;
    return true;
}

void Mixer::OnSize(int, int) {
    ShowStaves();
}

// The score remembers the size that the user chose.
void Mixer::OnExitSizeMove() {
    VellomarToolWindow::OnExitSizeMove();
    if (GetView())
        GetView()->GetMusic().GetEngravingRules().SetMixerNumVisibleStrips(CountStrips());
}

void Mixer::OnPaint(WindowPaintSurface& surface) {
    surface.FillRect(GetClientRectangle(), GetSystemColour(COLOR_BTNFACE));
}

// --- Levels ---

bool Mixer::IsPlayed() const {
    const OpenScore* const played = GetHost().GetTransport().GetPlayedScore();
    return played && GetView() && &played->GetMusic() == &GetView()->GetMusic();
}

void Mixer::OnStaveLevel(int staveIndex, int level) {
    if (!IsVisible() || !IsPlayed()) return;
    const int i = staveIndex - firstStave_;
    if (i < 0 || i >= CountStrips()) return;
    strips_[i]->ShowLevel(level);
    if (timer_) return;
    timer_ = new GuiTimer(kFall);
    timer_->AddListener(this);
}

void Mixer::OnTimer(GuiTimer*) {
    bool isFalling = false;
    for (const auto& strip : strips_)
        isFalling = strip->LetLevelFall() || isFalling;
    if (!isFalling) GuiTimer::Delete(std::exchange(timer_, nullptr));
}

// --- What the user does ---

void Mixer::SoloPressed(MixerStrip& strip) {
    Music& music = GetView()->GetMusic();
    const int stave = strip.GetStave();
    PressSolo(music, stave, ScopedEdit(music, ResId(5121_text).GetString()));
    ReturnFocus();
}

void Mixer::MutePressed(MixerStrip& strip) {
    Music& music = GetView()->GetMusic();
    const int stave = strip.GetStave();
    PressMute(music, stave, ScopedEdit(music, ResId(5121_text).GetString()));
    ReturnFocus();
}

void Mixer::StripSelected(MixerStrip& strip) {
    selectedStave_ = strip.GetStave();
    for (const auto& each : strips_)
        each->ShowSelected(each->GetStave() == selectedStave_);
    ReturnFocus();
}

void Mixer::Change(int staveIndex, int value, const EditContext& edit) {
    StaveChannel& channel = GetMixChannel(GetView()->GetMusic(), staveIndex);
    if (draggedValue_ == MixValue::Volume)
        channel.SetVolume(value, edit);
    else
        channel.SetPan(value, edit);
}

void Mixer::DragStarted(MixerStrip& strip, MixValue what) {
    const Music& music = GetView()->GetMusic();
    std::vector<int> staves{strip.GetStave()};
    if (GetPlaybackPreferences().linkedFaders) {
        const std::vector<int> linked = GetLinkedStaves(music, strip.GetStave());
        staves.insert(staves.end(), linked.begin(), linked.end());
    }
    draggedValue_ = what;
    dragged_.clear();
    for (const int stave : staves) {
        const StaveChannel& channel = GetMixChannel(music, stave);
        dragged_.push_back(
            {stave, what == MixValue::Volume ? channel.GetVolume() : channel.GetPan()});
    }
}

void Mixer::DragMoved(int value) {
    if (dragged_.empty()) return;
    value_ = draggedValue_ == MixValue::Volume ? value : ControllerToPan(value);
    for (const Dragged& each : dragged_) {
        Change(each.staveIndex, value_, EditContext());
        if (IsPlayed()) GetHost().GetTransport().GetPlayer().SendStaveMix(each.staveIndex);
    }
    ShowStaves();
}

// The whole way is one step to undo.
void Mixer::DragEnded() {
    const std::vector<Dragged> dragged = std::exchange(dragged_, {});
    if (dragged.empty()) return;
    Music& music = GetView()->GetMusic();
    for (const Dragged& each : dragged)
        Change(each.staveIndex, each.before, EditContext());
    {
        const int name = draggedValue_ == MixValue::Volume ? 5122_text : 5111_text;
        const ScopedEdit edit(music, ResId(name).GetString());
        for (const Dragged& each : dragged)
            Change(each.staveIndex, value_, edit);
    }
    ReturnFocus();
}
