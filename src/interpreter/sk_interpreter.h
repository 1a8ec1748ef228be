#pragma once

#include "interpreter/sk_executable.h"
#include "interpreter/sk_interpreter_context.h"

struct skMethodNode;

// Runs the methods of plug-ins, on the thread of the windows. Errors are skParseException, before
// anything ran, and skRuntimeException.
class skInterpreter : public skExecutable {
public:
    skInterpreter();
    ~skInterpreter() override;

    // The one of the program; null before the start and after the end.
    static skInterpreter* GetCurrent() { return current_; }
    static void SetCurrent(skInterpreter* interpreter) { current_ = interpreter; }

    // `Interpreter.tracing = true;` in a script.
    bool SetAttribute(const String& name, const String& qualifier, const skRValue& value) override;

    void SetTraceCallback(skTraceCallback* callback) { context_.traceOutput = callback; }
    void SetStatementStepper(skStatementStepper* stepper) { context_.stepper = stepper; }
    void Trace(const String& text) const { context_.Trace(text); }
    void ShowMessage(const String& text) const { context_.ShowMessage(text); }
    // "Tools::Run, line 3", counted as the editor of plug-ins shows it.
    String DescribePlace() const {
        return context_.methodName + u", line " + String(context_.line);
    }

    // Ends the run. Objects call it for faults that the answer "not handled" would not explain.
    [[noreturn]] void RaiseError(const String& message) const { context_.RaiseError(message); }

    void SetGlobal(const String& name, skRValue value) {
        context_.globals.Set(name, std::move(value));
    }
    bool GetGlobal(const String& name, skRValue& value) const {
        return context_.globals.Get(name, value);
    }
    void RemoveGlobal(const String& name) { context_.globals.Remove(name); }

    // Texts that were compiled before are only looked up.
    std::shared_ptr<const skMethodNode> Compile(const String& methodName, const String& source);

    // The full name stands in errors. Without a return statement the result is that of the last
    // call that the method makes as a statement.
    void RunMethod(const String& fullName, skExecutable* self, const String& source,
                   const skRValueArray& arguments, skRValue& result,
                   std::shared_ptr<const skMethodNode>* compiled = nullptr);

private:
    static skInterpreter* current_;

    skInterpreterContext context_;
    std::unordered_map<String, std::shared_ptr<const skMethodNode>> compiled_;
};
