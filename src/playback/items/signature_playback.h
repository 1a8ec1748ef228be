/*
 * Declares the handlers for signatures and changes of stave type, which share one parameter list
 * except that the time signature takes the state of the meter and the others that of a stave.
 */
#pragma once

class Item;
class MeterPlayState;
class MIDIRenderer;
class PlaySet;
class StavePlayState;

void MakeTimeSignatureEffect(const Item& item, MeterPlayState& state, MIDIRenderer& renderer,
                             PlaySet& effects);
void MakeKeySignatureEffect(const Item& item, StavePlayState& state, MIDIRenderer& renderer,
                            PlaySet& effects);
// The stave has another type from here on.
void FollowStaveType(const Item& item, StavePlayState& state, MIDIRenderer& renderer,
                     PlaySet& effects);
