#include "playback/render/bar_playback.h"
#include "playback/render/midi_renderer.h"
#include "playback/states/traced_bars.h"
#include "score/bars/bar_spacing.h"
#include "score/instruments/stave_channel.h"
#include "score/music.h"
#include "score/playback/playback_data.h"
#include "score/stave.h"
#include "score/system_stave.h"

#include <algorithm>
#include <climits>

void MIDIRenderer::BeginRender(const std::vector<PerformanceOrderEntry>& order) {
    order_ = order;
    pending_.clear();
    holds_.clear();
    random_.seed();
    meter_.Reset();
    staves_.clear();
    for (const auto& stave : music_.Staves())
        staves_.push_back(std::make_unique<StavePlayState>(*stave));
}

void MIDIRenderer::PrepareStart(int entry, int16_t position, const TracedBars& traces) {
    tickOffset_ = 0;
    startPosition_ = 0;
    tempi_ = {{0, MeterPlayState::kFirstTempo}};
    mode_ = Mode::Chase;
    entry = std::min(entry, static_cast<int>(order_.size()));
    for (entry_ = 0; entry_ < entry; ++entry_)
        FollowBar(entry_ + 1 == entry, traces);
    mode_ = Mode::Normal;
    if (IsAtEnd()) return;

    startPosition_ = std::clamp<int>(position, 0, music_.GetBarLength(GetSpan().bar));
    SelectStave(-1);
    SetTempo(tempi_.back().tempo, startPosition_);
    SendInitialSounds();
}

// The notes of the bar before the start count too: a melody goes on from them.
void MIDIRenderer::FollowBar(bool isLast, const TracedBars& traces) {
    const PerformanceOrderEntry& span = GetSpan();
    tempi_ = {{0, tempi_.back().tempo}};
    SelectStave(-1);
    PlayRange(*music_.GetSystemStave().GetBarAt(span.bar), meter_, *this, span,
              BarPlayback::Followed);
    for (int i = 0; i < music_.GetNumStaves(); ++i) {
        if (!isLast && !traces.HasTraces(i, span.bar)) continue;
        SelectStave(i);
        PlayStaveBar(*staves_[i], *this, span, -1,
                     isLast ? BarPlayback::Followed : BarPlayback::FollowedWithoutNotes);
    }
}

void MIDIRenderer::SendInitialSounds() {
    constexpr int percent = 100;
    for (int i = 0; i < music_.GetNumStaves(); ++i) {
        SelectStave(i);
        StavePlayState& state = *staves_[i];
        AddProgramChange(state.GetSound(), startPosition_);
        AddVolume(channel_->GetVolume(), startPosition_);
        if (options_.GetSendPanData()) AddPan(channel_->GetPan(), startPosition_);
        if (options_.GetSendReverbData())
            AddReverb(channel_->GetDistance() * options_.GetAverageReverb() / percent,
                      startPosition_);
        for (const auto& [controller, value] : state.GetControllers())
            AddControlChange(controller, value, startPosition_);
        state.ResumeEffects(*this);
    }
}

int MIDIRenderer::RenderBar(int16_t startPosition) {
    PerformanceOrderEntry span = GetSpan();
    const int barLength = music_.GetBarLength(span.bar);
    span.start = std::max(span.start, startPosition);
    startPosition_ = std::clamp<int>(span.start, 0, barLength);
    tempi_ = {{startPosition_, tempi_.back().tempo}};

    RenderSystemStave(span);
    RenderStaves(span);
    SelectStave(-1);
    PlayTempoHolds();
    SortEvents(pending_);
    return std::max(std::min<int>(span.end, barLength) - startPosition_, 0);
}

void MIDIRenderer::RenderSystemStave(const PerformanceOrderEntry& span) {
    SelectStave(-1);
    if (const Bar* const bar = music_.GetSystemStave().GetBarAt(span.bar))
        PlayRange(*bar, meter_, *this, span, BarPlayback::Sounding);
}

void MIDIRenderer::RenderStaves(const PerformanceOrderEntry& span) {
    const bool isLast = entry_ + 1 >= static_cast<int>(order_.size());
    const int nextBar = isLast ? -1 : order_[entry_ + 1].bar;
    const int32_t end = GetBarStartTick() + music_.GetBarLength(span.bar);
    for (int i = 0; i < music_.GetNumStaves(); ++i) {
        SelectStave(i);
        PlayStaveBar(*staves_[i], *this, span, nextBar, BarPlayback::Sounding);
        if (isLast) staves_[i]->FinishEffects(*this);
        staves_[i]->EndHeldNotes(*this, isLast ? INT_MAX : end);
    }
}
