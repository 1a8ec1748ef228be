/*
 * Holds the functions that scripts can call without an object of their own for them. Two tables
 * map names to functions with the least and greatest number of arguments, and both tables share
 * some of the functions. A function puts its answer in the result and returns true, while false
 * means that the call was not handled. Because the table checks the number of arguments first, the
 * functions read their required ones without asking.
 */
#include "interpreter/built_in_methods.h"

#include "core/text/text_functions.h"
#include "core/tree/tree_node.h"
#include "interpreter/sk_executable.h"
#include "interpreter/sk_interpreter.h"
#include "interpreter/sk_method_table.h"
#include "interpreter/tree_node_executable.h"

#include <cmath>

namespace {

using Arguments = skRValueArray;

using MethodTable = skMethodTable<>;
constexpr int kAnyNumber = MethodTable::kAnyNumber;

bool TraceText(const Arguments& arguments, skRValue&) {
    // Without a current interpreter the text is dropped, but the call still counts as handled.
    // With no arguments an empty line is traced.
    if (const skInterpreter* interpreter = skInterpreter::GetCurrent())
        interpreter->Trace((arguments.Count() ? arguments[0].ToString() : String()) + u'\n');
    return true;
}

bool IsObject(const Arguments& arguments, skRValue& result) {
    result = arguments[0].IsObject();
    return true;
}

bool Length(const Arguments& arguments, skRValue& result) {
    result = arguments[0].ToString().Length();
    return true;
}

bool CharAt(const Arguments& arguments, skRValue& result) {
    result = arguments[0].ToString().At(static_cast<uint16_t>(arguments[1].ToInteger()));
    return true;
}

// Turns one of the rounding functions below into a script method. Integers pass through unchanged
// and never take the way through floating point.
template <double (*Rounded)(double)>
bool RoundBy(const Arguments& arguments, skRValue& result) {
    const skRValue& value = arguments[0];
    result = value.GetKind() == skRValue::kInteger ? value.ToInteger()
                                                   : TruncateReal(Rounded(value.ToFloat()));
    return true;
}

// Halves go up, not away from zero: 2.5 gives 3 and -2.5 gives -2, where std::round would give -3.
double RoundedHalfUp(double value) {
    return std::floor(value + 0.5);
}

// Up means towards the greater number, so -2.5 becomes -2.
double RoundedUp(double value) {
    return std::ceil(value);
}

// Down means towards the smaller number, so -2.5 becomes -3.
double RoundedDown(double value) {
    return std::floor(value);
}

bool Chr(const Arguments& arguments, skRValue& result) {
    result = String(static_cast<WChar>(arguments[0].ToInteger()));
    return true;
}

bool Asc(const Arguments& arguments, skRValue& result) {
    const String text = arguments[0].ToString();
    // There is no first character to give a code for, so the call is answered as not handled.
    if (text.IsEmpty()) return false;
    result = static_cast<int32_t>(text.At(0));
    return true;
}

// Makes an empty tree that the result owns; the flag alone tells a hash from an array. Arguments
// are ignored, which is why the table accepts any number of them.
template <bool IsHash>
bool CreateData(const Arguments&, skRValue& result) {
    result = skRValue(std::make_unique<TreeNodeExecutable>(std::make_unique<TreeNode>(), IsHash));
    return true;
}

bool User(const Arguments& arguments, skRValue&) {
    skInterpreter::GetCurrent()->ShowMessage(arguments[0].ToString());
    return true;
}

bool Substring(const Arguments& arguments, skRValue& result) {
    // The cast makes a negative number very large: -1 becomes 4294967295.
    const auto unsignedAt = [&](int index) {
        return static_cast<unsigned>(arguments[index].ToInteger());
    };
    const String text = arguments[0].ToString();
    result =
        arguments.Count() > 2 ? text.Mid(unsignedAt(1), unsignedAt(2)) : text.Mid(unsignedAt(1));
    return true;
}

bool SplitString(const Arguments& arguments, skRValue& result) {
    // A single space separates unless the script names other separators. The optional third
    // argument is handed to SplitText as a flag, false when left out.
    const String separators = arguments.Count() > 1 ? arguments[1].ToString() : u" "_s;
    StringList parts;
    SplitText(arguments[0].ToString(), separators, parts,
              arguments.Count() > 2 && arguments[2].ToBool());
    // The parts become children without labels, in their order, so the script gets the same kind
    // of object as from CreateArray.
    auto array = std::make_unique<TreeNode>();
    for (const String& part : parts)
        array->AddChild(String(), part);
    result = skRValue(std::make_unique<TreeNodeExecutable>(std::move(array), false));
    return true;
}

bool JoinStrings(const Arguments& arguments, skRValue& result) {
    skExecutable* const object = arguments[0].GetObject();
    const std::unique_ptr<skExecutableIterator> elements =
        object ? object->CreateIterator() : nullptr;
    // Plain values and objects that can't be walked both end here, as not handled.
    if (!elements) return false;
    const String separator = arguments[1].ToString();
    String joined;
    skRValue element;
    // The separator goes in front of every element but the first: a, b and c with "-" give
    // "a-b-c". An object without elements gives an empty text.
    for (bool isFirst = true; elements->Next(element); isFirst = false) {
        if (!isFirst) joined += separator;
        joined += element.ToString();
    }
    result = std::move(joined);
    return true;
}

} // namespace

bool CallCommonMethod(const String& name, const skRValueArray& arguments, skRValue& result) {
    // Built at the first call and kept from then on. Names are spelled differently here than in
    // the other table: "trace" here, "Trace" there.
    static const MethodTable kMethods = {
        {u"trace", {0, kAnyNumber, TraceText}},
        {u"isObject", {1, 1, IsObject}},
        {u"length", {1, 1, Length}},
        {u"charAt", {2, 2, CharAt}},
    };
    return kMethods.Call(name, arguments, result);
}

bool CallBuiltInMethod(const String& name, const skRValueArray& arguments, skRValue& result) {
    // The numbers are the fewest and the most arguments: Substring takes two or three, since its
    // length may be left out.
    static const MethodTable kMethods = {
        {u"Trace", {0, kAnyNumber, TraceText}},
        {u"Length", {1, 1, Length}},
        {u"Round", {1, 1, RoundBy<RoundedHalfUp>}},
        {u"RoundUp", {1, 1, RoundBy<RoundedUp>}},
        {u"RoundDown", {1, 1, RoundBy<RoundedDown>}},
        {u"Chr", {1, 1, Chr}},
        {u"Asc", {1, 1, Asc}},
        {u"CharAt", {2, 2, CharAt}},
        {u"IsObject", {1, 1, IsObject}},
        {u"CreateArray", {0, kAnyNumber, CreateData<false>}},
        {u"CreateHash", {0, kAnyNumber, CreateData<true>}},
        {u"User", {1, 1, User}},
        {u"Substring", {2, 3, Substring}},
        {u"SplitString", {1, kAnyNumber, SplitString}},
        {u"JoinStrings", {2, 2, JoinStrings}},
    };
    return kMethods.Call(name, arguments, result);
}
