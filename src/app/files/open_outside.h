#pragma once

class DialogOwner;
class String;

// Opens a file or a web page in the program that the desktop has for it. Tells the user when there
// is none.
void OpenOutside(const String& fileOrUrl, DialogOwner& dialogs);
