/*
 * Turns a styled text into items: one dynamic, a tempo mark, a text item, or a tempo mark followed
 * by the words left over. RunCollector first splits the text into runs of one look each.
 * MakeLSFText then tries the dynamic, lets TakeTempo cut the tempo out of the runs, and has
 * EncodeRuns write what remains as bytes. GetTextLines uses the same runs but keeps only their
 * letters, line by line.
 */
#include "exchange/midi/notation/lsf_texts.h"

#include "core/text/code_page.h"
#include "core/text/text_buffer.h"
#include "exchange/midi/notation/lsf_codes.h"
#include "score/housestyle/stave_type.h"
#include "score/music.h"
#include "score/music_extras.h"
#include "score/notes/duration.h"
#include "score/options/music_options.h"
#include "score/text/styled_string_parser.h"
#include "score/text/system_text_item.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace {

struct TextRun {
    TextLook look;
    String text;
};

// The words of a text in their looks, without what is for playback alone. Lines are apart by a
// return.
class RunCollector : public StyledStringParser {
public:
    explicit RunCollector(const StyledString& text) : StyledStringParser(PartSelection(), text) {
        // Parsing in the body of the constructor means that the members are set up and the
        // overrides below are the ones called.
        Parse();
    }
    std::vector<TextRun> runs;

private:
    bool Text(const String& run) override {
        constexpr WChar kSilent = u'~';
        // A run that begins with the sign silences itself and what follows it up to the next line.
        isSilent_ = isSilent_ || run.At(0) == kSilent;
        if (!isSilent_ && run.IsNotEmpty()) runs.push_back({Look(), run});
        return false;
    }
    void NewLine() override {
        isSilent_ = false;
        // A return needs a run to hang on. If the first line is silent, it gets an empty run of
        // its own.
        if (runs.empty()) runs.push_back({Look(), String()});
        runs.back().text += u'\r';
    }

    bool isSilent_ = false;
};

const String& GetMusicFont(const Music& music) {
    return music.GetExtras().musicTextFont.name;
}

// Takes the "q = 90" out of the runs. Marks without a number stay words.
bool TakeTempo(std::vector<TextRun>& runs, const String& musicFont, int position,
               std::vector<LSFItem>& items) {
    const auto note = std::ranges::find_if(runs, [&](const TextRun& run) {
        return run.look.font == musicFont && DurationFromText(run.text) > 0;
    });
    if (note == runs.end()) return false;
    const auto isDigit = [](WChar unit) { return IsDigitChar(unit); };
    // The number is looked for behind the note, so digits in front of it, as in "2. Allegro",
    // don't count.
    const auto number = std::find_if(std::next(note), runs.end(), [&](const TextRun& run) {
        return std::ranges::any_of(run.text, isDigit);
    });
    if (number == runs.end()) return false;

    const String& text = number->text;
    auto end = std::ranges::find_if(text, isDigit);
    const double beats = String(TextRef(end, static_cast<int>(text.end() - end))).ToDouble();
    // Of "= 90)" this leaves ")", which stays in the runs as words.
    end = std::find_if_not(end, text.end(),
                           [](WChar unit) { return IsDigitChar(unit) || unit == u'.'; });
    const String rest(TextRef(end, static_cast<int>(text.end() - end)));

    const int length = DurationFromText(note->text);
    NoteValue value = NoteValue::FromDuration(length);
    double tempo = beats;
    // Note values outside this range, or with two or more dots, are converted to quarter notes,
    // for which the default NoteValue stands. A double-dotted quarter of 448 units at 60 becomes
    // 60 * 448 / 256 = 105.
    const bool isKnown = value.code >= 5 && value.code <= 11 && value.dots < 2;
    if (!isKnown) {
        tempo = beats * length / kQuarterNote;
        value = NoteValue();
    }
    // The mark has two bytes for the tempo, hence the limit of 65535. Fractions are cut off: 92.5
    // becomes 92.
    const int whole =
        static_cast<int>(std::clamp<double>(tempo, 1, std::numeric_limits<uint16_t>::max()));
    items.push_back(
        {LSFItem::TempoMark, position, {12 - value.code, value.dots, whole >> 8, whole}});
    // The rest was copied before, since the text it came from is overwritten here. Erasing then
    // takes the note and all up to the number, while the run of the number stays with its rest.
    // "Allegro (" before the note stays too.
    number->text = rest;
    runs.erase(note, number);
    // Nobody needs the brackets that stood around it.
    const auto isOfWord = [](WChar unit) { return IsLetterChar(unit) || IsDigitChar(unit); };
    const bool hasWords = std::ranges::any_of(
        runs, [&](const TextRun& run) { return std::ranges::any_of(run.text, isOfWord); });
    if (!hasWords) runs.clear();
    return true;
}

// Shortens the text by whole characters until its bytes fit, so that no character of several bytes
// is cut. With room for 5 and two bytes each, five characters are tried, then four and three, and
// two are kept. The room must not be negative, or the loop finds no end.
std::string Encode(const String& text, int codePage, int most) {
    for (int length = std::min(text.Length(), most);; --length) {
        TextBuffer bytes;
        EncodeText(text.First(length), codePage, bytes);
        const int count = static_cast<int>(bytes.Length());
        if (count <= most) return {bytes.Chars(), bytes.Length()};
    }
}

std::string EncodeRuns(const std::vector<TextRun>& runs, const Music& music, int codePage) {
    constexpr int kMostBytes = 112;
    // A stave is four spaces high, thus 128 units. A size of 100 on a stave of 7 mm is 100 * 7 /
    // 128 = 5.47 mm, or 15.5 points, which is the middle size.
    constexpr double kPoints = 72 / 25.4 / 128; // of a 1/32 space, where a stave is 1 mm high
    constexpr double kMiddleSize = 14;
    constexpr double kLargeSize = 22;
    enum Font { Words = 0, EastAsian = 2, Signs = 4 };
    const float staveHeight = music.GetEngravingRules().GetStaveHeightmm(kFullScore);
    std::string bytes;
    for (const TextRun& run : runs) {
        const int room = kMostBytes - static_cast<int>(bytes.size());
        if (run.text.IsEmpty() || room <= 0) continue;
        const std::string letters = Encode(run.text, codePage, room);
        const double points = run.look.size * staveHeight * kPoints;
        const Font font = run.look.font == GetMusicFont(music) ? Signs
                          : run.text.HasEastAsianCharacter()   ? EastAsian
                                                               : Words;
        // Six bytes stand before the letters of each run: font, size from 0 to 2, bold, italic,
        // underline and the count of letter bytes, by which a reader finds the next run.
        for (const int number :
             {static_cast<int>(font), (points >= kMiddleSize) + (points >= kLargeSize),
              static_cast<int>(run.look.bold), static_cast<int>(run.look.italic),
              static_cast<int>(run.look.underline), static_cast<int>(letters.size())})
            bytes += static_cast<char>(number);
        bytes += letters;
    }
    return bytes;
}

} // namespace

std::vector<LSFItem> MakeLSFText(const Text& text, const Music& music, int codePage) {
    const TextStyle* const style = text.GetTextStyle();
    const int kind = style ? GetLSFText(*style) : kNoLSFCode;
    if (kind == kNoLSFCode) return {};
    const PartSelection score;
    const int position = text.Position();
    std::vector<TextRun> runs = RunCollector(text.GetStyledString()).runs;
    if (runs.empty()) return {};

    // Only a text that is a single run in the music font can be a dynamic; with any words beside
    // it, it is written as text.
    const bool isSign = runs.size() == 1 && runs[0].look.font == GetMusicFont(music);
    const int dynamic =
        isSign && kind == LSFTextKind::Expression ? GetLSFDynamic(runs[0].text) : kNoLSFCode;
    if (dynamic != kNoLSFCode)
        return {{LSFItem::SymbolItem, position, {dynamic, text.GetDy(score) > 0 ? 0 : 1}}};

    std::vector<LSFItem> items;
    // The result isn't needed: if no tempo is found, the runs are untouched and go on as words.
    if (kind == LSFTextKind::Metronome) TakeTempo(runs, GetMusicFont(music), position, items);
    const std::string words = EncodeRuns(runs, music, codePage);
    // A text that was nothing but a tempo ends here with its mark alone.
    if (words.empty()) return items;
    const int y = text.GetDy(score) + style->GetDefaultY(score, StaveType().Height());
    items.push_back({LSFItem::TextItem, position, {kind, y < 0 ? 1 : 0}});
    items.back().data.insert(items.back().data.end(), words.begin(), words.end());
    return items;
}

std::vector<String> GetTextLines(const Text& text) {
    std::vector<String> lines(1);
    // Runs don't divide lines, only returns do, so a line in several looks is put together again.
    // Empty lines are dropped at the end.
    for (const TextRun& run : RunCollector(text.GetStyledString()).runs)
        for (const WChar unit : run.text) {
            if (unit == u'\r')
                lines.emplace_back();
            else
                lines.back() += unit;
        }
    std::erase_if(lines, [](const String& line) { return line.IsEmpty(); });
    return lines;
}
