/*
 * Compares the user that the kernel noted for the other end of a socket with this program's
 * effective user; a failed query counts as a different one.
 */
#include "platform/shell/local_peer.h"

#include <sys/socket.h>
#include <unistd.h>

namespace platform {

bool IsSameUser(int connection) {
    ucred peer{};
    socklen_t size = sizeof(peer);
    return !getsockopt(connection, SOL_SOCKET, SO_PEERCRED, &peer, &size) && peer.uid == geteuid();
}

} // namespace platform
