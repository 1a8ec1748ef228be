#pragma once

#include <initializer_list>
#include <string>

#include "platform/types.h"

// Whoever sits before the modal dialogs that a test opens: gives the commands of the control socket
// one after the other, and leaves with Escape.
class DialogUser {
public:
    explicit DialogUser(std::initializer_list<std::string> commands);
    ~DialogUser();

private:
    UINT_PTR timer_;
};
