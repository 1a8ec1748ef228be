/*
 * Keeps one string for each identifier text, so that identifiers can be compared by pointer. The
 * predefined texts are compile-time constants, which the pool takes in when the first identifier
 * is made from a text; new texts are added to it as they turn up. The other methods split a text
 * at its dots to find its category or its numbers.
 */
#include "score/housestyle/style_id.h"

#include <unordered_map>

namespace {

// A given text yields the same object wherever it is named, so the lists below hold the same
// pointers as the named identifiers.
template <ConstantText Text>
constexpr String kConstant = String(Text.head);

// Walks the components of a dotted text. A dot at the end adds no empty component.
class Components {
public:
    explicit Components(const String& text) : text_(text) {}

    // For "line.staff" the first call gives "line" and moves on to 5; the second finds no dot,
    // gives "staff" and moves on to 11, past the length of 10, so the third answers false. Two
    // dots in a row give an empty component.
    bool Next() {
        if (next_ >= text_.Length()) return false;
        const int dot = text_.FindFirst(u'.', next_);
        const int end = dot < 0 ? text_.Length() : dot;
        component_ = text_.Mid(next_, end - next_);
        next_ = end + 1;
        return true;
    }
    const String& Get() const { return component_; }

private:
    String text_;
    String component_;
    int next_ = 0;
};

constexpr WChar kUser[] = u"user";

// Every text in use, and the identifier with that text.
using Pool = std::unordered_map<String, StyleId>;

Pool MakePool() {
    Pool pool;
#define STYLE_ID(name, text) pool.emplace(StyleIds::name.Text(), StyleIds::name);
#include "score/housestyle/predefined_style_ids.inc"
    return pool;
}

} // namespace

namespace StyleIds {

// Set at compile time, so they are ready for static objects of other sources that are constructed
// earlier.
#define STYLE_ID(name, text) constinit const StyleId name(&kConstant<text>);
#include "score/housestyle/predefined_style_ids.inc"

// With STYLE_ID empty and the macro of one kind set to ENTRY, the same include leaves only that
// kind's rows in a list. The order of a list is that of the rows.
#define ENTRY(name, text) StyleId(&kConstant<text>),

std::span<const StyleId> Pens() {
    static constexpr StyleId ids[] = {
#define PEN ENTRY
#define STYLE_ID(name, text)
#include "score/housestyle/predefined_style_ids.inc"
    };
    return ids;
}

std::span<const StyleId> Clefs() {
    static constexpr StyleId ids[] = {
#define CLEF ENTRY
#define STYLE_ID(name, text)
#include "score/housestyle/predefined_style_ids.inc"
    };
    return ids;
}

std::span<const StyleId> SystemLines() {
    static constexpr StyleId ids[] = {
#define SYSTEM_LINE ENTRY
#define STYLE_ID(name, text)
#include "score/housestyle/predefined_style_ids.inc"
    };
    return ids;
}

std::span<const StyleId> StaveLines() {
    static constexpr StyleId ids[] = {
#define STAVE_LINE ENTRY
#define STYLE_ID(name, text)
#include "score/housestyle/predefined_style_ids.inc"
    };
    return ids;
}

std::span<const StyleId> TextStyles() {
    static constexpr StyleId ids[] = {
#define TEXT_STYLE ENTRY
#define STYLE_ID(name, text)
#include "score/housestyle/predefined_style_ids.inc"
    };
    return ids;
}

std::span<const StyleId> SwingPatterns() {
    static constexpr StyleId ids[] = {
#define SWING ENTRY
#define STYLE_ID(name, text)
#include "score/housestyle/predefined_style_ids.inc"
    };
    return ids;
}

std::span<const StyleId> StaveTypes() {
    static constexpr StyleId ids[] = {
#define STAVE_TYPE ENTRY
#define STYLE_ID(name, text)
#include "score/housestyle/predefined_style_ids.inc"
    };
    return ids;
}

} // namespace StyleIds

StyleId::StyleId(const String& text) : text_(&kNoStyleIdText) {
    static Pool pool = MakePool();
    if (text.IsEmpty()) return;
    // A predefined text finds its constant here. For a new one the identifier points to the key in
    // the map, whose address stays the same when the map grows; entries must therefore never be
    // erased.
    const auto [entry, isNew] = pool.try_emplace(text);
    if (isNew) entry->second = StyleId(&entry->first);
    text_ = entry->second.text_;
}

// "line.staff.user.0000012" gives "line.staff"; a text that starts with "user" gives an empty
// category.
String StyleId::GetCategory() const {
    String category;
    for (Components components(*text_); components.Next() && components.Get() != kUser;) {
        if (category.IsNotEmpty()) category += u'.';
        category += components.Get();
    }
    return category;
}

bool StyleId::IsOfUser() const {
    for (Components components(*text_); components.Next();)
        if (components.Get() == kUser) return true;
    return false;
}

int32_t StyleId::GetUserNumber() const {
    bool afterUser = false;
    for (Components components(*text_); components.Next();) {
        const String& component = components.Get();
        if (afterUser && component.IsNotEmpty() && component.IsAllDigits())
            return component.ToInt();
        // Only the component right after "user" counts: "user.a.5" gives 0.
        afterUser = component == kUser;
    }
    return 0;
}

// Takes a number wherever it stands, also before "user": "a.2.user.0000012" gives 2, where
// GetUserNumber gives 12.
int32_t StyleId::GetFirstNumber() const {
    for (Components components(*text_); components.Next();)
        if (components.Get().IsAllDigits()) return components.Get().ToInt();
    return 0;
}

String UserIdSuffix(int32_t number) {
    constexpr int digits = 7;
    const String decimal = String(number);
    String suffix = u"user."_s;
    // 12 has two digits and gets five zeros. Numbers of more than seven digits are written whole.
    for (int i = decimal.Length(); i < digits; ++i)
        suffix += u'0';
    return suffix + decimal;
}
