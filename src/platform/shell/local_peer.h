#pragma once

namespace platform {

// Whether the program at the other end of a local socket is run by the same user.
bool IsSameUser(int connection);

} // namespace platform
