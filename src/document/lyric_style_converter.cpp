/*
 * Sorts the lyrics of each system into lines by height and gives the lowest line the style of
 * verse 2 and those above it that of verse 1. The systems are first read from the pages of the
 * part into SystemLyrics objects, and those that use the styles of verse 3 or 4 are reported and
 * dropped. Then one edit opens, a missing style for the first verse is added, and the remaining
 * systems are converted. The bars that changed are gathered in a set, from which the report and
 * the result are made.
 */
#include "document/lyric_style_converter.h"

#include "core/resources/res_id.h"
#include "document/score.h"
#include "layout/page.h"
#include "score/bars/bar.h"
#include "score/bars/changed_bars.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/style_edits.h"
#include "score/housestyle/style_id.h"
#include "score/housestyle/text_style.h"
#include "score/lyrics/lyric_item.h"
#include "score/music.h"
#include "score/staves/stave.h"
#include "score/undo/edit_history.h"
#include "texts/editing.h"

#include <algorithm>
#include <cstdlib>
#include <set>
#include <vector>

namespace {

constexpr const WChar* kFirstVerse = u"Lyrics verse 1";
constexpr int kSameLine = 16; // in 1/32 spaces: lyrics no further apart stand on one line

// The lyrics of one system and the lines that they stand on.
class SystemLyrics {
public:
    // Staves share one list of lines, so lyrics at about the same height on different staves count
    // as the same line.
    SystemLyrics(const PartSelection& part, const Music& music, const System& system) {
        for (int stave = 0; stave < music.GetNumStaves(); ++stave)
            for (int index = system.GetFirstBar(); index < system.GetEndBar(); ++index)
                if (Bar* const bar = music.GetStaveAt(stave).GetBarAt(index)) AddBar(part, *bar);
        // Until here the lines are in the order they were found; Convert needs the lowest at index
        // 0.
        std::sort(lines_.begin(), lines_.end());
    }

    // Lyrics without a text style match no name.
    bool Uses(const String& style) const {
        return std::any_of(lyrics_.begin(), lyrics_.end(), [&](const Lyric& lyric) {
            const TextStyle* const own = lyric.item->GetTextStyle();
            return own && own->GetName() == style;
        });
    }

    void Convert(TextStyle& verse1, TextStyle& verse2, const EditContext& edit,
                 std::set<int>& changedBars) const {
        const size_t count = lines_.size();
        // With one line there is nothing to tell apart, and with more than three the heights do
        // not say which verse is which.
        if (count != 2 && count != 3) return;
        for (const Lyric& lyric : lyrics_) {
            // Lines at -100 and -40 have the indices 0 and 1, so the lyrics at -100 become verse 2
            // and those at -40 verse 1. Of three lines, the upper two both become verse 1.
            TextStyle& style = FindLine(lyric.dy) == 0 ? verse2 : verse1;
            // Lyrics that have the right style are passed over, so their bars are not reported as
            // changed.
            if (lyric.item->GetTextStyle() == &style) continue;
            lyric.item->GetStyledString().SetTextStyleUndoable(&style, lyric.bar->Context(edit));
            changedBars.insert(lyric.bar->GetIndex());
        }
    }

private:
    // Points into the music, so items and bars must stay in place between the reading and Convert.
    struct Lyric {
        LyricItem* item;
        Bar* bar;
        int dy;
    };

    void AddBar(const PartSelection& part, Bar& bar) {
        for (Item* const item : bar.Items()) {
            auto* const lyric = As<LyricItem>(item);
            if (!lyric) continue;
            const int dy = lyric->GetDy(part);
            // A line has the height of the first lyric found on it. With a line at -100, a lyric
            // at -84 joins it, and one at -83 starts another.
            if (FindLine(dy) < 0) lines_.push_back(dy);
            lyrics_.push_back({lyric, &bar, dy});
        }
    }

    // Takes the first line within reach, not the nearest; once the lines are sorted, that is the
    // lowest.
    int FindLine(int dy) const { // -1: none is near
        const auto isNear = [&](int line) { return std::abs(line - dy) <= kSameLine; };
        const auto found = std::find_if(lines_.begin(), lines_.end(), isNear);
        return found == lines_.end() ? -1 : static_cast<int>(found - lines_.begin());
    }

    std::vector<int> lines_; // the lowest first, once all are known
    std::vector<Lyric> lyrics_;
};

// The name decides whether the style is there. If not, it is copied from the style with the id of
// verse 1, or made from default values when that is missing too.
void EnsureFirstVerse(StyleTable<TextStyle>& styles, const EditContext& edit) {
    if (styles.FindByName(kFirstVerse)) return;
    const TextStyle* const model = styles.Find(StyleIds::TextStaffSpaceHypenLyricsVerse1);
    auto style = model ? std::make_unique<TextStyle>(*model) : std::make_unique<TextStyle>();
    style->SetName(kFirstVerse);
    AddStyle(styles, std::move(style), NewStyleId::Derive, edit);
}

// A system with further verses has its styles already.
bool HasOwnVerses(const SystemLyrics& lyrics, int page, int system, String& report) {
    // Stops at the first match, so a system is reported once even if it uses both styles. Page and
    // system count from 0 here and from 1 in the report.
    for (const int verse : {3, 4}) {
        if (!lyrics.Uses(u"Lyrics verse " + String(verse))) continue;
        report += u" Found Lyrics Verse " + String(verse) + u" style on page " + String(page + 1) +
                  u" system " + String(system + 1) + u" - ignoring\n";
        return true;
    }
    return false;
}

} // namespace

bool ConvertLyricsStyles(Score& score, const PartSelection& part, String& report) {
    Music& music = score.GetMusic();
    // Filled before the edit opens, since changes to the music may discard the pages that it is
    // read from.
    std::vector<SystemLyrics> systems;
    const int pages = score.GetPages().GetPageCount(part);
    for (int index = 0; index < pages; ++index) {
        const Page& page = *score.GetPages().GetPage(part, index);
        // Pages whose first bar is not above 0 are passed over.
        for (int system = 0; page.GetFirstBar() > 0 && system < page.GetSystemCount(); ++system) {
            SystemLyrics lyrics(part, music, page.GetSystem(system));
            if (!HasOwnVerses(lyrics, index, system, report)) systems.push_back(std::move(lyrics));
        }
    }

    std::set<int> changedBars;
    // Stays open until the function returns, so the new style and the changed lyrics belong to the
    // same edit.
    const ScopedEdit edit(music, ResId(Texts::ConvertLyrics).GetString(), part.part);
    StyleTable<TextStyle>& styles = music.GetHouseStyle().TextStyles();
    EnsureFirstVerse(styles, edit);
    TextStyle* const verse1 = styles.Find(StyleIds::TextStaffSpaceHypenLyricsVerse1);
    TextStyle* const verse2 = styles.Find(StyleIds::TextStaffSpaceHypenLyricsVerse2);
    // Without both styles no lyrics are touched, and the report says that nothing changed.
    if (verse1 && verse2)
        for (const SystemLyrics& lyrics : systems)
            lyrics.Convert(*verse1, *verse2, edit, changedBars);
    if (changedBars.empty()) {
        report += u"No change";
        return false;
    }
    report += u"Lyrics changed in bars: ";
    // The set gives the bars in rising order, and once each even if several lyrics in a bar
    // changed.
    for (const int bar : changedBars)
        report += String(bar) + u" ";
    return true;
}
