#pragma once

#include "interpreter/sk_rvalue.h"

class skRValueArray;

// What a script asks of the program at the moment; messages about its mistakes tell it.
class ScriptCall {
public:
    explicit ScriptCall(const skRValueArray& arguments) : outer_(current_), arguments_(&arguments) {
        current_ = this;
    }
    // Sets an attribute.
    explicit ScriptCall(const skRValue& value) : outer_(current_), value_(&value) {
        current_ = this;
    }
    ~ScriptCall() { current_ = outer_; }
    ScriptCall(const ScriptCall&) = delete;
    ScriptCall& operator=(const ScriptCall&) = delete;

    // "(0, 300, 256)" or " = 300"; empty outside calls.
    static String DescribeValues();

private:
    static const ScriptCall* current_;

    const ScriptCall* const outer_;
    const skRValueArray* const arguments_ = nullptr;
    const skRValue* const value_ = nullptr;
};
