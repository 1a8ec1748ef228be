/*
 * Remembers the signs in force where the next song begins and puts them back there, or does
 * nothing if no bar follows.
 */
#include "score/edits/next_song.h"

#include "score/bars/songs.h"
#include "score/music.h"

#include <algorithm>

NextSong::NextSong(const Music& music, int bar) : bar_(FindSong(music, std::max(bar, 1)).end) {
    if (bar_ <= music.GetNumBars()) signs_.emplace(music, BarPlace{bar_, 0});
}

void NextSong::KeepSigns(Music& music, const EditContext& edit) const {
    if (!signs_) return;
    signs_->KeepAt(music, {bar_, 0}, edit);
    signs_->KeepTimeAt(music, bar_, edit);
}
