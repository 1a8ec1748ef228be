/*
 * Keeps a row of buttons, three displays, two lights and two sliders in step with the transport.
 * Clicks go as commands to the view in front, while winding, speed and place go straight to the
 * transport. News comes back through callbacks: TransportChanged sets the buttons and the speed,
 * then starts a one-shot timer, which OnTimer renews as long as the music plays. ShowPosition
 * fills the displays, and it goes by the played score, not by the view in front. While isDragging_
 * is set, neither path moves a slider's thumb.
 */
#include "toolwindows/transport_window.h"

#include "commands/command.h"
#include "core/resources/res_id.h"
#include "core/resources/resource_number.h"
#include "document/open_score.h"
#include "gui/surfaces/window_paint_surface.h"
#include "midi/input/midi_in_play.h"
#include "playback/player/midi_play.h"
#include "score/music.h"
#include "score/playback/playback_data.h"
#include "score/staves/system_stave.h"
#include "sounds/midi_in_event.h"
#include "texts/commands.h"
#include "texts/tool_windows.h"
#include "toolwindows/tool_window_host.h"
#include "toolwindows/transport_slider.h"
#include "view/commands/score_view_commands.h"
#include "view/score_view.h"
#include "view/score_view_owner.h"
#include "view/text/score_view_text.h"

#include <algorithm>
#include <cmath>

namespace {

// A button's id is kFirstButton plus its index in kButtons, so the table has room for nine entries
// before it would run into kSpeed.
enum Control {
    kFirstButton = 128,
    kSpeed = 137,
    kPosition = 138,
    kTime,
    kBarBeat,
    kTempo,
    kMIDIIn,
    kMIDIOut
};

struct Button {
    int command;
    int up; // pictures
    int down;
    int tip;
    // A kPush button runs its command on a click. A kPressAndRelease button winds as long as it is
    // held, by way of ButtonPressed and ButtonReleased.
    BitmapButton::Kind kind = BitmapButton::kPush;
};
// From left to right. tools/draw_transport.py draws the pictures.
constexpr Button kButtons[] = {
    {Command::GoToStart, 3213_picture, 3214_picture, 4202_text},
    {Command::Rewind, 3203_picture, 3208_picture, 2019_text, BitmapButton::kPressAndRelease},
    {Command::Play, 3201_picture, 3206_picture, 2107_text},
    {Command::Stop, 3204_picture, 3209_picture, 2020_text},
    {Command::FastForward, 3202_picture, 3207_picture, 2018_text, BitmapButton::kPressAndRelease},
    {Command::GoToEnd, 3215_picture, 3216_picture, 4203_text},
    {Command::RecordInFlexiTime, 3205_picture, 3210_picture, 2017_text},
    {Command::LivePlayback, 3211_picture, 3212_picture, 4127_text},
};

constexpr int kGap = 4; // pixels
constexpr int kButtonWidth = 34;
constexpr int kSlowest = 10; // percent
constexpr int kFastest = 175;
constexpr int kAsWritten = 100;
// Steps of the position slider. In a piece of five minutes one step is 0.3 seconds.
constexpr int kWholePosition = 1000;

// While it plays the displays follow that often; edits wait until the user rests (ms).
constexpr int kFrame = 40;
constexpr int kAfterEdit = 1000;

// The callback is a parameter of its own so that the constructor converts this to the private
// base; make_unique has no access to that conversion.
std::unique_ptr<CustomSlider> MakeSlider(EventWindow* parent, CustomSliderCallback* callback,
                                         int id, int minimum, int maximum, int value, int tip) {
    auto slider =
        std::make_unique<CustomSlider>(parent, callback, id, GetTransportTrack(minimum, maximum),
                                       value, kTransportSliderPictures, kTransportSliderPictures);
    slider->SetText(ResId(tip).GetString());
    slider->SetToolTip(false);
    return slider;
}

} // namespace

TransportWindow::TransportWindow(ToolWindowHost& host)
    : VellomarToolWindow(host, {.command = Command::Playback,
                                .settingsName = u"TransportWindow",
                                .size = {200, 100},
                                .horizontal = WindowAnchors::Right,
                                .vertical = WindowAnchors::Top,
                                .isShown = true}),
      transport_(host.GetTransport()), time_(this, kTime), barBeat_(this, kBarBeat),
      tempo_(this, kTempo),
      midiIn_(this, kMIDIIn, 3270_picture, ResId(Texts::MIDIComesIn).GetString()),
      midiOut_(this, kMIDIOut, 3275_picture, ResId(Texts::MIDIGoesOut).GetString()),
      position_(MakeSlider(this, this, kPosition, 0, kWholePosition, 0, Texts::PlaybackPosition)),
      speed_(MakeSlider(this, this, kSpeed, kSlowest, kFastest, kAsWritten, Texts::PlaybackSpeed)) {
    SetText(ResId(Texts::Playback).GetString());
    speed_->SetSnap(kAsWritten, 4);
    MakeButtons();
    // Needs the buttons, whose number and height decide the layout. It also replaces the size
    // given to the base class above.
    Arrange();
    // Listening comes last: the callbacks use buttons, lights and sliders, which all exist by now.
    transport_.AddTransportListener(*this);
    transport_.GetPlayer().AddCallback(*this);
    transport_.GetKeyboard().AddListener(*this);
}

TransportWindow::~TransportWindow() {
    // The listeners go before the members do, so that no callback reaches a control that is
    // already destroyed.
    transport_.GetKeyboard().RemoveListener(*this);
    transport_.GetPlayer().RemoveCallback(*this);
    transport_.RemoveTransportListener(*this);
}

void TransportWindow::MakeButtons() {
    // Converted here because the base is private, and make_unique could not do it.
    BitmapButtonCallback* const listener = this;
    for (const Button& button : kButtons) {
        // A command that neither the host nor a view carries out gets no button. The ids still
        // follow the table, so a gap in the row shifts none of them.
        if (!GetHost().CarriesOut(button.command) && !IsViewCommand(button.command)) continue;
        const GuiBitmap& up = GetCachedBitmap(ResId(button.up));
        const GuiBitmap& down = GetCachedBitmap(ResId(button.down));
        // The last two pictures of a button are the one for "up" again; only the pressed state
        // looks different.
        buttons_.push_back(std::make_unique<BitmapButton>(
            this, listener, kFirstButton + static_cast<int>(&button - kButtons), 0, 0, button.kind,
            ButtonPictures{up, down, up, up}));
        buttons_.back()->SetText(ResId(button.tip).GetString());
        buttons_.back()->SetToolTip(false);
    }
}

// The buttons, the displays below them, then the sliders.
void TransportWindow::Arrange() {
    int x = kGap, y = kGap;
    for (const auto& button : buttons_) {
        button->SetPosition(x, y);
        x += kButtonWidth;
    }
    // With all eight buttons x is now 4 + 8 * 34 = 276, and the row asks for a width of 280.
    int width = x + kGap;
    // Takes the first button's height for the whole row, so there must be at least one.
    y += buttons_.front()->GetHeight() + kGap;
    x = kGap;
    for (DigitDisplay* const display :
         std::initializer_list<DigitDisplay*>{&time_, &barBeat_, &tempo_}) {
        display->SetPosition(x, y);
        x += display->GetWidth() + kGap;
    }
    // The wider of the two rows decides. The lights then stand at the right edge, one at the top
    // of the displays and one at their bottom.
    width = std::max(width, x + ActivityLight::kSize + kGap);
    const int lights = width - ActivityLight::kSize - kGap;
    midiIn_.SetPosition(lights, y);
    midiOut_.SetPosition(lights, y + time_.GetHeight() - ActivityLight::kSize);
    y += time_.GetHeight() + kGap;
    for (CustomSlider* const slider : {position_.get(), speed_.get()}) {
        slider->SetBounds(kGap, y, width - 2 * kGap, kTransportSliderHeight);
        y += kTransportSliderHeight + kGap;
    }
    // y already includes the gap below the last slider.
    SetClientSize(width, y);
}

void TransportWindow::OnPaint(WindowPaintSurface& surface) {
    surface.FillRect(GetClientRectangle(), kTransportFace);
}

// Goes by command, since the index in buttons_ differs from that in the table once a button was
// left out. Null when the command has no button, which callers must expect.
BitmapButton* TransportWindow::FindButton(int command) const {
    const auto found = std::ranges::find_if(buttons_, [&](const auto& button) {
        return kButtons[button->GetControlId() - kFirstButton].command == command;
    });
    return found == buttons_.end() ? nullptr : found->get();
}

// --- What it shows ---

void TransportWindow::Show() {
    VellomarToolWindow::Show();
    // Comes after the base class has shown the window, because ShowPosition does nothing while it
    // is hidden. If the base class refused to show it, this has no effect.
    ShowPosition();
}

void TransportWindow::ActiveViewChanged(ScoreView* view) {
    VellomarToolWindow::ActiveViewChanged(view);
    // For a window that was visible before: UpdateVisibility does not call Show then, and the
    // displays would keep the old values.
    if (view) ShowPosition();
}

// The tempo or the end may be another one.
void TransportWindow::ViewChanged(ScoreView&, const EditContext* edit) {
    // Each further edit starts the wait anew, so a run of quick edits costs one refresh. While the
    // music plays the timer runs anyway.
    if (edit && !transport_.IsPlaying()) RefreshIn(kAfterEdit);
}

void TransportWindow::TransportChanged(const TransportState& state) {
    ShowDown(Command::Play, state.isPlaying);
    ShowDown(Command::Rewind, state.wind == WindMode::Rewind);
    ShowDown(Command::FastForward, state.wind == WindMode::FastForward);
    // This is where the buttons locked by RecordingStarted come back: the end of playing also ends
    // the recording display.
    if (!state.isPlaying) ShowRecording(false);
    if (!isDragging_) speed_->SetValue(state.speedPercent);
    // Starts the chain of refreshes when playing begins. When it ends, one more refresh shows
    // where the music came to rest.
    RefreshIn(kFrame);
}

void TransportWindow::ShowDown(int command, bool isDown) {
    if (BitmapButton* const button = FindButton(command)) button->SetDown(isDown);
}

void TransportWindow::RecordingStarted(ScoreView& view) {
    VellomarToolWindow::RecordingStarted(view);
    ShowRecording(true);
}

// The place is that of the recording.
void TransportWindow::ShowRecording(bool isRecording) {
    ShowDown(Command::RecordInFlexiTime, isRecording);
    position_->Enable(!isRecording);
    // Stop is not in this list, so it stays available during a recording.
    for (const int command : {Command::Play, Command::Rewind, Command::FastForward,
                              Command::GoToStart, Command::GoToEnd})
        if (BitmapButton* const button = FindButton(command)) button->SetEnabled(!isRecording);
}

void TransportWindow::PlayPositionChanged() {
    ShowPosition();
}

// There is one timer at most: a new request replaces the one that waits, even if that was due
// sooner. A hidden window gets none; Show brings it up to date.
void TransportWindow::RefreshIn(int milliseconds) {
    timer_.reset();
    if (!IsVisible()) return;
    timer_ = GuiTimer::Start(milliseconds, *this);
}

void TransportWindow::OnTimer(GuiTimer*) {
    timer_.reset();
    ShowPosition();
    // Renewed from here only while playing; otherwise the chain ends with this refresh.
    if (transport_.IsPlaying()) RefreshIn(kFrame);
}

void TransportWindow::ShowPosition() {
    const OpenScore* const score = transport_.GetPlayedScore();
    // Without a played score the displays keep what they last showed.
    if (!score || !IsVisible()) return;
    ShowLivePlayback();
    ScoreDataCache& times = *score->GetScoreDataCache();
    const Music& music = score->GetMusic();
    const PlayPosition place = transport_.GetPlayPosition();
    // Not std::clamp, whose lower bound of 1 would exceed the upper one in a piece without bars.
    const int bar = std::min(std::max(place.bar, 1), music.GetNumBars()); // 0 in an empty piece
    const Meter meter = times.TimeSignatureOfBar(bar);
    // At least 1, because the beat is found by dividing by it.
    const int beatLength = std::max(meter.GetBeatLength(), 1);
    // With a bar of 1024 and beats of 256, position 1024 is cut to 1023, which gives 1023 / 256 +
    // 1 = beat 4. Uncut it would be beat 5 of 4.
    const int lastPosition = std::max(music.GetBarLength(bar) - 1, 0); // the end is no other beat
    const int beat = std::clamp(place.position, 0, lastPosition) / beatLength + 1;
    // The clock goes on while a note lasts.
    const int64_t time =
        transport_.IsPlaying() ? score->GetCurrentPosition()->time : times.TimeOfPosition(place);

    time_.ShowTime(times.FormatScoreTime(time, false));
    barBeat_.SetPosition(String(music.GetSystemStave().GetBarNumber(bar)), String(beat));
    const int speed = transport_.GetTransportState().speedPercent;
    // The tempo as it sounds: 120 beats per minute at a speed of 150 percent show as 180.
    tempo_.ShowTempo(static_cast<int>(std::lround(times.BeatsPerMinuteAt(place) * speed / 100)),
                     beatLength);
    if (isDragging_) return;
    // In a score of 60 seconds, a place 15 seconds after its start gives 1500000 * 1000 / 6000000
    // = 250.
    position_->SetValue(GetShareOfScore(times, time, kWholePosition));
}

// The option belongs to the music of the view in front. Without a view the button stays as it is.
void TransportWindow::ShowLivePlayback() {
    BitmapButton* const live = FindButton(Command::LivePlayback);
    if (live && GetView())
        live->SetDown(GetView()->GetMusic().GetPlaybackData().options.GetLiveMode());
}

// Any stave with a level above zero flashes the light; which one does not matter.
void TransportWindow::OnStaveLevel(int, int level) {
    if (level > 0) midiOut_.Flash();
}

// Only notes that begin count, so releases and controllers leave the light dark.
void TransportWindow::OnMIDIIn(const MIDIInEvent& event) {
    if (event.IsNoteOn()) midiIn_.Flash();
}

// --- What the user does ---

bool TransportWindow::OnCommand(int id, int, HWND) {
    // Id 130 gives index 2, which is Play. Ids of the other controls fall outside the table and
    // are left to others.
    const int index = id - kFirstButton;
    if (index < 0 || index >= static_cast<int>(std::size(kButtons))) return false;
    const Button& button = kButtons[index];
    if (button.kind == BitmapButton::kPush && GetView()) {
        ScoreView& view = *GetView();
        // Recording commits an open text edit first; for the other commands Interrupt alone deals
        // with it.
        if (button.command == Command::RecordInFlexiTime) view.CommitTextEdit();
        // The view's owner is asked first, and only what it declines goes to the view itself.
        view.GetTextEditor().Interrupt([&] {
            if (!view.GetOwner().ExecuteCommand(button.command, 0))
                DoViewCommand(view, button.command);
        });
    }
    // A click lets go of it; it stays down while the music plays.
    ShowDown(Command::Play, transport_.GetTransportState().isPlaying);
    ShowLivePlayback();
    ReturnFocus();
    return true;
}

// FindButton may return null, but that equals no button that was pressed.
void TransportWindow::ButtonPressed(BitmapButton* button) {
    if (button == FindButton(Command::Rewind)) transport_.SetWindMode(WindMode::Rewind);
    if (button == FindButton(Command::FastForward)) transport_.SetWindMode(WindMode::FastForward);
}

void TransportWindow::ButtonReleased(BitmapButton* button) {
    if (button != FindButton(Command::Rewind) && button != FindButton(Command::FastForward)) return;
    transport_.SetWindMode(WindMode::Normal);
    button->SetDown(false); // winding may have ended before, at the end of the score
}

void TransportWindow::OnSliderDragStarted(CustomSlider* slider) {
    isDragging_ = true;
    // The press itself counts as a change, so a click takes effect without any movement.
    OnSliderValueChanged(slider);
}

void TransportWindow::OnSliderValueChanged(CustomSlider* slider) {
    // The position slider has no effect while the music plays: the refresh after the drag puts its
    // thumb back.
    if (slider == speed_.get())
        transport_.SetSpeed(slider->GetValue());
    else if (!transport_.GetTransportState().isPlaying)
        MoveToSlider();
}

void TransportWindow::OnSliderDragEnded(CustomSlider*) {
    isDragging_ = false;
    // Shows the speed that the transport really has, since changes during the drag were not shown.
    speed_->SetValue(transport_.GetTransportState().speedPercent);
    RefreshIn(kFrame);
    ReturnFocus();
}

// The reverse of what ShowPosition does: thumb at 250 in a score of 60 seconds means 15 seconds
// after its start.
void TransportWindow::MoveToSlider() {
    const OpenScore* const score = transport_.GetPlayedScore();
    if (!score) return;
    ScoreDataCache& times = *score->GetScoreDataCache();
    transport_.SetTime(GetTimeOfShare(times, position_->GetValue(), kWholePosition));
}
