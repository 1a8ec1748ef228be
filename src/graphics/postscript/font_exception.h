#pragma once

#include "core/logging/exceptions.h"

// A font whose outlines can't be put into a file.
class FontException : public Exception {
public:
    using Exception::Exception;
    // For faults in font files, which nobody can mend but their makers.
    explicit FontException(const char* message, int code = 0,
                           SourcePosition where = SourcePosition::Current());

    // For users: what is wrong inside a file tells them nothing without it.
    String GetReason() const;

private:
    bool isAboutForm_ = false;
};
