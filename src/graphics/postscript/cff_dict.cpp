#include "graphics/postscript/cff_dict.h"

#include "graphics/postscript/font_exception.h"

#include <charconv>
#include <cmath>

namespace {

constexpr size_t kMostOperands = 48;
constexpr size_t kMostDigits = 1023;
constexpr uint8_t kLastOperator = 21;
constexpr uint8_t kShort = 28;
constexpr uint8_t kLong = 29;
constexpr uint8_t kReal = 30;

double ReadReal(ByteReader& reader) {
    constexpr const char* const texts[] = {"0", "1", "2", "3", "4",  "5", "6", "7",
                                           "8", "9", ".", "E", "E-", "",  "-"};
    constexpr int reserved = 0xD, end = 0xF;
    std::string text;
    for (bool isRead = false; !isRead;) {
        const uint8_t byte = reader.ReadByte();
        for (const int nibble : {byte >> 4, byte & 0xF}) {
            isRead = nibble == end;
            if (isRead) break;
            if (nibble == reserved) throw FontException("Reserved nibble used in DICT data");
            text += texts[nibble];
        }
        if (text.size() > kMostDigits) throw FontException("Number too long in DICT data");
    }
    double value = 0;
    std::from_chars(text.data(), text.data() + text.size(), value);
    return std::isfinite(value) ? value : 0;
}

} // namespace

int CffOperand::AsInt() const {
    if (!isInteger) throw FontException("Operand INT requested for type REAL in DICT data");
    return static_cast<int>(value);
}

bool IsCffInteger(uint8_t first) {
    return first == kShort || (first >= 32 && first <= 254);
}

int ReadCffInteger(ByteReader& reader, uint8_t first) {
    if (first == kShort) return reader.ReadSignedWord();
    if (first <= 246) return first - 139;
    if (first <= 250) return (first - 247) * 256 + reader.ReadByte() + 108;
    return -(first - 251) * 256 - reader.ReadByte() - 108;
}

CffDict::CffDict(FontBytes bytes) {
    ByteReader reader(bytes);
    Parse(reader);
}

void CffDict::Parse(ByteReader& reader) {
    std::vector<CffOperand> operands;
    while (!reader.IsAtEnd()) {
        const uint8_t first = reader.ReadByte();
        if (first <= kLastOperator) {
            const uint8_t escaped = first == CffOperator::kEscape ? reader.ReadByte() : 0;
            entries_.push_back({{first, escaped}, std::move(operands)});
            operands.clear();
            continue;
        }
        if (operands.size() == kMostOperands) throw FontException("Too many operand in DICT data");
        if (IsCffInteger(first))
            operands.emplace_back(ReadCffInteger(reader, first));
        else if (first == kLong)
            operands.emplace_back(static_cast<int>(reader.ReadLong()));
        else if (first == kReal)
            operands.emplace_back(ReadReal(reader));
        else
            throw FontException("First byte of DICT data is neither operand nor operator");
    }
    if (!operands.empty()) throw FontException("operands without operater in DICT data");
}

const std::vector<CffOperand>* CffDict::Find(CffOperator key) const {
    for (const Entry& entry : entries_)
        if (entry.key == key) return &entry.operands;
    return nullptr;
}

int CffDict::GetOffset(CffOperator key) const {
    const std::vector<CffOperand>* const operands = Find(key);
    return operands && !operands->empty() ? operands->front().AsInt() : 0;
}

int CffDict::GetWidth(CffOperator key) const {
    const std::vector<CffOperand>* const operands = Find(key);
    return operands && operands->size() == 1 ? operands->front().AsInt() : 0;
}

std::vector<double> CffDict::ReadDeltaArray(CffOperator key) const {
    std::vector<double> values;
    const std::vector<CffOperand>* const operands = Find(key);
    if (!operands) return values;
    double sum = 0;
    for (const CffOperand& operand : *operands)
        values.push_back(sum += operand.value);
    return values;
}
