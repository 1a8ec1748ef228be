#include "gui/controls/spin_helper.h"

#include "core/text/typed_number.h"

#include <algorithm>

SpinHelper::SpinHelper(EventWindow* dialog, int arrowsId, int fieldId, Steps steps)
    : dialog_(*dialog), arrows_(dialog, arrowsId), fieldId_(fieldId), steps_(steps) {
    arrows_.SetListener(this);
}

void SpinHelper::UpDownDelta(int delta, int) {
    const String text = dialog_.GetControlText(fieldId_);
    if (const int perUnit = steps_.getPerUnit ? steps_.getPerUnit() : steps_.perUnit) {
        const double value = TypedNumber(text) - static_cast<double>(delta) / perUnit;
        const double kept = std::clamp<double>(value, steps_.minimum, steps_.maximum);
        dialog_.SetControlText(fieldId_, String(kept, 2, false));
        return;
    }
    const int64_t value = int64_t{text.ToInt()} - delta;
    const int64_t kept = std::clamp<int64_t>(value, steps_.minimum, steps_.maximum);
    dialog_.SetControlText(fieldId_, String(static_cast<int>(kept)));
}
