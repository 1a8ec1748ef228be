#pragma once

class HouseStyle;

// Tells the percussion staves that come with the editor which drum each of their places means.
// Those that have sounds already keep them.
void AddDefaultDrumSounds(HouseStyle& house);
