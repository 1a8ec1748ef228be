#pragma once

class HouseStyle;
class Item;

// Fingers, strings in circles and barrés: tablature says the same by itself.
bool TellsFingering(const Item& item, const HouseStyle& house);
