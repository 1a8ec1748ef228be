#pragma once

#include "core/text/utf16_string.h"

// Where the desktop keeps things. With VELLOMAR_HOME in the environment they all lie in that
// folder, as the test suite has it. Paths; the folders may be missing.
String UserDataFolder();
String UserSettingsFolder();
String UserDocumentsFolder();
String UserTemplatesFolder(); // empty when the desktop has none
String AllUsersFolder();
