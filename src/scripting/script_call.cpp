/*
 * Writes out the values of the innermost ScriptCall. Its constructors set either value_ or
 * arguments_, so without value_ there are arguments to read.
 */
#include "scripting/script_call.h"

#include "interpreter/sk_rvalue_array.h"

const ScriptCall* ScriptCall::current_ = nullptr;

String ScriptCall::DescribeValues() {
    if (!current_) return {};
    if (current_->value_) return u" = " + current_->value_->ToString();
    String values;
    for (int i = 0; i < current_->arguments_->Count(); ++i)
        values += (i ? u", "_s : String()) + (*current_->arguments_)[i].ToString();
    return u'(' + values + u')';
}
