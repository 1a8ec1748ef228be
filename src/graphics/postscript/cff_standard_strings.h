#pragma once

// Texts that every CFF font has without storing them: numbers 0 (".notdef") to 390.
constexpr int kCffStandardStrings = 391;
const char* GetCffStandardString(int number);
