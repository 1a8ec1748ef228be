/*
 * Declares one function for each kind of line that plays. They share one parameter list, apart
 * from the state: lines of a stave take a StavePlayState, the tempo ramp a MeterPlayState.
 */
#pragma once

class Item;
class MeterPlayState;
class MIDIRenderer;
class PlaySet;
class StavePlayState;

// Adds nothing when the type resolves to None.
void MakeGlissandoEffect(const Item& line, StavePlayState& state, MIDIRenderer& renderer,
                         PlaySet& effects);
void MakeHairpinEffect(const Item& line, StavePlayState& state, MIDIRenderer& renderer,
                       PlaySet& effects);
void MakePedalEffect(const Item& line, StavePlayState& state, MIDIRenderer& renderer,
                     PlaySet& effects);
// Bends and slides come here too and get a SlideEffect instead of longer notes.
void MakeSlurEffect(const Item& line, StavePlayState& state, MIDIRenderer& renderer,
                    PlaySet& effects);
// Octave lines, and others whose style has an interval.
void MakeTransposeEffect(const Item& line, StavePlayState& state, MIDIRenderer& renderer,
                         PlaySet& effects);
void MakeTrillEffect(const Item& line, StavePlayState& state, MIDIRenderer& renderer,
                     PlaySet& effects);
void MakeTempoRampEffect(const Item& line, MeterPlayState& state, MIDIRenderer& renderer,
                         PlaySet& effects);
