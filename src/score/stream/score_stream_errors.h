#pragma once

#include "core/logging/errors.h"

class ScoreOutException : public Exception {
public:
    ScoreOutException();
};

// The file is damaged, cut short, or no score. The message tells the user which.
class ScoreInException : public Exception {
public:
    using Exception::Exception;
};

class ScoreInVersionTooNewException : public ScoreInException {
public:
    ScoreInVersionTooNewException();
};
