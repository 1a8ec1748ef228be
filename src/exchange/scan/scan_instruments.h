#pragma once

#include <vector>

class DefaultInstrument;
class Music;
struct ScanStave;

// Every stave of the scan has one in the score afterwards. Throws an OPTImporterException when the
// program knows no instruments.
void CreateScanInstruments(Music& music, const std::vector<ScanStave>& staves, bool byName);
// Those that the user chose, in their order.
void CreateChosenInstruments(Music& music, const std::vector<const DefaultInstrument*>& chosen,
                             const std::vector<ScanStave>& staves);
