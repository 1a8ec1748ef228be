#pragma once

class NoteRest;

// Whether a chord only holds what the one before it began: ties lead into all its notes.
bool IsHeldChord(const NoteRest& chord);
bool IsHeldFrom(const NoteRest& before, const NoteRest& chord);
