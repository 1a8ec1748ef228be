#pragma once

#include "core/text/text.h"

#include <cstdint>
#include <vector>

class OpenScore;

// How the files of extracted parts are called. A pattern may hold, in either case,
//
//     %t the title    %n the part's number   %f the score's file   %h the time, as 1530
//     %p the part     %o how many there are  %d the date, as 2024-12-31
//
// and %% for a per-cent sign.

// Whether there is any, in small letters.
bool PatternHasToken(const String& pattern);

// One name for each part, without extension. They are fit for files: no name is a path, and none
// comes twice or is the score's own.
std::vector<String> MakePartFileNames(const OpenScore& score, const String& pattern,
                                      const std::vector<int32_t>& parts);

// The second of several equal names gets " 02" and so on; the first of those that are taken " 01".
void MakeFileNamesUnique(std::vector<String>& names, const String& taken);
