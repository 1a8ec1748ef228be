#pragma once

#include <set>

class EditContext;
class Music;
class ProgressCallback;

// The instruments whose staves stand in a part, by their place in the score's list.
std::set<int> GetInstrumentsWithParts(const Music& music);

// A part for every other instrument. It stops, with some parts made, when the progress says so.
void CreatePartsForInstrumentsWithoutParts(const Music& music, const std::set<int>& covered,
                                           const EditContext& edit,
                                           ProgressCallback* progress = nullptr);
