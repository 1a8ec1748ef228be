/*
 * Runs script source as a method of one plug-in object and gives back its result as UTF-8 text.
 * The fixture is its own trace callback, so whatever a script traces gathers in one string beside
 * that result. Members that a script reads have to be added before it runs.
 */
#pragma once

#include "interpreter/script_members.h"
#include "interpreter/sk_interpreter.h"
#include "interpreter/sk_rvalue_array.h"

#include "core/logging/exceptions.h"
#include "core/text/text_buffer.h"
#include "core/tree/tree_node.h"

#include <gtest/gtest.h>

#include <string>

// Runs methods of a plug-in "P".
class ScriptTest : public testing::Test, public skTraceCallback {
protected:
    ScriptTest() {
        skInterpreter::SetCurrent(&interpreter);
        interpreter.SetTraceCallback(this);
    }
    // This body runs before the members are destroyed, so the current interpreter is unset while
    // it still exists.
    ~ScriptTest() override { skInterpreter::SetCurrent(nullptr); }

    // Several traces run together without a break: "a" and then "b" give "ab".
    void Trace(const String& text) override { traced += text; }

    // What the method returns, or the error that ended it.
    std::string Run(const String& source, const skRValueArray& arguments = {}) {
        try {
            skRValue result;
            interpreter.RunMethod(u"P::Run"_s, &object, source, arguments, result);
            return Narrow(result.ToString());
        } catch (const Exception& error) {
            return Narrow(error.GetMessage());
        }
    }
    std::string Run(const char* source) { return Run(String::FromUtf8(source)); }

    void AddMember(const String& name, const String& value) {
        object.GetTree().AddChild(name, value);
    }

    static std::string Narrow(const String& text) { return Utf8Buffer(text).Chars(); }

    skInterpreter interpreter;
    ScriptMembers object{u"P"_s, std::make_unique<TreeNode>()};
    String traced;
};
