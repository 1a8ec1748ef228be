/*
 * Shows a row of strips for the staves and the click of the score in front, and turns moves of its
 * controls into changes of the music. ShowStaves brings the screen up to date: it fits the strips
 * to the window, keeps firstStave_ and selectedStave_ within reach and fills strips, scroll bar
 * and panel. A value is moved by StartChange, then ChangeTo as often as it moves, then EndChange,
 * which makes one step to undo of it. Meanwhile changing_ holds the staves concerned and their
 * former values.
 */
#include "toolwindows/mixer.h"

#include "commands/command.h"
#include "core/resources/res_id.h"
#include "core/resources/resource_number.h"
#include "core/tree/tree_node.h"
#include "document/open_score.h"
#include "document/score.h"
#include "graphics/gui_bitmap.h"
#include "gui/cursor.h"
#include "gui/dialogs/not_again_messages.h"
#include "gui/screen.h"
#include "gui/surfaces/window_paint_surface.h"
#include "midi/sampler/sampler_manager.h"
#include "platform/window.h"
#include "playback/playback_preferences.h"
#include "playback/player/midi_play.h"
#include "playback/player/stave_mix.h"
#include "score/bars/changed_bars.h"
#include "score/instruments/instrument.h"
#include "score/instruments/stave_channel.h"
#include "score/music.h"
#include "score/options/music_options.h"
#include "score/options/playing_options.h"
#include "score/playback/playback_data.h"
#include "score/undo/edit_history.h"
#include "sounds/midi_connections.h"
#include "texts/commands.h"
#include "texts/midi_devices.h"
#include "texts/tool_windows.h"
#include "toolwindows/tool_window_host.h"
#include "toolwindows/transport_host.h"
#include "view/score_view.h"

#include <algorithm>
#include <utility>

namespace {

constexpr int kScrollBarId = 128;
constexpr int kPanelButtonId = 130;
constexpr int kFirstStripId = 4001;
// Strip 0 has the ids from 4001 and strip 1 those from 4011, so a strip can use no more than ten.
constexpr int kIdsOfStrip = 10;

constexpr int kLeft = 3; // pixels
constexpr int kTop = 5;
constexpr int kScrollBarHeight = 15;
constexpr int kScrollBarTop = kTop + MixerStrip::kHeight;
constexpr int kFoot = 4;
constexpr int kHeight = kScrollBarTop + kScrollBarHeight + kFoot;
constexpr int kMostAtFirst = 8; // strips
constexpr int kFall = 55;       // ms for each picture of a meter

constexpr int kPanelButton = 14; // its width

// The program and the banks have no case of their own and share the name of the sound. EndChange
// relies on that to tell whether a preview is due.
int GetUndoName(MixValue value) {
    switch (value) {
    case MixValue::Volume:
        return Texts::Volume;
    case MixValue::Pan:
        return Texts::Pan;
    case MixValue::Distance:
        return Texts::Distance;
    case MixValue::Channel:
        return Texts::Channel;
    default:
        return Texts::Sound;
    }
}

} // namespace

Mixer::Mixer(ToolWindowHost& host)
    : VellomarToolWindow(host, {.command = Command::Mixer,
                                .settingsName = u"Mixer",
                                .size = {kMostAtFirst * MixerStrip::kWidth, kHeight},
                                .horizontal = WindowAnchors::Centre,
                                .vertical = WindowAnchors::Bottom,
                                .style = kUsualStyle | kSizingBorder}),
      scrollBar_(this, kScrollBarId, this, kLeft, kScrollBarTop, MixerStrip::kWidth,
                 kScrollBarHeight, false),
      panelButton_(this, *this, kPanelButtonId, String(), 0, kTop,
                   {3133_picture, 3133_picture, 3131_picture},
                   TriStateBitmapButton::Clicks::ChangeNothing) {
    SetText(ResId(Texts::Mixer).GetString());
    panelButton_.SetText(ResId(Texts::OutputAndSound).GetString());
    panelButton_.SetToolTip(false);
    SetClientSize(WidthOf(kMostAtFirst), GetClientHeight());
    // The player and the remote control refer to this window from here on, so the destructor has
    // to take it out of both.
    host.GetTransport().GetPlayer().AddCallback(*this);
    host.GetTransport().GetRemoteControl().AddRemoteListener(*this);
}

Mixer::~Mixer() {
    GetHost().GetTransport().GetRemoteControl().RemoveRemoteListener(*this);
    GetHost().GetTransport().GetPlayer().RemoveCallback(*this);
}

// Margins, panel button and panel count even without strips: with no panel, WidthOf(0) is 2 * 3 +
// 14 = 20 pixels. CountFitting takes the same sum off again, so the two stay in agreement.
int Mixer::WidthOf(int strips) const {
    const int panel = panel_ ? panel_->GetWidth() : 0;
    return 2 * kLeft + strips * MixerStrip::kWidth + kPanelButton + panel;
}

// A part of a strip does not count: room for three and a half beyond the fixed 20 pixels gives 3.
// One strip remains even where the window is too narrow for it. mostStrips_ must be at least 1 and
// belong to the present score.
int Mixer::CountFitting(int clientWidth) const {
    return std::clamp((clientWidth - WidthOf(0)) / MixerStrip::kWidth, 1, mostStrips_);
}

int Mixer::GetClientHeight() const {
    return panel_ ? std::max(kHeight, panel_->GetHeight() + 2 * kTop) : kHeight;
}

void Mixer::ShowPanel(bool isShown) {
    // Counted before panel_ changes, because WidthOf includes the panel. So the number of strips
    // stays and the window grows or shrinks by the panel.
    const int strips = CountFitting(GetClientRectangle().right);
    MixValueEditor& editor = *this;
    panel_ = isShown ? std::make_unique<MixerPanel>(this, editor, GetHost().GetSamplePlayer(),
                                                    GetHost().GetPlaybackPreferences())
                     : nullptr;
    SetClientSize(WidthOf(strips), GetClientHeight());
    if (IsVisible()) KeepOnScreen();
    ShowStaves();
}

void Mixer::ButtonClicked(TriStateBitmapButton*) {
    ReturnFocus(); // ends what is typed in the panel
    ShowPanel(!panel_);
}

void Mixer::SavePlacement(TreeNode& node) const {
    VellomarToolWindow::SavePlacement(node);
    node.AddChild(u"ShowPanel", panel_ != nullptr);
}

void Mixer::LoadPlacement(const TreeNode& node) {
    VellomarToolWindow::LoadPlacement(node);
    ShowPanel(node.GetBool(u"ShowPanel"));
}

// --- Which staves it shows ---

void Mixer::Show() {
    // The size is set before the window appears. ShowStaves comes after, since it does nothing
    // while the window is hidden.
    if (!IsVisible() && GetView()) ShowWantedStrips();
    VellomarToolWindow::Show();
    ShowStaves();
}

// As many as the user chose for the score.
void Mixer::ShowWantedStrips() {
    const Music& music = GetView()->GetMusic();
    mostStrips_ = music.GetNumStaves() + 1;
    const int wanted = music.GetEngravingRules().GetMixerNumVisibleStrips();
    // A score of 4 staves has 5 strips with the click: a wish for 8 gives 5, and one for 0 gives
    // 1.
    SetClientSize(WidthOf(std::clamp(wanted, 1, mostStrips_)), GetClientHeight());
    if (IsVisible()) KeepOnScreen();
}

void Mixer::ActiveViewChanged(ScoreView* view) {
    // Its stave numbers belong to the view that goes. With the list empty, ChangeTo and EndChange
    // do nothing.
    changing_.clear();
    // Asked before the base class is told of the new view, while GetView() is still the former
    // one. A second view of the same music keeps the scroll position, the selected strip and the
    // width.
    const bool isOther = view && (!GetView() || &view->GetMusic() != &GetView()->GetMusic());
    if (isOther) {
        const Music& music = view->GetMusic();
        firstStave_ = music.GetPlaybackData().options.GetFirstStaveOnMixer();
        const auto selected = selectedStaves_.find(&music);
        selectedStave_ = selected == selectedStaves_.end() ? kClickStave : selected->second;
    }
    VellomarToolWindow::ActiveViewChanged(view);
    // Only now, because it reads the score from GetView().
    if (isOther) ShowWantedStrips();
    ShowStaves();
}

void Mixer::ScoreClosed(OpenScore& score) {
    // The key is an address. If it stayed, a later score placed at the same address would take
    // over the selection of this one.
    selectedStaves_.erase(&score.GetMusic());
}

void Mixer::ViewPartChanged(ScoreView& view) {
    if (&view == GetView()) ShowStaves();
}

void Mixer::ViewChanged(ScoreView& view, const EditContext* edit) {
    if (&view != GetView() || !edit) return;
    const ChangedBars& changes = edit->Changes();
    // mostStrips_ still holds the number from before the edit, so a stave that was added or
    // removed shows here.
    const bool areOtherStaves = changes.InstrumentsChanged() || changes.StavesReordered() ||
                                view.GetMusic().GetNumStaves() + 1 != mostStrips_;
    if (areOtherStaves) {
        changing_.clear(); // its numbers mean others now, or none
        ShowWantedStrips();
    }
    if (areOtherStaves || changes.StavePlaybackChanged()) ShowStaves();
}

// Strips come and go only at the right end, so strip i keeps its ids and its place. Which stave it
// shows is decided in ShowStaves.
void Mixer::SetStripCount(int count) {
    while (CountStrips() > count)
        strips_.pop_back();
    while (CountStrips() < count) {
        // Converted here, since make_unique has no access to a private base.
        MixerStripParent& parent = *this;
        const int i = CountStrips();
        strips_.push_back(std::make_unique<MixerStrip>(
            this, parent, kFirstStripId + kIdsOfStrip * i, kLeft + MixerStrip::kWidth * i, kTop));
    }
}

// Without a view or while hidden it does nothing, so callers need not ask first. The order counts:
// mostStrips_ limits the number of strips, that number limits firstStave_, and both limit the
// selected stave.
void Mixer::ShowStaves() {
    if (!GetView() || !IsVisible()) return;
    mostStrips_ = GetView()->GetMusic().GetNumStaves() + 1;
    SetStripCount(CountFitting(GetClientRectangle().right));
    // With 12 staves mostStrips_ is 13, so 8 strips can start at stave 13 - 1 - 8 = 4 at the
    // latest and then show staves 4 to 11. When all of them fit, the click comes first.
    firstStave_ = std::clamp(firstStave_, kClickStave, mostStrips_ - 1 - CountStrips());
    // The panel belongs to a strip that shows.
    const int shown = std::clamp(selectedStave_, firstStave_, firstStave_ + CountStrips() - 1);
    if (shown != selectedStave_) KeepSelected(shown);
    for (int i = 0; i < CountStrips(); ++i) {
        strips_[i]->ShowStave(GetView()->GetMusic(), firstStave_ + i);
        strips_[i]->ShowSelected(firstStave_ + i == selectedStave_);
    }
    scrollBar_.SetBounds(kLeft, kScrollBarTop, CountStrips() * MixerStrip::kWidth,
                         kScrollBarHeight);
    scrollBar_.SetRange(0, mostStrips_, CountStrips());
    // The bar counts from 0, which is the click; OnScrollBar adds kClickStave again.
    scrollBar_.SetPosition(firstStave_ - kClickStave);
    if (CountStrips() < mostStrips_)
        scrollBar_.Show();
    else
        scrollBar_.Hide();

    const int right = kLeft + CountStrips() * MixerStrip::kWidth;
    panelButton_.SetPosition(right + 1, kTop);
    // A click does not change the button by itself, so its state follows panel_ here.
    panelButton_.SetState(panel_ ? 2 : 0);
    if (!panel_) return;
    panel_->SetPosition(right + kPanelButton, kTop);
    panel_->ShowStave(GetView()->GetMusic(), selectedStave_);
    panel_->Show();
}

// A selected strip that goes out of sight leaves that to the one in its place.
void Mixer::ScrollTo(int firstStave) {
    // Measured before firstStave_ moves. With 20 staves, 8 strips, firstStave_ 0 and stave 2
    // selected, a page down makes firstStave_ 8 and selects stave 10, which is again the third
    // strip. There must be at least one strip.
    const int strip = std::clamp(selectedStave_ - firstStave_, 0, CountStrips() - 1);
    firstStave_ = std::clamp(firstStave, kClickStave, mostStrips_ - 1 - CountStrips());
    const bool isInSight =
        selectedStave_ >= firstStave_ && selectedStave_ < firstStave_ + CountStrips();
    // SelectStave calls ShowStaves too, so the strips are filled again either way.
    if (isInSight)
        ShowStaves();
    else
        SelectStave(firstStave_ + strip);
    // Kept with the score, where ActiveViewChanged finds it when the score comes to the front
    // again.
    GetView()->GetMusic().GetPlaybackData().options.SetFirstStaveOnMixer(firstStave_);
}

void Mixer::OnScrollBar(GuiScrollBar*, ScrollCode code, int position) {
    if (!GetView()) return;
    // ScrollTo limits the goal, so a step or page beyond either end stops at that end.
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
    // What the borders and the caption take: the whole window less its client area.
    const RECT client = GetClientRectangle();
    return {GetWidth() - client.right, GetHeight() - client.bottom};
}

void Mixer::OnGetMinMaxInfo(int& minWidth, int& maxWidth, int& minHeight, int& maxHeight) {
    if (!GetView()) return;
    const SIZE frame = GetFrameSize();
    // Two strips at least, or one where there is only the click. The least and the greatest height
    // are equal, so only the width can be dragged.
    minWidth = frame.cx + WidthOf(std::min(2, mostStrips_));
    maxWidth = frame.cx + WidthOf(mostStrips_);
    minHeight = maxHeight = frame.cy + GetClientHeight();
}

bool Mixer::OnWindowPosChanging(RECT& place) {
    if (!GetView()) return false;
    const SIZE frame = GetFrameSize();
    // The left edge stays and the right one goes where a whole strip ends. The frame is taken off
    // first, because CountFitting expects the width of the client area, and is added again
    // afterwards.
    place.right =
        place.left + frame.cx + WidthOf(CountFitting(place.right - place.left - frame.cx));
    place.bottom = place.top + frame.cy + GetClientHeight();
    return true;
}

void Mixer::OnSize(int, int) {
    ShowStaves();
    Invalidate();
}

// The score remembers the size that the user chose.
void Mixer::OnExitSizeMove() {
    VellomarToolWindow::OnExitSizeMove();
    if (GetView())
        GetView()->GetMusic().GetEngravingRules().SetMixerNumVisibleStrips(CountStrips());
}

void Mixer::OnPaint(WindowPaintSurface& surface) {
    surface.FillRect(GetClientRectangle(), GetSystemColour(COLOR_BTNFACE));
    for (int i = 0; i < CountStrips(); ++i) {
        // Only the edge above the strips and the one below the scroll bar are drawn here; between
        // them lie the controls themselves.
        const int x = kLeft + i * MixerStrip::kWidth;
        surface.DrawBitmap(GetCachedBitmap(ResId(3381_picture)), x, 0, 0, 0, MixerStrip::kWidth,
                           kTop);
        surface.DrawBitmap(GetCachedBitmap(ResId(3382_picture)), x, kHeight - kFoot, 0, 0,
                           MixerStrip::kWidth, kFoot);
    }
}

// --- Levels ---

bool Mixer::IsPlayed() const {
    const OpenScore* const played = GetHost().GetTransport().GetPlayedScore();
    // Compares the music and not the views, so another view of the score that plays counts as
    // well.
    return played && GetView() && &played->GetMusic() == &GetView()->GetMusic();
}

void Mixer::OnStaveLevel(int staveIndex, int level) {
    if (!IsVisible() || !IsPlayed()) return;
    // A stave that is scrolled out of sight has no meter, and its level is dropped.
    const int i = staveIndex - firstStave_;
    if (i < 0 || i >= CountStrips()) return;
    strips_[i]->ShowLevel(level);
    // One timer serves all the meters; a level that arrives while it runs only raises its own
    // strip.
    if (timer_) return;
    timer_ = GuiTimer::Start(kFall, *this);
}

void Mixer::OnTimer(GuiTimer*) {
    bool isFalling = false;
    // LetLevelFall has to stand before the ||. Behind it, the call would be skipped as soon as one
    // strip was still falling, and the meters after that strip would hang.
    for (const auto& strip : strips_)
        isFalling = strip->LetLevelFall() || isFalling;
    if (!isFalling) timer_.reset();
}

// --- What the user does ---

void Mixer::SoloPressed(MixerStrip& strip) {
    Music& music = GetView()->GetMusic();
    const int stave = strip.GetStave();
    // The ScopedEdit is a temporary and ends with this statement, so the edit is complete before
    // the focus goes back.
    PressSolo(music, stave, ScopedEdit(music, ResId(Texts::SoloAndMute).GetString()));
    ReturnFocus();
}

void Mixer::MutePressed(MixerStrip& strip) {
    Music& music = GetView()->GetMusic();
    const int stave = strip.GetStave();
    PressMute(music, stave, ScopedEdit(music, ResId(Texts::SoloAndMute).GetString()));
    ReturnFocus();
}

void Mixer::StripSelected(MixerStrip& strip) {
    SelectStave(strip.GetStave());
}

void Mixer::SelectStave(int stave) {
    ReturnFocus(); // ends what is typed in the panel
    KeepSelected(stave);
    ShowStaves();
}

// Remembers the stave for this window and for the score's return to the front, and tells the
// sample player. ShowStaves calls this and not SelectStave, which would end the typing that a
// running change may come from.
void Mixer::KeepSelected(int stave) {
    selectedStave_ = stave;
    const Music& music = GetView()->GetMusic();
    selectedStaves_[&music] = stave;
    GetHost().GetSamplePlayer().SelectStave(music, stave);
}

String Mixer::GetChannelLabel(int staveIndex) const {
    const Music& music = GetView()->GetMusic();
    const bool isSampled = SamplerManager::Plays(music, staveIndex);
    // Slots and channels count from 0 and are shown from 1, so channel 9 reads 10. A number below
    // 0 means that there is none, and the label stays blank.
    const int number = isSampled ? GetHost().GetSamplePlayer().FindSlotOfStave(music, staveIndex)
                                 : GetMixChannel(music, staveIndex).GetChannelNumber();
    return number < 0 ? String() : String(number + 1);
}

String Mixer::GetStaveName(int staveIndex) const {
    if (staveIndex == kClickStave) return ResId(Texts::ClickTrack).GetString();
    return StaveDisplayName(GetView()->GetMusic(), staveIndex, GetView()->GetPart(),
                            GetHost().GetPlaybackPreferences().mixerUsesShortNames);
}

// Those that move together, since their output cannot tell them apart.
std::vector<int> Mixer::ListLinkedStaves(int staveIndex) const {
    const Music& music = GetView()->GetMusic();
    if (!SamplerManager::Plays(music, staveIndex)) return GetLinkedStaves(music, staveIndex);
    const SamplerManager& sampler = GetHost().GetSamplePlayer();
    const int slot = sampler.FindSlotOfStave(music, staveIndex);
    std::vector<int> linked;
    // A stave without a slot is linked to nothing. Without the test of slot, it would be linked to
    // the other staves that have none.
    for (int i = kClickStave; slot >= 0 && i < music.GetNumStaves(); ++i)
        if (i != staveIndex && sampler.FindSlotOfStave(music, i) == slot) linked.push_back(i);
    return linked;
}

void Mixer::StartChange(int staveIndex, MixValue what) {
    const Music& music = GetView()->GetMusic();
    std::vector<int> staves{staveIndex};
    // Only volume and pan move linked staves, and only if the preferences ask for it. The stave
    // itself stays first in the list, where EndChange looks for the one to preview.
    const bool isShared = what == MixValue::Volume || what == MixValue::Pan;
    if (isShared && GetHost().GetPlaybackPreferences().linkedFaders) {
        const std::vector<int> linked = ListLinkedStaves(staveIndex);
        staves.insert(staves.end(), linked.begin(), linked.end());
    }
    changed_ = what;
    value_ = GetMixValue(GetMixChannel(music, staveIndex), what);
    changing_.clear();
    for (const int stave : staves)
        changing_.push_back({stave, GetMixValue(GetMixChannel(music, stave), what)});
}

void Mixer::ChangeTo(int value) {
    if (changing_.empty()) return;
    // Pan arrives as a controller number, both from the panel and from a remote device, and is
    // converted once here; value_ holds it as the channel stores it.
    value_ = changed_ == MixValue::Pan ? ControllerToPan(value) : value;
    const Music& music = GetView()->GetMusic();
    for (const Changing& each : changing_) {
        // The empty EditContext records nothing to undo, so a fader can pass through many values.
        // The player is told separately to make each of them heard.
        SetMixValue(GetMixChannel(music, each.staveIndex), changed_, value_, EditContext());
        if (IsPlayed()) GetHost().GetTransport().GetPlayer().SendStaveMix(each.staveIndex);
    }
    ShowStaves();
}

void Mixer::EndChange() {
    // Emptied before anything is set, so a second call, or the edit coming back through
    // ViewChanged, finds no change under way.
    const std::vector<Changing> changing = std::exchange(changing_, {});
    if (changing.empty()) return;
    Music& music = GetView()->GetMusic();
    // Undo has to lead back to the values from before the move. A volume taken from 80 by way of
    // 90 to 100 is first put back to 80 unrecorded, then set to 100 in one edit. Without this step
    // the edit would begin at 100, and 80 would be lost.
    for (const Changing& each : changing)
        SetMixValue(GetMixChannel(music, each.staveIndex), changed_, each.before, EditContext());
    {
        const ScopedEdit edit(music, ResId(GetUndoName(changed_)).GetString());
        for (const Changing& each : changing)
            SetMixValue(GetMixChannel(music, each.staveIndex), changed_, value_, edit);
    }
    // After the block, so the edit is closed and the new sound is in force when it is heard.
    if (GetUndoName(changed_) == Texts::Sound) PreviewSound(changing.front().staveIndex);
}

// The faders of a MIDI device move those of the staves, one channel each. There are no steps to
// undo between them, so none is recorded, but they are saved with the score.
bool Mixer::OnRemoteCommand(const RemoteCommand& command) {
    using Kind = RemoteCommand::Kind;
    if (command.kind != Kind::Volume && command.kind != Kind::Pan) return false;
    if (!GetView() || command.first >= GetView()->GetMusic().GetNumStaves()) return false;
    if (!changing_.empty()) return true; // the user's own hand goes first
    StartChange(command.first, command.kind == Kind::Pan ? MixValue::Pan : MixValue::Volume);
    // StartChange has just put the present value of the stave there.
    const int before = value_;
    ChangeTo(command.second);
    // Cleared and not ended: EndChange would record a step to undo for every message of the
    // device.
    changing_.clear();
    // No edit has marked the score as modified, so it is done here. A message that repeats the
    // present value leaves the mark alone.
    if (value_ != before) GetHost().FindScore(*GetView())->GetScore().SetModified(true);
    return true;
}

void Mixer::PreviewSound(int staveIndex) {
    if (IsPlayed()) GetHost().GetTransport().PreviewSound(staveIndex);
}

void Mixer::Reset() {
    if (!GetView() ||
        !GetHost().GetNotAgainMessages().AskYesNoNotAgain(ResId(Texts::ResetWholeMixer)))
        return;
    Music& music = GetView()->GetMusic();
    {
        // The busy cursor lasts only as long as the block, and the edit ends within it, before the
        // focus goes back.
        const BusyCursor busy;
        ReassignMIDIConnections(music, ChooseSounds::Everywhere,
                                ScopedEdit(music, ResId(Texts::ResetMixer)));
    }
    ReturnFocus();
}
