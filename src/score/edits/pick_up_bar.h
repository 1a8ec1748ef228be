#pragma once

class EditContext;
class Item;
class Music;

// Puts an upbeat before the bar that begins with the time signature, which goes to the upbeat. It
// is not counted: the bar keeps its number. False when the score gets no bar.
bool InsertPickUpBar(Music& music, int bar, Item& timeSignature, int length,
                     const EditContext& edit);

// New bars that are shorter than their time hold rests that say so.
void FillSilentUpbeats(const Music& music, int first, int count, const EditContext& edit);
