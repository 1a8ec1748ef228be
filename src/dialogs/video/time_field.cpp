/*
 * Turns times into text and back without loss: Show keeps the exact time beside its text, and Read
 * parses only a text that differs from it. So Show has to run before Read.
 */
#include "dialogs/video/time_field.h"

#include "document/score_data_cache.h"
#include "gui/gui_window.h"
#include "score/music.h"
#include "score/options/music_options.h"

void TimeField::Show(int64_t time, const ScoreDataCache& times) {
    time_ = time;
    shown_ = times.FormatScoreTime(time, false);
    dialog_.SetControlText(id_, shown_);
}

int64_t TimeField::Read(const Music& music) const {
    const String text = dialog_.GetControlText(id_);
    return text == shown_ ? time_ : ParseScoreTime(text, music);
}

int64_t ParseScoreTime(const String& text, const Music& music) {
    const int32_t type = music.GetEngravingRules().GetTimeCodeFrameRate();
    return ParseTime(text, static_cast<TimecodeFrameType>(type));
}
