/*
 * Returns false from the very first call that can answer, so long work takes its cancelling path
 * at once; the other calls have no effect.
 */
#pragma once

#include "core/progress_callback.h"

// Presses Cancel as soon as anything takes time.
struct ImpatientUser : ProgressCallback {
    void SetRange(int, int) override {}
    bool SetPositionAndMessage(int, const String&) override { return false; }
    bool SetPosition(int) override { return false; }
    void SetStages(const std::vector<int>&) override {}
    bool Advance(int) override { return false; }
    void SetMessage(const String&) override {}
};
