/*
 * Asks for a tuplet ratio, its number format, its bracket and whether the span is fixed. The
 * controls start from the last accepted answer, and nothing is stored until the ratio has passed
 * two checks. An accepted answer goes to three places: answer_ for the caller, Last() for the next
 * dialog, and the last ratio of the tuplet tool.
 */
#include "dialogs/signatures/tuplet_dialog.h"

#include "core/resources/resource_number.h"
#include "platform/dialogs.h"
#include "texts/dialogs.h"
#include "view/tools/tuplet_tool.h"

namespace {

constexpr int kRatio = 101;
constexpr int kFixedSpan = 108;
constexpr int kLongestRatio = 255;

struct FormatButton {
    int id;
    Tuplet::NumberFormat format;
};
constexpr FormatButton kFormatButtons[] = {
    {103, Tuplet::NumberFormat::Left},
    {104, Tuplet::NumberFormat::Ratio},
    {105, Tuplet::NumberFormat::None},
    {107, Tuplet::NumberFormat::RatioAndNote},
};

struct BracketButton {
    int id;
    Tuplet::BracketMode bracket;
};
constexpr BracketButton kBracketButtons[] = {
    {1000, Tuplet::BracketMode::Always},
    {1001, Tuplet::BracketMode::None},
    {1002, Tuplet::BracketMode::Automatic},
};

// Made at the first call and never deleted, so it depends neither on the order in which globals
// are built nor on the order in which they are destroyed.
TupletDialog::Answer& Last() {
    static auto* const last = new TupletDialog::Answer;
    return *last;
}

} // namespace

TupletDialog::TupletDialog(GuiWindow* parent)
    : GuiDialog(ResId(1270_dialog), parent), answer_(Last()) {}

void TupletDialog::BuildControls() {
    SetControlText(kRatio, answer_.text);
    for (const FormatButton& button : kFormatButtons)
        CheckButton(button.id, button.format == answer_.format);
    for (const BracketButton& button : kBracketButtons)
        CheckButton(button.id, button.bracket == answer_.bracket);
    CheckButton(kFixedSpan, answer_.hasFixedSpan);
}

void TupletDialog::Accept() {
    const String text = GetControlText(kRatio);
    const int colon = text.FindFirst(u':');
    const int left = text.ToInt();
    // In "5:4" the colon is at 1, so the right side is read from 2 on and gives 4. Without a
    // colon, the usual time for the left number is taken.
    const int right = colon > 0 ? text.Mid(static_cast<unsigned>(colon) + 1).ToInt()
                                : TupletTool::GetUsualTime(left);
    if (left < 2 || right < 2 || left > kLongestRatio || right > kLongestRatio)
        return ShowMessage(ResId(Texts::TypeTupletRatio).GetString());
    // The ratio must lie strictly between 1:2 and 2:1. 5:3 passes, since 5 is less than 6, but 6:3
    // is refused.
    if (left >= 2 * right || right >= 2 * left)
        return ShowMessage(ResId(Texts::TupletRatioTooWide).GetString());

    answer_.text = text;
    answer_.left = left;
    answer_.right = right;
    for (const FormatButton& button : kFormatButtons)
        if (IsButtonChecked(button.id)) answer_.format = button.format;
    for (const BracketButton& button : kBracketButtons)
        if (IsButtonChecked(button.id)) answer_.bracket = button.bracket;
    answer_.hasFixedSpan = IsButtonChecked(kFixedSpan);
    Last() = answer_;
    TupletTool::LastRatio() = {.notes = left,
                               .inTimeOf = right,
                               .format = answer_.format,
                               .bracket = answer_.bracket,
                               .hasFixedSpan = answer_.hasFixedSpan};
    EndModal(true);
}
