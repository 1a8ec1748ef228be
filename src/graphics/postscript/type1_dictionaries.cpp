// The dictionaries of a CFF font as those of a Type 1 font.
#include "graphics/postscript/cff_dict.h"
#include "graphics/postscript/cff_index.h"
#include "graphics/postscript/font_exception.h"
#include "graphics/postscript/postscript_text.h"

namespace {

using namespace DictOperators;

// The last procedure turns hints on and off; the others are flex, which nothing here uses.
constexpr const char* kOtherSubrs = "/OtherSubrs\n"
                                    "[{} {} {}\n"
                                    "{systemdict /internaldict known not\n"
                                    "{pop 3}\n"
                                    "{1183615869 systemdict /internaldict get exec\n"
                                    "dup /startlock known\n"
                                    "{/startlock get exec}\n"
                                    "{dup /strtlck known\n"
                                    "{/strtlck get exec}\n"
                                    "{pop 3}\n"
                                    "ifelse}\n"
                                    "ifelse}\n"
                                    "ifelse\n"
                                    "} executeonly\n"
                                    "] |-\n";

// A row ties an array's Type 1 name to its CFF operator and to the message thrown when its number
// of values is odd.
struct BlueArray {
    const char* name;
    CffOperator key;
    const char* oddCount;
};
// WriteType1Private goes through this table twice, once to check and once to write, so a row added
// here gets both.
constexpr BlueArray kBlueArrays[] = {
    {"BlueValues", BlueValues,
     "There is an odd number of values in the BlueValues array. It should be even"},
    {"OtherBlues", OtherBlues,
     "There is an odd number of values in the OtherBlues array. It should be even"},
    {"FamilyBlues", FamilyBlues,
     "There is an odd number of values in the FamilyBlueValues array. It should be even"},
    {"FamilyOtherBlues", FamilyOtherBlues,
     "There is an odd number of values in the FamilyOtherBlues array. It should be even"},
};

// Null stands for an operator that is absent as well as for one without operands, so callers treat
// the two alike.
const CffOperand* FirstOf(const std::vector<CffOperand>* operands) {
    return operands && !operands->empty() ? &operands->front() : nullptr;
}

} // namespace

// An absent operator writes nothing, which leaves the key undefined in the font.
void CffDict::WriteNumber(PostScriptText& out, const char* name, CffOperator key) const {
    if (const CffOperand* const operand = FirstOf(Find(key)))
        out << '/' << name << ' ' << operand->value << " def\n";
}

// Here the key is defined in any case, with the fallback when the dictionary has no value.
void CffDict::WriteNumber(PostScriptText& out, const char* name, CffOperator key,
                          double missing) const {
    const CffOperand* const operand = FirstOf(Find(key));
    out << '/' << name << ' ' << (operand ? operand->value : missing) << " def\n";
}

// Absent means false; any operand other than 0 means true.
void CffDict::WriteBoolean(PostScriptText& out, const char* name, CffOperator key) const {
    const CffOperand* const operand = FirstOf(Find(key));
    out << '/' << name << (operand && operand->AsInt() != 0 ? " true" : " false") << " def\n";
}

// The operand is not the text but its number in the string index, so it is looked up there and
// then written as a PostScript string.
void CffDict::WriteString(PostScriptText& out, const char* name, CffOperator key,
                          const CffStringIndex& strings) const {
    if (const CffOperand* const operand = FirstOf(Find(key)))
        out << '/' << name << ' ' << MakePostScriptString(strings.GetString(operand->AsInt()))
            << " def\n";
}

// All operands are written, not just the first. The fallback goes in as it stands and has to end
// in a blank, since the bracket follows at once. An operator that is present without operands
// gives an empty array, not the fallback.
void CffDict::WriteOperands(PostScriptText& out, const char* name, CffOperator key,
                            const char* missing) const {
    out << '/' << name << " [ ";
    if (const std::vector<CffOperand>* const operands = Find(key)) {
        for (const CffOperand& operand : *operands)
            out << operand.value << ' ';
    } else {
        out << missing;
    }
    out << "] readonly def\n";
}

// CFF has a single number where Type 1 expects an array, so 80 becomes "[80]". An absent operator
// writes nothing.
void CffDict::WriteBracketed(PostScriptText& out, const char* name, CffOperator key) const {
    if (const CffOperand* const operand = FirstOf(Find(key)))
        out << '/' << name << " [" << operand->value << "] def\n";
}

// CFF stores these arrays as differences from the value before, hence ReadDeltaArray instead of
// the raw operands. Without values the array is still defined, as "[]".
void CffDict::WriteArray(PostScriptText& out, const char* name, CffOperator key) const {
    out << '/' << name << " [";
    const char* separator = "";
    for (const double value : ReadDeltaArray(key)) {
        out << separator << value;
        separator = " ";
    }
    out << "] def\n";
}

// Writes the readable part of the font, up to eexec. Readers decrypt whatever follows that word,
// so the caller must add the private part encrypted.
void CffDict::WriteType1Header(PostScriptText& out, const CffStringIndex& strings,
                               const std::string& fontName, const std::string& encoding) const {
    constexpr int supportedCharstrings = 2;
    // An absent type counts as 2, the default in CFF. The check comes before the first output, so
    // a refused font leaves the text untouched.
    const CffOperand* const type = FirstOf(Find(CharstringType));
    if (type && type->AsInt() != supportedCharstrings)
        throw FontException("Only Type 2 charstrings currently supported for CFF font embedding");
    out << "%!FontType1-1.1\n";
    if (const CffOperand* const copyright = FirstOf(Find(Copyright))) {
        const std::string text = strings.GetString(copyright->AsInt());
        if (!text.empty()) out << "% Copyright " << MakePostScriptComment(text) << '\n';
    }
    out << "16 dict begin\n/FontInfo 15 dict dup begin\n";
    WriteString(out, "version", Version, strings);
    WriteString(out, "Notice", Notice, strings);
    WriteString(out, "FullName", FullName, strings);
    WriteString(out, "FamilyName", FamilyName, strings);
    WriteString(out, "Weight", Weight, strings);
    WriteBoolean(out, "isFixedPitch", IsFixedPitch);
    // The fallbacks are the defaults of the CFF format, which fonts leave out of their
    // dictionaries.
    WriteNumber(out, "ItalicAngle", ItalicAngle, 0);
    WriteNumber(out, "UnderlinePosition", UnderlinePosition, -100);
    WriteNumber(out, "UnderlineThickness", UnderlineThickness, 50);
    // The encoding is inserted unchanged, so it has to be complete PostScript code.
    out << "end readonly def\n/FontName /" << fontName << " def\n" << encoding;
    WriteNumber(out, "PaintType", PaintType, 0);
    out << "/FontType 1 def\n";
    WriteOperands(out, "FontMatrix", FontMatrix, "0.001 0 0 0.001 0 0 ");
    WriteOperands(out, "FontBBox", FontBBox, "0 0 0 0 ");
    // There is no fallback: interpreters may cache glyphs under this number, and an invented one
    // could mix up two fonts.
    WriteNumber(out, "UniqueID", UniqueID);
    WriteNumber(out, "StrokeWidth", StrokeWidth, 0);
    // "currentdict end" leaves the font dictionary on the stack, where the "dup" that opens the
    // private part picks it up.
    out << "currentdict end\ncurrentfile eexec\n";
}

// Leaves the Private dictionary open: its "begin" has no "end" here, so the text that follows is
// still defined in it and has to close it.
void CffDict::WriteType1Private(PostScriptText& out) const {
    out << "dup /Private 30 dict dup begin\n"
           "/-|{string currentfile exch readstring pop}executeonly def\n"
           "/|-{def}executeonly def\n"
           "/|{put}executeonly def\n";
    // All four counts are checked before the first array is written. An absent array has 0 values
    // and passes. The opening lines are already in the text when this throws.
    for (const BlueArray& array : kBlueArrays)
        if (ReadDeltaArray(array.key).size() % 2 != 0) throw FontException(array.oddCount);
    for (const BlueArray& array : kBlueArrays)
        WriteArray(out, array.name, array.key);
    WriteNumber(out, "BlueScale", BlueScale, 0.039625);
    WriteNumber(out, "BlueShift", BlueShift, 7);
    WriteNumber(out, "BlueFuzz", BlueFuzz, 1);
    WriteBracketed(out, "StdHW", StdHW);
    WriteBracketed(out, "StdVW", StdVW);
    WriteArray(out, "StemSnapH", StemSnapH);
    WriteArray(out, "StemSnapV", StemSnapV);
    WriteBoolean(out, "ForceBold", ForceBold);
    WriteNumber(out, "LanguageGroup", LanguageGroup, 0);
    WriteNumber(out, "ExpansionFactor", ExpansionFactor, 0.06);
    // lenIV tells readers to skip 4 bytes of each decrypted charstring, the number that
    // EncryptType1 puts in front. The procedures end in "|-", so they must come after its
    // definition above.
    out << "/lenIV 4 def\n/MinFeature {16 16} def\n/password 5839 def\n" << kOtherSubrs;
}
