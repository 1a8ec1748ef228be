/*
 * Turns imported scores into plain values that a test can compare. NotesOf writes the bars of one
 * stave as text, Find collects the items of one type from a stave, and LoadRealInstruments fills
 * the instrument list that the whole process shares, so it belongs before the import that needs
 * those instruments.
 */
#pragma once

#include "core/settings/configuration_file.h"
#include "score/bars/bar.h"
#include "score/instruments/default_instrument_list.h"
#include "score/music.h"
#include "score/notes/note_rest.h"
#include "score/staves/stave.h"
#include "support/program_folder.h"

#include <string>
#include <vector>

// What tests of importers need to know about the scores that they get.

inline void LoadRealInstruments() {
    const std::string path = ProgramFile("../../../resources/trees/142-instruments.tree");
    // A list that already holds instruments is left as it is, so several tests of one process can
    // call this.
    if (GetDefaultInstruments().Count() == 0)
        LoadDefaultInstruments(ReadConfigurationFile(String::FromUtf8(path.c_str())).get());
}

// The notes of all bars of a stave: their places, voices and pitches.
inline std::string NotesOf(const Music& music, int stave) {
    // Bars count from 1 here. A crotchet rest before a tied C4 reads "0: 256:C4~": a rest inside a
    // bar gives its place alone, and the word "rest" is for a whole bar.
    std::string text;
    for (int i = 1; i <= music.GetNumBars(); ++i) {
        std::string bar;
        for (const Item* const item : music.GetStaveAt(stave).GetBarAt(i)->Items()) {
            if (!item->IsRhythmic()) continue;
            const auto& rhythm = static_cast<const RhythmItem&>(*item);
            bar += (bar.empty() ? "" : " ") + std::to_string(item->Position()) + ":";
            if (item->Voices() != 1) bar += "v" + std::to_string(item->GetSingleVoiceIndex() + 1);
            if (rhythm.IsGraceNote()) bar += "grace";
            if (item->TypeId() == TypeCode::BarRest) bar += "rest";
            if (item->TypeId() != TypeCode::NoteRest) continue;
            for (const Note& note : static_cast<const NoteRest&>(*item).Notes())
                bar += Utf8Buffer(TextRef(note.PitchText(true))).Chars() +
                       std::string(note.IsTied() ? "~" : "");
        }
        text += (i > 1 ? " | " : "") + bar;
    }
    return text;
}

template <typename Kind>
std::vector<const Kind*> Find(const StaveBase& stave, int type) {
    // Bar 0 is searched too, and the null after the last bar ends the loop. The cast is unchecked,
    // so Kind has to be the class that the type code stands for.
    std::vector<const Kind*> found;
    for (int i = 0; const Bar* const bar = stave.GetBarAt(i); ++i)
        for (const Item* const item : bar->Items())
            if (item->TypeId() == type) found.push_back(static_cast<const Kind*>(item));
    return found;
}
