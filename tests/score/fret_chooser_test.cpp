/*
 * Checks how notes are given strings on fretted instruments: chords, single notes, notes led into
 * each other and held notes. The first tests ask a FretChooser directly, built from a tuning and
 * the user's preferences. Others store and load those preferences, and the last ones enter notes
 * on a tablature stave and look at the strings they have received.
 */
#include "score/notes/fret_chooser.h"

#include "core/tree/tree_node.h"
#include "score/edits/note_entry.h"
#include "score/housestyle/stave_type.h"
#include "score/music_extras.h"
#include "score/undo/edit_history.h"
#include "support/test_score.h"

#include <gtest/gtest.h>

#include <utility>

namespace {

// Open strings from the lowest up, in pitch units of two per semitone. The fret is half the
// distance to the string: 96 on string 1, tuned to 90, is fret 3.
const FretChooser::Tuning kGuitar = {80, 90, 100, 110, 118, 128};

TEST(FretChooser, FindsTheMostComfortableGrip) {
    // The first chord lies at fret 3 on three neighbouring strings. The third needs frets 0, 1 and
    // 4; from 1 to 4 is more than the span of 2 but within its double. The last has seven notes
    // for six strings, so some keep -1 and the result is false.
    const struct {
        std::vector<int> pitches;
        int span;
        std::vector<int> strings;
        bool isWhole;
    } cases[] = {
        {{96, 106, 116}, 4, {1, 2, 3}, true},
        {{88, 102}, 4, {0, 1}, true},
        {{80, 92, 108}, 2, {0, 1, 2}, true},  // with twice the span
        {{86, 100, 110}, 4, {0, 2, 3}, true}, // high strings cost less
        {{70}, 4, {0}, true},                 // below all strings
        {{90, 92, 94, 96, 98, 100, 102}, 4, {-1, -1, -1, -1, 0, 2, 1}, false},
    };
    for (const auto& row : cases) {
        NoteList notes;
        for (int pitch : row.pitches)
            notes.Insert(Note::FromPitch(pitch));
        // ChooseStrings writes the strings into the notes and returns whether the whole chord got
        // them.
        EXPECT_EQ(row.isWhole, FretChooser(kGuitar, {.span = row.span}).ChooseStrings(notes));
        std::vector<int> strings;
        for (const Note& note : notes)
            strings.push_back(note.StringNum());
        EXPECT_EQ(row.strings, strings);
    }
}

// Italian lutenists have the lowest string on the top line; the hand does the same.
TEST(FretChooser, FretsAreTheSameWhicheverLineHasTheLowestString) {
    const FretChooser::Tuning lute = {100, 110, 120, 128, 138, 148};
    const FretChooser::Tuning fromAbove(lute.rbegin(), lute.rend());
    // Reversing the tuning turns string n into 5 - n, so string 2 on one lute is string 3 on the
    // other.
    const int highest = static_cast<int>(lute.size()) - 1;
    for (const std::vector<int>& pitches : std::vector<std::vector<int>>{
             {124}, {104}, {130}, {90}, {124, 130, 138}, {110, 134, 150}}) {
        NoteList notes;
        for (const int pitch : pitches)
            notes.Insert(Note::FromPitch(pitch));
        // Copied before strings are chosen, so that both lists start out equal.
        NoteList turned = notes;
        FretChooser(lute, {}).ChooseStrings(notes);
        FretChooser(fromAbove, {}).ChooseStrings(turned);
        for (int i = 0; i < notes.Count(); ++i)
            EXPECT_EQ(highest - notes[i].StringNum(), turned[i].StringNum()) << pitches[0];
        const int alone = FretChooser(lute, {}).ChooseString(pitches[0]);
        EXPECT_EQ(highest - alone, FretChooser(fromAbove, {}).ChooseString(pitches[0]));
    }
}

TEST(FretChooser, OpenStringsComeFirst) {
    // On kGuitar 110 is open on string 3, fret 5 on string 2 and fret 10 on string 1. The open
    // string wins although it lies below lowestFret; without open strings only string 2 falls
    // within 5 to 9.
    FretPreferences high{.lowestFret = 5, .highestFret = 9};
    EXPECT_EQ(3, FretChooser(kGuitar, high).ChooseString(110));
    high.useOpenStrings = false;
    EXPECT_EQ(2, FretChooser(kGuitar, high).ChooseString(110));
}

// Nobody slides from an open string, and a slide takes the hand along.
TEST(FretChooser, NotesThatAreLedIntoEachOtherHaveOneString) {
    using Joint = FretChooser::Joint;
    // The string must reach every pitch of the row. Stopped rules out the open string, so 90 and
    // 94 move from string 1 to string 0. Legato needs both notes within reach of the hand, which
    // frets 3 and 13 are not, while Stopped allows that distance. Pitches below all strings get
    // kNoString here, whereas ChooseStrings still gives them string 0.
    const struct {
        std::vector<int> pitches;
        Joint joint;
        int string;
    } cases[] = {
        {{90, 96}, Joint::Legato, 1},          // 0 3
        {{90, 94}, Joint::Stopped, 0},         // 5 7
        {{110, 104}, Joint::Legato, 2},        // 5 2
        {{96, 116}, Joint::Legato, kNoString}, // 3 13
        {{96, 116}, Joint::Stopped, 1},
        {{76, 80}, Joint::Legato, kNoString}, // below all strings
    };
    for (const auto& row : cases)
        EXPECT_EQ(row.string, FretChooser(kGuitar, {}).ChooseCommonString(row.pitches, row.joint));
}

// A ukulele in a bar that goes on with a guitar.
TEST(FretChooser, AHeldNoteKeepsItsStringBesideNotesOnStringsThatItsInstrumentLacks) {
    const FretChooser::Tuning ukulele = {134, 120, 128, 138};
    const FretChooser chooser(ukulele, {});
    // The ukulele has strings 0 to 3, so string 5 can only come from the guitar. It must neither
    // disturb the held note on string 1 nor, in the second check, be taken from a note that is
    // held on it.
    EXPECT_EQ(1, chooser.ChooseForHeld({124, 1}, {{128, 5}}));
    EXPECT_EQ(5, chooser.ChooseForHeld({128, 5}, {{124, 1}}));
}

TEST(FretChooser, WhatTheUserLikesIsKept) {
    TreeNode preferences;
    FretPreferences{.useOpenStrings = false, .lowestFret = 5, .highestFret = 9, .span = 3}.Store(
        preferences);
    FretPreferences read;
    read.Load(preferences);
    EXPECT_EQ(read.lowestFret, 5);
    EXPECT_EQ(read.span, 3);
    EXPECT_FALSE(read.useOpenStrings);
    // Loading from an empty node brings back the defaults; nothing of the values read before may
    // remain.
    read.Load(TreeNode());
    EXPECT_EQ(read, FretPreferences());
}

TEST(FretChooser, ADamagedWishLeavesChordsTheirStrings) {
    TreeNode preferences;
    // A span can be doubled in the search for a grip, and twice INT32_MAX does not fit an int.
    // Such values must still leave an ordinary chord with strings.
    FretPreferences{.lowestFret = INT32_MAX, .highestFret = INT32_MAX, .span = INT32_MAX}.Store(
        preferences);
    FretPreferences read;
    read.Load(preferences);
    NoteList notes;
    for (const int pitch : {96, 106, 116})
        notes.Insert(Note::FromPitch(pitch));
    const FretChooser chooser(kGuitar, read);
    EXPECT_TRUE(chooser.ChooseStrings(notes));
    EXPECT_TRUE(chooser.IsPlayable(notes));
    EXPECT_GE(chooser.ChooseString(96), 0);
}

TEST(FretChooser, NotesOnTablatureGetStrings) {
    Music music;
    BuildEmptyScore(music, 1, 2);
    StaveType* const tab =
        music.GetHouseStyle().StaveTypes().Find(StyleId(u"stafftype.tab.6.guitar"));
    ASSERT_TRUE(tab);
    // Set before the notes are entered, as they take their strings from the type the stave has at
    // that time.
    music.GetStaveAt(0).SetInitialStaveType(tab);
    {
        const ScopedEdit edit(music, u"Enter");
        NoteEntry(music, music.GetStaveAt(0), edit).InsertNoteRest(*MakeChord(0, {35, 37, 39}), 0);
    }
    const NoteRest& chord = *music.GetStaveAt(0).GetBarAt(1)->FindNoteRestItem(0, kAllVoices);
    EXPECT_TRUE(FretChooser(*tab->GetTuning(), {}).IsPlayable(chord.Notes()));
}

TEST(FretChooser, NewNotesComeWhereTheUserLikesToPlay) {
    const std::pair<FretPreferences, int> cases[] = {
        {{}, 4}, {{.useOpenStrings = false, .lowestFret = 5, .highestFret = 9}, 2}};
    for (const auto& [frets, string] : cases) {
        Music music;
        BuildEmptyScore(music, 1, 1);
        // The preferences reach the note entry through the score; they are not passed to it. With
        // the defaults the note goes to string 4, with frets 5 to 9 and no open strings to string
        // 2.
        music.GetExtras().frets = frets;
        Stave& stave = music.GetStaveAt(0);
        stave.SetInitialStaveType(
            music.GetHouseStyle().StaveTypes().Find(StyleId(u"stafftype.tab.6.guitar")));
        {
            const ScopedEdit edit(music, u"Enter");
            NoteEntry(music, stave, edit).InsertNoteRest(*MakeChord(0, {34}), 0);
        }
        const NoteRest& chord = *stave.GetBarAt(1)->FindNoteRestItem(0, kAllVoices);
        EXPECT_EQ(chord.Notes()[0].StringNum(), string);
    }
}

TEST(FretChooser, NotesFindTheStringsOfAnotherStave) {
    Music music;
    BuildEmptyScore(music, 1, 2);
    const StyleTable<StaveType>& types = music.GetHouseStyle().StaveTypes();
    Stave& stave = music.GetStaveAt(0);
    stave.SetInitialStaveType(types.Find(StyleId(u"stafftype.tab.6.guitar")));
    StaveType* const tab = types.Find(StyleId(u"stafftype.tab.4.bass.guitar"));
    ASSERT_TRUE(tab);
    {
        const ScopedEdit edit(music, u"Enter");
        NoteEntry(music, stave, edit).InsertNoteRest(*MakeChord(0, {35}), 0); // on the top string
    }
    {
        const ScopedEdit edit(music, u"Stave type");
        // The note has its string from a tablature of six strings, and the new type has four.
        // Changing the type must choose again, or the note could keep a string that is no longer
        // there.
        stave.ChangeInitialStaveType(tab, edit);
    }
    const NoteRest& chord = *stave.GetBarAt(1)->FindNoteRestItem(0, kAllVoices);
    EXPECT_TRUE(FretChooser(*tab->GetTuning(), {}).IsPlayable(chord.Notes()));
}

} // namespace
