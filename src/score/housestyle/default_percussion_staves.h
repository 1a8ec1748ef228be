#pragma once

class HouseStyle;

// Adds the percussion staves that come with the editor, and tells them which drum each of their
// places means. Those that have sounds already keep them. Answers whether any were missing.
bool AddDefaultPercussionStaves(HouseStyle& house);
