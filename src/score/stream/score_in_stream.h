#pragma once

#include "score/housestyle/style_id_changes.h"
#include "score/notes/fret_preferences.h"
#include "score/stream/score_stream_base.h"

#include <memory>
#include <optional>
#include <utility>
#include <vector>

class ClefStyle;
class GraphicData;
class HouseStyle;
class LineStyle;
class Music;
class ProgressCallback;
class StaveType;
class String;
class Symbol;
class TextStyle;
class TreeNode;
template <typename T>
class PartMap;
template <typename Entry>
class StyleTable;

// How a score is read.
struct ScoreInForm {
    bool allowText = false;    // a source that is no score file is read as the text form
    bool intermediate = false; // the exchange format: readers compute what it leaves out
    bool summaryOnly = false;  // only the score's information
    FretPreferences frets;     // by which the text form's tablature gets strings that it lacks
};

// Reads a score, from a file or from a tree of named values: see ScoreStreamBase for how objects
// use it. Names count only in a tree: there a missing value leaves what the object already holds.
//
// Sources may be damaged or made to do harm: whatever is wrong with them ends in a
// ScoreInException. Lists have to grow as their items arrive, and numbers that become indices have
// to be checked.
class ScoreInStream : public ScoreStreamBase {
public:
    // Finds out what the source is: the bytes of a score file, or of its text form.
    explicit ScoreInStream(std::vector<uint8_t> source, const ScoreInForm& form = {});
    // Reads a tree that is already there, as the exchange format.
    explicit ScoreInStream(std::unique_ptr<TreeNode> root);
    virtual ~ScoreInStream();

    // Named values, each with the width it has in the file.
    template <typename T>
    void Bool(const WChar* key, T& value) {
        Named(key, value, &ScoreInStream::ReadBool);
    }
    template <typename T>
    void Int8(const WChar* key, T& value) {
        Named(key, value, &ScoreInStream::ReadInt8);
    }
    template <typename T>
    void UInt8(const WChar* key, T& value) {
        Named(key, value, &ScoreInStream::ReadUInt8);
    }
    template <typename T>
    void Int16(const WChar* key, T& value) {
        Named(key, value, &ScoreInStream::ReadInt16);
    }
    template <typename T>
    void UInt16(const WChar* key, T& value) {
        Named(key, value, &ScoreInStream::ReadUInt16);
    }
    template <typename T>
    void Int32(const WChar* key, T& value) {
        Named(key, value, &ScoreInStream::ReadInt32);
    }
    template <typename T>
    void UInt32(const WChar* key, T& value) {
        Named(key, value, &ScoreInStream::ReadUInt32);
    }
    template <typename T>
    void Int64(const WChar* key, T& value) {
        Named(key, value, &ScoreInStream::ReadInt64);
    }
    template <typename T>
    void Float(const WChar* key, T& value) {
        Named(key, value, &ScoreInStream::ReadFloat);
    }
    void Text(const WChar* key, String& value);
    void Point16(const WChar* key, int16_t& first, int16_t& second);
    void Int16Array(const WChar* key, std::vector<int16_t>& values);
    void Int32Array(const WChar* key, std::vector<int32_t>& values);

    // A value of a type of its own, which has a ReadValue(ScoreInStream&, T&) beside it.
    template <typename T>
    void Value(const WChar* key, T& value) {
        BeginKey(key);
        ReadValue(*this, value);
        EndKey();
    }

    // A value that may differ between the full score and its parts. Defined in part_map_stream.h.
    template <typename T>
    void PerPart(const WChar* key, PartMap<T>& map);

    // An object with its type, filled by its Read(ScoreInStream&); a list of such objects, as
    // values or as unique_ptr.
    template <typename T>
    void Record(const WChar* key, T& object);
    template <typename Container>
    void Records(const WChar* key, Container& objects);
    // A list of anything else: readItem(index) reads one.
    template <typename ReadItem>
    void List(const WChar* key, ReadItem readItem);

    // Values that later versions may add to: what readBody leaves is skipped.
    template <typename Body>
    void SizedSection(Body readBody) {
        uint32_t size = 0;
        const uint64_t start = BeginSizedSection(size);
        readBody();
        SkipUnread(start, size);
    }
    // The same, for values of a section that files of the same version can have left empty.
    template <typename Body>
    void LaterSection(Body readBody) {
        uint32_t size = 0;
        const uint64_t start = BeginSizedSection(size);
        if (size > 0 || root_) readBody();
        SkipUnread(start, size);
    }
    uint64_t BeginSizedSection(uint32_t& size);
    void SkipUnread(uint64_t start, uint32_t size);

    // For files that refer to styles by their places in a list: which styles stand there.
    void SetNumberedStyles(ScoreList list, std::vector<StyleId> styles) {
        numberedStyles_[static_cast<int>(list)] = std::move(styles);
    }
    // The style that the current value names, in whichever way; nothing when it names none. The
    // score may lack it.
    std::optional<StyleId> ReadStyleId(ScoreList list);
    // The one at a place of such a list; unset when there is none.
    StyleId GetNumberedStyle(ScoreList list, int32_t place) const;
    // References to the score's styles. A style that the score lacks is replaced by the ordinary
    // one of its kind; null when there is none either.
    TextStyle* ReadTextStyleReference(const WChar* key);
    ClefStyle* ReadClefStyleReference(const WChar* key);
    LineStyle* ReadLineStyleReference(const WChar* key);
    StaveType* ReadStaveTypeReference(const WChar* key);
    Symbol* ReadSymbolRef(const WChar* key);
    uint16_t ReadNoteheadRef(const WChar* key); // its number in the score
    // For house styles: names stand for noteheads.
    void SetReferencesByName() { referencesByName_ = true; }
    GraphicData* ReadGraphicDataReference();

    // Single values. The fallback is the answer when a tree has no such value.
    bool ReadBool(bool fallback = false);
    int8_t ReadInt8(int8_t fallback = 0);
    uint8_t ReadUInt8(uint8_t fallback = 0);
    int16_t ReadInt16(int16_t fallback = 0);
    uint16_t ReadUInt16(uint16_t fallback = 0);
    int32_t ReadInt32(int32_t fallback = 0);
    uint32_t ReadUInt32(uint32_t fallback = 0);
    int64_t ReadInt64(int64_t fallback = 0);
    float ReadFloat(float fallback = 0);
    String ReadString(); // empty when missing
    uint32_t ReadVarUInt();
    int PeekByte(); // the next one of a file, which stays there; -1 at the end

    // Names and lists. Every Begin has its End. BeginKey answers whether the value is there.
    bool BeginKey(const WChar* name);
    void EndKey();
    bool HasKey(const WChar* name) const; // false for a file, which has no names
    int32_t BeginList(const WChar* name);
    int32_t BeginUnnamedList();
    void BeginListItem(int32_t index);
    void EndListItem();
    void EndList();
    // Throws when the file holds an object of another type.
    void BeginObject(int expectedType);
    int ReadObjectType();
    void EndObject() { --depth_; }

    // For sources that are found to be damaged.
    [[noreturn]] static void ThrowCorrupted();
    // Nothing more is wanted. Throws when the file was damaged, which values needn't show.
    void Finish();

    bool IsTreeNodeMode() const { return root_ != nullptr; }
    bool IsIntermediateForm() const { return form_.intermediate; }
    // Behind the score stand values for web pages and plug-ins.
    bool HasExtraData() const { return root_ || flags_ & WrittenByEditor; }
    bool IsSummaryOnly() const { return form_.summaryOnly; }
    const FretPreferences& GetFretPreferences() const { return form_.frets; }

    // Set when the user cancels: the readers return, and nothing is skipped any more.
    void SetStopReading() { stopped_ = true; }
    bool IsReadingStopped() const { return stopped_; }
    void SetProgressCallback(ProgressCallback* progress) { progress_ = progress; }
    ProgressCallback* GetProgressCallback() const { return progress_; }

    // Notes that readers leave for those after them.
    void SetFromDynamicPart(bool on) { fromDynamicPart_ = on; }
    bool IsFromDynamicPart() const { return fromDynamicPart_; }
    void SetIsAPart(bool on) { isAPart_ = on; }
    bool IsAPart() const { return isAPart_; }

    // Music that comes from another score: its part numbers are translated, and the values of parts
    // without a translation are dropped.
    using PartIdMap = std::vector<std::pair<int32_t, int32_t>>;
    void SetPartIdMap(const PartIdMap* map) { partIds_ = map; }
    // False when values for that part are to be dropped.
    bool TranslatePartId(int32_t& part) const;

    // The score that is being read: references are found in its house style.
    void SetMusic(Music* music);
    Music* GetMusic() const { return music_; }

    // Where the symbols of the file are in that house style, once they were merged into it.
    void SetSymbolPlaces(std::vector<int> places) { symbolPlaces_ = std::move(places); }

    // Which of the file's styles have other identifiers in that house style.
    void AddStyleIdChanges(const StyleIdChanges& changes) {
        styleIdChanges_.insert(styleIdChanges_.end(), changes.begin(), changes.end());
    }
    StyleId FindStyleId(const StyleId& ofFile) const;

    // The first bytes of every score file.
    static bool HasMagic(const std::vector<uint8_t>& bytes);

private:
    class Inflater;

    template <typename T, typename Stored>
    void Named(const WChar* key, T& value, Stored (ScoreInStream::*read)(Stored)) {
        if (root_) BeginKey(key);
        value = static_cast<T>((this->*read)(static_cast<Stored>(value)));
        if (root_) EndKey();
    }
    const TreeNode* Node() const { return nodes_.back(); }
    void ReadHeader();
    void ReadTree(std::unique_ptr<TreeNode> root);
    void AcceptVersion(uint32_t version);
    const uint8_t* Take(size_t count) {
        if (static_cast<size_t>(end_ - next_) < count) Fetch(count);
        next_ += count;
        return next_ - count;
    }
    void Fetch(size_t count);
    bool TryToFetch(size_t count); // false: the score ends before
    int32_t ReadListCount();
    String ReadWesternText(uint32_t length);
    template <typename T>
    T TakeBigEndian();
    template <typename T>
    T ReadInteger(T fallback);
    StyleId FindStyleNamed(ScoreList list, const String& name) const;
    template <typename Style>
    Style* ReadStyle(const WChar* key, const StyleTable<Style>& table, const StyleId& ordinary,
                     ScoreList list);
    uint64_t GetPosition() const { return delivered_ - static_cast<size_t>(end_ - next_); }
    template <typename T>
    void ReadArray(const WChar* key, std::vector<T>& values);

    ScoreInForm form_;

    std::vector<uint8_t> source_;
    std::unique_ptr<Inflater> inflater_;
    // The unpacked bytes that wait to be read, and where in the body they end.
    const uint8_t* next_ = nullptr;
    const uint8_t* end_ = nullptr;
    uint64_t delivered_ = 0;
    int depth_ = 0; // of objects

    std::unique_ptr<TreeNode> root_;
    std::vector<const TreeNode*> nodes_; // the current one is last; null where a name is missing

    std::vector<StyleId> numberedStyles_[static_cast<int>(ScoreList::Count)];
    Music* music_ = nullptr;
    HouseStyle* houseStyle_ = nullptr;
    std::vector<int> symbolPlaces_; // empty: where they are in the file
    StyleIdChanges styleIdChanges_;
    ProgressCallback* progress_ = nullptr;
    const PartIdMap* partIds_ = nullptr;
    bool stopped_ = false;
    bool fromDynamicPart_ = false;
    bool isAPart_ = false;
    bool referencesByName_ = false;
};

template <typename ReadItem>
void ScoreInStream::List(const WChar* key, ReadItem readItem) {
    const int32_t count = BeginList(key);
    for (int32_t i = 0; i < count && !stopped_; ++i) {
        BeginListItem(i);
        readItem(i);
        EndListItem();
    }
    EndList();
}

template <typename T>
void ScoreInStream::Record(const WChar* key, T& object) {
    BeginKey(key);
    BeginObject(object.TypeId());
    object.Read(*this);
    EndObject();
    EndKey();
}

template <typename Container>
void ScoreInStream::Records(const WChar* key, Container& objects) {
    this->List(key, [&](int32_t) {
        typename Container::value_type entry{};
        if constexpr (requires { *entry; }) {
            entry = std::make_unique<typename Container::value_type::element_type>();
            BeginObject(entry->TypeId());
            entry->Read(*this);
        } else {
            BeginObject(entry.TypeId());
            entry.Read(*this);
        }
        EndObject();
        objects.push_back(std::move(entry));
    });
}
