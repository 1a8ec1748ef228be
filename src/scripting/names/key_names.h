#pragma once

class String;

// "Eb", "F#"; "No key" for an open key.
String KeyName(int sharps, bool isMajor);
// 0 for a name that is none.
int KeyNameToSharps(const String& name, bool isMajor);
