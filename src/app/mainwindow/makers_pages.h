#pragma once

#include "core/text/text.h"

#include <vector>

// Web pages of who ships the program, which commands open. resources/texts/web_addresses.txt has
// their addresses.
namespace MakersPages {

String GetAddress(int command); // empty: there is no such page
std::vector<int> GetMissing();  // commands without an address
bool IsMissing(int command);

} // namespace MakersPages
