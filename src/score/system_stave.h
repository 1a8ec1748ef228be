#pragma once

#include "score/stave_base.h"

// Holds what belongs to the whole system: time signatures, system text, repeat barlines ...
class SystemStave : public StaveBase {
public:
    using StaveBase::StaveBase;
    int TypeId() const override { return TypeCode::SystemStave; }

    void InvalidateStates(int /*fromBar*/) override {}
};
