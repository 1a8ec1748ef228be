#pragma once

#include "document/score_update_options.h"

class ImportHost;
class Score;

// Brings a score out of an older file up to date, as far as its user wants it. Without undo: the
// score has just been read.
class ScoreUpdater {
public:
    ScoreUpdater(Score& score, uint32_t fileVersion, const ScoreUpdateOptions& options)
        : score_(score), fileVersion_(fileVersion), options_(options) {}

    // The parts come last; the host shows how far they are, and may end it.
    void Update(ImportHost& host);

private:
    bool Wants(ScoreUpdateOptions::Update update) const;
    void UpdateRules();
    void ConvertSlurs();
    void ContractSpacings();
    void Respace();

    Score& score_;
    const uint32_t fileVersion_;
    const ScoreUpdateOptions& options_;
};
