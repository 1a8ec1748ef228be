#pragma once

#include "core/logging/exceptions.h"

// A failure of the platform's windows or drawing. Its message ends in the system's own text of the
// last error, and is shown when the exception is made.
class WindowException : public Exception {
public:
    explicit WindowException(const String& message,
                             SourcePosition where = SourcePosition::Current());
};

// For failures that the program survives: shown and logged, not thrown.
void ReportWindowFailure(const String& message, SourcePosition where = SourcePosition::Current());
