/*
 * Shows and reads back the criteria for rests: ordinary ones, with limits of length, and bar
 * rests. Show fills the controls for both BuildControls and Reset, and only Apply writes to the
 * settings.
 */
#include "dialogs/filter/filter_rests_page.h"

#include "core/resources/resource_number.h"
#include "dialogs/controls/sr_control.h"
#include "score/music.h"
#include "score/text/score_text_source.h"

namespace {

enum Control {
    kShortest = 1024,
    kLongest = 1027,
    kDotted = 1030,
    kExactly = 1031,
    kOrdinary = 1044,
    kBarRests = 1046,
    kShortestLabel = 1085,
    kLongestLabel = 1086,
};

} // namespace

FilterRestsPage::FilterRestsPage(GuiPropertySheet* sheet, Music& music, FilterSettings& settings)
    : FilterPage(ResId(3336_dialog), sheet, music, settings) {}

FilterRestsPage::~FilterRestsPage() = default;

void FilterRestsPage::BuildControls() {
    const String font = GetMusic().GetTextSource().GetMusicTextFont().GetName();
    const auto makeLength = [&](int id) {
        return std::make_unique<SrControl>(this, nullptr, id, 0, font, RhythmTextForm::Sum);
    };
    shortest_ = makeLength(kShortest);
    longest_ = makeLength(kLongest);
    Show(GetSettings().rests);
}

void FilterRestsPage::Show(const FilterSettings::Rests& rests) {
    // A missing limit shows as 0, which Apply turns back into none.
    shortest_->SetValue(rests.lengths.shortest.value_or(0));
    longest_->SetValue(rests.lengths.longest.value_or(0));
    CheckButton(kDotted, rests.lengths.takesDotted);
    CheckButton(kExactly, rests.lengths.isExact);
    CheckButton(kOrdinary, rests.areOrdinary);
    CheckButton(kBarRests, rests.areBarRests);
    EnableControls();
}

void FilterRestsPage::EnableControls() {
    // The lengths go with ordinary rests, so without that box their controls are grey. With
    // kOrdinary and kExactly both on, kShortest can be used but kLongest and kDotted can't.
    const bool hasLength = IsButtonChecked(kOrdinary);
    for (const int id : {kShortest, kExactly, kShortestLabel, kLongestLabel})
        EnableControl(id, hasLength);
    for (const int id : {kLongest, kDotted})
        EnableControl(id, hasLength && !IsButtonChecked(kExactly));
}

bool FilterRestsPage::OnCommand(int id, int, HWND) {
    if (id == kExactly || id == kOrdinary || id == kBarRests) EnableControls();
    return false;
}

void FilterRestsPage::Reset() {
    // Default criteria go to the controls alone; the settings wait for Apply.
    Show({});
}

bool FilterRestsPage::Apply() {
    const auto getLength = [](const SrControl& control) {
        const int length = control.GetValue();
        return length > 0 ? std::optional(length) : std::nullopt;
    };
    // Filled by position, with exactness before the dots. Grey fields are stored too, so their
    // values are back when the page is next built.
    GetSettings().rests = {IsButtonChecked(kOrdinary),
                           IsButtonChecked(kBarRests),
                           {getLength(*shortest_), getLength(*longest_), IsButtonChecked(kExactly),
                            IsButtonChecked(kDotted)}};
    return true;
}
