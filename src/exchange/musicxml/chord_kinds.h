#pragma once

class XMLNode;

// The type of chord that a harmony names, with the notes that it adds, alters and takes out: a
// number of ChordTypeTable.
int ReadChordQuality(const XMLNode& harmony);
