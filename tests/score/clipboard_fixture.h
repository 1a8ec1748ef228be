/*
 * Gives the clipboard tests a fresh score of four empty staves and eight bars, with helpers to
 * enter notes, select a range, copy it and read bars back as text.
 */
#pragma once

#include "score/bars/bar_editor.h"
#include "score/clipboard/paster.h"
#include "score/edits/item_placer.h"
#include "score/selection/music_selection_list.h"
#include "support/score_text.h"
#include "support/test_score.h"

#include <gtest/gtest.h>

class ClipboardTest : public testing::Test {
protected:
    ClipboardTest() { BuildEmptyScore(music, 4, 8); }

    Bar& BarOf(int stave, int bar) { return *music.GetStaveAt(stave).GetBarAt(bar); }
    std::string Text(int stave, int bar) { return BarText(BarOf(stave, bar)); }
    void Enter(int stave, int bar, const std::shared_ptr<NoteRest>& chord) {
        BarEditor(BarOf(stave, bar), music.GetMeter(bar), EditContext()).InsertNoteRest(chord);
    }
    void Select(const SelectionRange& range) {
        music.GetSelectionList().SelectRange(range, EditContext());
    }
    /* Copies whatever is selected at the time, so Select() or a picked item has to come first. A
       failed copy is reported but does not end the test. */
    CopiedMusic Copy() {
        CopiedMusic copied;
        EXPECT_TRUE(CopySelection(music, PartSelection(), copied));
        return copied;
    }

    Music music;
};
