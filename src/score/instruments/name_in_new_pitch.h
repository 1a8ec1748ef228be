#pragma once

#include "core/text/text.h"

// When a player takes the same instrument in another pitch, "Clarinet in B~b" is "Clarinet in A":
// by steps and quarter tones. Names without a pitch stay.
String NameInNewPitch(const String& name, int steps, int quarterTones);
