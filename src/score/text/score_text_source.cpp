/*
 * Finds the values that wildcards of a score's texts stand for. A name is tried as the page
 * number, then as information of the score, then as date, time or user, and last as something
 * about the file; the first that knows it gives the value. An answer of false means that the name
 * is unknown or has no value at present. Page number and file are state that others have to set
 * beforehand.
 */
#include "score/text/score_text_source.h"

#include "core/files/file_name.h"
#include "core/system/user_locale.h"
#include "core/system/user_name.h"
#include "score/music.h"
#include "score/music_extras.h"
#include "score/music_summary.h"
#include "score/text/print_footer_settings.h"
#include "score/text/text_style_change.h"

#include <algorithm>

// In headers and lists, where the players of a part stand in one line.
static constexpr const WChar* kBetweenNames = u", ";

// Values are read as styled text: paths and titles must not be taken for codes.
static String EscapeBackslashes(const String& text) {
    return text.Replace(u"\\", kLiteralBackslash);
}

// The answer refers to a member that is filled anew on each call, so the next call overwrites what
// an earlier caller still refers to.
const FontFace& ScoreTextSource::GetMusicTextFont() const {
    const MusicFontFace& font = music_.GetExtras().musicTextFont;
    musicTextFont_ = FontFace(font.name, font.isBold, font.isItalic);
    return musicTextFont_;
}

bool ScoreTextSource::ResolveWildcard(const String& name, const PartSelection& part,
                                      String& value) const {
    if (name.EqualsNoCase(u"PageNum")) {
        value = String(pageNumber_);
        // The value has been written even without a page, so callers must go by the answer.
        return pageNumber_ != kNoPage;
    }
    return ResolveInformation(name, part, value) || ResolveMoment(name, value) ||
           ResolveFile(name, value);
}

bool ScoreTextSource::ResolveInformation(const String& name, const PartSelection& part,
                                         String& value) const {
    const MusicSummary& summary = music_.GetMusicSummary();
    // The fields know their wildcards as whole codes, so the name is wrapped into one before
    // comparing.
    const String wildcard = WildcardChange(name).GetCode();
    for (int i = 0; i < MusicSummary::FieldCount; ++i) {
        const auto field = static_cast<MusicSummary::Field>(i);
        const bool isHeaderName =
            field == MusicSummary::PartName && name.EqualsNoCase(u"HeaderPartName");
        if (!isHeaderName && !MusicSummary::GetFieldWildcard(field).EqualsNoCase(wildcard))
            continue;
        // Only the part name may keep its codes, because its line breaks are codes. For the header
        // name these become commas.
        value = summary.Get(field, part);
        if (isHeaderName)
            value = value.Replace(NewLineChange().GetCode(), kBetweenNames);
        else if (field != MusicSummary::PartName)
            value = EscapeBackslashes(value);
        return true;
    }
    return false;
}

bool ScoreTextSource::ResolveMoment(const String& name, String& value) const {
    const time_t now = time(nullptr);
    if (name.EqualsNoCase(u"DateShort"))
        value = FormatDateWithLocale(DateStyle::Short, now);
    else if (name.EqualsNoCase(u"DateLong"))
        value = FormatDateWithLocale(DateStyle::Long, now);
    else if (name.EqualsNoCase(u"Time"))
        value = FormatTimeWithLocale(TimeStyle::Full, now);
    else if (name.EqualsNoCase(u"User"))
        value = GetUserLoginName();
    else
        return false;
    // An empty date or user name counts as not resolved.
    return value.IsNotEmpty();
}

// The date of the file follows the format chosen for the printed footer, held to 0 to 3 before it
// is cast.
bool ScoreTextSource::ResolveFile(const String& name, String& value) const {
    if (filePath_.IsEmpty()) return false;
    if (name.EqualsNoCase(u"FilePath"))
        value = EscapeBackslashes(filePath_);
    else if (name.EqualsNoCase(u"FileName"))
        value = EscapeBackslashes(SplitPath(filePath_).name);
    else if (name.EqualsNoCase(u"FileDate"))
        value = FileName(filePath_).LastWriteTimeText(
            static_cast<DateStyle>(std::clamp(GetPrintFooterSettings().dateFormat, 0, 3)));
    else
        return false;
    return true;
}
