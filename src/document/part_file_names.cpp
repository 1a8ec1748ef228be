/*
 * Makes file names for parts from a pattern with tokens such as %t and %p. PatternReader fills in
 * the tokens for one part at a time, tidies what empty tokens leave behind and makes the result
 * fit for a file. When all names are made, MakeFileNamesUnique numbers those that clash with each
 * other or with the score's title.
 */
#include "document/part_file_names.h"

#include "core/text/text_functions.h"
#include "document/open_score.h"
#include "score/music.h"
#include "score/music_parts.h"
#include "score/music_summary.h"
#include "score/text/score_text_source.h"
#include "score/text/styled_string.h"

#include <algorithm>
#include <ctime>
#include <map>
#include <string_view>

namespace {

constexpr int kLongestName = 240; // in UTF-8; numbers and the extension need some of the 255 bytes

String TwoDigits(int number) {
    return (number < 10 ? u"0" : u"") + String(number);
}

String GetDate(const tm& now) {
    return String(now.tm_year + 1900) + u'-' + TwoDigits(now.tm_mon + 1) + u'-' +
           TwoDigits(now.tm_mday);
}

// Half of a surrogate pair counts 2, so that a pair comes to the 4 bytes it takes in UTF-8.
int Utf8Length(WChar unit) {
    const bool isHalfOfPair = unit >= 0xD800 && unit < 0xE000;
    return unit < 0x80 ? 1 : unit < 0x800 || isHalfOfPair ? 2 : 3;
}

String CutToLongest(const String& name) {
    int bytes = 0;
    for (int i = 0; i < name.Length(); ++i) {
        bytes += Utf8Length(name.At(i));
        if (bytes <= kLongestName) continue;
        // A pair must not be cut in half. After 238 plain letters, its first half reaches 240 and
        // still fits, its second makes 242; the cut then goes back one more unit, to 238.
        const bool splitsPair = name.At(i) >= 0xDC00 && name.At(i) < 0xE000;
        return name.First(i - splitsPair);
    }
    return name;
}

// Dots at the start would lead out of the folder, or hide the file.
String MakeFit(String name) {
    MakeLegalFileName(name);
    name = name.Replace(u'\n', u' ').Replace(u'\r', u' ').Trimmed();
    // Trimming can bring another dot to the front, as in ". .a", so both are repeated until
    // neither is left.
    while (name.StartsWith(u"."))
        name = name.Mid(1).Trimmed();
    return CutToLongest(name);
}

// Of "%t - %p" for a score without a title, only the part's name stays.
String WithoutLooseDashes(const String& name) {
    constexpr std::u16string_view dashes = u" -_,";
    const auto isDash = [&](WChar sign) { return dashes.find(sign) != dashes.npos; };
    int start = 0, end = name.Length();
    while (start < end && isDash(name.At(start)))
        ++start;
    while (end > start && isDash(name.At(end - 1)))
        --end;
    return name.Mid(start).First(end - start);
}

// The time and the order of the parts are taken once, so all names from one reader agree on them.
// Score and pattern are held by reference and must outlive it.
class PatternReader {
public:
    PatternReader(const OpenScore& score, const String& pattern)
        : score_(score), pattern_(pattern),
          order_(score.GetMusic().GetParts().GetPartsInScoreOrder()) {
        const time_t time = std::time(nullptr);
        localtime_r(&time, &now_);
    }

    String MakeName(int32_t part) const {
        String name;
        bool lacksWord = false;
        for (int i = 0; i < pattern_.Length(); ++i) {
            const int length = name.Length();
            // A per-cent sign before an unknown letter stays as it is, and the letter is then
            // copied in the next round.
            if (pattern_.At(i) != u'%' || !AppendToken(name, pattern_.At(i + 1), part)) {
                name += pattern_.At(i);
                continue;
            }
            // A known token that added nothing, such as %t without a title. Only then are loose
            // dashes removed: " - Flute" becomes "Flute", while dashes in a pattern whose tokens
            // all gave text stay.
            lacksWord |= name.Length() == length;
            ++i;
        }
        const String fit = MakeFit(lacksWord ? WithoutLooseDashes(name) : name);
        return fit.IsEmpty() ? GetNumber(part) : fit;
    }

private:
    // Counts from 1 in score order, whichever parts are being extracted. A part that is not in
    // that order gets an empty text.
    String GetNumber(int32_t part) const {
        const auto place = std::ranges::find(order_, part);
        return place == order_.end() ? String()
                                     : TwoDigits(static_cast<int>(place - order_.begin()) + 1);
    }

    String GetTitle(int32_t part) const {
        const Music& music = score_.GetMusic();
        const PartSelection selection(part);
        const String& title = music.GetMusicSummary().Get(MusicSummary::Title, selection);
        return StyledString(title, nullptr, &music.GetTextSource()).GetPlainText(selection);
    }

    bool AppendToken(String& name, WChar token, int32_t part) const {
        // Setting this bit turns "T" into "t". The per-cent sign already has it and matches no
        // case, so it is handled after the switch.
        switch (token | 0x20) { // in small letters
        case u't':
            name += GetTitle(part);
            return true;
        case u'p':
            name += score_.GetMusic().GetParts().GetName(part);
            return true;
        case u'n':
            name += GetNumber(part);
            return true;
        case u'o':
            name += TwoDigits(static_cast<int>(order_.size()));
            return true;
        case u'f':
            name += score_.GetTitle();
            return true;
        case u'd':
            name += GetDate(now_);
            return true;
        case u'h':
            name += TwoDigits(now_.tm_hour) + TwoDigits(now_.tm_min);
            return true;
        }
        if (token != u'%') return false;
        name += token;
        return true;
    }

    const OpenScore& score_;
    const String& pattern_;
    const std::vector<int32_t> order_;
    tm now_{};
};

} // namespace

bool PatternHasToken(const String& pattern) {
    constexpr const WChar* kTokens[] = {u"%t", u"%p", u"%n", u"%o", u"%f", u"%d", u"%h"};
    return std::ranges::any_of(kTokens,
                               [&](const WChar* token) { return pattern.Contains(token); });
}

std::vector<String> MakePartFileNames(const OpenScore& score, const String& pattern,
                                      const std::vector<int32_t>& parts) {
    const PatternReader reader(score, pattern);
    std::vector<String> names;
    for (const int32_t part : parts)
        names.push_back(reader.MakeName(part));
    MakeFileNamesUnique(names, score.GetTitle());
    return names;
}

void MakeFileNamesUnique(std::vector<String>& names, const String& taken) {
    // Counts the last number given to each name. The taken name starts at 0 and others at 1: with
    // "Suite" taken, the names Flute, Flute, Suite become "Flute", "Flute 02", "Suite 01".
    std::map<String, int> uses{{taken, 0}};
    for (String& name : names) {
        const auto known = uses.find(name);
        if (known != uses.end()) {
            String numbered;
            // A numbered name may itself be in use: after "Flute 02" and "Flute", another "Flute"
            // becomes "Flute 03".
            do
                numbered = name + u' ' + TwoDigits(++known->second);
            while (uses.contains(numbered));
            name = numbered;
        }
        uses.emplace(name, 1);
    }
}
