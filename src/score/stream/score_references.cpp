// How objects of a score refer to its styles, symbols and pictures.
#include "core/text/text.h"
#include "score/housestyle/clef_style.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/line_style.h"
#include "score/housestyle/note_style.h"
#include "score/housestyle/stave_type.h"
#include "score/housestyle/stave_type_lookup.h"
#include "score/housestyle/text_style.h"
#include "score/music.h"
#include "score/music_extras.h"
#include "score/stream/score_in_stream.h"
#include "score/stream/score_out_stream.h"

#include <algorithm>

namespace {

// In files without identifiers: places in the file's list, in a byte but for those of stave types.
constexpr int kNoStyle = 0xFF;
constexpr int32_t kUnnumberedStaveType = 16; // what -1 stands for

// Anything that is not a clef style, line style or stave type counts as a text style.
ScoreList ListOf(const StyleWithId& style) {
    switch (style.TypeId()) {
    case TypeCode::ClefStyle:
        return ScoreList::ClefStyles;
    case TypeCode::LineStyle:
        return ScoreList::LineStyles;
    case TypeCode::StaveType:
        return ScoreList::StaveTypes;
    default:
        return ScoreList::TextStyles;
    }
}

} // namespace

void ScoreOutStream::WriteStyleRef(const WChar* key, const StyleWithId* style) {
    // A null style cannot tell its list, so without identifiers it takes one byte. A stave type
    // takes four there, and a null one would shift all that follows.
    if (!style) // staves always have a type
        return HasStyleIds() ? Text(key, String::Empty()) : UInt8(key, kNoStyle);
    // Of the versions in SaveFormatVersion, only that of kind 4 is late enough for identifiers;
    // kinds 1 to 3 store places.
    if (HasIdsOf(ListOf(*style))) return Text(key, style->GetId().Text());
    // A style that is not in the list becomes the first one. As 255 means none, a byte holds
    // places up to 254, and higher ones also turn into 0.
    const int place = std::max(FindPosition(ListOf(*style), style), 0);
    if (style->TypeId() == TypeCode::StaveType)
        Int32(key, place);
    else
        UInt8(key, place < kNoStyle ? place : 0);
}

// Compares identifiers where FindPosition compares addresses, and searches the list given to
// SetNumberedStyles, not the one from SetList.
int32_t ScoreOutStream::FindStylePlace(ScoreList list, const StyleId& id) const {
    const std::vector<StyleId>& styles = numberedStyles_[static_cast<int>(list)];
    const auto found = std::ranges::find(styles, id);
    return found == styles.end() ? -1 : static_cast<int32_t>(found - styles.begin());
}

// Without a symbol, and for one that is not in the list, it is the empty one at the list's start.
void ScoreOutStream::WriteSymbolRef(const WChar* key, const Symbol* symbol) {
    // ReadSymbolRef takes 0 as no symbol, so both cases come back as null.
    UInt16(key, std::max(FindPosition(ScoreList::Symbols, symbol), 0));
}

// Names are written only after NameNoteheads, and the reader has to expect them too. No version in
// SaveFormatVersion lies between 16.0 and 19.0, so the identifiers that ReadNoteheadRef knows
// don't occur here.
void ScoreOutStream::WriteNoteheadRef(const WChar* key, int number) {
    if (namedHeads_)
        Text(key, namedHeads_->GetNoteStyle(number).GetName());
    else
        Int32(key, number);
}

// Has to come before any reference is read, since those go through houseStyle_ without a test. The
// music is only borrowed and must outlive the reading.
void ScoreInStream::SetMusic(Music* music) {
    music_ = music;
    houseStyle_ = music ? &music->GetHouseStyle() : nullptr;
}

// Applied once, not in a chain: with changes from A to B and from B to C, A gives B. An identifier
// without a change stays as it is.
StyleId ScoreInStream::FindStyleId(const StyleId& ofFile) const {
    const auto found =
        std::ranges::find(styleIdChanges_, ofFile, &StyleIdChanges::value_type::first);
    return found == styleIdChanges_.end() ? ofFile : found->second;
}

// Older texts name styles as users see them. Stave types were renamed since.
StyleId ScoreInStream::FindStyleNamed(ScoreList list, const String& name) const {
    const auto find = [&](const auto& table) {
        const auto* const style = table.FindByName(name);
        return style ? style->GetId() : StyleId();
    };
    switch (list) {
    case ScoreList::TextStyles:
        return find(houseStyle_->TextStyles());
    case ScoreList::LineStyles:
        return find(houseStyle_->LineStyles());
    case ScoreList::ClefStyles:
        return find(houseStyle_->ClefStyles());
    default:
        break;
    }
    const StyleTable<StaveType>& types = houseStyle_->StaveTypes();
    // Present names go first, so a type that now bears an old name wins over the renamed one. If
    // both searches fail, the identifier stays unset.
    const StyleId id = find(types);
    const StaveType* const renamed = id.IsSet() ? nullptr : ResolveStaveTypeName(types, name);
    return renamed ? renamed->GetId() : id;
}

// No value means that the file says "no style"; an unset identifier means a style that could not
// be found. ReadStyle returns null for the first and looks for a substitute for the second.
std::optional<StyleId> ScoreInStream::ReadStyleId(ScoreList list) {
    const bool hasIds = HasIdsOf(list);
    // A tree holds text even for versions without identifiers, and there it is a name.
    if (hasIds || IsTreeNodeMode()) {
        const String text = ReadString();
        if (text.IsEmpty()) return {};
        return hasIds ? FindStyleId(StyleId(text)) : FindStyleNamed(list, text);
    }
    const bool isStaveType = list == ScoreList::StaveTypes;
    int32_t place = isStaveType ? ReadInt32() : ReadUInt8();
    // Both special numbers are handled before the lookup, which would take them for places outside
    // the list and so lose the difference between none and unknown.
    if (isStaveType && place == -1) place = kUnnumberedStaveType;
    if (!isStaveType && place == kNoStyle) return {};
    return GetNumberedStyle(list, place);
}

// A place outside the list is not an error: with 16 styles, 16 gives an unset identifier. Those
// found still pass through the identifier changes.
StyleId ScoreInStream::GetNumberedStyle(ScoreList list, int32_t place) const {
    const std::vector<StyleId>& styles = numberedStyles_[static_cast<int>(list)];
    const bool isThere = place >= 0 && place < static_cast<int32_t>(styles.size());
    return isThere ? FindStyleId(styles[static_cast<size_t>(place)]) : StyleId();
}

template <typename Style>
Style* ScoreInStream::ReadStyle(const WChar* key, const StyleTable<Style>& table,
                                const StyleId& ordinary, ScoreList list) {
    // In a tree the value may be missing.
    const std::optional<StyleId> id = BeginKey(key) ? ReadStyleId(list) : ordinary;
    // Needed whether or not BeginKey found the value.
    EndKey();
    if (!id) return nullptr;
    Style* const style = table.Find(*id);
    // An unknown style is replaced by the ordinary one, so the result is null only for "no style"
    // or when the table lacks the ordinary one too.
    return style ? style : table.Find(ordinary);
}

TextStyle* ScoreInStream::ReadTextStyleReference(const WChar* key) {
    return ReadStyle(key, houseStyle_->TextStyles(), StyleIds::TextStaffTechnique,
                     ScoreList::TextStyles);
}

ClefStyle* ScoreInStream::ReadClefStyleReference(const WChar* key) {
    return ReadStyle(key, houseStyle_->ClefStyles(), StyleIds::ClefTreble, ScoreList::ClefStyles);
}

LineStyle* ScoreInStream::ReadLineStyleReference(const WChar* key) {
    return ReadStyle(key, houseStyle_->LineStyles(), StyleIds::LineStaffPlain,
                     ScoreList::LineStyles);
}

StaveType* ScoreInStream::ReadStaveTypeReference(const WChar* key) {
    StaveType* const type = ReadStyle(key, houseStyle_->StaveTypes(), StyleIds::StafftypePitched5,
                                      ScoreList::StaveTypes);
    // Staves need a type, so even "no style" gives the first one; null is left only for an empty
    // table.
    return type || houseStyle_->StaveTypes().IsEmpty() ? type : &houseStyle_->StaveTypes().At(0);
}

Symbol* ScoreInStream::ReadSymbolRef(const WChar* key) {
    constexpr uint16_t none = 0xFFFF; // in some files
    uint16_t place = 0;
    UInt16(key, place);
    if (place == 0 || place == none) return nullptr;
    const SymbolList& symbols = houseStyle_->Symbols();
    // symbolPlaces_ translates places of the file into those of the house style; a place beyond
    // its end is used unchanged.
    const int found = place < symbolPlaces_.size() ? symbolPlaces_[place] : place;
    // Places past the end give the last symbol: with 100 symbols, 250 becomes 99.
    return symbols.Count() == 0 ? nullptr : &symbols.At(std::min(found, symbols.Count() - 1));
}

uint16_t ScoreInStream::ReadNoteheadRef(const WChar* key) {
    const HouseStyle::NoteStyleList& heads = houseStyle_->NoteStyles();
    int32_t number = 0;
    if (referencesByName_) {
        String name;
        Text(key, name);
        const auto found = std::ranges::find(
            heads, name, [](const auto& head) -> const String& { return head->GetName(); });
        // An unknown name leaves number at 0, the first notehead.
        if (found != heads.end()) number = static_cast<int32_t>(found - heads.begin());
    } else if (IsFrom(16, 0) && !IsFrom(19, 0)) { // when noteheads had identifiers
        String id;
        Text(key, id);
        number = StyleId(id).GetFirstNumber();
    } else {
        Int32(key, number);
    }
    // The lower bound of 0 keeps std::clamp's range valid for an empty list. With five noteheads,
    // -1 becomes 0 and 9 becomes 4.
    const int last = std::max(static_cast<int>(heads.size()) - 1, 0);
    return static_cast<uint16_t>(std::clamp(number, 0, last));
}

GraphicData* ScoreInStream::ReadGraphicDataReference() {
    int32_t position = -1;
    Int32(u"GraphicData", position);
    // Tested before the cast to size_t, which would turn -1 into a huge position and make a
    // missing picture look like a corrupted file.
    if (position < 0) return nullptr;
    const GraphicDataList& graphics = music_->GetExtras().graphics;
    // Unlike symbols and noteheads, a picture out of range is not replaced by another.
    if (static_cast<size_t>(position) >= graphics.size()) ThrowCorrupted();
    return graphics[static_cast<size_t>(position)].get();
}

void ScoreOutStream::WriteGraphicDataReference(const GraphicData* graphic) {
    // A picture that is not in the list is written as -1, which reads back as none, so SetList has
    // to come first.
    Int32(u"GraphicData", FindPosition(ScoreList::GraphicData, graphic));
}
