#pragma once

class Bar;
class ChangedBars;
class Item;

// Notes stand so far apart that it has room, also where it was moved to.
bool TakesRoom(const Item& item);

// A clef, key or other sign of that type came, went or changed in the bar: ledger lines, accidentals
// and the next sign of its kind need other room from there on.
void RespaceAfterSign(const Bar& changed, int type, ChangedBars& changes);
