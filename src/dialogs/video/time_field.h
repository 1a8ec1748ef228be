#pragma once

#include "document/time_text.h"

class GuiWindow;
class ScoreDataCache;
class Music;

// A time in a field, as the score writes its times. These can be shorter than the time itself: what
// nobody has typed over stays as it was.
class TimeField {
public:
    TimeField(GuiWindow& dialog, int id) : dialog_(dialog), id_(id) {}

    void Show(int64_t time, const ScoreDataCache& times);
    int64_t Read(const Music& music) const; // 1/100000 seconds

private:
    GuiWindow& dialog_;
    const int id_;
    int64_t time_ = 0;
    String shown_;
};

// As the score counts its frames.
int64_t ParseScoreTime(const String& text, const Music& music);
