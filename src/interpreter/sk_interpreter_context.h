#pragma once

#include "interpreter/sk_variable_table.h"

class skExecutable;
class skLocals;
enum class skNodeKind : uint8_t;

class skTraceCallback {
public:
    virtual ~skTraceCallback() = default;
    virtual void Trace(const String& text) = 0;
};

// Asked before every statement and block of a run; false ends it.
class skStatementStepper {
public:
    virtual ~skStatementStepper() = default;
    virtual bool StepStatement(const String& methodName, int line, skExecutable* self,
                               const skLocals& locals, skNodeKind kind) = 0;
    virtual bool EnterBlock(const String& methodName, int line, skExecutable* self,
                            const skLocals& locals) = 0;
    // What the run tells its user, who may want to stop it there.
    virtual void ShowMessage(const String& text);
};

// What the runs of methods have in common.
class skInterpreterContext {
public:
    void Trace(const String& text) const {
        if (traceOutput) traceOutput->Trace(text);
    }
    void TraceHere(const String& text) const; // with the method and line
    void ShowMessage(const String& text) const;
    [[noreturn]] void RaiseError(const String& message) const;

    // Ends the run before the stack does.
    void CheckStack() const {
        if (reinterpret_cast<uintptr_t>(__builtin_frame_address(0)) < lowestFrame)
            RaiseTooManyCalls();
    }
    [[noreturn]] void RaiseTooManyCalls() const;
    void MeasureStack();

    skVariableTable globals;
    skTraceCallback* traceOutput = nullptr;
    skStatementStepper* stepper = nullptr;
    String methodName; // of what runs, as the line is
    int line = 0;      // of the statement that runs
    int callDepth = 0;
    bool isTracing = false;
    uintptr_t lowestFrame = 0;
};
