/*
 * Changes fonts throughout a score by editing its text styles, with the changes recorded in the
 * edit. The name of a text font is also stored in the score's extras: SetTextFont compares each
 * style with that name, then replaces font codes inside texts and lyrics, and finally stores the
 * new name with an action of its own. The music font is read from one style instead, and the
 * styles for signs are mapped face by face through FindCounterpart.
 */
#include "score/edits/score_fonts.h"

#include "core/font_face.h"
#include "graphics/font_lookup.h"
#include "score/bars/bar.h"
#include "score/bars/changed_bars.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/style_edits.h"
#include "score/housestyle/text_style.h"
#include "score/lyrics/lyric_item.h"
#include "score/music.h"
#include "score/music_extras.h"
#include "score/staves/stave.h"
#include "score/staves/system_stave.h"
#include "score/text/text_item.h"
#include "score/text/text_style_change.h"
#include "score/undo/action.h"

#include <algorithm>
#include <array>
#include <utility>

namespace {

using FaceOfExtras = MusicFontFace MusicExtras::*;

void StoreFontName(Music& music, FaceOfExtras face, const String& name, const EditContext& edit);

// Holds the name that was replaced and puts it back through StoreFontName, which adds an action to
// the edit in turn, so that undoing can itself be undone.
class FontNameAction : public Action {
public:
    FontNameAction(Music& music, FaceOfExtras face, const String& name)
        : Action(Kind::Changed), music_(music), face_(face), name_(name) {}
    void Undo(const EditContext& edit) override { StoreFontName(music_, face_, name_, edit); }

private:
    Music& music_;
    const FaceOfExtras face_;
    const String name_;
};

void StoreFontName(Music& music, FaceOfExtras face, const String& name, const EditContext& edit) {
    // The exchange hands out the old name for the action while the new one goes in.
    const String old = std::exchange((music.GetExtras().*face).name, name);
    edit.AddAction(std::make_unique<FontNameAction>(music, face, old));
    edit.Changes().SetHouseStyleChanged(true);
    edit.Changes().SetSpacingChanged(true);
}

// Texts name the fonts of single words, such as the signs of dynamics.
void RefontWords(StaveBase& stave, const String& from, const String& to, const EditContext& edit) {
    // Entries count from 0 and may be null.
    for (int index = 0; index < stave.GetNumBarEntries(); ++index) {
        Bar* const bar = stave.GetBarAt(index);
        if (!bar) continue;
        for (Item* const item : bar->Items()) {
            StyledString* words = nullptr;
            if (auto* const text = As<Text>(item)) words = &text->GetStyledString();
            if (auto* const lyric = As<LyricItem>(item)) words = &lyric->GetStyledString();
            // The whole code of a font change is looked for, so words that merely spell the font's
            // name stay.
            if (words && words->GetText().Contains(from))
                words->SetTextUndoable(words->GetText().Replace(from, to), bar->Context(edit));
        }
    }
}

void SetTextFont(Music& music, FaceOfExtras face, const String& name, const EditContext& edit) {
    const String old = (music.GetExtras().*face).name;
    if (name == old || name.IsEmpty()) return;
    StyleTable<TextStyle>& styles = music.GetHouseStyle().TextStyles();
    for (const auto& style : styles) {
        // Styles with a font of their own keep it.
        if (style->GetFontName() != old) continue;
        TextStyle values(*style);
        values.SetFontName(name);
        ChangeStyle(styles, *style, values, edit);
    }
    const String from = FontChange(old).GetCode();
    const String to = FontChange(name).GetCode();
    RefontWords(music.GetSystemStave(), from, to, edit);
    for (int stave = 0; stave < music.GetNumStaves(); ++stave)
        RefontWords(music.GetStaveAt(stave), from, to, edit);
    StoreFontName(music, face, name, edit);
}

// The face that stands in the new music font where the old one has this face. Empty: nowhere.
String FindCounterpart(const String& face, const StringList& from, const FontFace& font,
                       bool withSpecialSigns) {
    // Roles are places in a font group's list of faces: a face at place 2 of the old group gets
    // the one at place 2 of the new group. If a face serves several roles, the first one decides.
    constexpr std::array special{MusicFontRole::SpecialSymbols, MusicFontRole::SpecialNoteheads,
                                 MusicFontRole::ChordSymbols, MusicFontRole::PercussionInstruments};
    const StringList* const to = FindMusicFontGroup(font.GetName());
    for (int role = 0; role < from.Count(); ++role) {
        if (from[role] != face) continue;
        const bool isSpecial =
            std::ranges::find(special, static_cast<MusicFontRole>(role)) != special.end();
        if (isSpecial && !withSpecialSigns) return {};
        // A new font without a group gives its own name to ordinary signs and nothing to special
        // ones. A group too short for the role gives nothing either.
        if (to) return role < to->Count() ? (*to)[role] : String();
        return isSpecial ? String() : font.GetName();
    }
    return {};
}

} // namespace

void SetMainTextFont(Music& music, const String& name, const EditContext& edit) {
    SetTextFont(music, &MusicExtras::baseTextFont, name, edit);
}

void SetMusicTextFont(Music& music, const String& name, const EditContext& edit) {
    SetTextFont(music, &MusicExtras::musicTextFont, name, edit);
}

FontFace GetMusicFont(const Music& music) {
    const TextStyle* const style =
        music.GetHouseStyle().TextStyles().Find(StyleIds::TextStaffSymbolCommon);
    if (!style) return FontFace();
    return FontFace(style->GetFontName(), style->HasFlag(TextStyle::Bold),
                    style->HasFlag(TextStyle::Italic));
}

void SetMusicFont(Music& music, const FontFace& font, bool changesSpecialSigns,
                  const EditContext& edit) {
    // Read before the loop, which may change the very style that names the current font. A font
    // without a group counts as a group of one, so that only styles with exactly its name follow.
    const StringList alone{GetMusicFont(music).GetName()};
    const StringList* const known = FindMusicFontGroup(alone[0]);
    StyleTable<TextStyle>& styles = music.GetHouseStyle().TextStyles();
    for (const auto& style : styles) {
        const bool isForSigns =
            style->HasFlag(TextStyle::MusicFont) || style->HasFlag(TextStyle::ChordSymbols);
        if (!isForSigns) continue;
        const String face = FindCounterpart(style->GetFontName(), known ? *known : alone, font,
                                            changesSpecialSigns);
        // Without a counterpart the style keeps its font.
        if (face.IsEmpty()) continue;
        TextStyle values(*style);
        values.SetFontName(face);
        values.SetFlag(TextStyle::Bold, font.IsBold());
        values.SetFlag(TextStyle::Italic, font.IsItalic());
        ChangeStyle(styles, *style, values, edit);
    }
}
