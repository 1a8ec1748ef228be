#pragma once

class HouseStyle;

// Adds the percussion staves that come with the editor, and tells them which drum each of their
// places means.
void AddDefaultPercussionStaves(HouseStyle& house);
