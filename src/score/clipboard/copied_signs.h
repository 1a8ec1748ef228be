#pragma once

class Music;
struct CopiedMusic;

// Whole bars of all staves look elsewhere as they did: they go with the time, the keys and the
// clefs that are in force where they begin. Where the same hold already, none is written again.
void AddSignsInForce(const Music& music, CopiedMusic& copied);
