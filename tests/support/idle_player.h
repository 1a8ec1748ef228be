/*
 * Satisfies code that needs a PlayOutputListener when nobody cares about its calls: the state is
 * Stopped from first to last, and each notification returns without any effect.
 */
#pragma once

#include "playback/player/play_output_listener.h"

// Does nothing about what an output tells it.
struct IdlePlayer : PlayOutputListener {
    PlayerState GetState() const override { return PlayerState::Stopped; }
    void OnBlockPlayed(const EventBlock::Label&) override {}
    void OnPosition(int, int, int, bool) override {}
    void OnEndOfRange() override {}
    void OnTimeCode(int64_t, bool) override {}
    void ReportTempo(float) override {}
    void OnStaveLevel(int, int) override {}
    void OnBarStart(int32_t) override {}
    void OnBarEnd(int32_t) override {}
};
