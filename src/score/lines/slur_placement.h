#pragma once

#include "score/lines/line.h"
#include "score/lines/slur_anchor.h"

#include <span>

class MusicOptions;
class Slur;

// Places a magnetic slur by the notes of a system: chooses its side (and tells the slur), and
// moves the ends of the piece to the notes there. The piece also says how far the slur has to bulge
// to clear what stands under it.
void PlaceSlur(const Slur& slur, std::span<const SlurAnchor> notes, const Line::NotePlace& place,
               const MusicOptions& rules, LinePiece& piece);

// Nobody has changed how far it bulges: the curve may do so as the notes ask for it.
bool HasOrdinaryCurve(const Slur& slur, const PartSelection& part);
