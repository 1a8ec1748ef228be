/*
 * Works out which voices sing given words, from the notes and rests that begin at exactly their
 * position.
 */
#include "score/lyrics/singers.h"

#include "score/bars/bar.h"
#include "score/lyrics/lyric_item.h"
#include "score/lyrics/syllables.h"
#include "score/notes/note_rest.h"

bool HasOwnVoices(const LyricItem& words) {
    const TextStyle* const verse = words.GetTextStyle();
    return verse && words.Voices() != GetVoicesOfVerse(*verse);
}

uint8_t FindSingers(const LyricItem& words) {
    uint8_t singers = 0;
    for (const uint8_t voice : {1, 2, 4, 8}) {
        const NoteRest* const note = words.GetBar()->FindNoteRestItem(words.Position(), voice);
        if (note && note->Position() == words.Position()) singers |= voice;
    }
    // Own voices narrow the result only where they overlap it: own 2 over singers 1 and 2 gives 2.
    return HasOwnVoices(words) && words.SharesVoice(singers) ? words.Voices() & singers : singers;
}
