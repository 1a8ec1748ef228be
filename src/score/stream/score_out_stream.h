#pragma once

#include "score/housestyle/style_id.h"
#include "score/parts/part_id_set.h"
#include "score/parts/part_selection.h"
#include "score/stream/score_stream_base.h"

#include <iterator>
#include <memory>
#include <unordered_map>
#include <vector>

class GraphicData;
class HouseStyle;
class MusicOptions;
class String;
class StyleWithId;
class Symbol;
template <typename T>
class PartMap;

// How a score is written.
struct ScoreOutForm {
    bool text = false; // names and quoted values instead of the compressed file
    bool webViewer = false;
    bool compressesAtEnd = false; // in Finish, which may then run on another thread
    bool isForNow = false; // as long as the program runs: fast, where files are small and safe
    int saveKind = kCurrentSaveKind;
    PartIdSet leftOutParts; // parts whose own values are not written
};

// Writes a score: see ScoreStreamBase for how objects use it. ScoreOutFile and ScoreOutMemory say
// where the bytes go. Throws ScoreOutException when they cannot go there.
class ScoreOutStream : public ScoreStreamBase {
public:
    virtual ~ScoreOutStream();

    // Named values, each with the width it has in the file.
    template <typename T>
    void Bool(const WChar* key, T value) {
        Named(key, value, &ScoreOutStream::WriteBool);
    }
    template <typename T>
    void Int8(const WChar* key, T value) {
        Named(key, value, &ScoreOutStream::WriteInt8);
    }
    template <typename T>
    void UInt8(const WChar* key, T value) {
        Named(key, value, &ScoreOutStream::WriteUInt8);
    }
    template <typename T>
    void Int16(const WChar* key, T value) {
        Named(key, value, &ScoreOutStream::WriteInt16);
    }
    template <typename T>
    void UInt16(const WChar* key, T value) {
        Named(key, value, &ScoreOutStream::WriteUInt16);
    }
    template <typename T>
    void Int32(const WChar* key, T value) {
        Named(key, value, &ScoreOutStream::WriteInt32);
    }
    template <typename T>
    void UInt32(const WChar* key, T value) {
        Named(key, value, &ScoreOutStream::WriteUInt32);
    }
    template <typename T>
    void Int64(const WChar* key, T value) {
        Named(key, value, &ScoreOutStream::WriteInt64);
    }
    template <typename T>
    void Float(const WChar* key, T value) {
        Named(key, value, &ScoreOutStream::WriteFloat);
    }
    void Text(const WChar* key, const String& value);
    void Point16(const WChar* key, int16_t first, int16_t second);
    void Int16Array(const WChar* key, const std::vector<int16_t>& values);
    void Int32Array(const WChar* key, const std::vector<int32_t>& values);

    // A value of a type of its own, which has a WriteValue(ScoreOutStream&, const T&) beside it.
    template <typename T>
    void Value(const WChar* key, const T& value) {
        WriteKeyName(key);
        WriteValue(*this, value);
        EndLine();
    }

    // A value that may differ between the full score and its parts. Defined in part_map_stream.h.
    template <typename T>
    void PerPart(const WChar* key, const PartMap<T>& map);

    // An object with its TypeId(), as its Serialize tells it; a list of such objects, held as
    // values or pointers. Null entries are left out.
    template <typename T>
    void Record(const WChar* key, const T& object) {
        WriteKeyName(key);
        WriteRecord(object);
    }
    template <typename Container>
    void Records(const WChar* key, const Container& objects);
    // A list of anything else: writeItem(item) writes one.
    template <typename Container, typename WriteItem>
    void List(const WChar* key, const Container& items, WriteItem writeItem);

    // Values that later versions may add to: the length stands before them, so that a reader can
    // skip those it does not know.
    template <typename Body>
    void SizedSection(Body writeBody) {
        const size_t start = BeginSizedSection();
        writeBody();
        EndSizedSection(start);
    }

    // References. Styles are stored by their identifiers, the empty text stands for none; the
    // others by their position in the score's list.
    void WriteStyleRef(const WChar* key, const StyleWithId* style);
    void WriteSymbolRef(const WChar* key, const Symbol* symbol);
    void WriteNoteheadRef(const WChar* key, int number);
    // For house styles, which meet other scores: their noteheads are named.
    void NameNoteheads(const HouseStyle& house) { namedHeads_ = &house; }
    void WriteGraphicDataReference(const GraphicData* graphic);
    int32_t FindPosition(ScoreList list, const void* object) const;
    // The music gives the stream its lists before it writes itself.
    template <typename Container>
    void SetList(ScoreList list, const Container& objects);
    // Styles that have no identifiers in the file, by their places; -1 for one that isn't there.
    void SetNumberedStyles(ScoreList list, std::vector<StyleId> styles) {
        numberedStyles_[static_cast<int>(list)] = std::move(styles);
    }
    int32_t FindStylePlace(ScoreList list, const StyleId& id) const;

    // Single values, without name and end of line in the text form.
    void WriteBool(bool value);
    void WriteInt8(int8_t value);
    void WriteUInt8(uint8_t value);
    void WriteInt16(int16_t value);
    void WriteUInt16(uint16_t value);
    void WriteInt32(int32_t value);
    void WriteUInt32(uint32_t value);
    void WriteInt64(int64_t value);
    void WriteFloat(float value);
    void WriteString(const String& value);

    // The frame of the text form; lists also write their count, objects their type.
    void WriteKeyName(const WChar* name);
    void WriteIndent();
    void EndLine();
    void BeginObject(int typeCode);
    void EndObject();
    void BeginList(const WChar* name, size_t count);
    void BeginUnnamedList(size_t count);
    void EndList();
    template <typename T>
    void WriteRecord(const T& object) {
        BeginObject(object.TypeId());
        object.Serialize(*this);
        EndObject();
    }

    bool IsTextForm() const { return form_.text; }
    int GetFormatVersion() const { return form_.saveKind; }
    // Parts whose own values are left out, and the part that is written (the full score mostly).
    const PartIdSet& GetPartIds() const { return form_.leftOutParts; }
    void SetPartIds(const PartIdSet& parts) { form_.leftOutParts = parts; }
    int32_t GetCurrentPartId() const { return part_; }
    void SetCurrentPartId(int32_t part) { part_ = part; }
    const MusicOptions* GetEngravingRules() const { return rules_; }
    void SetEngravingRules(const MusicOptions* rules) { rules_ = rules; }

protected:
    explicit ScoreOutStream(const ScoreOutForm& form);

    void WriteHeader();
    // Completes the body. Nothing may be written after it. The checksum belongs, big-endian, at its
    // place in the header; the text form has none.
    void Finish();
    static constexpr int kChecksumOffset = 14;
    uint32_t GetChecksum() const { return checksum_; }

    // Throws when the bytes cannot be written.
    virtual void WriteToSink(const uint8_t* bytes, size_t count) = 0;

private:
    class Compressor;

    template <typename T, typename Stored>
    void Named(const WChar* key, T value, void (ScoreOutStream::*write)(Stored)) {
        if (form_.text) WriteKeyName(key);
        (this->*write)(static_cast<Stored>(value));
        if (form_.text) EndLine();
    }
    template <typename T>
    static auto ObjectOf(const T& entry) {
        if constexpr (requires { *entry; })
            return std::to_address(entry);
        else
            return &entry;
    }

    size_t BeginSizedSection();
    void EndSizedSection(size_t start);
    // Room for that many bytes at the end of the body.
    uint8_t* Room(size_t count);
    template <typename T>
    void PutBigEndian(T value);
    template <typename T>
    void WriteInteger(T stored, int64_t shown);
    template <typename T>
    void WriteArray(const WChar* key, const std::vector<T>& values);
    void PutText(const WChar* text, int length);
    void PutQuoted(const String& value);
    void OpenBlock();
    void CloseBlock();
    void FlushBody(bool last);
    void Emit(const uint8_t* bytes, size_t count);

    ScoreOutForm form_;
    int32_t part_ = kFullScore;
    int level_ = 0; // of indentation
    int openSections_ = 0;
    // The body waits here until it is compressed: while a sized section is open, all of it, since
    // the section's length comes first.
    std::vector<uint8_t> body_;
    size_t used_ = 0;
    std::unique_ptr<Compressor> compressor_;
    size_t emitted_ = 0;
    uint32_t checksum_ = 0;
    const MusicOptions* rules_ = nullptr;
    const HouseStyle* namedHeads_ = nullptr; // null: they are numbered
    std::unordered_map<const void*, int32_t> positions_[static_cast<int>(ScoreList::Count)];
    std::vector<StyleId> numberedStyles_[static_cast<int>(ScoreList::Count)];
};

template <typename Container>
void ScoreOutStream::Records(const WChar* key, const Container& objects) {
    size_t count = 0;
    for (const auto& entry : objects)
        count += ObjectOf(entry) != nullptr;
    BeginList(key, count);
    for (const auto& entry : objects)
        if (const auto* object = ObjectOf(entry)) WriteRecord(*object);
    EndList();
}

template <typename Container, typename WriteItem>
void ScoreOutStream::List(const WChar* key, const Container& items, WriteItem writeItem) {
    BeginList(key, std::size(items));
    for (const auto& item : items) {
        WriteIndent();
        writeItem(item);
        EndLine();
    }
    EndList();
}

template <typename Container>
void ScoreOutStream::SetList(ScoreList list, const Container& objects) {
    auto& positions = positions_[static_cast<int>(list)];
    positions.clear();
    int32_t position = 0;
    for (const auto& entry : objects) {
        if constexpr (requires { *entry; })
            positions.emplace(&*entry, position++);
        else
            positions.emplace(&entry, position++);
    }
}
