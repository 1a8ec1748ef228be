/*
 * Keeps a symbol's character, text style and parts, and measures how far the whole reaches.
 * Extents are cached separately for the full score and for parts; the setters that affect them go
 * through Changed, which discards both caches, while GetExtents notices changed text styles by
 * their version. Parts point at other symbols, so measuring and comparing go down through them.
 */
#include "score/housestyle/symbol.h"

#include "graphics/font_table.h"
#include "graphics/gui_font.h"
#include "score/housestyle/text_style.h"
#include "score/items/style_mapper.h"
#include "score/stream/score_in_stream.h"
#include "score/stream/score_out_stream.h"

#include <algorithm>

namespace {

constexpr WChar kSymbolFontPage = 0xF000;

WChar ToUnicode(uint8_t character) {
    // 0 means no character and must stay 0; 0x26 becomes 0xF026.
    return character ? kSymbolFontPage + character : 0;
}

} // namespace

bool SubSymbol::SameAs(const SubSymbol& other) const {
    if (Dx != other.Dx || Dy != other.Dy) return false;
    const Symbol* const a = symbol;
    const Symbol* const b = other.symbol;
    // Compared by content, however deep; two parts without a symbol are equal. The position is
    // left out, as it only means something within one score's list.
    return a && b ? a->SameAs(*b) : a == b;
}

void SubSymbol::Serialize(ScoreOutStream& stream) const {
    // Symbols that are not in the list stand for the empty one.
    const int32_t place = symbol ? stream.FindPosition(ScoreList::Symbols, symbol.Get()) : 0;
    stream.UInt16(u"Symbol", std::max(place, 0));
    stream.Int16(u"Dx", Dx);
    stream.Int16(u"Dy", Dy);
}

// Only the position is read. The pointer stays as it was, and Measure passes over parts that have
// none.
void SubSymbol::Read(ScoreInStream& stream) {
    stream.UInt16(u"Symbol", position);
    stream.Int16(u"Dx", Dx);
    stream.Int16(u"Dy", Dy);
}

Symbol::Symbol(const String& name, uint8_t character, TextStyle* style, int16_t dx, int16_t dy)
    : name_(name), character_(character), unicode_(ToUnicode(character)), style_(style), dx_(dx),
      dy_(dy) {}

// uses_ is not copied and starts at 0, while the copied references count as new uses of the text
// style and the parts' symbols.
Symbol::Symbol(const Symbol& other) : Editable(other) {
    *this = other;
}

Symbol& Symbol::operator=(const Symbol& other) {
    if (this == &other) return *this;
    name_ = other.name_;
    character_ = other.character_;
    unicode_ = other.unicode_;
    style_ = other.style_;
    dx_ = other.dx_;
    dy_ = other.dy_;
    subSymbols_ = other.subSymbols_;
    Changed();
    return *this;
}

// Defined here because releasing style_ needs the complete TextStyle.
Symbol::~Symbol() = default;

// Calls don't nest: repeating the same value has no effect. The use of the text style goes on
// counting.
void Symbol::CountSymbolUses(bool on) {
    for (SubSymbol& part : subSymbols_)
        part.symbol.SetCounted(on);
}

void Symbol::SetName(const String& name) {
    name_ = name;
}

void Symbol::SetCharacter(uint8_t character) {
    character_ = character;
    unicode_ = ToUnicode(character);
    Changed();
}

// Parts are not mapped here; a transfer between scores renumbers them itself.
void Symbol::RemapStyles(const StyleMapper& mapper) {
    SetTextStyle(mapper.MapTextStyle(style_));
}

void Symbol::SetTextStyle(TextStyle* style) {
    // The new style is counted before the old one is released, so setting the same style again
    // never brings its count to 0.
    style_ = style;
    Changed();
}

void Symbol::SetOffset(int16_t dx, int16_t dy) {
    dx_ = dx;
    dy_ = dy;
    Changed();
}

void Symbol::AddSubSymbol(const SubSymbol& symbol) {
    subSymbols_.push_back(symbol);
    Changed();
}

void Symbol::Changed() {
    scoreMetrics_ = {};
    partMetrics_ = {};
}

const SymbolExtents& Symbol::GetExtents(const PartSelection& part) const {
    Metrics& metrics = part.part == kFullScore ? scoreMetrics_ : partMetrics_;
    // One more than the real version, as 0 marks extents that were not measured.
    const uint32_t version = TextStyle::GetStylesVersion() + 1;
    if (metrics.stylesVersion != version) {
        // Set before measuring, so that a symbol that contains itself gets the extents at hand
        // instead of recursing without end.
        metrics.stylesVersion = version;
        metrics.extents = Measure(part);
    }
    return metrics.extents;
}

SymbolExtents Symbol::Measure(const PartSelection& part) const {
    SymbolExtents all;
    bool isFirst = true;
    const auto include = [&](int left, int right, int bottom, int top) {
        // The first box is taken whole; joined with the empty one it would always reach to the
        // origin, and a sign from 10 to 20 would measure 0 to 20.
        if (!isFirst) {
            left = std::min<int>(left, all.left);
            right = std::max<int>(right, all.right);
            bottom = std::min<int>(bottom, all.bottom);
            top = std::max<int>(top, all.top);
        }
        all = {static_cast<int16_t>(left), static_cast<int16_t>(right),
               static_cast<int16_t>(bottom), static_cast<int16_t>(top)};
        isFirst = false;
    };

    if (character_ && style_) {
        FontSpec spec;
        spec.faceName = style_->GetFontName();
        spec.size = style_->GetScaledSize(part);
        spec.bold = style_->HasFlag(TextStyle::Bold);
        spec.italic = style_->HasFlag(TextStyle::Italic);
        const GlyphBox box = FontTable::Get().GetShared(spec).GetGlyphBox(unicode_);
        // dx_ and dy_ move only the symbol's own character; parts have their own offsets from the
        // same origin.
        include(box.left + dx_, box.right + dx_, box.bottom + dy_, box.top + dy_);
    }
    for (const SubSymbol& sub : subSymbols_) {
        if (!sub.symbol) continue;
        const SymbolExtents& box = sub.symbol->GetExtents(part);
        include(box.left + sub.Dx, box.right + sub.Dx, box.bottom + sub.Dy, box.top + sub.Dy);
    }
    return all;
}

bool Symbol::SameAs(const Symbol& other) const {
    // The text style must be the same object, not just an equal one. Parts must match in number
    // and order.
    return name_ == other.name_ && character_ == other.character_ && dx_ == other.dx_ &&
           dy_ == other.dy_ && style_.Get() == other.style_.Get() &&
           std::equal(subSymbols_.begin(), subSymbols_.end(), other.subSymbols_.begin(),
                      other.subSymbols_.end(),
                      [](const SubSymbol& a, const SubSymbol& b) { return a.SameAs(b); });
}

void Symbol::Serialize(ScoreOutStream& stream) const {
    stream.Text(u"Name", name_);
    stream.WriteStyleRef(u"TextStyle", style_);
    stream.UInt8(u"Character", character_);
    stream.Int16(u"Dx", dx_);
    stream.Int16(u"Dy", dy_);
    stream.Records(u"SubSymbols", subSymbols_);
    stream.SizedSection([&] { stream.UInt16(u"UnicodeCharacter", unicode_); });
}

void Symbol::Read(ScoreInStream& stream) {
    String name;
    stream.Text(u"Name", name);
    SetName(name);
    style_ = stream.ReadTextStyleReference(u"TextStyle");
    stream.UInt8(u"Character", character_);
    stream.Int16(u"Dx", dx_);
    stream.Int16(u"Dy", dy_);
    // Cleared first, so that reading into a symbol that has parts doesn't add to them.
    subSymbols_.clear();
    stream.Records(u"SubSymbols", subSymbols_);
    // Derived first; a value in the section then takes its place.
    unicode_ = ToUnicode(character_);
    stream.SizedSection([&] { stream.UInt16(u"UnicodeCharacter", unicode_); });
    Changed();
}
