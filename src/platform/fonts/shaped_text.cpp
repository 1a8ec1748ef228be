/*
 * Turns a line of text into placed glyphs with HarfBuzz. PartFinder splits the text where the face
 * or the script changes, OrderLine cuts those parts by direction and puts the runs in order from
 * left to right, and Shaper shapes one run after the other, moving pen_ on by what each takes.
 * HarfBuzz reads tables, glyph numbers and advances through callbacks whose data is the FontFace,
 * and answers in font units, which AddGlyphs turns into pixels. Positions in the text count UTF-16
 * units from the start of the whole line, not of a run.
 */
#include "platform/fonts/shaped_text.h"

#include "platform/fonts/code_point.h"
#include "platform/fonts/font_face.h"
#include "platform/fonts/scaled_font.h"
#include "platform/text_direction.h"

#include <hb.h>

#include <algorithm>
#include <memory>
#include <unordered_map>

namespace platform {
namespace {

struct BufferDestroyer {
    void operator()(hb_buffer_t* buffer) const { hb_buffer_destroy(buffer); }
};

// ---- Faces as the shaping library sees them, in font units

FontFace& FaceOf(void* data) {
    return *static_cast<FontFace*>(data);
}

hb_blob_t* ReadTable(hb_face_t*, hb_tag_t tag, void* data) {
    const FontFace& face = FaceOf(data);
    const DWORD name = __builtin_bswap32(tag); // its bytes as they lie in the file
    // Without a buffer the face tells just the size; ~0u or 0 means that there is no such table.
    const DWORD size = face.ReadTable(name, 0, nullptr, 0);
    if (tag == HB_TAG_NONE || size == ~0u || size == 0) return hb_blob_get_empty();
    auto bytes = std::make_unique<char[]>(size);
    face.ReadTable(name, 0, bytes.get(), size);
    // HarfBuzz frees the bytes through the last argument, even if it can make no blob. A
    // unique_ptr that still held them would free them a second time.
    char* const owned = bytes.release();
    return hb_blob_create(owned, size, HB_MEMORY_MODE_READONLY, owned,
                          [](void* made) { delete[] static_cast<char*>(made); });
}

hb_bool_t FindGlyph(hb_font_t*, void* data, hb_codepoint_t character, hb_codepoint_t* glyph,
                    void*) {
    *glyph = FaceOf(data).GlyphOf(character);
    // Glyph 0 is the face's mark for a missing character, so it counts as not found.
    return *glyph != 0;
}

hb_position_t FindAdvance(hb_font_t*, void* data, hb_codepoint_t glyph, void*) {
    // Left in font units, which fits the scale that ShapingFontOf sets; neither can change alone.
    return FaceOf(data).AdvanceOf(glyph);
}

hb_font_funcs_t* FontFunctions() {
    // Made on the first call and shared by the fonts of all faces, since the functions learn from
    // their data which face is meant.
    static hb_font_funcs_t* const functions = [] {
        hb_font_funcs_t* const made = hb_font_funcs_create();
        hb_font_funcs_set_nominal_glyph_func(made, FindGlyph, nullptr, nullptr);
        hb_font_funcs_set_glyph_h_advance_func(made, FindAdvance, nullptr, nullptr);
        return made;
    }();
    return functions;
}

// One for each face, as long as the faces themselves: for the whole run.
hb_font_t* ShapingFontOf(FontFace& face) {
    static auto& fonts = *new std::unordered_map<FontFace*, hb_font_t*>;
    hb_font_t*& font = fonts[&face];
    if (!font) {
        hb_face_t* const tables = hb_face_create_for_tables(ReadTable, &face, nullptr);
        const int unitsPerEm = face.Metrics().unitsPerEm;
        hb_face_set_upem(tables, static_cast<unsigned>(unitsPerEm));
        hb_font_t* const whole = hb_font_create(tables);
        // With a scale of one em's units, places come back in font units, so one shaping font
        // serves a face at any size.
        hb_font_set_scale(whole, unitsPerEm, unitsPerEm);
        // A sub-font passes on to its parent what FontFunctions leaves out. It keeps the parent
        // alive, and the parent the tables, so both references can be dropped below.
        font = hb_font_create_sub_font(whole);
        hb_font_set_funcs(font, FontFunctions(), &face, nullptr);
        hb_font_destroy(whole);
        hb_face_destroy(tables);
    }
    return font;
}

// ---- The parts that are shaped at once: of one face and script

struct Part {
    // The part ends where the next one starts, or with the text.
    int start;
    FontFace* face;
    hb_script_t script;
};

// Signs and marks take the script before them.
hb_script_t ScriptOf(char32_t character, hb_script_t before) {
    const hb_script_t script = hb_unicode_script(hb_unicode_funcs_get_default(), character);
    const bool isShared =
        script == HB_SCRIPT_COMMON || script == HB_SCRIPT_INHERITED || script == HB_SCRIPT_UNKNOWN;
    return isShared ? before : script;
}

// Has no shape of its own: joiners, and marks of direction.
bool IsInvisible(char32_t character) {
    return (character >= 0x200B && character <= 0x200F) ||
           (character >= 0x202A && character <= 0x202E) ||
           (character >= 0x2060 && character <= 0x206F) ||
           (character >= 0xFE00 && character <= 0xFE0F);
}

// Good for one text, since Find gives its parts away.
class PartFinder {
public:
    explicit PartFinder(const ScaledFont& font) : font_(font) {}

    std::vector<Part> Find(std::u16string_view text) {
        const int length = static_cast<int>(text.size());
        for (int i = 0; i < length;) {
            const CodePoint point = ReadCodePoint(text.data() + i, length - i);
            Add(i, point.character, IsMark(text[static_cast<size_t>(i)]));
            i += point.length;
        }
        return std::move(parts_);
    }

private:
    // Puts a character into the last part or opens a new one. A mark from another face takes its
    // letter along: with letters at 0 and 1 in face A and a mark at 2 from face B, the first part
    // keeps the letter at 0 and a part of face B starts at 1. Had a part started at 1 already, it
    // would just change its face.
    void Add(int at, char32_t character, bool isMark) {
        const hb_script_t before = parts_.empty() ? HB_SCRIPT_COMMON : parts_.back().script;
        const hb_script_t script = ScriptOf(character, before);
        FontFace* const face = FaceFor(character, isMark);
        // A letter and the marks on it come from one face.
        if (isMark && !parts_.empty() && face != parts_.back().face) {
            if (parts_.back().start == lastLetter_)
                parts_.back().face = face;
            else
                parts_.push_back({lastLetter_, face, before});
        }
        if (!isMark) {
            lastLetter_ = at;
            lastCharacter_ = character;
        }
        if (parts_.empty() || parts_.back().face != face ||
            (parts_.back().script != script && before != HB_SCRIPT_COMMON))
            parts_.push_back({at, face, script});
        // A part that began with signs, such as an opening bracket, gets the script of the first
        // letter behind them here.
        parts_.back().script = script;
    }

    FontFace* FaceFor(char32_t character, bool isMark) const {
        FontFace* const before = parts_.empty() ? font_.Scale().face : parts_.back().face;
        // Invisible characters stay with the face before them, so that a joiner does not split a
        // part.
        if (IsInvisible(character)) return before;
        if (!isMark) return &font_.FaceShowing(character);
        if (before->GlyphOf(character) != 0) return before;
        FontFace* const other = font_.FindSubstitute(character);
        // A substitute must have the letter before the mark too, or the two would come from
        // different faces.
        return other && other->GlyphOf(lastCharacter_) != 0 ? other : before;
    }

    const ScaledFont& font_;
    std::vector<Part> parts_;
    int lastLetter_ = 0;
    char32_t lastCharacter_ = 0;
};

// ---- Setting them one after the other

class Shaper {
public:
    Shaper(ScaledFont& font, std::u16string_view text)
        : font_(font), text_(text), buffer_(hb_buffer_create()) {
        // Units that ShareAdvance passes over keep their 0.
        shaped_.advances.resize(text.size());
    }

    ShapedText Shape(bool isRightToLeft) {
        const std::vector<Part> parts = PartFinder(font_).Find(text_);
        std::vector<int> borders;
        for (const Part& part : parts)
            borders.push_back(part.start);
        for (const DirectionRun& run : OrderLine(text_, isRightToLeft, borders)) {
            // The part of a run is the last one that starts at or before it: with parts from 0 and
            // 5, a run from 7 belongs to the second. The first character opens a part at 0, so
            // there is one to step back to.
            const auto behind = std::ranges::upper_bound(parts, run.start, {}, &Part::start);
            AddRun(run, *std::prev(behind));
        }
        shaped_.width = pen_;
        return std::move(shaped_);
    }

private:
    void AddRun(const DirectionRun& run, const Part& part) {
        hb_buffer_t* const buffer = buffer_.get();
        // Clears direction and script along with the text, so both are set anew for each run.
        hb_buffer_reset(buffer);
        // What stands around the run says how its letters join.
        hb_buffer_add_utf16(buffer, reinterpret_cast<const uint16_t*>(text_.data()),
                            static_cast<int>(text_.size()), static_cast<unsigned>(run.start),
                            run.length);
        hb_buffer_set_direction(buffer, run.isRightToLeft ? HB_DIRECTION_RTL : HB_DIRECTION_LTR);
        hb_buffer_set_script(buffer, part.script);
        hb_shape(ShapingFontOf(*part.face), buffer, nullptr, 0);
        AddGlyphs(run, *part.face);
    }

    // A cluster is the index of the first unit that its glyphs show. Glyphs come from left to
    // right, so clusters fall in a run to the left: if units 4 to 6 give clusters 6 and 4, the
    // first shows unit 6 and the second units 4 and 5.
    void AddGlyphs(const DirectionRun& run, FontFace& face) {
        unsigned count = 0;
        const hb_glyph_info_t* const glyphs = hb_buffer_get_glyph_infos(buffer_.get(), &count);
        const hb_glyph_position_t* const places =
            hb_buffer_get_glyph_positions(buffer_.get(), nullptr);
        const FontScale& scale = font_.Scale();
        // Pixels for one font unit: 20 pixels for an em of 2000 units make 0.01, so an advance of
        // 1100 is 11 pixels, or 16.5 with a stretch of 1.5.
        const float up = static_cast<float>(scale.emHeight) /
                         static_cast<float>(std::max(face.Metrics().unitsPerEm, 1));
        const float along = up * static_cast<float>(scale.stretch);
        const int runEnd = run.start + run.length;
        // Clusters follow each other from the run's start, or from its end.
        int end = run.isRightToLeft ? runEnd : 0;
        for (unsigned i = 0; i < count;) {
            const int start = static_cast<int>(glyphs[i].cluster);
            unsigned next = i;
            while (next < count && glyphs[next].cluster == glyphs[i].cluster)
                ++next;
            if (!run.isRightToLeft)
                end = next < count ? static_cast<int>(glyphs[next].cluster) : runEnd;
            const float clusterX = pen_;
            for (int length = end - start; i < next; ++i, length = 0) {
                const Glyph& glyph = font_.GlyphAt(face, glyphs[i].codepoint);
                const auto offset = [](int units, float size) {
                    return static_cast<float>(units) * size;
                };
                // Offsets shift a glyph without moving the pen. HarfBuzz counts them upwards,
                // hence the minus for y.
                shaped_.letters.push_back({&glyph, pen_ + offset(places[i].x_offset, along),
                                           -offset(places[i].y_offset, up), start, length,
                                           run.isRightToLeft});
                pen_ += offset(places[i].x_advance, along);
                // Marks without an advance must not push the next letter away.
                if (places[i].x_advance != 0) pen_ += font_.Emboldening();
            }
            ShareAdvance(start, end, pen_ - clusterX);
            end = start;
        }
    }

    // Letters that are drawn as one share its width, so that a caret can stand between them.
    void ShareAdvance(int start, int end, float advance) {
        const auto isLetter = [this](int i) {
            const char16_t unit = text_[static_cast<size_t>(i)];
            return (unit & 0xFC00) != 0xDC00 && !IsMark(unit) && !IsInvisible(unit);
        };
        // Two letters drawn as one, 9 pixels wide, get 4.5 each. If there is no letter, the first
        // unit takes the whole width, so nothing is lost from the sum.
        int letters = 0;
        for (int i = start; i < end; ++i)
            letters += isLetter(i);
        for (int i = start; i < end; ++i)
            if (letters == 0 ? i == start : isLetter(i))
                shaped_.advances[static_cast<size_t>(i)] =
                    advance / static_cast<float>(std::max(letters, 1));
    }

    ScaledFont& font_;
    std::u16string_view text_;
    std::unique_ptr<hb_buffer_t, BufferDestroyer> buffer_;
    ShapedText shaped_;
    float pen_ = 0;
};

} // namespace

ShapedText ShapeText(ScaledFont& font, std::u16string_view text, bool isRightToLeft) {
    return Shaper(font, text).Shape(isRightToLeft);
}

} // namespace platform
