#pragma once

class Stave;

// The other hand of a pianist, whose staves are read together; null for all others.
Stave* FindOtherHand(const Stave& stave);
