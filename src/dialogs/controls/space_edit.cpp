/*
 * Converts between the 1/32 spaces that the score stores and the decimal text that the user edits.
 * A stored step is about 0.03 spaces, so two decimals are enough to read the same value back.
 */
#include "dialogs/controls/space_edit.h"

#include "core/resources/res_id.h"
#include "core/text/typed_number.h"
#include "texts/gui.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace {

constexpr float kSpace = 32;
constexpr int kDecimals = 2;
constexpr float kAwayFromZero = 0.002f; // half a hundredth is rounded up: 0.125 shows as 0.13

} // namespace

SpaceEdit::SpaceEdit(EventWindow* dialog, EditControlCallback* callback, int id, int16_t value)
    : MaskedEditControl(dialog, callback, id,
                        EditMask(ResId(Texts::SignedDecimalCharacters).GetString())) {
    SetValue(value);
}

void SpaceEdit::SetValue(int16_t value) {
    const float spaces = value / kSpace;
    // The small addition follows the sign, so -4 shows as -0.13 just as 4 shows as 0.13.
    SetText(String(spaces + std::copysign(kAwayFromZero, spaces), kDecimals, true));
}

// Distances that the score cannot hold stop at its limit.
int16_t SpaceEdit::GetValue() const {
    using Limits = std::numeric_limits<int16_t>;
    // The limit is applied before the value is narrowed: 2000 spaces would be 64000 and become
    // 32767.
    const float value =
        std::clamp<double>(TypedNumber(GetText()) * kSpace, Limits::min(), Limits::max());
    return static_cast<int16_t>(std::lround(value));
}
