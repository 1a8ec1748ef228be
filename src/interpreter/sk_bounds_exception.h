#pragma once

#include "core/logging/exceptions.h"

// Thrown when an argument is asked for that a call doesn't have.
class skBoundsException : public Exception {
public:
    using Exception::Exception;
};
