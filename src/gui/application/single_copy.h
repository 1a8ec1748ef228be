#pragma once

#include "platform/types.h"

class GuiApplication;
class String;

struct CopyCheck {
    HANDLE mark = nullptr; // of the only running copy, for CloseHandle at its end; null: end now
    bool isHandedOver = false; // the copy that runs already has got the command line
};
CopyCheck CheckSingleCopy(GuiApplication& application, const String& commandLine);
