/*
 * Checks that a TransactionStack over its action limit gives up whole steps, beginning with the
 * oldest.
 */
#include "score/undo/transaction.h"

#include "score/undo/action.h"

#include <gtest/gtest.h>

namespace {

class NoAction : public Action {
public:
    NoAction() : Action(Kind::Changed) {}
    void Undo(const EditContext&) override {}
};

TEST(TransactionStack, DropsWholeStepsFromTheOldestOn) {
    constexpr uint32_t limit = 10;
    TransactionStack stack;
    const auto makeStep = [&](const WChar* name, int actions) {
        auto step = std::make_unique<Transaction>(name);
        for (int i = 0; i < actions; ++i)
            step->AddAction(std::make_unique<NoAction>());
        stack.Push(std::move(step), limit);
    };
    // 4 + 3 + 2 = 9 actions fit the limit of 10; the fourth step makes 11, so "first" goes
    // entirely.
    makeStep(u"first", 4);
    makeStep(u"second", 3);
    makeStep(u"third", 2);
    EXPECT_EQ(stack.GetCount(), 3);
    makeStep(u"fourth", 2);
    EXPECT_EQ(stack.GetCount(), 3);
    // Steps are counted from the newest, so index 2 is the oldest.
    EXPECT_TRUE(stack.GetStep(2).GetName() == u"second");
}

} // namespace
