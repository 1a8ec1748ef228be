#include "exchange/web/web_page.h"

#include "core/files/disk_file.h"
#include "core/files/new_file.h"
#include "core/text/os_text.h"
#include "score/music_summary.h"

#include <algorithm>
#include <cstring>
#include <string_view>

namespace {

String EscapeForHTML(const String& text) {
    constexpr struct {
        WChar character;
        const WChar* name;
    } names[] = {
        {u'&', u"&amp;"}, {u'<', u"&lt;"}, {u'>', u"&gt;"}, {u'"', u"&quot;"}, {u'\'', u"&#39;"}};
    String escaped;
    for (const WChar unit : text) {
        const auto name =
            std::ranges::find(names, unit, [](const auto& each) { return each.character; });
        if (name == std::end(names))
            escaped += unit;
        else
            escaped += name->name;
    }
    return escaped;
}

bool IsLetterOrDigit(WChar unit) {
    const WChar letter = unit | 0x20;
    return IsDigitChar(unit) || (unit < 0x80 && letter >= u'a' && letter <= u'z');
}

bool IsWebSafe(WChar unit) {
    constexpr std::u16string_view signs = u"!$'()*+,-.[]_";
    return IsLetterOrDigit(unit) || signs.find(unit) != signs.npos;
}

} // namespace

const WebPage::CreditKey WebPage::kCreditKeys[] = {{u"$TITLE$", MusicSummary::Title},
                                                   {u"$COMPOSER$", MusicSummary::Composer},
                                                   {u"$ARRANGER$", MusicSummary::Arranger},
                                                   {u"$LYRICIST$", MusicSummary::Lyricist},
                                                   {u"$MOREINFO$", MusicSummary::MoreInfo}};

void WebPage::Fill(TextRef key, const String& value) {
    text_ = text_.Replace(key, EscapeForHTML(value));
}

bool WebPage::Write(const DiskFile& file) const {
    const Utf8Buffer bytes{TextRef(text_)};
    NewFile page(file.GetPathString());
    return page.Write(bytes.Chars(), std::strlen(bytes.Chars())) && page.PutInPlace(true);
}

bool WebPage::IsWebSafeName(const String& name) {
    return std::ranges::all_of(name, IsWebSafe);
}

String WebPage::MakeWebSafeName(const String& title) {
    String name;
    bool hasLetter = false;
    for (const WChar unit : title) {
        if (!IsWebSafe(unit)) continue;
        name += unit;
        hasLetter |= IsLetterOrDigit(unit);
    }
    return hasLetter ? name : u"score"_s;
}
