#pragma once

#include "platform/types.h"

class ResId;

// An icon of the resource library, or else of the program itself.
class Icon {
public:
    explicit Icon(const ResId& resource);
    ~Icon();
    Icon(const Icon&) = delete;
    Icon& operator=(const Icon&) = delete;

    HICON GetHandle() const { return handle_; } // null when there is none

private:
    HICON handle_;
};
