#pragma once

#include "core/exceptions.h"

// Ends a run that went wrong. It knows the line (from 0) that ran then, and its method.
class skRuntimeException : public Exception {
public:
    skRuntimeException(int line, const String& message, const String& methodName)
        : Exception(methodName + u':' + String(line) + u'-' + message), line_(line),
          methodName_(methodName) {}

    int GetLine() const { return line_; }
    const String& GetMethodName() const { return methodName_; }
    const String& Describe() const { return GetMessage(); }

private:
    int line_;
    String methodName_;
};
