#pragma once

#include "core/logging/exceptions.h"

// A picture that can't be made or written. Its message is for the user.
class GraphicsExportException : public Exception {
public:
    using Exception::Exception;
};
