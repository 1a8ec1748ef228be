#pragma once

#include <string>

namespace platform {

// Starts a program that keeps the desktop's clipboard and gives the PNG file to whoever asks for
// it, until something else is copied. False when it is missing, or finds no clipboard.
bool OfferPicture(const std::string& png);

} // namespace platform
