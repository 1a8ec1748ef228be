#pragma once

class HouseStyle;
class Item;

// Fingers and strings in circles: tablature says the same by itself.
bool TellsFingering(const Item& item, const HouseStyle& house);
