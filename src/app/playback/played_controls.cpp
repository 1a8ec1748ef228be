/*
 * Turns the controller messages of a recording into texts in the score. Take filters events
 * through IsNews, which keeps the last value of a controller, and stores the text made of an event
 * with its position. Write can first clear such texts from the recorded stretch, then adds the
 * stored ones to their bars through the edit context. The order of the Take calls matters, as a
 * value is compared with the one before.
 */
#include "app/playback/played_controls.h"

#include "score/bars/bar.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/stave_type.h"
#include "score/housestyle/text_style.h"
#include "score/music.h"
#include "score/staves/stave.h"
#include "score/text/text_item.h"
#include "sounds/midi_message.h"

#include <algorithm>
#include <utility>

namespace {

constexpr int kUnknown = -1; // the value or the number of a controller
constexpr int kFirstSwitch = 64;
constexpr int kLastSwitch = 69;

// Only the beginning of the words decides, so a text that somebody typed this way counts too.
bool IsControl(const Item& item) {
    constexpr const WChar* kOrders[] = {u"~C ", u"~A ", u"~a ", u"~B ", u"~P "};
    if (item.TypeId() != TypeCode::Text) return false;
    const String& words = static_cast<const Text&>(item).GetStyledString().GetText();
    return std::ranges::any_of(kOrders,
                               [&](const WChar* order) { return words.StartsWith(order); });
}

} // namespace

PlayedControls::PlayedControls(const MIDIImportOptions& options)
    : messages_(options, kUnknown, MIDITextMessages::Source::Keyboard) {
    values_.fill(kUnknown);
    // Switches start as up, so an up that comes first is dropped; for the others any first value
    // is news.
    std::fill(values_.begin() + kFirstSwitch, values_.begin() + kLastSwitch + 1, 0);
}

// Pedals are up or down: many tell every step between.
bool PlayedControls::IsNews(const MIDIInEvent& event) {
    constexpr int kOn = 64;
    if (event.GetStatus() != kControlChange) return true;
    const int controller = event.GetKey();
    int value = event.GetVelocity();
    // Values of 100 and then 80 both become 1, so the second is no news.
    if (controller >= kFirstSwitch && controller <= kLastSwitch) value = value >= kOn;
    return std::exchange(values_[controller], value) != value;
}

void PlayedControls::Take(const MIDIInEvent& event, int32_t position) {
    if (!IsNews(event)) return;
    if (const String text = messages_.MakeText(event.message); text.IsNotEmpty())
        controls_.push_back({position, text});
}

void PlayedControls::Write(const Stave& stave, int32_t start, int32_t end, bool replaces,
                           const EditContext& edit) const {
    Music& music = stave.GetMusic();
    const int lastBar = std::min(music.PositionToBar(end).bar, music.GetNumBars());
    for (int index = music.PositionToBar(start).bar; replaces && index <= lastBar; ++index) {
        Bar& bar = *stave.GetBarAt(index);
        // A copy, because RemoveItem takes items out of the list being walked.
        for (const std::shared_ptr<Item>& item : bar.Items().Copy()) {
            const int32_t position = item->GetStart();
            if (IsControl(*item) && position >= start && position < end)
                bar.RemoveItem(*item, edit);
        }
    }
    TextStyle* const style = music.GetHouseStyle().TextStyles().Find(StyleIds::TextStaffTechnique);
    const StaveType* const type = stave.GetInitialStaveType();
    const int16_t height = style->GetDefaultY(PartSelection(), type ? type->Height() : 0);
    for (const Control& control : controls_) {
        const BarPlace place = music.PositionToBar(control.position);
        // A control whose place has no bar is left out.
        if (Bar* const bar = stave.GetBarAt(place.bar))
            bar->AddItemUndoable(std::make_shared<Text>(place.position,
                                                        StyledString(control.text, style),
                                                        kAllVoices, int16_t{0}, height),
                                 edit);
    }
}
