/*
 * Fills a web page template and makes file names for the web. The page is held as UTF-8 bytes;
 * Fill escapes a value and puts it in for a key, and Write saves the result through NewFile. The
 * name functions are independent of the page and share one test of allowed characters.
 */
#include "exchange/web/web_page.h"

#include "core/files/disk_file.h"
#include "core/files/new_file.h"
#include "core/text/os_text.h"
#include "score/music_summary.h"

#include <algorithm>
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
    // Setting this bit turns 'A' (0x41) into 'a' (0x61), so one range covers both cases.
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

bool WebPage::Has(TextRef key) const {
    return text_.find(Utf8Buffer(key).Chars()) != text_.npos;
}

void WebPage::Fill(TextRef key, const String& value) {
    const std::string wanted = Utf8Buffer(key).Chars();
    const std::string shown = Utf8Buffer(EscapeForHTML(value)).Chars();
    // Goes on behind the inserted value, so a title that contains its own key is not replaced
    // again without end.
    for (size_t at = 0; (at = text_.find(wanted, at)) != text_.npos; at += shown.size())
        text_.replace(at, wanted.size(), shown);
}

bool WebPage::Write(const DiskFile& file) const {
    NewFile page(file.GetPathString());
    // A page that was not fully written is never put in place.
    return page.Write(text_.data(), text_.size()) && page.PutInPlace(true);
}

bool WebPage::IsWebSafeName(const String& name) {
    // An empty name passes as well.
    return std::ranges::all_of(name, IsWebSafe);
}

String WebPage::MakeWebSafeName(const String& title) {
    String name;
    bool hasLetter = false;
    for (const WChar unit : title) {
        // Characters that are not allowed are dropped, not replaced: "Für Elise" becomes
        // "FrElise". A title of which only signs are left, such as "...", gives "score".
        if (!IsWebSafe(unit)) continue;
        name += unit;
        hasLetter |= IsLetterOrDigit(unit);
    }
    return hasLetter ? name : u"score"_s;
}
