#pragma once

#include "score/parts/part_selection.h"

class MeasuredLines;
class Music;
class MusicOptions;
class ScoreOptions;
class ScoreTimes;
struct SystemStep;

// What pages are laid out from: the music as one part shows it, and the score's layout options.
struct LayoutSource {
    Music& music;
    const ScoreOptions& options;
    PartSelection part;
    MeasuredLines* lines = nullptr; // where those are kept that pages have measured; null: nowhere
    ScoreTimes* times = nullptr;    // null: they take no room

    const MusicOptions& Rules() const;
    int LastBar() const;
    // By how much a multirest is wider than the rest of one bar: it stands between the signs at its
    // start and a repeat at its end.
    int ExtraRestWidth(const SystemStep& step) const;
};
