#include "playback/render/bar_playback.h"
#include "playback/render/midi_renderer.h"
#include "score/bars/bar_spacing.h"
#include "score/instruments/stave_channel.h"
#include "score/music.h"
#include "score/playback/playback_data.h"
#include "score/stave.h"
#include "score/system_stave.h"

#include <algorithm>
#include <climits>

namespace {

constexpr double kFirstTempo = 100;

} // namespace

void MIDIRenderer::BeginRender(std::vector<PlayedSpan> order) {
    order_ = std::move(order);
    pending_.clear();
    random_.seed();
    meter_.Reset();
    staves_.clear();
    for (const auto& stave : music_.Staves())
        staves_.push_back(std::make_unique<StavePlayState>(*stave));
}

void MIDIRenderer::PrepareStart(int entry, int16_t position) {
    entry_ = entry;
    tickOffset_ = 0;
    startPosition_ = 0;
    tempo_ = kFirstTempo;
    if (IsAtEnd()) return;
    SelectStave(-1);
    SetTempo(tempo_, std::max<int>(position, 0));
    SendInitialSounds();
}

void MIDIRenderer::SendInitialSounds() {
    constexpr int percent = 100;
    for (int i = 0; i < music_.GetNumStaves(); ++i) {
        SelectStave(i);
        AddProgramChange(staves_[i]->GetSound(), 0);
        AddVolume(channel_->GetVolume(), 0);
        if (options_.GetSendPanData()) AddPan(channel_->GetPan(), 0);
        if (options_.GetSendReverbData())
            AddReverb(channel_->GetDistance() * options_.GetAverageReverb() / percent, 0);
    }
}

int MIDIRenderer::RenderBar(int16_t startPosition) {
    PlayedSpan span = GetSpan();
    const int barLength = music_.GetBarLength(span.bar);
    span.start = std::max(span.start, startPosition);
    startPosition_ = std::clamp<int>(span.start, 0, barLength);

    RenderSystemStave(span);
    RenderStaves(span);

    const int end = std::min<int>(span.end, barLength);
    SortEvents(pending_);
    return std::max(end - startPosition_, 0);
}

void MIDIRenderer::RenderSystemStave(const PlayedSpan& span) {
    SelectStave(-1);
    if (const Bar* const bar = music_.GetSystemStave().GetBarAt(span.bar))
        PlayRange(*bar, meter_, *this, span);
}

void MIDIRenderer::RenderStaves(const PlayedSpan& span) {
    const bool isLast = entry_ + 1 >= static_cast<int>(order_.size());
    const int nextBar = isLast ? -1 : order_[entry_ + 1].bar;
    const int32_t end = GetBarStartTick() + music_.GetBarLength(span.bar);
    for (int i = 0; i < music_.GetNumStaves(); ++i) {
        SelectStave(i);
        PlayStaveBar(*staves_[i], *this, span, nextBar);
        staves_[i]->EndHeldNotes(*this, isLast ? INT_MAX : end);
    }
}
