/*
 * Builds the tables through which scripts read and set attributes of texts and lyrics. The
 * template Words supplies what both kinds share, and lyrics add entries for syllables and notes to
 * their copy. Each table refers to a more general one as its base and is built at the first
 * request, then kept. Setters change the item through place.BarEdit(), so their changes join the
 * edit of the current run.
 */
#include "interpreter/sk_rvalue.h"
#include "score/bars/bar.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/legacy_style_numbers.h"
#include "score/housestyle/text_style.h"
#include "score/lyrics/lyric_item.h"
#include "score/music.h"
#include "score/text/text_item.h"
#include "scripting/names/script_names.h"
#include "scripting/names/style_arguments.h"
#include "scripting/script_place.h"

namespace {

// Texts and syllables say the same about their words.
template <typename Kind>
struct Words {
    // The cast isn't checked: place.item has to be set and of this Kind, so a table fits only
    // places with such an item.
    static Kind& Of(const ScriptPlace& place) { return static_cast<Kind&>(*place.item); }

    static bool GetText(const ScriptPlace& place, skRValue& value) {
        value = Of(place).GetStyledString().GetPlainText(place.part);
        return true;
    }

    static bool GetStyle(const ScriptPlace& place, skRValue& value) {
        const TextStyle* const style = Of(place).GetTextStyle();
        // Without a style the number is -1, while the other two style getters answer an empty
        // string.
        value = style ? TextLegacyIndex(style->GetId(), false) : -1;
        return true;
    }

    static bool GetStyleId(const ScriptPlace& place, skRValue& value) {
        const TextStyle* const style = Of(place).GetTextStyle();
        value = style ? style->GetId().Text() : String();
        return true;
    }

    static bool GetStyleAsText(const ScriptPlace& place, skRValue& value) {
        const TextStyle* const style = Of(place).GetTextStyle();
        value = style ? style->GetName() : String();
        return true;
    }

    static bool SetText(const ScriptPlace& place, const skRValue& value) {
        Of(place).GetStyledString().SetTextUndoable(value.ToString(), place.BarEdit());
        return true;
    }

    // A null style leaves the words as they are. The setters that call this answer true all the
    // same, so a script isn't told that its style wasn't found.
    static void Apply(const ScriptPlace& place, TextStyle* style) {
        if (style) Of(place).GetStyledString().SetTextStyleUndoable(style, place.BarEdit());
    }

    static bool SetStyle(const ScriptPlace& place, const skRValue& value) {
        // The value becomes an integer before the lookup, so an identifier isn't understood here;
        // SetStyleId takes those.
        Apply(place, FindTextStyle(place.music.GetHouseStyle(), value.ToInteger()));
        return true;
    }

    static bool SetStyleId(const ScriptPlace& place, const skRValue& value) {
        Apply(place, place.music.GetHouseStyle().TextStyles().Find(StyleId(value.ToString())));
        return true;
    }

    static bool SetStyleAsText(const ScriptPlace& place, const skRValue& value) {
        Apply(place, place.music.GetHouseStyle().TextStyles().FindByName(value.ToString()));
        return true;
    }

    // The table keeps the address of base, which therefore has to outlive it.
    static ScriptNames MakeNames(const ScriptNames& base) {
        return {
            &base,
            {{u"Text", GetText},
             {u"Style", GetStyle},
             {u"StyleId", GetStyleId},
             {u"StyleAsText", GetStyleAsText}},
            {{u"Text", SetText},
             {u"Style", SetStyle},
             {u"StyleId", SetStyleId},
             {u"StyleAsText", SetStyleAsText}},
            {},
        };
    }
};

LyricItem& LyricOf(const ScriptPlace& place) {
    return Words<LyricItem>::Of(place);
}

bool SetSyllableType(const ScriptPlace& place, const skRValue& value) {
    const int type = value.ToInteger();
    // Checked before the cast, so that a number beyond the enumeration never reaches the item. The
    // test takes EndOfWord as the highest value; one added after it would be refused.
    if (type < 0 || type > static_cast<int>(LyricItem::Syllable::EndOfWord)) return false;
    LyricOf(place).SetSyllableType(static_cast<LyricItem::Syllable>(type), place.BarEdit());
    return true;
}

ScriptNames MakeLyricNames() {
    ScriptNames names = Words<LyricItem>::MakeNames(LineNames());
    names.getters[u"SyllableType"_s] = MakeGetter([](const ScriptPlace& place) {
        return static_cast<int>(LyricOf(place).GetSyllableType());
    });
    names.getters[u"NumNotes"_s] =
        MakeGetter([](const ScriptPlace& place) { return LyricOf(place).GetNumNotes(); });
    names.setters[u"SyllableType"_s] = SetSyllableType;
    names.setters[u"NumNotes"_s] = [](const ScriptPlace& place, const skRValue& value) {
        LyricOf(place).SetNumNotes(value.ToInteger(), place.BarEdit());
        return true;
    };
    return names;
}

} // namespace

const ScriptNames& TextNames() {
    static const ScriptNames names = Words<Text>::MakeNames(ItemNames());
    return names;
}

const ScriptNames& LyricNames() {
    static const ScriptNames names = MakeLyricNames();
    return names;
}
