#pragma once

#include <memory>

class ChordName;
class GuitarFrame;
class HouseStyle;
class StaveType;
class TreeNode;

// One chord diagram of a library file: its chord, the tuning that it is for, its shape, and the
// name and the fingerings that somebody gave it.
std::unique_ptr<TreeNode> MakeChordDiagramNode(const GuitarFrame& frame);
bool AreSameChordDiagrams(const TreeNode& a, const TreeNode& b);

ChordName ReadChordOfDiagram(const TreeNode& diagram);
// Null when it is for another tuning.
std::shared_ptr<GuitarFrame> ReadChordDiagram(const TreeNode& diagram, StaveType& type,
                                              const HouseStyle& house);
