/*
 * Looks up the password entry of the real user id and decodes its login name as UTF-8.
 */
#include "core/system/user_name.h"

#include <pwd.h>
#include <unistd.h>

String GetUserLoginName() {
    constexpr int roomForEntry = 4096;
    char room[roomForEntry];
    passwd entry;
    passwd* found = nullptr;
    if (getpwuid_r(getuid(), &entry, room, sizeof room, &found) != 0 || !found) return String();
    return String::FromUtf8(found->pw_name);
}
