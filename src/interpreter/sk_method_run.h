/*
 * Holds the state of a single call while its parse tree is walked. The constructor ties it to the
 * shared context, the method, self and the caller's result; Run then does all the work and fills
 * that result. Nothing clears the locals between runs, so each call needs an object of its own.
 */
#pragma once

#include "interpreter/sk_interpreter_context.h"
#include "interpreter/sk_locals.h"

class skRValueArray;

// One call of a method. Statements answer whether the method is to return.
class skMethodRun {
public:
    // Context, method and result are kept by reference and must outlive the run.
    skMethodRun(skInterpreterContext& context, const skMethodNode& method, skExecutable* self,
                skRValue& result);

    void Run(const skRValueArray& arguments);

private:
    // True ends the enclosing blocks and loops as well; false lets the next statement run.
    bool RunBlock(const skNodeList& statements);
    bool RunStatement(const skNode& statement);
    bool RunIf(const skIfNode& node);
    bool RunWhile(const skWhileNode& node);
    bool RunSwitch(const skSwitchNode& node);
    bool RunForEach(const skForEachNode& node);
    bool RunFor(const skForNode& node);

    void Assign(const skReference& target, skRValue value);
    // Does `text = text & more`; false for all else.
    bool Append(const skAssignNode& node);
    void AssignToName(const skNamePart& part, const String& qualifier, skRValue value);
    // True if the value has found its place, false if the caller should put it into the locals.
    bool SelfTakes(const skName& name, const skNamePart& part, const String& qualifier,
                   const skRValue& value);
    void SetElement(const skRValue& object, const skNode& index, const String& qualifier,
                    const skRValue& value);

    // Expects an expression node; statements belong to RunStatement.
    skRValue Evaluate(const skNode& node);
    skRValue EvaluateChain(const skChainNode& node);
    skRValue EvaluateReference(const skReference& reference);
    // All parts but the last.
    skRValue ReadPrefix(const skReference& reference);
    skRValue ReadMiddle(const skRValue& object, const skNamePart& part);
    // And and Or don't come here, as their right side may have to stay unevaluated.
    skRValue Apply(skOperator operation, skRValue left, const skRValue& right) const;
    String Join(String text, const String& added) const;
    skRValue ApplyToReals(skOperator operation, float left, float right) const;
    skRValue ApplyToIntegers(skOperator operation, int32_t left, int32_t right) const;

    // The index and the qualifier are what the script applies to the value.
    skRValue ReadName(const skName& written, const skNode* index, const String& qualifier);
    skRValue ReadSelf(const skNode* index, const String& qualifier);
    skRValue ReadFurther(skRValue value, const skNode* index, const String& qualifier);
    skRValue ReadElement(const skRValue& object, const skNode& index, const String& qualifier);
    // False if the object lacks the attribute; an error if there is no object.
    bool ReadAttribute(const skRValue& object, const String& name, const String& qualifier,
                       skRValue& value) const;
    skRValue CallMethod(const skRValue& object, const skNamePart& part, const String& qualifier);
    skRValue Self() const;
    // "@name" stands for the name that the variable `name` holds.
    const skName& Expand(const skName& name, skName& expanded);

    skInterpreterContext& context_;
    const skMethodNode& method_;
    // Null when the method runs without an object; assignments then go to the locals.
    skExecutable* const self_;
    // Written by call statements too, not just by a return.
    skRValue& result_;
    // Sized from the method's slots at construction, so these must not change during a run.
    skLocals locals_;
};
