/*
 * Gives the tests an empty score of two staves with four bars, and short ways to enter chords,
 * reach a bar and read it as text. Enter uses a plain EditContext and opens no ScopedEdit of its
 * own.
 */
#pragma once

#include "score/bars/bar_editor.h"
#include "score/selection/music_selection_list.h"
#include "support/score_text.h"
#include "support/test_score.h"

#include <gtest/gtest.h>

class SelectionEditorTest : public testing::Test {
protected:
    SelectionEditorTest() { BuildEmptyScore(music, 2, 4); }

    void Enter(int bar, std::initializer_list<std::shared_ptr<NoteRest>> chords) {
        for (const auto& chord : chords)
            BarEditor(Bars(bar), music.GetMeter(bar), EditContext()).InsertNoteRest(chord);
    }
    Bar& Bars(int bar, int stave = 0) { return *music.GetStaveAt(stave).GetBarAt(bar); }
    std::string Text(int bar, int stave = 0) { return BarText(Bars(bar, stave)); }
    MusicSelectionList& Selected() { return music.GetSelectionList(); }

    Music music;
};
