/*
 * Runs short scripts and compares what they return, as text. A script that fails does not throw
 * into the test: Run answers the error message, which begins with the method's name and a line
 * counted from 0. Most tests are tables whose rows run in turn on one fixture, so data items and
 * globals set beforehand serve all rows. Where the exception itself matters, a test calls
 * RunMethod and catches it.
 */
#include "support/script_fixture.h"

#include "interpreter/sk_runtime_exception.h"

namespace {

struct Case {
    const char* source;
    const char* result;
};

class LanguageTest : public ScriptTest {
protected:
    // Takes the table by reference to an array, so the compiler counts the rows of a braced list.
    template <size_t Count>
    void Check(const Case (&cases)[Count]) {
        for (const Case& each : cases)
            EXPECT_EQ(Run(each.source), each.result) << each.source;
    }
};

TEST_F(LanguageTest, WorksOutExpressions) {
    AddMember(u"item"_s, u"5"_s);
    interpreter.SetGlobal(u"Quarter"_s, 256);
    // Arithmetic goes from left to right without precedence: 1 + 2 * 3 is 9. The left operand
    // decides how a comparison is made: "01" = 1 compares texts and is false, 1 = "01" compares
    // numbers and is true. A character counts by its code, so '7' + 1 is 55 + 1, while the text
    // "7" is the number 7. The right side of "and" is not looked up after false, or missing would
    // be an error.
    Check({
        {"return 1 + 2 * 3;", "9"},
        {"return 1 + 2 lt 4;", "true"},
        {"return -7 / 2;", "-3"},
        {"return -7 % 2;", "-1"},
        {"return 7.0 / 2;", "3.5"},
        {"return 7.9 % 2;", "1"},
        {"return '7' + 1;", "56"},
        {"return \"7\" + 1;", "8"},
        {"return \"7\" & 1 # '2';", "712"},
        {"return (\"01\" = 1) & (1 = \"01\");", "falsetrue"},
        {"return (1 = 1.0) & (\"1.0\" = 1);", "truefalse"},
        {"return not true or 1 and 1;", "true"},
        {"return not 1 = 1;", "false"},
        {"return 2 < = 2 & (3 ! = 3);", "truefalse"},
        {"return false and missing;", "false"},
        {"return -2147483647 - 1 / -1;", "-2147483648"},
        {"return (-2147483647 - 1) % -1;", "0"},
        {"return 2147483647 + 1;", "-2147483648"},
        {"return .5;", "P::Run:0:Parse error near \"\"\nA value is missing before \".\".\n"},
        {"return 1.5e1 & 7.;", "157"},
        {"return 'a' & 'ab' & '' & '\\'' & \"\\n\";", "aab'\n"},
        {"return Quarter + item;", "261"},
        {"return self = Self;", "true"},
        {"return null = null;", "true"},
        {"return 1 / 0;", "P::Run:0-Divide by zero error"},
        {"return 1.5 / 0;", "P::Run:0-Divide by zero error"},
        {"t = 'ever'; while (true) { t = t & t; }", "P::Run:0-A text has become too long\n"},
    });
}

TEST_F(LanguageTest, RunsStatements) {
    // A for loop stops before its end value, and its count ignores changes to the variable: 0 to 3
    // gives "012" although the body sets i to 7. From 5 to 1 by -2 it takes 5 and 3. Near the
    // largest integer it must end after one pass instead of overflowing. A switch takes the first
    // case that matches, and without a return the last call's value is the result.
    Check({
        {"t = \"\"; for i = 0 to 3 { t = t & i; i = 7; } return t;", "012"},
        {"t = \"\"; for i = 5 to 1 step -2 { t = t & i; } return t;", "53"},
        {"t = 0; for i = 2147483646 to 2147483647 step 5 { t = t + 1; } return t;", "1"},
        {"for i = 5 to 5 step 0 { return 1; } return 2;", "2"},
        {"for i = 5 to 1 { ; }",
         "P::Run:0-End value is not greater than the start value in a for statement\n"},
        {"x = 3; while (x > 0) { x = x - 1; if (x = 1) { return \"one\"; } else { ; } }", "one"},
        {"switch (1) { case (\"1\") { return \"a\"; } case (1) { return \"b\"; } }", "a"},
        {"switch (2) { case (1) { ; } default { return \"d\"; } }", "d"},
        {"n = \"count\"; @n = 5; return count & @n;", "55"},
        {"Length(\"four\");", "4"},
        {"Trace(1);", ""},
        {"(a, b) { return a & b; }", "P::Run:0-Field a  not found\n"},
        {"return x.y;", "P::Run:0-Field x  not found\n"},
        {"x = 1; return x.y;", "P::Run:0-Cannot get field y  from a non-object\n"},
        {"x = 1; x.Go();", "P::Run:0-Cannot call Method Go on a non-object\n"},
        {"return null.Self;", "P::Run:0-Cannot get field Self\n"},
        {"\n\nNoSuch(1);", "P::Run:2-Method NoSuch not found\n"},
        {";\n;\nx = 1 / 0;", "P::Run:2-Divide by zero error"},
        {"Interpreter.tracing = 1; return Interpreter.tracing;",
         "P::Run:0-Cannot get field tracing\n"},
    });
    // The third argument has no parameter and is ignored.
    EXPECT_EQ(Run(u"(a, b) { return a & b; }"_s, {skRValue(1), skRValue(2), skRValue(3)}), "12");
}

TEST_F(LanguageTest, TellsWhereATextStopsMakingSenseAndWhatIsMissing) {
    const struct {
        const char* source;
        const char* place;
        const char* explanation;
    } cases[] = {
        {"x = ;", "0: near \"\"", "A value is missing before \";\"."},
        {"x = 1\ny = 2;", "1: near \"y\"", "\";\" is missing before \"y\"."},
        {"if (1) { ; }\nelse if (2) { ; }", "1: near \"if\"", "\"{\" is missing before \"if\"."},
        {"if (1) { }", "0: near \"\"", "A statement is missing before \"}\"."},
        {"if (1 == 1) { ; }", "0: near \"\"", "Values are compared with a single \"=\"."},
        {"for i = 0 5 { ; }", "0: near \"5\"", "\"to\" is missing before \"5\"."},
        {"Trace(\"a);", "0: near \"\"", "A quotation mark is missing."},
        {"x = a[1][2];", "0: near \"\"",
         "A name takes one index: keep the element, and take the next index of that."},
        {"return;", "0: near \"\"", "A value is missing before \";\"."},
        {"x;", "0: near \"\"", "\"=\" is missing before \";\"."},
        {"a@b = 1;", "0: near \"@b\"", "\"=\" is missing before \"@b\"."},
        {"", "0: near \"\"", "A statement is missing before the end."},
        {"f(1,);", "0: near \"\"", "A value is missing before \")\"."},
        {"(a) { ; } ;", "0: near \"\"", "Nothing may follow the last \"}\" of a method."},
    };
    for (const auto& each : cases) {
        std::string expected = std::string("P::Run:") + each.place + '\n' + each.explanation + '\n';
        // The first ": " follows the line number, as "P::Run:" has no blank after its colons. So
        // "P::Run:0: near" becomes "P::Run:0:Parse error near".
        expected.replace(expected.find(": "), 2, ":Parse error ");
        EXPECT_EQ(Run(each.source), expected) << each.source;
    }
    // An argument may be left out before a comma, though not after the last one.
    EXPECT_EQ(Run("return Length(, \"ab\"); /* two **/ // and a line"), "2");
}

TEST_F(LanguageTest, AssignsToDataItemsFirst) {
    AddMember(u"x"_s, u"1"_s);
    EXPECT_EQ(Run("x = 2; y = 3; return x & y;"), "23");
    EXPECT_EQ(object.GetTree().GetInt(u"x"), 2);
    // Still one child: y is no data item, so it became a variable of the run.
    EXPECT_EQ(object.GetTree().ChildCount(), 1);
    EXPECT_EQ(Run("y:q = 1;"), "P::Run:0-Setting attribute q on y failed\n");
    EXPECT_EQ(Run("return self:q;"), "P::Run:0-Cannot get attribute q\n");
}

TEST_F(LanguageTest, AppendsToLongTexts) {
    AddMember(u"own"_s, u"1"_s);
    // Guards appending in place: in t & t the text that grows is also the one being read, and a
    // number must turn into text first. The long row makes 20000 pieces of 40 characters.
    Check({
        {"t = \"a\"; t = t & t & 1; return t;", "aa1"},
        {"own = own & 2; return own;", "12"},
        {"t = 1; t = t & 2; return t + 1;", "13"},
        // Slow when each piece copies what was there before.
        {"t = \"\"; for i = 0 to 20000 { t = t & \"a line of forty characters, as in lists.\"; } "
         "return Length(t);",
         "800000"},
    });
}

TEST_F(LanguageTest, KnowsWhereTheFailingStatementBegins) {
    // Answers -1 when nothing is thrown, which no real line can equal.
    const auto lineOf = [&](const char16_t* source) {
        skRValue result;
        try {
            interpreter.RunMethod(u"P::Run"_s, &object, source, {}, result);
        } catch (const skRuntimeException& error) {
            return error.GetLine();
        }
        return -1;
    };
    EXPECT_EQ(lineOf(u"(){\n;\n\n// why\nx = 1 / 0;\n}"), 4);
    EXPECT_EQ(lineOf(u"(){\n; x = 1 / 0;\n}"), 1);
}

TEST_F(LanguageTest, TracesCalls) {
    Run("Interpreter.tracing = true;\n\nSubstring(\"a\", 0);");
    EXPECT_EQ(Narrow(traced), "P::Run:2: Substring()\n");
}

TEST_F(LanguageTest, NamesTheInnerMethodInErrors) {
    AddMember(u"Inner"_s, u"(){\n;\n;\nx = 1 / 0;\n}"_s);
    EXPECT_EQ(Run(";\nInner();"), "P::Inner:3-Divide by zero error");
    // After the inner method has failed, the next run must go by its own name again.
    EXPECT_EQ(Run("return 1 / 0;"), "P::Run:0-Divide by zero error");
}

TEST_F(LanguageTest, EndsBeforeTheStackDoes) {
    AddMember(u"Again"_s, u"return 1 + Again();"_s);
    EXPECT_EQ(Run("return Again();"), "P::Again:0-Too many nested calls\n");
    AddMember(u"Down"_s, u"(n) { if (n > 0) { return 1 + Down(n - 1); } return 0; }"_s);
    EXPECT_EQ(Run("return Down(200);"), "200");

    const auto repeated = [](const char* text, int count) {
        std::string all;
        for (int i = 0; i < count; ++i)
            all += text;
        return all;
    };
    const auto nested = [&](const char* open, const char* close, int count) {
        return Run(
            ("return " + repeated(open, count) + "1" + repeated(close, count) + ";").c_str());
    };
    // A long chain of operators is not deep, so 50000 of them pass, while brackets and signs count
    // as nesting and are refused before they use up the stack.
    EXPECT_EQ(Run(("return Length(\"\"" + repeated(" & 1", 50000) + ");").c_str()), "50000");
    EXPECT_EQ(nested("(", ")", 900), "1");
    EXPECT_EQ(nested("Length(", ")", 900), "1");
    const std::string tooDeep = "P::Run:0:Parse error near \"\"\n"
                                "Too many brackets or blocks stand inside each other.\n";
    EXPECT_EQ(nested("(", ")", 2000), tooDeep);
    EXPECT_EQ(nested("- ", "", 50000), tooDeep);
}

// Stops a run after some statements.
class Stopper : public skStatementStepper {
public:
    int left = 1000;

    bool StepStatement(const String&, int, skExecutable*, const skLocals&, skNodeKind) override {
        // Lets 1000 statements pass and refuses from then on. EnterBlock looks at the same count
        // without using it up.
        return left-- > 0;
    }
    bool EnterBlock(const String&, int, skExecutable*, const skLocals&) override {
        return left > 0;
    }
};

TEST_F(LanguageTest, StopsEndlessRuns) {
    Stopper stopper;
    interpreter.SetStatementStepper(&stopper);
    AddMember(u"Loop"_s, u"while (true) { ; }"_s);
    EXPECT_EQ(Run("while (true) { Loop(); }"), "");
    // The stopper is a local variable and the interpreter belongs to the fixture, which outlives
    // it, so it must be taken out before the test ends.
    interpreter.SetStatementStepper(nullptr);
    EXPECT_EQ(Run("return 1;"), "1");
}

} // namespace
