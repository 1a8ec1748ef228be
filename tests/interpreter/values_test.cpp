/*
 * Checks script values in two ways: skRValue directly, for its conversions and for how long it
 * keeps an object alive, and then the built-in methods, arrays and hashes through scripts that Run
 * executes. Counted shows when an object dies, by keeping the number of its living instances in a
 * variable of the test.
 */
#include "support/script_fixture.h"

namespace {

// Counts itself.
class Counted : public VellomarExecutable {
public:
    // The counter belongs to the caller and must outlive the object, whose destructor still writes
    // to it.
    explicit Counted(int& count) : count_(count) { ++count_; }
    ~Counted() override { --count_; }

private:
    int& count_;
};

TEST(ScriptValues, AreReadAsOtherKinds) {
    struct Case {
        skRValue value;
        int integer;
        float real;
        bool boolean;
        WChar character;
        const WChar* text;
    };
    // A text gives the number it begins with, so " -12x" is -12, and is true only as exactly
    // "true". Fractions are cut off towards zero. Floats that are too large stop at the limit:
    // 1e20 becomes 2147483647, and 0xFFFF as a character.
    const Case cases[] = {
        {skRValue(u" -12x"_s), -12, -12, false, u' ', u" -12x"},
        {skRValue(u"true"_s), 0, 0, true, u't', u"true"},
        {skRValue(u"True"_s), 0, 0, false, u'T', u"True"},
        {skRValue(65), 65, 65, true, u'A', u"65"},
        {skRValue(-2.75f), -2, -2.75f, true, static_cast<WChar>(-2), u"-2.75"},
        {skRValue(2.0f), 2, 2, true, 2, u"2"},
        {skRValue(1e20f), 2147483647, 1e20f, true, 0xFFFF, u"100000002004087734272"},
        {skRValue(u't'), 116, 116, true, u't', u"t"},
        {skRValue(u'1'), 49, 49, false, u'1', u"1"},
        {skRValue(true), 1, 1, true, u't', u"true"},
        {skRValue(false), 0, 0, false, u'f', u"false"},
        {NullObject(), 0, 0, false, u' ', u""},
    };
    for (const Case& each : cases) {
        EXPECT_EQ(each.value.ToInteger(), each.integer);
        EXPECT_EQ(each.value.ToFloat(), each.real);
        EXPECT_EQ(each.value.ToBool(), each.boolean);
        EXPECT_EQ(each.value.ToChar(), each.character);
        EXPECT_TRUE(each.value.ToString() == each.text);
    }
}

TEST(ScriptValues, ShareTheirObjects) {
    int count = 0;
    skRValue value(std::make_unique<Counted>(count));
    skRValue self;
    ASSERT_TRUE(value.GetObject()->GetAttribute(u"Self"_s, String(), self));
    // The value is the source, too, so an assignment that let go of the old object first would
    // lose it.
    value = value;
    // Drops one of two holders; self still keeps the object.
    value = 1;
    EXPECT_EQ(count, 1) << "an object that answered itself stays";
    self = skRValue();
    EXPECT_EQ(count, 0);

    auto owned = std::make_unique<Counted>(count);
    // A borrowed value does not own its object. Once the owner is gone it answers null, and reads
    // as false.
    const skRValue borrowed = skRValue::Borrow(owned.get());
    owned.reset();
    EXPECT_EQ(borrowed.GetObject(), nullptr);
    EXPECT_FALSE(borrowed.ToBool());
}

class DataTest : public ScriptTest {};

TEST_F(DataTest, BuiltInMethods) {
    const struct {
        const char* source;
        const char* result;
    } cases[] = {
        {"return Length(1234) & length(\"ab\");", "42"},
        {"return Round(2.5) & Round(-2.5) & RoundUp(2.1) & RoundDown(-2.1) & Round(7);", "3-23-37"},
        {"return Asc(\"\");", "P::Run:0-Method Asc not found\n"},
        {"return Chr(65) & Asc(\"B\");", "A66"},
        {"return (CharAt(\"abc\", 1) = 'b') & (Asc(CharAt(\"abc\", 3)) = 0);", "truetrue"},
        {"return Substring(\"abcdef\", 2) & Substring(\"abcdef\", 2, 2) & Substring(\"abc\", 5);",
         "cdefcd"},
        {"return Substring(\"abc\", 1, -1) & Substring(\"abc\", -1);", "bc"},
        {"return JoinStrings(SplitString(\"a b c\"), \"-\");", "a-b-c"},
        {"return SplitString(\"a,,b,\", \",\").NumChildren;", "4"},
        {"return SplitString(\"a,,b\", \",\", true).NumChildren;", "2"},
        {"return JoinStrings(1, \"-\");", "P::Run:0-Method JoinStrings not found\n"},
        {"return IsObject(null) & isObject(\"\");", "truefalse"},
        {"return null.length(\"abc\");", "3"},
    };
    for (const auto& each : cases)
        EXPECT_EQ(Run(each.source), each.result) << each.source;
}

TEST_F(DataTest, ArraysAndHashes) {
    const struct {
        const char* source;
        const char* result;
    } cases[] = {
        {"a = CreateArray(); b = a[3]; return a.NumChildren;", "4"},
        {"a = CreateArray(); a[1] = \"x\"; t = \"\"; for each e in a { t = t & e & \";\"; } return "
         "t;",
         ";x;"},
        {"h = CreateHash(); x = h[\"k\"]; return (x = null) & h.NumChildren;", "true0"},
        {"h = CreateHash(); x = h.k; return h.NumChildren & h[\"k\"].Label;", "1k"},
        {"a = CreateArray(); a[0] = 5; a[0].in_ = 6; b = CreateArray(); b[0] = a[0]; a[0] = 1; "
         "return b[0] & b[0].in_;",
         "56"},
        {"a = CreateArray(); a[-1] = 5;", "P::Run:0-Setting array member failed\n"},
        {"a = CreateArray(); return a[1000000];", "P::Run:0-Cannot get an array member\n"},
        // Elements outlive the array that they come from, and what stands there later.
        {"e = SplitString(\"a b\")[1]; return e;", "b"},
        {"a = CreateArray(); a[0].x.y = 7; e = a[0].x; a[0] = CreateHash(); return e.y & a[0].x.y;",
         "7"},
        {"a = CreateArray(); a.x = 1; for each e in a { a.x = a; a[0] = a[0].x; } return a.x;",
         "1"},
        {"a = CreateArray(); a.x = 3; while (true) { a = a.x; }", "P::Run:0-Cannot get field x\n"},
        {"a = CreateArray(); while (true) { a[0] = a; }", "P::Run:0-Setting array member failed\n"},
    };
    for (const auto& each : cases)
        EXPECT_EQ(Run(each.source), each.result) << each.source;
}

} // namespace
