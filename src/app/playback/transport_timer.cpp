/*
 * Counts how long winding has lasted and tells the callback, first 0 at once, then every 100 ms.
 */
#include "app/playback/transport_timer.h"

namespace {

constexpr int kPeriod = 100; // ms

} // namespace

void TransportTimer::Start() {
    Stop();
    elapsed_ = 0;
    timer_ = GuiTimer::Start(kPeriod, *this);
    callback_.OnWinding(elapsed_);
}

void TransportTimer::Stop() {
    timer_.reset();
}

void TransportTimer::OnTimer(GuiTimer*) {
    elapsed_ += kPeriod;
    callback_.OnWinding(elapsed_);
}
