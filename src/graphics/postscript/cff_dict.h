#pragma once

#include "graphics/postscript/byte_reader.h"
#include "graphics/postscript/cff_operator.h"

#include <string>
#include <vector>

class CffStringIndex;
class PostScriptText;

// A number in a dictionary or a charstring.
struct CffOperand {
    CffOperand(int integer) : value(integer), isInteger(true) {}
    CffOperand(double real) : value(real), isInteger(false) {}

    int AsInt() const; // throws for a real number

    double value;
    bool isInteger;
};

// The operands that dictionaries and charstrings write alike: `first` was read already.
bool IsCffInteger(uint8_t first);
int ReadCffInteger(ByteReader& reader, uint8_t first);

// Facts about a font, each an operator with the numbers before it.
class CffDict {
public:
    struct Entry {
        CffOperator key;
        std::vector<CffOperand> operands;
    };

    explicit CffDict(FontBytes bytes);

    const std::vector<CffOperand>* Find(CffOperator key) const; // null: it has none
    int GetOffset(CffOperator key) const;                       // 0: it has none
    int GetWidth(CffOperator key) const;                        // 0 unless it is a single number
    std::vector<double> ReadDeltaArray(CffOperator key) const;

    // The part of a Type 1 font that anybody can read; `encoding` names the glyph of each code.
    void WriteType1Header(PostScriptText& out, const CffStringIndex& strings,
                          const std::string& fontName, const std::string& encoding) const;
    // The start of the encrypted part, for the dictionary of what is private to the font.
    void WriteType1Private(PostScriptText& out) const;

private:
    void Parse(ByteReader& reader);
    void WriteNumber(PostScriptText& out, const char* name, CffOperator key) const;
    void WriteNumber(PostScriptText& out, const char* name, CffOperator key, double missing) const;
    void WriteBoolean(PostScriptText& out, const char* name, CffOperator key) const;
    void WriteString(PostScriptText& out, const char* name, CffOperator key,
                     const CffStringIndex& strings) const;
    void WriteOperands(PostScriptText& out, const char* name, CffOperator key,
                       const char* missing) const;
    void WriteBracketed(PostScriptText& out, const char* name, CffOperator key) const;
    void WriteArray(PostScriptText& out, const char* name, CffOperator key) const;

    std::vector<Entry> entries_;
};
