#include "score/stave_state.h"

bool StaveState::SetBar(const Bar* bar) {
    if (bar != GetBar()) previousBar_ = GetBar();
    return StaveContext::SetBar(bar);
}

void StaveState::Reset() {
    StaveContext::Reset();
    previousBar_ = nullptr;
    rhythmItem_ = nullptr;
}
