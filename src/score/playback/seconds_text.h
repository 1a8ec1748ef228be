#pragma once

class String;

// How long the music takes from a text on, as "10''", "ca. 5 sec." or "(8\")" say it, in seconds. 0
// for all other texts.
double ReadSeconds(const String& text);
