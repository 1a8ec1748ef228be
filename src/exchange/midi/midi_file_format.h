#pragma once

#include <cstdint>
#include <string>

// The binary forms that MIDI files are made of.

std::string MakeMIDINumber(uint64_t value, int bytes); // the high byte first
// Seven bits a byte, the last one without the top bit.
std::string MakeMIDILength(uint64_t value);
std::string MakeMIDIHeader(int format, size_t trackCount, int resolution);
std::string MakeMIDIChunk(const char* name, const std::string& content);
