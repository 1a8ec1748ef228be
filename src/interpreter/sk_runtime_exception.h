#pragma once

#include "core/logging/exceptions.h"

// Ends a run that went wrong. It knows its method, and where the statement begins that ran then.
class skRuntimeException : public Exception {
public:
    skRuntimeException(int line, const String& message, const String& methodName)
        : Exception(methodName + u':' + String(line) + u'-' + message), line_(line),
          methodName_(methodName) {}

    // From 0 in the text, whose first line has the parameters: the body counts from 1.
    int GetLine() const { return line_; }
    const String& GetMethodName() const { return methodName_; }
    const String& Describe() const { return GetMessage(); }

private:
    int line_;
    String methodName_;
};
