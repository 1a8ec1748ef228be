#pragma once

#include "core/exceptions.h"

// Ends a run that went wrong. It knows its method, and where the statement begins that ran then.
class skRuntimeException : public Exception {
public:
    // The message names the line on which the text before the statement ended.
    skRuntimeException(int line, const String& message, const String& methodName, int firstLine)
        : Exception(methodName + u':' + String(line) + u'-' + message), firstLine_(firstLine),
          methodName_(methodName) {}

    int GetFirstLine() const { return firstLine_; } // from 0
    const String& GetMethodName() const { return methodName_; }
    const String& Describe() const { return GetMessage(); }

private:
    int firstLine_;
    String methodName_;
};
