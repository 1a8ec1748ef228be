/*
 * Checks the order, ownership and edge cases of the lists, arrays and hash table. Elements count
 * themselves in g_alive, which tells a container that deletes from one that only lets go, and a
 * walk is turned into a string of keys for comparison. The counter is shared, so each test that
 * uses it has to leave it at zero for the next.
 */
#include "core/containers/containers.h"

#include <gtest/gtest.h>

#include "core/text/text.h"

namespace {

int g_alive = 0;

struct Counted : IListElement {
    explicit Counted(int key = 0) : key(key) { ++g_alive; }
    // Written out because the implicit copy constructor would not count, and the destructor would
    // then bring the counter below zero.
    Counted(const Counted& other) : IListElement(other), key(other.key) { ++g_alive; }
    ~Counted() override { --g_alive; }
    int GetSortKey() const { return key; }
    int key;
};

// Keys are joined without a gap, so they must be single digits for the result to be readable and
// for a place in it to match a place in the list.
template <typename List>
String Keys(const List& list) {
    String keys;
    for (const Counted* each : list)
        keys += String(each->key);
    return keys;
}

TEST(ListTest, KeepsAndDeletesAsItsOperationsSay) {
    TOwnedList<Counted> list;
    Counted* const three = new Counted(3);
    for (const int key : {5, 1, 3, 4})
        list.InsertSorted(key == 3 ? three : new Counted(key));
    // With an equal key it lands behind the earlier one: places count from zero, with three at 1
    // and this at 2.
    Counted* const laterThree = new Counted(3);
    list.InsertSorted(laterThree);
    EXPECT_EQ(Keys(list), u"13345"_s);
    EXPECT_EQ(list.At(2), laterThree);
    EXPECT_EQ(list.At(5), nullptr);
    EXPECT_EQ(list.IndexOf(three), 1);
    Counted outside;
    // IndexOf gives 0 for a stranger too, just as for the first element. Only FindIndex tells them
    // apart.
    EXPECT_EQ(list.IndexOf(&outside), 0);
    EXPECT_EQ(list.FindIndex(&outside), -1);
    // RemoveValue hands the element back without deleting it: five elements and outside are still
    // alive, so the caller has to delete it.
    list.RemoveValue(three);
    EXPECT_EQ(g_alive, 6);
    delete three;
    // These delete what they take out, and a place beyond the end is ignored. Left are 4, 5 and
    // outside.
    list.Remove(laterThree);
    list.RemoveAt(0);
    list.RemoveAt(7);
    EXPECT_EQ(g_alive, 3);
    // The walk must have moved on from an element before its deletion.
    for (Counted* each : list)
        list.Remove(each);
    EXPECT_EQ(list.Count(), 0);
    EXPECT_EQ(g_alive, 1);
    // Left to the list's destructor, which runs after outside is gone.
    list.Append(new Counted);
}

TEST(ListTest, FindsPlacesAfterChanges) {
    TList<Counted> list;
    // The list doesn't own its elements, so they may live on the stack and one object may be in it
    // twice.
    Counted objects[] = {Counted(0), Counted(1), Counted(2), Counted(3), Counted(4)};
    for (Counted& each : objects)
        list.Append(&each);
    // Asked before the changes, so that a place remembered from this call would be out of date
    // below.
    EXPECT_EQ(list.At(3), &objects[3]);
    list.InsertAt(1, &objects[4]);
    list.Prepend(&objects[2]);
    EXPECT_EQ(Keys(list), u"2041234"_s);
    for (int i = 0; i < 7; ++i)
        EXPECT_EQ(list.At(i)->key, Keys(list).At(i) - u'0');
    list.Append(nullptr);
    list.Append(&objects[0]);
    EXPECT_EQ(Keys(list), u"2041234"_s) << "a null entry ends a walk";
}

TEST(ArrayTest, KeepsAndDeletesAsItsOperationsSay) {
    {
        OwnedArray<Counted> array;
        // Halved indexes put each new element near the middle: 0, then 10, 120, 1320 and so on up
        // to 1356420.
        for (int i = 0; i < 7; ++i)
            array.InsertAt(i / 2, new Counted(i));
        EXPECT_EQ(Keys(array), u"1356420"_s);
        Counted* const kept = array[0];
        array.Remove(kept);
        EXPECT_EQ(g_alive, 7);
        // No longer in the array, so Delete must leave it alone. DeleteAt then deletes key 3.
        array.Delete(kept);
        array.DeleteAt(0);
        EXPECT_EQ(g_alive, 6);
        EXPECT_EQ(array.At(5), nullptr);
        EXPECT_EQ(array.Find(kept), -1);
        delete kept;
    }
    EXPECT_EQ(g_alive, 0);
}

TEST(IntrusiveListTest, ElementsLeaveTheirList) {
    TOwnedIList<Counted> list;
    TOwnedIList<Counted> other;
    // A place past the end means appending, so 0 to 3 line up and 4 goes to place 1.
    for (int i = 0; i < 5; ++i)
        list.InsertAt(new Counted(i), i == 4 ? 1 : 99);
    EXPECT_EQ(Keys(list), u"04123"_s);
    other.Append(new Counted(9));
    Counted* const moved = list.At(2);
    // An element is in one list at a time: appending it here takes it out of the other.
    other.Append(moved);
    // For an element that isn't there the result is the count, 4, and not 0 or -1.
    EXPECT_EQ(list.IndexOf(moved), 4);
    list.Detach(moved);
    list.Append(nullptr);
    EXPECT_EQ(Keys(other), u"91"_s);
    // The destructor unlinks the element, so the list holds no dangling pointer.
    delete other.First();
    EXPECT_EQ(Keys(other), u"1"_s);
    // The contents are replaced, not extended: key 1, which was here, is deleted.
    other.TakeAll(list);
    EXPECT_EQ(Keys(other), u"0423"_s);
    EXPECT_EQ(list.Count(), 0);
    for (Counted* each : other) {
        if (each->key % 4 == 0) other.Delete(each);
    }
    EXPECT_EQ(Keys(other), u"23"_s);
    EXPECT_EQ(g_alive, 2);
}

TEST(ValueListTest, HoldsValues) {
    StringList lines = {u"b", u"c", u"a"};
    StringList copy = lines;
    copy.Sort();
    copy.InsertAt(1, u"x");
    copy.RemoveAt(0);
    EXPECT_EQ(copy, (StringList{u"x", u"b", u"c"}));
    EXPECT_FALSE(copy == lines);
    EXPECT_EQ(lines.Find(u"a"), 2);
    EXPECT_EQ(lines.Find(u"x"), -1);
    // The value comes from the list itself and must still be right if the list grows while
    // appending.
    copy.Append(copy[0]);
    EXPECT_EQ(copy.Last(), u"x"_s);

    TVArray<int> array(3);
    for (int i = 0; i < 3; ++i)
        array[i] = i + 1;
    TVArray<int> longer = array;
    longer.Resize(4);
    array.Reverse();
    // The copy kept its 3 although the original was reversed, and the added element is 0.
    EXPECT_EQ(longer[2] * 10 + longer[3], 30);
    EXPECT_EQ(array[0], 3);
}

// What is drawn depends on the order that equal values are left in: here the values of each eight.
TEST(ValueListTest, SortLeavesTheKnownOrderOfTies) {
    const int expected[] = {0,  3,  2,  1,  4,  7,  6,  5,  8,  11, 10, 9,  12, 15,
                            14, 13, 16, 19, 22, 17, 20, 23, 18, 21, 24, 27, 26, 25,
                            28, 31, 30, 29, 32, 35, 34, 33, 36, 39, 38, 37};
    int values[40];
    // 11 and 40 have no common factor, so each value from 0 to 39 comes up once. The first eight
    // values arrive as 0 4 1 5 2 6 3 7, and a stable sort would leave them so.
    for (int i = 0; i < 40; ++i)
        values[i] = i * 11 % 40;
    // The comparison tells whether a belongs behind b, and all values of one eight are equal to
    // it.
    ValueArraySort(values, 40, [](int a, int b) { return a / 8 > b / 8; });
    for (int i = 0; i < 40; ++i)
        EXPECT_EQ(values[i], expected[i]) << i;
}

TEST(HashTableTest, WalksByBucketThenByInsertion) {
    TVHashTable<short, float> table(50);
    for (const short key : {45, -1, 95, 3})
        table.Set(key, key * 2.f);
    // A new value for a known key leaves its place in the walk. 45 and 95 share a bucket of 50, as
    // does -1 taken as 4294967295, so these three follow in the order they were added.
    table.Set(45, 7);
    String walk;
    for (const auto& entry : table)
        walk += String(entry.key) + u' ';
    EXPECT_EQ(walk, u"3 45 -1 95 "_s);
    EXPECT_EQ(table.Get(45), 7);
    EXPECT_EQ(table.Get(46), 0);
    EXPECT_TRUE(table.Remove(-1));
    EXPECT_FALSE(table.Remove(-1));
    EXPECT_EQ(table.Count(), 3);

    TVHashTable<String, int> names(50);
    names.Set(u"MAP", 1);
    names.Set(u"MB1", 2); // the same hash
    // Keys are compared in full, so the second entry doesn't overwrite the first.
    EXPECT_EQ(names.Get(u"MAP"), 1);
}

} // namespace
