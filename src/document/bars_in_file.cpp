/*
 * Links staves and bars with the numbers that a file uses for them, in both directions: a walk
 * that numbers the staves, and a lookup that checks its numbers first.
 */
#include "document/bars_in_file.h"

#include "score/music.h"
#include "score/music_parts.h"
#include "score/staves/stave.h"
#include "score/staves/system_stave.h"

void ForEachStaveInFile(const Music& music, int32_t writtenPart,
                        const std::function<void(const StaveBase& stave, int number)>& visit) {
    visit(music.GetSystemStave(), Music::kSystemStaveNumber);
    int number = 0;
    // Numbers count within the part: staves 2 and 5 of the score become 0 and 1.
    for (const Stave* const stave : music.GetParts().GetPartStaves(writtenPart))
        visit(*stave, number++);
}

Bar* FindBarInFile(const Music& music, int stave, int bar) {
    const bool isThere = stave >= Music::kSystemStaveNumber && stave < music.GetNumStaves() &&
                         bar >= 0 && bar < music.GetNumBarEntries();
    return isThere ? music.GetStave(stave).GetBarAt(bar) : nullptr;
}
