/*
 * Pins down how a table of pens is edited: what identifier or name a new entry gets, and when an
 * entry may go. Edits that must be reversible are passed a Transaction through their EditContext;
 * Undo then plays that step back.
 */
#include "score/housestyle/style_edits.h"

#include "score/edit_context.h"
#include "score/housestyle/pen_style.h"
#include "score/undo/transaction.h"

#include <gtest/gtest.h>

namespace {

// What the undoing changes is recorded in the returned transaction, so undoing that one is a redo.
std::unique_ptr<Transaction> Undo(Transaction& step) {
    auto redo = std::make_unique<Transaction>(String(u"Undo"));
    step.Undo(EditContext(kFullScore, redo.get()));
    return redo;
}

std::unique_ptr<PenStyle> MakePen(const WChar* id) {
    return std::make_unique<PenStyle>(StyleId(id), u"Pen", 4);
}

TEST(StyleEdits, UsersEntriesGetTheNextNumberAndKeepIt) {
    StyleTable<PenStyle> pens;
    for (const WChar* id : {u"pen.user.0000001", u"pen.user.0000002", u"pen.user.0000005"})
        pens.Add(MakePen(id));

    Transaction step(u"Add");
    const PenStyle* const added =
        AddStyle(pens, MakePen(u"pen.stem"), NewStyleId::Derive, EditContext(kFullScore, &step));
    // The next number follows the highest one in the table, 5, and leaves the gap at 3 and 4
    // unfilled.
    const StyleId id(u"pen.stem.user.0000006");
    ASSERT_TRUE(added);
    EXPECT_EQ(added->GetId().Text(), id.Text());

    const auto redo = Undo(step);
    EXPECT_FALSE(pens.Find(id));
    Undo(*redo);
    EXPECT_EQ(pens.Find(id), added);
}

TEST(StyleEdits, ChangesKeepTheIdentifierAndAreUndone) {
    StyleTable<PenStyle> pens;
    PenStyle& pen = *pens.Add(MakePen(u"pen.stem"));
    PenStyle thick = pen;
    thick.Width = 9;
    // The new values carry no identifier, yet the pen must still be found as pen.stem.
    thick.SetId(StyleId());
    Transaction step(u"Change");
    ChangeStyle(pens, pen, thick, EditContext(kFullScore, &step));
    EXPECT_EQ(pen.Width, 9);
    EXPECT_EQ(pens.Find(StyleIds::PenStem), &pen);
    Undo(step);
    EXPECT_EQ(pen.Width, 4);
}

TEST(StyleEdits, EntriesInUseStay) {
    StyleTable<PenStyle> pens;
    PenStyle& pen = *pens.Add(MakePen(u"pen.user.0000001"));
    const EditContext edit;
    pen.AddUse();
    EXPECT_FALSE(DeleteStyle(pens, pen, edit));
    pen.DropUse();
    EXPECT_TRUE(DeleteStyle(pens, pen, edit));
    EXPECT_TRUE(pens.IsEmpty());
}

TEST(StyleTable, NamesAreMadeUnique) {
    StyleTable<PenStyle> pens;
    for (const WChar* id : {u"a", u"b", u"c"}) {
        PenStyle& pen = *pens.Add(MakePen(id));
        pens.MakeNameUnique(pen);
    }
    EXPECT_EQ(pens.At(0).GetName(), u"Pen"_s);
    // The first pen keeps the bare name, and the third is numbered 3.
    EXPECT_EQ(pens.At(2).GetName(), u"Pen (3)"_s);
}

} // namespace
