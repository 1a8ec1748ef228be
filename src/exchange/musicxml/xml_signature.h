#pragma once

class DiskFile;

// Whether a file begins like XML, in one of the encodings that there are.
bool HasXMLSignature(const DiskFile& file);
