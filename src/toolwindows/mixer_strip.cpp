/*
 * Draws one strip of the mixer and passes on what the user does with it. The strip does not change
 * the score: buttons and faders report to the parent, and ShowStave brings the score's values back
 * into the controls. The buttons are made so that a click changes nothing, so their state comes
 * from ShowStave and ShowSelected alone. The meter lives apart from this: ShowLevel raises or
 * lowers it, LetLevelFall takes it down picture by picture, and both go through SetMeter.
 */
#include "toolwindows/mixer_strip.h"

#include "core/resources/res_id.h"
#include "core/resources/resource_number.h"
#include "graphics/gui_bitmap.h"
#include "gui/default_font.h"
#include "gui/screen.h"
#include "gui/surfaces/window_paint_surface.h"
#include "platform/window.h"
#include "score/instruments/stave_channel.h"
#include "score/music.h"
#include "score/staves/stave.h"
#include "texts/tool_windows.h"

#include <algorithm>

namespace {

constexpr int kFontSize = 9;
constexpr int kLoudest = 127;
constexpr int kThumb = 9; // pixels along the track
constexpr RECT kPanPlace{5, 20, 31, 35};
// Top and bottom match the meter's: from 36 to 141 is 105 pixels, the height of one meter picture.
constexpr RECT kVolumePlace{4, 36, 19, 141};
constexpr RECT kChannelPlace{6, 144, 30, 158};

// The meter's pictures stand side by side. tools/draw_mixer.py draws them all.
constexpr int kMeterPictures = 36;
constexpr SIZE kMeterSize{6, 105};
constexpr POINT kMeterPlace{23, 36};

enum ButtonState { kOff, kHalf, kOn };

GuiFont MakeSmallFont() {
    FontSpec spec = GetDefaultGuiFont().GetSpec();
    spec.size = kFontSize;
    return GuiFont(spec);
}

} // namespace

// The controls take the ids from id + 1 to id + 5, so strips in one window need ids at least six
// apart. The place of mute_ follows from the width of solo_, so solo_ must stay declared before
// it.
MixerStrip::MixerStrip(EventWindow* window, MixerStripParent& parent, int id, int x, int y)
    : CustomControl(window, String(), id, x, y, kWidth, kHeight), parent_(parent),
      font_(MakeSmallFont()),
      solo_(this, *this, id + 5, String(), 2, 0, {3123_picture, 3124_picture, 3124_picture},
            TriStateBitmapButton::Clicks::ChangeNothing),
      mute_(this, *this, id + 1, String(), 2 + solo_.GetWidth(), 0,
            {3125_picture, 3126_picture, 3127_picture},
            TriStateBitmapButton::Clicks::ChangeNothing),
      pan_(this, this, id + 2, {.place = kPanPlace, .maximum = kLoudest, .thumbSize = kThumb},
           PanToController(0), {3170_picture, 3171_picture, 3172_picture, 3173_picture}),
      volume_(this, this, id + 3,
              {.place = kVolumePlace, .isVertical = true, .maximum = kLoudest, .thumbSize = kThumb},
              0, {3166_picture, 3167_picture, 3168_picture, 3169_picture}),
      name_(this, *this, id + 4, String(), 0, 161, {3159_picture, 3159_picture, 3160_picture},
            TriStateBitmapButton::Clicks::ChangeNothing) {
    name_.SetFont(font_);
    const struct {
        GuiControlWindow& control;
        int tip;
    } tips[] = {
        {solo_, Texts::Solo}, {mute_, Texts::Mute}, {pan_, Texts::Pan}, {volume_, Texts::Volume}};
    for (const auto& [control, tip] : tips) {
        control.SetText(ResId(tip).GetString());
        control.SetToolTip(false);
    }
    name_.SetToolTip(false);
}

void MixerStrip::ShowStave(const Music& music, int staveIndex) {
    // Another stave starts with an empty meter, or the last level of the stave before would fall
    // here. The comparison needs the old index, so it comes before the assignment.
    if (staveIndex != staveIndex_) SetMeter(0);
    staveIndex_ = staveIndex;
    const StaveChannel& channel = GetMixChannel(music, staveIndex);
    const MuteMode mode = GetMixMute(music, staveIndex);
    // A stave is silent by its own mute or because another one plays solo; the click is exempt
    // from the second. Silence wins over half muted when the button's state is chosen below.
    const bool isSilent =
        mode == MuteMode::Muted || (staveIndex != kClickStave && IsSilencedBySolo(music, channel));
    const bool isHalfMuted = mode == MuteMode::HalfMuted;
    solo_.SetState(channel.IsSolo() ? kOn : kOff);
    mute_.SetState(isSilent ? kOn : isHalfMuted ? kHalf : kOff);
    pan_.SetValue(PanToController(channel.GetPan()));
    volume_.SetValue(channel.GetVolume());
    channelText_ = parent_.GetChannelLabel(staveIndex);
    ShowName(parent_.GetStaveName(staveIndex));
    Invalidate();
}

// As much of it as there is room for; the tip has it whole.
void MixerStrip::ShowName(const String& name) {
    if (name == nameText_) return;
    nameText_ = name;
    name_.SetText(name);
    String label = name;
    // Cuts one character at a time until the label fits into 36 - 4 = 32 pixels. One character
    // always stays, even if it is too wide, and an empty name skips the loop.
    while (label.Length() > 1 && font_.GetExtent(label, true).width > kWidth - 4)
        label = label.First(label.Length() - 1);
    name_.SetLabel(label);
    name_.Invalidate();
}

void MixerStrip::ShowSelected(bool isSelected) {
    name_.SetState(isSelected ? kOn : kOff);
    pan_.UseOtherPictures(isSelected);
    volume_.UseOtherPictures(isSelected);
}

// --- The meter ---

void MixerStrip::ShowLevel(int level) {
    // Level 64 gives 64 * 36 / 127 = 18. Level 127 gives 36, one past the last picture, so the
    // clamp makes it 35.
    SetMeter(std::clamp(level * kMeterPictures / kLoudest, 0, kMeterPictures - 1));
}

// The answer is for the meter after the step: from picture 2 it goes to 1 and returns true, from 1
// it goes to 0 and returns false.
bool MixerStrip::LetLevelFall() {
    SetMeter(std::max(meter_ - 1, 0));
    return meter_ > 0;
}

void MixerStrip::SetMeter(int picture) {
    // Without a change nothing is drawn; with one, only the meter's own rectangle is.
    if (picture == meter_) return;
    meter_ = picture;
    Redraw({kMeterPlace.x, kMeterPlace.y, kMeterPlace.x + kMeterSize.cx,
            kMeterPlace.y + kMeterSize.cy},
           false);
}

void MixerStrip::OnPaint(WindowPaintSurface& surface) {
    surface.FillRect(GetClientRectangle(), GetSystemColour(COLOR_BTNFACE));
    // Picture 18 begins at 18 * 6 = 108 pixels in the row.
    surface.DrawBitmap(GetCachedBitmap(ResId(3134_picture)), kMeterPlace.x, kMeterPlace.y,
                       meter_ * kMeterSize.cx, 0, kMeterSize.cx, kMeterSize.cy);
    surface.DrawBitmap(GetCachedBitmap(ResId(3383_picture)), kChannelPlace.left, kChannelPlace.top,
                       0, 0, kChannelPlace.right - kChannelPlace.left,
                       kChannelPlace.bottom - kChannelPlace.top);
    // Centred in the channel's box: a text 12 pixels wide starts at (6 + 30 - 12) / 2 = 12.
    const int width = font_.MeasureStringWidth(surface, channelText_);
    surface.DrawString((kChannelPlace.left + kChannelPlace.right - width) / 2,
                       (kChannelPlace.top + kChannelPlace.bottom + font_.GetDigitHeight()) / 2,
                       channelText_, font_, GuiColors::Black);
}

// --- What the user does ---

void MixerStrip::ButtonClicked(TriStateBitmapButton* button) {
    if (button == &solo_)
        parent_.SoloPressed(*this);
    else if (button == &mute_)
        parent_.MutePressed(*this);
    else
        parent_.StripSelected(*this);
}

// The value must be read first, because selecting the strip may lead to ShowStave, which sets the
// fader back to what the score has. StartChange comes before the first ChangeTo, since ChangeTo
// names neither stave nor kind of value.
void MixerStrip::FaderDragStarted(Fader* fader) {
    const int value = fader->GetValue(); // the parent shows the old one once more
    parent_.StripSelected(*this);
    parent_.StartChange(staveIndex_, fader == &pan_ ? MixValue::Pan : MixValue::Volume);
    parent_.ChangeTo(value);
}

void MixerStrip::FaderValueChanged(Fader* fader) {
    parent_.ChangeTo(fader->GetValue());
}

void MixerStrip::FaderDragEnded(Fader*) {
    parent_.EndChange();
}
