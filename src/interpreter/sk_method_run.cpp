/*
 * Walks the parse tree of a method and carries it out node by node. Run puts the arguments into
 * the locals and hands the body to RunBlock; RunStatement picks the work for each statement, and a
 * true answer climbs through blocks and loops until the run is over. Values come from Evaluate,
 * which is entered again for operands, indexes and arguments. A plain name is sought in the
 * locals, then among the attributes of self, then in the globals of the shared context. Failures
 * leave through RaiseError, which doesn't return, so code behind such a check can rely on it.
 */
#include "interpreter/sk_method_run.h"

#include "interpreter/sk_executable.h"
#include "interpreter/sk_rvalue_array.h"

#include <algorithm>

namespace {

// Passed where a call wants a name or a qualifier and the script gave none.
constexpr String kNone;
constexpr int kLongestText = 1 << 26; // units: loops without end would fill the memory

// GreaterOrEqual is the default branch, so callers must have dealt with Equal, NotEqual and the
// operators that aren't comparisons before they come here.
template <typename Value>
bool Compare(skOperator operation, Value left, Value right) {
    switch (operation) {
    case skOperator::Less:
        return left < right;
    case skOperator::Greater:
        return left > right;
    case skOperator::LessOrEqual:
        return left <= right;
    default:
        return left >= right;
    }
}

// The variable to which `text = text & more` appends; null for other assignments.
const skNamePart* FindAppendedName(const skAssignNode& node) {
    // A lone name without call, index, qualifier, "@" or special word: its slot alone then tells
    // which variable is meant.
    const auto plainName = [](const skNode& each) -> const skNamePart* {
        if (each.kind != skNodeKind::Reference) return nullptr;
        const auto& reference = static_cast<const skReference&>(each);
        const skNamePart& part = reference.parts.front();
        const bool isPlain = reference.parts.size() == 1 && reference.qualifier.IsEmpty() &&
                             !part.arguments && !part.index && part.name.word == skName::kPlain;
        return isPlain ? &part : nullptr;
    };
    if (node.value->kind != skNodeKind::Chain) return nullptr;
    const auto& chain = static_cast<const skChainNode&>(*node.value);
    const skNamePart* const target = plainName(*node.target);
    const skNamePart* const first = plainName(*chain.first);
    // Two names without a slot are both -1 and match whatever their text; Append then drops them,
    // as FindWritten gives null for a negative slot.
    if (!target || !first || target->name.slot != first->name.slot) return nullptr;
    // The steps apply from the left to all that came before, so a single other operator among them
    // means that the old text isn't merely extended.
    const bool joinsTexts = std::ranges::all_of(chain.steps, [](const skChainNode::Step& step) {
        return step.operation == skOperator::Concatenate;
    });
    return joinsTexts ? target : nullptr;
}

} // namespace

skMethodRun::skMethodRun(skInterpreterContext& context, const skMethodNode& method,
                         skExecutable* self, skRValue& result)
    : context_(context), method_(method), self_(self), result_(result), locals_(method) {}

// Surplus arguments are ignored. Parameters without an argument stay unset, so reading one goes on
// to the attributes of self and the globals.
void skMethodRun::Run(const skRValueArray& arguments) {
    int next = 0;
    for (const skName& parameter : method_.parameters) {
        if (next >= arguments.Count()) break;
        locals_.Set(parameter, arguments[next++]);
    }
    RunBlock(method_.body);
}

// True means that the method is over, by a return or because the stepper said so; each caller must
// pass it on at once. The line given to EnterBlock is the one left from before the block, since
// RunStatement sets it.
bool skMethodRun::RunBlock(const skNodeList& statements) {
    if (context_.stepper &&
        !context_.stepper->EnterBlock(context_.methodName, context_.line, self_, locals_))
        return true;
    for (const skNodePtr& statement : statements)
        if (RunStatement(*statement)) return true;
    return false;
}

bool skMethodRun::RunStatement(const skNode& statement) {
    // Set before the stepper is asked and before anything is evaluated, so that traces from within
    // the statement carry its line.
    context_.line = statement.line;
    if (context_.stepper && !context_.stepper->StepStatement(context_.methodName, statement.line,
                                                             self_, locals_, statement.kind))
        return true;
    switch (statement.kind) {
    case skNodeKind::If:
        return RunIf(static_cast<const skIfNode&>(statement));
    case skNodeKind::While:
        return RunWhile(static_cast<const skWhileNode&>(statement));
    case skNodeKind::Switch:
        return RunSwitch(static_cast<const skSwitchNode&>(statement));
    case skNodeKind::ForEach:
        return RunForEach(static_cast<const skForEachNode&>(statement));
    case skNodeKind::For:
        return RunFor(static_cast<const skForNode&>(statement));
    case skNodeKind::Return:
        result_ = Evaluate(*static_cast<const skReturnNode&>(statement).value);
        return true;
    case skNodeKind::Call:
        // The value is kept as the result too: a method that ends without a return leaves the
        // value of the last call statement it ran.
        result_ = EvaluateReference(*static_cast<const skCallStatement&>(statement).call);
        return false;
    case skNodeKind::Assign: {
        const auto& node = static_cast<const skAssignNode&>(statement);
        // Append must refuse before it evaluates anything, or the operands would be evaluated a
        // second time here. The value is worked out before the object and index of the target are.
        if (!Append(node)) Assign(*node.target, Evaluate(*node.value));
        return false;
    }
    default:
        return false;
    }
}

bool skMethodRun::RunIf(const skIfNode& node) {
    if (Evaluate(*node.condition).ToBool()) return RunBlock(node.thenBlock);
    return node.elseBlock && RunBlock(*node.elseBlock);
}

bool skMethodRun::RunWhile(const skWhileNode& node) {
    while (Evaluate(*node.condition).ToBool())
        if (RunBlock(node.body)) return true;
    return false;
}

bool skMethodRun::RunSwitch(const skSwitchNode& node) {
    const skRValue value = Evaluate(*node.value);
    // Case values are evaluated in order up to the first equal one, so later ones have no effects.
    // Its body alone runs; nothing falls through to the next case.
    for (const skSwitchNode::Case& each : node.cases)
        if (Evaluate(*each.value) == value) return RunBlock(each.body);
    return node.defaultBlock && RunBlock(*node.defaultBlock);
}

bool skMethodRun::RunForEach(const skForEachNode& node) {
    skName expanded;
    // Worked out once: if the body changes the variable behind "@name", the loop still fills the
    // name it started with. The reference may point into `expanded`, which therefore has to live
    // as long as the loop.
    const skName& variable = Expand(node.variable, expanded);
    const skRValue collection = Evaluate(*node.collection); // the loop keeps it
    skExecutable* const object = collection.GetObject();
    if (!object) context_.RaiseError(u"Cannot apply foreach to a non-executable object\n"_s);
    const std::unique_ptr<skExecutableIterator> elements =
        node.type.IsEmpty() ? object->CreateIterator() : object->CreateTypedIterator(node.type);
    if (!elements)
        context_.RaiseError(u"Object could not create an iterator, in a foreach statement\n"_s);
    for (skRValue element; elements->Next(element);) {
        // The element goes straight into the locals and isn't offered to self as an assignment
        // would be. The last one stays there after the loop.
        locals_.Set(variable, element);
        if (RunBlock(node.body)) return true;
    }
    return false;
}

bool skMethodRun::RunFor(const skForNode& node) {
    skName expanded;
    const skName& variable = Expand(node.variable, expanded);
    // Wider than the script's integers: a step past the greatest one ends the loop.
    int64_t count = Evaluate(*node.start).ToInteger();
    const int64_t end = Evaluate(*node.end).ToInteger();
    const int64_t step = node.step ? Evaluate(*node.step).ToInteger() : 1;
    // Tested before the step, so a loop from 3 to 3 with a step of 0 does nothing and raises no
    // error.
    if (count == end) return false;
    if (step == 0) context_.RaiseError(u"Cannot use a zero step increment in a for statement\n"_s);
    if (step > 0 && count > end)
        context_.RaiseError(
            u"End value is not greater than the start value in a for statement\n"_s);
    if (step < 0 && count < end)
        context_.RaiseError(
            u"Start value is not greater than the end value in a for statement\n"_s);
    // The end is left out: 1 to 4 by 1 gives 1, 2, 3, and 3 to 0 by -1 gives 3, 2, 1. The script
    // sees a copy of the count, so assigning to the variable in the body doesn't change the number
    // of passes.
    for (; step > 0 ? count < end : count > end; count += step) {
        locals_.Set(variable, static_cast<int32_t>(count));
        if (RunBlock(node.body)) return true;
    }
    return false;
}

// A single name may end up in self or the locals; with more parts, everything before the last is
// read and the last is set on the object found.
void skMethodRun::Assign(const skReference& target, skRValue value) {
    const skNamePart& last = target.parts.back();
    if (target.parts.size() == 1) {
        AssignToName(last, target.qualifier, std::move(value));
        return;
    }
    skName expanded;
    const String& name = Expand(last.name, expanded).text;
    const skRValue object = ReadPrefix(target);
    if (last.index) {
        skRValue array;
        // The qualifier belongs to the element, not to the array: `a.b[2]:d = v` reads b from a
        // without it and hands d to SetElement.
        if (!ReadAttribute(object, name, kNone, array))
            context_.RaiseError(u"Cannot find field " + name + u'\n');
        SetElement(array, *last.index, target.qualifier, value);
        return;
    }
    if (!object.GetObject())
        context_.RaiseError(u"Cannot set field " + name + u"  on a non-object\n");
    object.GetObject()->SetAttribute(name, target.qualifier, value);
}

// The text grows where it stands: a copy for each piece would make long texts slow.
bool skMethodRun::Append(const skAssignNode& node) {
    const skNamePart* const part = FindAppendedName(node);
    skRValue* const variable = part ? locals_.FindWritten(part->name) : nullptr;
    // The last point at which this may refuse, as nothing has been evaluated yet. Other kinds of
    // value take the usual way through Apply, which turns them into text.
    if (!variable || variable->GetKind() != skRValue::kString) return false;
    // The pieces are gathered before the variable gives up its text, because a piece may read that
    // variable: with "ab" in s, `s = s & s` must give "abab".
    String added;
    for (const skChainNode::Step& step : static_cast<const skChainNode&>(*node.value).steps)
        added = Join(std::move(added), Evaluate(*step.right).ToString());
    String text = std::move(*variable).TakeString();
    const int formerLength = text.Length();
    *variable = Join(std::move(text), added);
    // Self comes first in any assignment, so it is offered the whole new text. If it takes "abcd"
    // made from a local "ab", the local is cut back to its former 2 units, as if it had not been
    // assigned.
    if (self_ && SelfTakes(part->name, *part, kNone, *variable))
        *variable = variable->ToString().First(formerLength); // it has a name of its own for it
    return true;
}

void skMethodRun::AssignToName(const skNamePart& part, const String& qualifier, skRValue value) {
    skName expanded;
    const skName& name = Expand(part.name, expanded);
    // The locals get what self doesn't take, and everything when there is no self.
    if (!self_ || !SelfTakes(name, part, qualifier, value)) locals_.Set(name, std::move(value));
}

bool skMethodRun::SelfTakes(const skName& name, const skNamePart& part, const String& qualifier,
                            const skRValue& value) {
    // With an index the name is only read, from wherever ReadName finds it, and the element is set
    // in that array. No variable is assigned, so the answer is true and the locals are left alone.
    if (part.index) {
        const skRValue array = name.word == skName::kSelf ? Self() : ReadName(name, nullptr, kNone);
        SetElement(array, *part.index, qualifier, value);
        return true;
    }
    if (name.word == skName::kSelf) return self_->SetAttribute(kNone, qualifier, value);
    if (self_->SetAttribute(name.text, qualifier, value)) return true;
    // The locals have no place for a qualifier, so a refusal can't fall back on them as it does
    // for a bare name.
    if (qualifier.IsNotEmpty())
        context_.RaiseError(u"Setting attribute " + qualifier + u" on " + name.text + u" failed\n");
    return false;
}

void skMethodRun::SetElement(const skRValue& object, const skNode& index, const String& qualifier,
                             const skRValue& value) {
    if (!object.GetObject()) context_.RaiseError(u"Cannot set an array member on a non-object\n"_s);
    const skRValue place = Evaluate(index);
    // Looked up again because evaluating the index may run methods that end the object.
    if (!object.GetObject() || !object.GetObject()->SetArrayMember(place, qualifier, value))
        context_.RaiseError(u"Setting array member failed\n"_s);
}

skRValue skMethodRun::Evaluate(const skNode& node) {
    // Nested expressions and the calls within them come through here, so deep recursion is noticed
    // before the stack runs out.
    context_.CheckStack();
    switch (node.kind) {
    case skNodeKind::Literal:
        return static_cast<const skLiteralNode&>(node).value;
    case skNodeKind::Reference:
        return EvaluateReference(static_cast<const skReference&>(node));
    case skNodeKind::Not:
        return !Evaluate(*static_cast<const skUnaryNode&>(node).operand).ToBool();
    case skNodeKind::Negate: {
        const skRValue value = Evaluate(*static_cast<const skUnaryNode&>(node).operand);
        if (value.GetKind() == skRValue::kReal) return -value.ToFloat();
        // Goes through the 64-bit subtraction because the lowest integer has no positive
        // counterpart: negating -2147483648 wraps back to -2147483648.
        return ApplyToIntegers(skOperator::Subtract, 0, value.ToInteger());
    }
    default:
        // Any other kind is cast to a chain, so the tree must hold nothing but expression nodes
        // where a value is expected.
        return EvaluateChain(static_cast<const skChainNode&>(node));
    }
}

// Works strictly from the left: 2 - 3 - 4 becomes -1 and then -5. Precedence has to be in the tree
// already, as nested nodes.
skRValue skMethodRun::EvaluateChain(const skChainNode& node) {
    skRValue value = Evaluate(*node.first);
    for (const skChainNode::Step& step : node.steps) {
        // The right side is evaluated only if the left leaves the answer open, and the outcome is
        // a bool. The chain goes on afterwards, so later steps still apply to it.
        if (step.operation == skOperator::And)
            value = value.ToBool() && Evaluate(*step.right).ToBool();
        else if (step.operation == skOperator::Or)
            value = value.ToBool() || Evaluate(*step.right).ToBool();
        else
            value = Apply(step.operation, std::move(value), Evaluate(*step.right));
    }
    return value;
}

skRValue skMethodRun::Apply(skOperator operation, skRValue left, const skRValue& right) const {
    if (operation == skOperator::Concatenate)
        return Join(std::move(left).TakeString(), right.ToString());
    if (operation == skOperator::Equal) return left == right;
    if (operation == skOperator::NotEqual) return !(left == right);
    // Integers stay integers only when both sides are: 7 / 2 is 3, while a real on either side
    // makes it 3.5.
    if (left.GetKind() == skRValue::kInteger && right.GetKind() == skRValue::kInteger)
        return ApplyToIntegers(operation, left.ToInteger(), right.ToInteger());
    return ApplyToReals(operation, left.ToFloat(), right.ToFloat());
}

String skMethodRun::Join(String text, const String& added) const {
    // Subtracting from the limit keeps the sum of two lengths from overflowing an int. A text may
    // reach exactly 67108864 units; one more raises the error.
    if (text.Length() > kLongestText - added.Length())
        context_.RaiseError(u"A text has become too long\n"_s);
    text += added;
    return text;
}

skRValue skMethodRun::ApplyToIntegers(skOperator operation, int32_t left, int32_t right) const {
    // In 64 bits no sum or product of two 32-bit values overflows, and -2147483648 / -1 is a valid
    // division; the cast then wraps its result to -2147483648.
    const int64_t a = left;
    const int64_t b = right;
    switch (operation) { // too great results wrap around
    case skOperator::Add:
        return static_cast<int32_t>(a + b);
    case skOperator::Subtract:
        return static_cast<int32_t>(a - b);
    case skOperator::Multiply:
        return static_cast<int32_t>(a * b);
    case skOperator::Divide:
    case skOperator::Remainder:
        if (!b) context_.RaiseError(u"Divide by zero error"_s);
        // Both cut towards zero: -7 / 2 is -3 and -7 % 2 is -1.
        return static_cast<int32_t>(operation == skOperator::Divide ? a / b : a % b);
    default:
        return Compare(operation, left, right);
    }
}

skRValue skMethodRun::ApplyToReals(skOperator operation, float left, float right) const {
    switch (operation) {
    case skOperator::Add:
        return left + right;
    case skOperator::Subtract:
        return left - right;
    case skOperator::Multiply:
        return left * right;
    case skOperator::Divide:
        if (right == 0) context_.RaiseError(u"Divide by zero error"_s);
        return left / right;
    case skOperator::Remainder:
        // The remainder is one of integers, so the check for zero there applies to the truncated
        // divisor.
        return ApplyToIntegers(operation, TruncateReal(left), TruncateReal(right));
    default:
        return Compare(operation, left, right);
    }
}

// For `a.b(1).c[2]:d`, ReadPrefix reads a and calls b on it; then c is read from the result
// without the qualifier, and ReadElement takes element 2 with d.
skRValue skMethodRun::EvaluateReference(const skReference& reference) {
    const skNamePart& last = reference.parts.back();
    if (reference.parts.size() == 1)
        return last.arguments ? CallMethod(Self(), last, reference.qualifier)
                              : ReadName(last.name, last.index.get(), reference.qualifier);
    const skRValue object = ReadPrefix(reference);
    if (last.arguments) return CallMethod(object, last, reference.qualifier);
    skName expanded;
    const String& name = Expand(last.name, expanded).text;
    skRValue value;
    if (!ReadAttribute(object, name, last.index ? kNone : reference.qualifier, value))
        context_.RaiseError(u"Cannot get field " + name + u'\n');
    return last.index ? ReadElement(value, *last.index, reference.qualifier) : value;
}

skRValue skMethodRun::ReadPrefix(const skReference& reference) {
    const skNamePart& first = reference.parts.front();
    skRValue value = first.arguments ? CallMethod(Self(), first, kNone)
                                     : ReadName(first.name, first.index.get(), kNone);
    // Stops before the last part, which the caller handles. With two parts there is no middle and
    // the loop doesn't run.
    for (size_t i = 1; i + 1 < reference.parts.size(); ++i)
        value = ReadMiddle(value, reference.parts[i]);
    return value;
}

// The qualifier stands behind the whole reference, so parts before the last are read without one.
skRValue skMethodRun::ReadMiddle(const skRValue& object, const skNamePart& part) {
    if (part.arguments) return CallMethod(object, part, kNone);
    skRValue value;
    const bool isFound = ReadAttribute(object, part.name.text, kNone, value);
    if (part.index) return isFound ? ReadElement(value, *part.index, kNone) : value;
    if (!isFound) context_.RaiseError(u"Cannot get field " + part.name.text + u'\n');
    return value;
}

// Returns either `name` itself or `expanded`, so the caller must keep both alive while it uses the
// reference.
const skName& skMethodRun::Expand(const skName& name, skName& expanded) {
    if (name.word != skName::kExpanded) return name;
    // ReadName expands in turn, so "@@x" resolves twice: with "y" in x and "z" in y, the name is
    // "z". Each round removes one "@", which ends the recursion.
    const skRValue value = ReadName(method_.NameOf(name.text.Mid(1)), nullptr, kNone);
    // NameOf looks up the slot, so a name worked out at run time reaches the same local as the one
    // written in the text.
    expanded = method_.NameOf(value.ToString());
    // What the variable holds is a name as it stands, also when it begins with "@".
    if (expanded.word == skName::kExpanded) expanded.word = skName::kPlain;
    return expanded;
}

skRValue skMethodRun::Self() const {
    return skRValue::Borrow(self_);
}

skRValue skMethodRun::ReadName(const skName& written, const skNode* index,
                               const String& qualifier) {
    skName expanded;
    const skName& name = Expand(written, expanded);
    // The special words are decided before any lookup, so variables of those names can't hide
    // them.
    switch (name.word) {
    case skName::kTrue:
        return true;
    case skName::kFalse:
        return false;
    case skName::kNull:
        return NullObject();
    case skName::kSelf:
        return ReadSelf(index, qualifier);
    default:
        break;
    }
    if (const skRValue* const local = locals_.Find(name))
        return ReadFurther(*local, index, qualifier);
    skRValue value;
    // With an index, the qualifier is saved for the element. False means that self lacks the
    // attribute, and the globals are tried next.
    if (ReadAttribute(Self(), name.text, index ? kNone : qualifier, value))
        return index ? ReadElement(value, *index, qualifier) : value;
    if (const skRValue* const global = context_.globals.Find(name.text))
        return ReadFurther(*global, index, qualifier);
    context_.RaiseError(u"Field " + name.text + u"  not found\n");
}

skRValue skMethodRun::ReadSelf(const skNode* index, const String& qualifier) {
    return ReadFurther(Self(), index, qualifier);
}

// Applies what follows a value: `x[2]:d` gives element 2 with qualifier d, `x:d` the attribute d
// of x itself, and a bare x comes back unchanged.
skRValue skMethodRun::ReadFurther(skRValue value, const skNode* index, const String& qualifier) {
    if (index) return ReadElement(value, *index, qualifier);
    if (qualifier.IsEmpty()) return value;
    skRValue attribute;
    if (!ReadAttribute(value, kNone, qualifier, attribute))
        context_.RaiseError(u"Cannot get attribute " + qualifier + u'\n');
    return attribute;
}

skRValue skMethodRun::ReadElement(const skRValue& object, const skNode& index,
                                  const String& qualifier) {
    // Checked before the index is evaluated, so that a wrong target raises its error without the
    // effects of the index, and again afterwards because those effects may end the object.
    if (!object.GetObject())
        context_.RaiseError(u"Cannot get an array member from a non-object\n"_s);
    const skRValue place = Evaluate(index);
    skRValue element;
    if (!object.GetObject() || !object.GetObject()->GetArrayMember(place, qualifier, element))
        context_.RaiseError(u"Cannot get an array member\n"_s);
    return element;
}

// Raises an error if there is no object, but answers false if the object doesn't have the
// attribute; callers then choose between another lookup and an error.
bool skMethodRun::ReadAttribute(const skRValue& object, const String& name, const String& qualifier,
                                skRValue& value) const {
    if (!object.GetObject())
        context_.RaiseError(u"Cannot get field " + name + u"  from a non-object\n");
    return object.GetObject()->GetAttribute(name, qualifier, value);
}

// Needs a part with an argument list, which may be empty. The object is checked first, then the
// arguments are evaluated from left to right.
skRValue skMethodRun::CallMethod(const skRValue& object, const skNamePart& part,
                                 const String& qualifier) {
    skName expanded;
    const String& name = Expand(part.name, expanded).text;
    if (!object.GetObject())
        context_.RaiseError(u"Cannot call Method " + name + u" on a non-object\n");
    skRValueArray arguments;
    arguments.Reserve(part.arguments->size());
    for (const skNodePtr& argument : *part.arguments)
        arguments.Add(Evaluate(*argument));
    // Follows the arguments, so `f(g())` traces g before f.
    if (context_.isTracing) context_.TraceHere(name + u"()");
    skRValue result;
    // An argument may have ended the object.
    if (!object.GetObject() || !object.GetObject()->CallMethod(name, arguments, result))
        context_.RaiseError(u"Method " + name + u" not found\n");
    // An index behind the call applies to what the method returned, and the qualifier then goes to
    // that element.
    if (part.index) return ReadElement(result, *part.index, qualifier);
    if (qualifier.IsEmpty()) return result;
    skRValue attribute;
    ReadAttribute(result, kNone, qualifier, attribute);
    return attribute;
}
