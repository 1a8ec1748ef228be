/*
 * Checks that a list of listeners stays usable while it is telling them, even when one of them
 * removes and destroys another, adds one or destroys the list.
 */
#include "core/containers/listener_list.h"

#include <gtest/gtest.h>

#include <functional>
#include <string>

namespace {

struct Listener {
    std::function<void()> onTold;
};

TEST(ListenerList, ListenersAndTheListMayGoWhileTheyAreTold) {
    std::string told;
    auto list = std::make_unique<ListenerList<Listener>>();
    Listener late{[&] { told += 'l'; }};
    auto second = std::make_unique<Listener>([&] { told += '2'; });
    // Drops the second listener before its turn and adds late, which has to wait for the next
    // round: first "13", then "13l".
    Listener first{[&] {
        told += '1';
        if (!second) return;
        list->Remove(*second);
        second.reset();
        list->Add(late);
    }};
    Listener third{[&] { told += '3'; }};
    for (Listener* each : {&first, second.get(), &third})
        list->Add(*each);
    const auto tell = [&] { list->TellAll([](Listener& each) { each.onTold(); }); };
    tell();
    EXPECT_EQ(told, "13");
    tell();
    EXPECT_EQ(told, "1313l");

    // Destroys the list during its own round, so late, next in line, is not told.
    third.onTold = [&] { list.reset(); };
    tell();
    EXPECT_EQ(told, "1313l1");
}

} // namespace
