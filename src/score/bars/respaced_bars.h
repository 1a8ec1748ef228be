#pragma once

class Bar;
class ChangedBars;

// A clef, key or other sign of that type came, went or changed in the bar: ledger lines, accidentals
// and the next sign of its kind need other room from there on.
void RespaceAfterSign(const Bar& changed, int type, ChangedBars& changes);
