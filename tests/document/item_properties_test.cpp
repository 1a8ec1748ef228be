/*
 * Changes one user property after another in the items of a filled score and checks that the new
 * values survive a score file and the clipboard, and that Undo brings back the old ones. Values
 * are gathered item by item and compared as whole lists, so the items must come in the same order
 * from each source. One score serves for all properties: each pass has to undo its change before
 * the next begins.
 */
#include "document/file_clipboard.h"
#include "document/score.h"
#include "score/items/item_create_spec.h"
#include "score/items/user_property.h"
#include "score/music_extras.h"
#include "score/notes/note_properties.h"
#include "score/selection/selection.h"
#include "score/undo/edit_history.h"
#include "support/sample_items.h"
#include "support/test_score.h"

#include <gtest/gtest.h>

namespace {

// A short tied chord with a tremolo, a rest and an item of every other kind.
void FillScore(Music& music) {
    // Bar 1 takes the notes and bar 2 the sample items, those for the system stave included.
    BuildEmptyScore(music, 1, 2);
    Bar& notes = *music.GetStaveAt(0).GetBarAt(1);
    const auto chord = MakeChord(0, {30, 34}, 64);
    for (Note& note : chord->BuildNotes())
        note.SetTied(true);
    chord->SetSingleTremolos(1, BarEditContext(EditContext(), 1));
    notes.AddItem(chord);
    notes.AddItem(MakeChord(256, {}));
    GraphicDataList& pictures = music.GetExtras().graphics;
    pictures.push_back(std::make_unique<GraphicData>(TVArray<GuiColor>(6), 3, 4.0F, 4.0F));
    for (const auto& item : SampleItems(music.GetHouseStyle(), pictures)) {
        if (auto* const slur = As<Slur>(item))
            slur->AppendMidPoint({SlurMidPoint::kMiddle, SlurMidPoint::kStandardHeight});
        music.GetStave(item->IsSystemObject() ? Music::kSystemStaveNumber : 0)
            .GetBarAt(2)
            ->AddItem(item);
    }
}

// Goes stave by stave from the system stave on, and bar by bar within each. The comparisons rest
// on this order. The test gathers the items anew after an edit or an Undo, as the pointers may
// then be out of date.
std::vector<Item*> GetItems(const Music& music) {
    std::vector<Item*> items;
    for (int stave = Music::kSystemStaveNumber; stave < music.GetNumStaves(); ++stave)
        for (const auto& bar : music.GetStave(stave).Bars())
            items.insert(items.end(), bar->Items().begin(), bar->Items().end());
    return items;
}

// Adds the == that comparing vectors of values needs. The constructor isn't explicit, so that the
// specs an item returns turn into Values by themselves.
struct Value : ItemCreateSpec {
    Value(const ItemCreateSpec& value) : ItemCreateSpec(value) {}
    bool operator==(const Value& other) const { return Equals(other); }
};

// What an item answers for a property; a chord, for each of its notes.
std::vector<Value> GetValues(Item& item, int id) {
    // An item without the property gives an empty list, which still holds its place among the
    // others.
    if (!item.GetUserPropertyIds().Contains(id)) return {};
    if (!NoteProperties::IsOfNote(id)) return {item.GetUserProperty(id, PartSelection())};
    std::vector<Value> values;
    // Relies on note properties being listed by NoteRests alone.
    auto& chord = static_cast<NoteRest&>(item);
    for (int i = 0; i < chord.NoteCount(); ++i)
        values.push_back(
            NoteProperties(chord, i, nullptr, BarEditContext(EditContext(), 0)).Get(id));
    return values;
}

// Tries other values for each old one until the item answers something else. What the property
// means needn't be known, since a value that is refused just leads to the next.
void Change(Item& item, int id, const EditContext& edit) {
    const BarEditContext context = item.GetBar()->Context(edit);
    const std::vector<Value> old = GetValues(item, id);
    for (size_t i = 0; i < old.size(); ++i) {
        const int before = old[i].AsInt();
        // Two texts come first, then three numbers: for an old value of 3 they are 0, 4 and 7, for
        // 0 they are 1, 1 and 4.
        const Value others[] = {ItemCreateSpec::FromText(id, u"Arial"),
                                ItemCreateSpec::FromText(id, u"Dynamics and expression"),
                                ItemCreateSpec::FromInteger(id, before == 0),
                                ItemCreateSpec::FromInteger(id, before + 1),
                                ItemCreateSpec::FromInteger(id, before + 4)};
        for (const Value& other : others) {
            const std::vector<Value> now = GetValues(item, id);
            // Stops as soon as value i differs, be it through this loop or through a change made
            // for an earlier note. The list is read again each time because it may have become
            // shorter, and i could then lie behind its end.
            if (i >= now.size() || !(now[i] == old[i])) break;
            if (NoteProperties::IsOfNote(id))
                NoteProperties(static_cast<NoteRest&>(item), static_cast<int>(i), nullptr, context)
                    .Set(other);
            else
                item.SetUserProperty(other, context);
        }
    }
}

TEST(ItemProperties, AreStoredCopiedAndUndone) {
    Score score;
    Music& music = score.GetMusic();
    FillScore(music);
    for (int id = 0; id < UserProperty::Count; ++id) {
        const auto getValues = [&](const std::vector<Item*>& items) {
            std::vector<std::vector<Value>> values;
            for (Item* const item : items)
                values.push_back(GetValues(*item, id));
            return values;
        };
        const auto before = getValues(GetItems(music));
        {
            const ScopedEdit edit(music, u"Change");
            // The list is made before the first change. An item that has no bar is passed over, as
            // Change takes its context from the bar.
            for (Item* const item : GetItems(music))
                if (item->GetBar()) Change(*item, id, edit);
        }
        const std::vector<Item*> items = GetItems(music);
        const auto changed = getValues(items);
        // The marks are bits above those that are tried.
        const bool isTried = id != UserProperty::TypeName && id != UserProperty::FurtherMarks &&
                             !UserProperty::IsOfBar(id);
        // Holds in both directions: a property that counts as tried must have changed somewhere,
        // and one that doesn't must be as before. A new property that the values in Change can't
        // alter therefore fails here.
        EXPECT_EQ(changed != before, isTried) << "Nothing sets property " << id;

        ScoreOutMemory file;
        score.WriteDocument(file);
        // Reading the written bytes into a second score shows whether the file holds the value;
        // the first score would still know it.
        ScoreInStream in(file.Finish());
        const Score loaded(in);
        EXPECT_TRUE(getValues(GetItems(loaded.GetMusic())) == changed)
            << "Score files lack property " << id;

        CopiedMusic copied;
        // One entry for each item, in the order of the list, so that the loaded copies can be
        // compared with the changed values place by place.
        for (Item* const item : items) {
            Bar& bar = *item->GetBar();
            copied.entries.emplace_back(Selection(&bar.GetStave(), &bar, item, BitMask192()),
                                        music);
        }
        FileClipboard::Get().Store(copied, score);
        copied = FileClipboard::Get().Load(score, EditContext());
        std::vector<Item*> copies;
        for (const PasteSelection& entry : copied.entries)
            copies.push_back(entry.item.get());
        EXPECT_TRUE(getValues(copies) == changed) << "Copied music lacks property " << id;

        // Takes back the one edit of this pass, so the next property starts from the same score.
        music.GetHistory().Undo();
        EXPECT_TRUE(getValues(GetItems(music)) == before) << "Undo forgets property " << id;
    }
}

} // namespace
