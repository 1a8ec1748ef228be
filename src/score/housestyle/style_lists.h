#pragma once

#include "score/housestyle/style_table.h"

class ScoreInStream;
class ScoreOutStream;

// The tables of a house style in score files. In files from before styles had identifiers they are
// plain lists: the program's own styles have fixed places there, and get their identifiers back by
// them. The stream knows the places afterwards, for whoever refers to a style.

template <typename Style>
void WriteStyleList(ScoreOutStream& stream, const WChar* key, const StyleTable<Style>& table);
template <typename Style>
void ReadStyleList(ScoreInStream& stream, const WChar* key, StyleTable<Style>& table);
