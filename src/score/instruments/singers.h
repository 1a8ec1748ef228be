#pragma once

#include <cstdint>

class Item;

// Whether the item stands at the stave of a singer. Words are below it, and so dynamics above.
bool IsForSinger(const Item& item);
// From the middle of the stave, in 1/32 spaces.
constexpr int16_t kDynamicsOverSinger = 112;
constexpr int16_t kHairpinsOverSinger = 124; // level with the letters
