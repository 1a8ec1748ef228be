#pragma once

#include <cstdint>

class Music;
class PelluxOptions;

// Values of the music that have no place in score files, and go into the score's data tree: which
// gaps between staves the editor widened by itself, in which parts bar rests show otherwise than in
// the score, and where styles placed their objects earlier. `writtenPart` is that of the file.
void StoreUnplacedValues(const Music& music, int32_t writtenPart, PelluxOptions& data);
// Takes them out of the tree. Where it tells nothing, the user chose all gaps.
void RestoreUnplacedValues(PelluxOptions& data, Music& music);
