#pragma once

class String;
class XMLNode;

// What follows the root of a chord symbol, as "m7": the program's name for the notes of a harmony,
// or what the file calls them where there is none.
String ReadChordSuffix(const XMLNode& harmony);
