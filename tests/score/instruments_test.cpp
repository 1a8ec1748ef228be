/*
 * Creates instruments from the default catalogue in small scores and checks what comes of it:
 * staves, brackets, clefs, names, margins and sound. The tests mostly follow one path:
 * BuildEmptyScore makes the score, Catalogue finds an entry by name, Create puts its staves at an
 * index, and the score is then asked about that index. Changes that are to be undone run in a
 * ScopedEdit, which the history takes back as one step. The catalogue itself is shared by the
 * whole process, so it is loaded at its first use and outlives the scores.
 */
#include "core/settings/configuration_file.h"
#include "core/text/text.h"
#include "core/tree/tree_node.h"
#include "score/housestyle/clef_style.h"
#include "score/housestyle/default_house_style.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/stave_type.h"
#include "score/instruments/bracket_kind.h"
#include "score/instruments/default_instrument_list.h"

#include "score/edits/item_placer.h"
#include "score/edits/item_state.h"
#include "score/edits/note_entry.h"
#include "score/edits/pick_up_bar.h"
#include "score/edits/selection_editor.h"
#include "score/instruments/ensemble.h"
#include "score/instruments/instrument.h"
#include "score/instruments/instrument_list.h"
#include "score/instruments/name_margins.h"
#include "score/instruments/stave_channel.h"
#include "score/items/item_create_spec.h"
#include "score/lines/hairpin.h"
#include "score/music_parts.h"
#include "score/options/music_options.h"
#include "score/selection/music_selection_list.h"
#include "score/signatures/key_signature.h"
#include "score/signatures/time_signature.h"
#include "score/signatures/transposition.h"
#include "score/staves/stave_state.h"
#include "score/staves/system_stave.h"
#include "score/stream/score_in_stream.h"
#include "score/stream/score_out_memory.h"
#include "score/text/text_item.h"
#include "score/text/text_properties.h"
#include "score/undo/edit_history.h"
#include "support/score_text.h"
#include "support/test_score.h"

#include <gtest/gtest.h>

namespace {

// Tests get the catalogue through this function, so each of them can run alone or in another
// order. The reference is to the shared list, not to a copy.
const DefaultInstrumentList& Catalogue() {
    // A count of zero stands for "not loaded yet". Whichever test comes first pays for reading the
    // file, and later calls return at once.
    if (GetDefaultInstruments().Count() == 0)
        LoadDefaultInstruments(
            ReadConfigurationFile(u"resources/trees/142-instruments.tree").get());
    return GetDefaultInstruments();
}

TEST(InstrumentCatalogue, EveryEntryCanBePutIntoAScore) {
    // Entries name their clefs and stave types by text. This filled style is what those names are
    // looked up in, without the need for a score.
    HouseStyle house;
    FillDefaultHouseStyle(house);
    // Without this the loop below would pass on an empty or cut off catalogue, as it would have
    // little or nothing to check.
    ASSERT_GT(Catalogue().Count(), 200);
    for (const auto& entry : Catalogue().GetEntries()) {
        SCOPED_TRACE(Utf8Buffer(entry->GetName()).Chars());
        // Compares addresses, not names. If two entries shared a name, the lookup could return
        // just one of them and the other would fail here.
        EXPECT_EQ(Catalogue().FindByName(entry->GetName()), entry.get());
        for (const String& clef : {entry->clef, entry->otherClef})
            EXPECT_TRUE(house.ClefStyles().Find(StyleId(clef)));
        // These two may be left empty by an entry. The clefs above have no such way out: both must
        // be found, also for an instrument that has one stave.
        EXPECT_TRUE(entry->partClef.IsEmpty() || house.ClefStyles().Find(StyleId(entry->partClef)));
        EXPECT_TRUE(entry->staveType.IsEmpty() || house.StaveTypes().FindByName(entry->staveType));
        EXPECT_TRUE(entry->bracketGroup);
        // Equal notes fail too. In the check of the transposition further down, an octave of 7
        // steps and 24 quarter tones gives 168 - 168 = 0, and a whole tone down, -1 and -4, gives
        // -24 + 28 = 4. Both stay within 18, but a step with the wrong sign, 1 and -4, gives 52
        // and fails.
        EXPECT_LT(entry->bottomNote, entry->topNote);
        // A transposing step and its semitones belong together.
        EXPECT_LE(std::abs(entry->partDiat * 24 - entry->partChrom2 * 7), 18);
        EXPECT_NE(entry->GetDialogName(), u"");
    }
    // Each number of lines from one to five needs a percussion entry of its own to fall back on.
    for (int lines = 1; lines <= 5; ++lines)
        EXPECT_TRUE(Catalogue().GetPercussionForLines(lines));
}

// A low clarinet's B flat 2 is C 3 in the bass clef of the score, and C 4 in the treble clef of its
// part.
TEST(InstrumentCatalogue, NotesAreWrittenForTheClefOfTheirReader) {
    Music music;
    BuildEmptyScore(music, 0, 2);
    music.GetInstruments().Create(*Catalogue().FindByName(u"Bass Clarinet [bass clef]"), 0,
                                  EditContext());
    const Stave& stave = music.GetStaveAt(0);
    // The part gets a number of its own here, and a PartSelection made from that number asks for
    // the view of the part instead of the score.
    const int32_t part = music.GetParts().Add({&music.GetStaveAt(0)}, EditContext());
    // Bar 0 stands before the first bar of music and holds the sign the instrument starts with.
    // The cast relies on the search by type code, and the sign must exist, since the result is
    // dereferenced at once.
    const auto& sign = static_cast<const Transposition&>(
        *stave.GetBarAt(0)->FindItem(TypeCode::Transposition, kBarStart, kBarEnd));
    // Counted in quarter tones: B flat is two semitones below the written C, which makes -4. The
    // part is written an octave higher, so another 24 come off and make -28.
    EXPECT_EQ(sign.GetChromatic2(PartSelection(), true), -4);
    EXPECT_EQ(sign.GetChromatic2(PartSelection(part), true), -28);
}

TEST(InstrumentCatalogue, UnpitchedInstrumentsSoundAsTheyAreCalled) {
    HouseStyle house;
    FillDefaultHouseStyle(house);
    // Goes from the entry to its stave type by name, then to the pitch map of that type, and takes
    // the first drum at the place. The instrument, the type, its map and a drum at that place must
    // all exist, as nothing is checked on the way.
    const auto drumOnLowestLine = [&](const String& instrument) {
        const String& type = Catalogue().FindByName(instrument)->staveType;
        constexpr int lowestLine = 2;
        return house.StaveTypes().FindByName(type)->GetPitchMap()->At(lowestLine).front().Sound;
    };
    EXPECT_EQ(drumOnLowestLine(u"Snare Drum"), u"Acoustic Snare"_s);
    EXPECT_EQ(drumOnLowestLine(u"Triangle"), u"Open Triangle"_s);
    EXPECT_EQ(drumOnLowestLine(u"Gong"), u"Chinese Cymbal"_s);
    EXPECT_EQ(drumOnLowestLine(u"Bongos"), u"Low Bongo"_s);

    // Owns the tree that isKnown walks through, so it has to live until the last lookup.
    const auto drumNotes = ReadConfigurationFile(u"resources/trees/152-drum-notes.tree");
    // Starts a new iterator for each drum and compares the values of all nodes until one fits,
    // whatever their depth in the tree.
    const auto isKnown = [&](const String& drum) {
        TreeNodeIterator notes(drumNotes.get());
        while (const TreeNode* const note = notes.Next())
            if (note->Value() == drum) return true;
        return false;
    };
    for (const auto& type : house.StaveTypes()) {
        const PitchMap* const map = type->GetPitchMap();
        // Stave types without a pitch map are passed over by the first part of the condition. A
        // place may hold several drums or none.
        for (int place = 0; map && place < map->Count(); ++place)
            for (const DrumKitSound& drum : map->At(place))
                EXPECT_TRUE(isKnown(drum.Sound)) << Utf8Buffer(drum.Sound).Chars();
    }
}

// Those that families give to instruments alone wait for others, unseen.
TEST(InstrumentList, BracketsThatUsersPlaceShowAtOneStaveToo) {
    Music music;
    BuildEmptyScore(music, 1, 2);
    InstrumentList& list = music.GetInstruments();
    const EditContext edit;
    // Counts what a reader of the full score sees. Brackets that exist but are still waiting are
    // left out, so this can be less than the size of the list.
    const auto countSeen = [&] {
        return std::ranges::count_if(list.GetBrackets(), [&](const auto& bracket) {
            return list.IsSeen(*bracket, kFullScore);
        });
    };
    // Both run in the same score. The second name therefore also shows that the first round left
    // nothing behind.
    for (const char16_t* name : {u"Flute", u"Soprano"}) {
        Instrument& player = list.Create(*Catalogue().FindByName(name), 0, edit);
        Stave* const stave = player.GetStaves().front();
        EXPECT_EQ(countSeen(), 0);
        // One more bracket must be seen after each kind, all three round the same stave: 1, 2, 3.
        // A new kind may not replace one that was placed before.
        int seen = 0;
        for (const auto type :
             {BracketType::Bracket, BracketType::SubBracket, BracketType::Brace}) {
            list.PlaceBracket(type, {stave}, edit);
            EXPECT_EQ(countSeen(), ++seen);
        }
        // The piano may bring brackets of its own, so the count is taken again before the next one
        // is placed.
        Instrument& other = list.Create(*Catalogue().FindByName(u"Piano"), 1, edit);
        const auto withPiano = countSeen();
        // This bracket holds two staves, the player's and the upper one of the piano. It is lost
        // with the piano below, whereas those placed round a single stave stay and bring the count
        // back to 3.
        list.PlaceBracket(BracketType::Bracket, {stave, other.GetStaves().front()}, edit);
        EXPECT_EQ(countSeen(), withPiano + 1);
        list.Remove(other, edit);
        EXPECT_EQ(countSeen(), seen) << "none goes on round one of two staves";
        list.Remove(player, edit);
        // Asks the list and not countSeen, so that a bracket left behind unseen would be noticed
        // as well.
        EXPECT_EQ(list.GetBrackets().Count(), 0);
    }
}

TEST(InstrumentList, InstrumentsComeAndGoWithTheirStaves) {
    Music music;
    BuildEmptyScore(music, 1, 2);
    InstrumentList& list = music.GetInstruments();
    // Puts all that creating and removing may change into one text: the score, the number of
    // staves in each bracket and barline group, and the number of instruments. Two states can then
    // be compared as strings.
    const auto describe = [&] {
        std::string text = DumpScore(music);
        for (const auto& group : list.GetBrackets())
            text += "[" + std::to_string(group->GetNumStaves());
        for (const auto& group : list.GetBarlines())
            text += "|" + std::to_string(group->GetNumStaves());
        return text + std::to_string(list.GetInstruments().Count());
    };
    std::vector<std::string> states{describe()};
    // Runs one change as one step of the history and notes the state after it. The inner block
    // ends the edit first, so the description is of the finished step.
    const auto step = [&](auto change) {
        {
            ScopedEdit edit(music, u"Instruments");
            change(edit);
        }
        states.push_back(describe());
    };
    // The index for the next instrument. The stave from BuildEmptyScore stays at the bottom, so
    // the place above it is the count minus one: 0, 1, 2 and 3 for the strings and the piano, and
    // 5 for the clarinet after the piano's two staves.
    int staves = 0;
    for (const char16_t* name : {u"Violin I", u"Violin II", u"Viola", u"Piano", u"Clarinet in A"})
        step([&](const EditContext& edit) {
            list.Create(*Catalogue().FindByName(name), staves, edit);
            staves = music.GetNumStaves() - 1;
        });
    // One stave from the start, three for the strings, two for the piano and one for the clarinet.
    EXPECT_EQ(music.GetNumStaves(), 7);
    EXPECT_EQ(list.GetBrackets().Count(), 3); // strings, brace, and one that waits for woodwind
    // Removes the first instrument each time, so the others move up and index 0 is valid until the
    // list is empty.
    while (list.GetInstruments().Count() > 0)
        step([&](const EditContext& edit) { list.Remove(list.GetInstruments()[0], edit); });
    // The stave from the start belongs to no instrument and is still there.
    EXPECT_EQ(music.GetNumStaves(), 1);
    EXPECT_EQ(list.GetBrackets().Count(), 0);

    // Five creations and five removals give eleven states. The last one is the present, so the way
    // back starts at index 9 and ends at 0. A plain EXPECT_TRUE keeps two whole dumps out of the
    // message and prints the step instead.
    for (int i = static_cast<int>(states.size()) - 2; i >= 0; --i) {
        music.GetHistory().Undo();
        EXPECT_TRUE(describe() == states[i]) << i;
    }
    // The same states once more, now forwards from 1, as index 0 is where the undoing ended.
    for (size_t i = 1; i < states.size(); ++i) {
        music.GetHistory().Redo();
        EXPECT_TRUE(describe() == states[i]) << i;
    }
}

TEST(InstrumentList, NewOnesHaveTheKeyOfATransposedPiece) {
    Music music;
    BuildEmptyScore(music, 0, 2);
    InstrumentList& list = music.GetInstruments();
    list.Create(*Catalogue().FindByName(u"Viola"), 0, EditContext());
    {
        const ScopedEdit edit(music, u"Transpose");
        // From the start of bar 1 to the end of bar 2 on stave 0, which is the whole of the
        // viola's music.
        music.GetSelectionList().SelectRange(SelectionRange(0, 1, kBarStart, 0, 2, kBarEnd), edit);
        SelectionEditor(music, edit).Transpose({.steps = 1, .quarterTones = 4});
    }
    // Created at index 0, so the flute takes the first stave and the viola moves down.
    list.Create(*Catalogue().FindByName(u"Flute"), 0, EditContext());
    // One step and four quarter tones up are a whole tone, which leads from no sharps to D major
    // with two. A flute that came with the key of an untransposed score would show 0.
    EXPECT_EQ(music.GetStaveAt(0).GetPartStateAtBar(PartSelection(), 1, 0).GetDisplaySharps(), 2);
}

TEST(InstrumentList, NewOnesThatTransposeHaveRoomForTheirKeys) {
    // Builds a new score for each name, so that the two results differ by the instrument alone.
    // The spacings are returned by value, because the score ends with the call.
    const auto spacingWith = [](const char16_t* name) {
        Music music;
        BuildEmptyScore(music, 1, 3);
        {
            const ScopedEdit edit(music, u"Add");
            // The key changes in bar 3 before the instrument exists. Create has to take account of
            // a change that is already there, and the bar before it is the one measured.
            ItemPlacer(music, edit)
                .Add(music.GetSystemStave(), 3, std::make_shared<KeySignature>(2));
        }
        {
            const ScopedEdit edit(music, u"Create");
            music.GetInstruments().Create(*Catalogue().FindByName(name), 0, edit);
        }
        return music.GetScoreBar(2).GetSpacings(kFullScore);
    };
    // The flute reads the two sharps as they are. The alto saxophone, in E flat, reads three more,
    // five in all, and these need other room.
    EXPECT_NE(spacingWith(u"Flute"), spacingWith(u"Alto Saxophone"));
}

TEST(InstrumentList, NewOnesAreSilentForAsLongAsAnUpbeat) {
    Music music;
    BuildEmptyScore(music, 1, 2);
    auto time = std::make_shared<TimeSignature>(6, 8);
    // The bar shares the sign, and the pointer kept here is used again for the pick-up bar.
    music.GetSystemStave().GetBarAt(1)->AddItem(time);
    // Half a quarter note is an eighth. The new bar becomes bar 1 and the full bar moves to 2.
    ASSERT_TRUE(InsertPickUpBar(music, 1, *time, kQuarterNote / 2, EditContext()));
    music.GetInstruments().Create(*Catalogue().FindByName(u"Flute"), 1, EditContext());
    // Looks at the old stave and the new one alike. The upbeat holds one eighth rest at position
    // 0, and only the full bar after it has a bar rest, which in the upbeat would be too long.
    for (const auto& stave : music.Staves()) {
        EXPECT_EQ("0 e r", BarText(*stave->GetBarAt(1)));
        EXPECT_EQ("0 BarRest", BarText(*stave->GetBarAt(2)));
    }
}

TEST(InstrumentList, ThePedalOfAnOrganStandsBesideTheBrace) {
    Music music;
    BuildEmptyScore(music, 0, 1);
    music.GetInstruments().Create(*Catalogue().FindByName(u"Organ [3 staves]"), 0, EditContext());
    ASSERT_EQ(music.GetInstruments().GetBrackets().Count(), 1);
    // The brace is round the two staves of the hands. With 3 it would take in the pedal as well.
    EXPECT_EQ(music.GetInstruments().GetBrackets()[0].GetNumStaves(), 2);
}

// An empty hand goes alone. Those that went together come back together.
TEST(InstrumentList, HandsOfAPianistAreHiddenWhereTheyAreEmpty) {
    Music music;
    BuildEmptyScore(music, 0, 2);
    music.GetInstruments().Create(*Catalogue().FindByName(u"Piano"), 0, EditContext());
    // The upper hand has music in bar 1 and none in bar 2. The lower hand is empty in both, which
    // gives the two cases that are told apart below.
    music.GetStaveAt(0).GetBarAt(1)->AddItem(MakeChord(0, {35}, 1024));
    music.GetSelectionList().SelectRange(SelectionRange(0, 1, kBarStart, 1, 2, kBarEnd),
                                         EditContext());
    SelectionEditor(music, EditContext()).ClearVisibility();
    // Asks the lower stave, index 1, which never gets a note in this test.
    const auto isShown = [&](int bar) {
        return music.GetStaveAt(1).GetBarAt(bar)->MakesStaveVisible(PartSelection());
    };
    EXPECT_FALSE(isShown(1));
    EXPECT_FALSE(isShown(2));

    // The chord lands in bar 2 of the upper stave. Both hands had gone there, so the lower one
    // returns with the upper. In bar 1 it had gone alone and stays hidden.
    NoteEntry(music, music.GetStaveAt(0), EditContext()).InsertNoteRest(*MakeChord(0, {35}), 1024);
    EXPECT_FALSE(isShown(1));
    EXPECT_TRUE(isShown(2));
    Bar& written = *music.GetStaveAt(0).GetBarAt(2);
    // Looks up position 0 in voice 1. Once the chord is removed the bar is empty again, and the
    // lower hand has to go without another call of ClearVisibility.
    written.RemoveItem(*written.FindNoteRestItem(0, 1), EditContext());
    EXPECT_FALSE(isShown(2));
}

TEST(InstrumentList, SingersHaveDynamicsOverTheirStaves) {
    Music music;
    BuildEmptyScore(music, 0, 2);
    const EditContext edit;
    const HouseStyle& house = music.GetHouseStyle();
    const struct {
        const WChar* name;
        bool isAbove;
    } cases[] = {{u"Soprano", true}, {u"Flute", false}};
    for (const auto& [name, isAbove] : cases) {
        // Each new instrument goes to index 0, so stave 0 in the next lines is the one just
        // created, whatever was there before.
        music.GetInstruments().Create(*Catalogue().FindByName(name), 0, edit);
        Bar& bar = *music.GetStaveAt(0).GetBarAt(1);
        // The bar owns the items, and these pointers are only borrowed from it. One text and one
        // hairpin are taken, since both kinds of dynamics have to follow the singer.
        Item* const items[] = {
            bar.AddItem(std::make_shared<Text>(
                0, StyledString(u"f", house.TextStyles().Find(StyleIds::TextStaffExpression)))),
            bar.AddItem(std::make_shared<CrescendoLine>(
                0, 1, 512, house.LineStyles().Find(StyleIds::LineStaffHairpinCrescendo)))};
        for (Item* const item : items) {
            // New items have no place chosen for the instrument yet. The reset looks up the state
            // at the item, and so it must come after the item is in its bar.
            item->ResetPosition(BitMask192::All(), GetStateAt(*item, edit), bar.Context(edit), true,
                                true);
            // A positive offset is above the stave. Zero counts as not above, as the flute
            // expects.
            EXPECT_EQ(item->GetDy(PartSelection()) > 0, isAbove) << item->TypeId();
        }
    }
}

TEST(InstrumentList, TablatureBelowNotesBelongsToThem) {
    Music music;
    BuildEmptyScore(music, 0, 1);
    const InstrumentList& list = music.GetInstruments();
    for (const auto& entry : Catalogue().GetEntries()) {
        // Only entries whose second stave repeats the notes of the first are meant. The others are
        // passed over.
        if (!entry->RepeatsNotesOn(1)) continue;
        SCOPED_TRACE(Utf8Buffer(entry->GetName()).Chars());
        // Goes in above those of earlier rounds, so indices 0 and 1 are always the staves of the
        // present entry.
        music.GetInstruments().Create(*entry, 0, EditContext());
        EXPECT_EQ(music.GetStaveAt(0).GetInstrument(), music.GetStaveAt(1).GetInstrument());
        // The newest bracket is the last in the list, though its staves are on top of the score.
        EXPECT_EQ(list.GetBrackets()[list.GetBrackets().Count() - 1].GetNumStaves(), 2);
        EXPECT_TRUE(list.AreBarlinesJoined(0));
        EXPECT_EQ(music.GetStaveAt(0).GetChannel().GetMuteMode(), MuteMode::Sounds);
        // Both staves hold the same notes. Were the second one to sound too, they would be played
        // twice.
        EXPECT_EQ(music.GetStaveAt(1).GetChannel().GetMuteMode(), MuteMode::Muted);
        const StaveType* const type = music.GetStaveAt(1).GetStaveTypeAt(1, 0, PartSelection());
        ASSERT_TRUE(type->IsTab());
        EXPECT_EQ(type->GetName(), entry->otherStaveType);
    }
    // Guards the loop: if hardly an entry got past the condition, the checks in it would prove
    // nothing.
    EXPECT_GE(list.GetInstruments().Count(), 5);
}

TEST(InstrumentList, OlderScoresGetTheTablatureOfNewInstruments) {
    Music music;
    BuildEmptyScore(music, 0, 1);
    StyleTable<StaveType>& types = music.GetHouseStyle().StaveTypes();
    const StyleId id(u"stafftype.tab.4.mandolin");
    // Makes the score like one whose house style was saved without this type. The ASSERT also
    // shows that the default style had it, so that there was something to take away.
    ASSERT_TRUE(types.Remove(id));
    {
        const ScopedEdit edit(music, u"Instruments");
        music.GetInstruments().Create(*Catalogue().FindByName(u"Mandolin [tab]"), 0, edit);
    }
    // Creating the instrument has put the type back into the style of the score, and the stave
    // points to that very type.
    EXPECT_EQ(music.GetStaveAt(0).GetInitialStaveType(), types.Find(id));
    music.GetHistory().Undo();
    // The type came in the same step as the instrument and goes with it. After the redo both are
    // looked up anew, as the stave must point to the type that is in the table then.
    EXPECT_FALSE(types.Find(id));
    music.GetHistory().Redo();
    EXPECT_EQ(music.GetStaveAt(0).GetInitialStaveType(), types.Find(id));
}

TEST(InstrumentCatalogue, EnsemblesGroupItsEntries) {
    const auto ensembles = ReadConfigurationFile(u"resources/trees/141-ensembles.tree");
    ASSERT_TRUE(ensembles);
    LoadInstrumentsAndEnsembles(
        ensembles.get(), ReadConfigurationFile(u"resources/trees/142-instruments.tree").get());
    // A stack of nodes still to visit, which replaces recursion. The pointers are borrowed from
    // the tree, which has to stay alive until the walk is over.
    std::vector<const TreeNode*> nodes{ensembles.get()};
    while (!nodes.empty()) {
        const TreeNode* const node = nodes.back();
        nodes.pop_back();
        for (int i = 0; i < node->ChildCount(); ++i)
            nodes.push_back(node->GetChild(i));
        // The children are already on the stack at this point, so instruments under nodes with
        // other labels are still reached.
        if (node->Label() != u"Instrument") continue;
        EXPECT_TRUE(Catalogue().FindByName(node->Value())) << Utf8Buffer(node->Value()).Chars();
    }
    // Counts an instrument once for each family that lists it, which is why the sum can be larger
    // than the catalogue.
    size_t found = 0;
    for (size_t i = 0; i < GetEnsembleCount(); ++i)
        for (const Ensemble::Family& family : GetEnsemble(i)->families)
            found += family.instruments.size();
    EXPECT_GT(found, 400);

    const Ensemble& all = *GetEnsemble(0);
    const DefaultInstrument* const oboe = GetDefaultInstruments().FindByName(u"Oboe");
    // The first ensemble is also the answer to an index past the end and to a name that nobody
    // knows, so callers get one to work with in both cases.
    EXPECT_EQ(GetEnsemble(1000), &all);
    EXPECT_EQ(FindEnsemble(u"Nonet for spoons"), &all);
    EXPECT_EQ(all.FindFamilyOf(*oboe)->name, u"Woodwind");
    EXPECT_GT(GetInstrumentOrder(all.name, oboe),
              GetInstrumentOrder(all.name, GetDefaultInstruments().FindByName(u"Flute")));
    EXPECT_EQ(GetInstrumentOrder(String(), oboe), -1);
    // Rules out the first place as well as a result below zero.
    EXPECT_GT(GetScoreInstruments().IndexOf(oboe), 0);
}

TEST(InstrumentCatalogue, FindsNames) {
    const struct {
        const WChar* wanted;
        const WChar* found;
    } cases[] = {
        {u"violin 2", u"Violin"},
        {u"1st Flute", u"Flute"},
        {u"Bassoo", u"Bassoon"},
    };
    // The rows differ from the entry in three ways: a number behind and small letters, an ordinal
    // in front, and a last letter that is missing.
    for (const auto& row : cases) {
        const DefaultInstrument* const entry = Catalogue().FindForImportedName(row.wanted, false);
        ASSERT_TRUE(entry);
        EXPECT_EQ(entry->GetName(), row.found);
    }
    // What stands before the colon doesn't count for the lookup, so both names lead to the same
    // entry.
    EXPECT_EQ(Catalogue().FindByName(u"Staff 1:Violin"), Catalogue().FindByName(u"Violin"));
    EXPECT_TRUE(Catalogue().FindByOldName(u"Electric Bass [tab]"));
    EXPECT_EQ(Catalogue().GetDefaultForStaveCount(2)->GetName(), u"Piano");
    EXPECT_EQ(Catalogue().FindBestMatch(u"Solo Viola")->GetName(), u"Viola");
    String name;
    EXPECT_TRUE(Catalogue().GetUnnamedDialogName(u" [bass staff]", name));
    // The doubled backslashes are single ones in the string. The written line break between the
    // words becomes one space, and the tilde before the flat is dropped.
    EXPECT_EQ(CleanInstrumentName(u"Contrabass\\n\\Clarinet in B~b"), u"Contrabass Clarinet in Bb");
}

TEST(Instrument, NamesAreRestyledAndRedrawn) {
    Music music;
    BuildEmptyScore(music, 1, 2);
    Instrument& flute =
        music.GetInstruments().Create(*Catalogue().FindByName(u"Flute"), 0, EditContext());
    const String name = flute.GetNameText(Instrument::FullName, PartSelection()).GetText();
    Bar& bar = *music.GetStaveAt(0).GetBarAt(1);
    // Selects the full name of the flute at bar 1 and makes one step of the change. The result
    // tells whether the changes start at bar 0, before the selected bar, because a name is also
    // drawn there.
    const auto edit = [&](auto change) {
        ScopedEdit edit(music, u"Name");
        music.GetSelectionList().SelectItem(music.GetStaveAt(0), bar, flute, Instrument::FullName,
                                            edit);
        change(SelectionEditor(music, edit));
        return edit.Changes().FirstChanged() == 0;
    };
    const auto isBold = [&](Instrument::NameKind kind) {
        return flute.GetNameProperty(kind, UserProperty::TextBold, PartSelection()).AsBool();
    };
    EXPECT_TRUE(edit([](SelectionEditor editor) {
        editor.SetProperty(ItemCreateSpec::FromSwitches(UserProperty::TextBold, 1));
    }));
    // Only the selected kind of name may become bold. The short one keeps its style.
    EXPECT_TRUE(isBold(Instrument::FullName));
    EXPECT_FALSE(isBold(Instrument::ShortName));
    // Takes away the bold type and leaves the text. Being a step of its own, it can be undone
    // alone, which brings back the bold type below.
    edit([](SelectionEditor editor) { editor.ResetDesign(); });
    EXPECT_EQ(flute.GetNameText(Instrument::FullName, PartSelection()).GetText(), name);
    music.GetHistory().Undo();
    EXPECT_TRUE(isBold(Instrument::FullName));
}

TEST(Instrument, ANameTypedInAPartAsInTheScoreFollowsTheScoreAgain) {
    Music music;
    BuildEmptyScore(music, 0, 1);
    constexpr int32_t part = 7;
    Instrument& player =
        music.GetInstruments().Create(*Catalogue().FindByName(u"Flute"), 0, EditContext());
    // The number given to the edit decides whose name is set: that of one part or that of the
    // score.
    const auto call = [&](const String& name, int32_t in) {
        const ScopedEdit edit(music, u"Name", in);
        player.SetName(Instrument::FullName, name, edit);
    };
    const auto nameIn = [&](int32_t view) {
        return player.GetNameText(Instrument::FullName, PartSelection(view)).GetText();
    };
    // The part first gets a name of its own. Typing "Flute", which the score has too, ends that,
    // so the later "Flauto" in the score reaches the part. Undoing the last two steps leaves
    // "Solo".
    call(u"Solo", part);
    call(u"Flute", part);
    call(u"Flauto", kFullScore);
    EXPECT_EQ(nameIn(part), u"Flauto");
    music.GetHistory().Undo(2);
    EXPECT_EQ(nameIn(part), u"Solo");
}

// The user has typed them. They only follow the widest name of their kind.
TEST(NameMargins, MoveWithTheNames) {
    Music music;
    BuildEmptyScore(music, 0, 1);
    Instrument& player =
        music.GetInstruments().Create(*Catalogue().FindByName(u"Flute"), 0, EditContext());
    // Fits the margins to the names first, so that later changes can be measured from a known
    // state.
    FitNameMargins(music, EditContext());
    MusicOptions& rules = music.GetEngravingRules();
    constexpr int16_t typed = 900;
    rules.SetStaffLeftMarginFullNames(typed, EditContext());
    // Kept as fitted, in contrast to the typed margin for full names. It is what the short names
    // must come back to at the end.
    const int brief = rules.GetStaffLeftMarginShortNames(kFullScore);
    const auto call = [&](const String& name) {
        const ScopedEdit edit(music, u"Name");
        player.SetName(Instrument::ShortName, name, edit);
    };
    call(u"Flauto traverso");
    // The short name has grown, not the full one, so the typed 900 stays while the other margin
    // makes room.
    EXPECT_EQ(rules.GetStaffLeftMarginFullNames(kFullScore), typed);
    EXPECT_GT(rules.GetStaffLeftMarginShortNames(kFullScore), brief + 100);
    {
        const ScopedEdit edit(music, u"Size");
        rules.SetStaveHeightmm(4, edit);
    }
    EXPECT_EQ(rules.GetStaffLeftMarginFullNames(kFullScore), typed);
    // Takes back the stave height and the long name, the two steps made in a ScopedEdit. The short
    // name set next has to lead to the fitted margin again.
    music.GetHistory().Undo(2);
    call(u"Fl.");
    EXPECT_EQ(rules.GetStaffLeftMarginShortNames(kFullScore), brief);
}

// Also those of a part, and each by as much as the distance grew.
TEST(NameMargins, FollowTheDistanceOfTheNames) {
    Music music;
    BuildEmptyScore(music, 0, 1);
    music.GetInstruments().Create(*Catalogue().FindByName(u"Flute"), 0, EditContext());
    FitNameMargins(music, EditContext());
    const MusicOptions& rules = music.GetEngravingRules();
    constexpr int32_t part = 7;
    const int16_t distance = rules.GetInstrumentNameDx(kFullScore);
    const int full = rules.GetStaffLeftMarginFullNames(kFullScore);
    // The part comes first, while the score still has its old margins. In the second round the
    // score gets the same distance and catches up.
    for (const int32_t view : {part, kFullScore}) {
        {
            const ScopedEdit edit(music, u"Distance", view);
            SetNameDistance(music, distance + 40, edit);
            edit.Changes().SetHouseStyleChanged(true);
        }
        // Without names the margin is the distance itself. With full names only the growth of 40
        // is added to what was there, and a change in the part leaves the score at its old value.
        EXPECT_EQ(rules.GetStaffLeftMarginNoNames(view), distance + 40);
        EXPECT_EQ(rules.GetStaffLeftMarginFullNames(view), full + 40);
        EXPECT_EQ(rules.GetStaffLeftMarginFullNames(kFullScore), view == part ? full : full + 40);
    }
}

// Scores from before there were priorities end a stave's sound with an empty section.
TEST(StaveChannel, HasTheUsualPriorityInOldScores) {
    StaveChannel channel;
    // Not the usual priority, so that a value lost on the way would show in the first case.
    channel.SetPriority(SoundPriority::High, EditContext());
    ScoreOutMemory now;
    channel.Serialize(now);
    ScoreOutMemory before;
    // Written by hand in the order in which the stream is read: a number of 16 bits, nine single
    // bytes and then the section with nothing in it.
    before.Int16(u"Connection", 0);
    for (int i = 0; i < 9; ++i)
        before.UInt8(u"Value", 1);
    before.SizedSection([] {});

    const std::pair<ScoreOutMemory*, SoundPriority> cases[] = {{&now, SoundPriority::High},
                                                               {&before, SoundPriority::Normal}};
    for (const auto& [file, priority] : cases) {
        // A value behind the channel. It is read as 6 only if Read stops at exactly the right byte
        // in both forms, also when the section is empty.
        file->Int8(u"After", 6);
        ScoreInStream in(file->Finish());
        StaveChannel read;
        read.Read(in);
        int8_t after = 0;
        in.Int8(u"After", after);
        EXPECT_EQ(read.GetPriority(), priority);
        EXPECT_EQ(after, 6);
    }
}

} // namespace
