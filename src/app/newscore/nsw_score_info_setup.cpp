/*
 * Puts the words typed on the page into the summary of a score and onto its paper. Commands from
 * the controls only ask for a new preview; AddTo reads the fields when a copy or the final score
 * is filled. AddTitles writes the summary and the visible texts, and MakeTitlePage then repeats
 * title and composer on a title page if the user wants one.
 */
#include "app/newscore/nsw_score_info_setup.h"

#include "document/import/score_texts.h"
#include "document/score.h"
#include "document/title_page.h"
#include "score/bars/bar.h"
#include "score/edit_context.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/text_style.h"
#include "score/instruments/instrument_list.h"
#include "score/staves/system_stave.h"
#include "score/text/system_text_item.h"
#include "texts/files.h"

#include <vector>

namespace {

enum Control {
    kTitle = 104,
    kComposer = 107,
    kLyricist = 113,
    kMoreInfo = 115,
    kCopyright = 121,
    kHasTitlePage = 1013,
};

struct PlacedField {
    int control;
    MusicSummary::Field field;
    StyleId style;
};

// Papers that were scores once may bring some.
void RemoveTextsOfPaper(const Music& music, const StyleId& style) {
    Bar& bar = *music.GetSystemStave().GetBarAt(1);
    // RemoveItem changes the list of the bar, so the loop runs over pointers copied beforehand.
    const std::vector<Item*> items(bar.Items().begin(), bar.Items().end());
    for (Item* const item : items) {
        const auto* const text = As<SystemTextItem>(item);
        const TextStyle* const own = text ? text->GetTextStyle() : nullptr;
        if (own && own->GetId() == style) bar.RemoveItem(*item, EditContext());
    }
}

} // namespace

void NSWScoreInfoSetup::BuildControls() {
    // AddTitles compares the field with this same text to see whether anything was added, so both
    // must use the same resource.
    SetControlText(kCopyright, ResId(Texts::CopyrightSign));
}

void NSWScoreInfoSetup::Activate() {
    EnableControl(kHasTitlePage, GetWizard().HasStaves());
}

// A copyright that nobody completed is known, but not shown.
void NSWScoreInfoSetup::AddTitles(Music& music) const {
    const PlacedField fields[] = {
        {kTitle, MusicSummary::Title, StyleIds::TextSystemPageAlignedTitle},
        {kComposer, MusicSummary::Composer, StyleIds::TextSystemPageAlignedComposer},
        {kLyricist, MusicSummary::Lyricist, StyleIds::TextSystemPageAlignedLyricist},
        {kCopyright, MusicSummary::Copyright, StyleIds::TextSystemPageAlignedCopyright},
    };
    for (const auto& [control, field, style] : fields) {
        const String words = GetControlText(control);
        const bool isShown =
            music.GetNumStaves() > 0 &&
            (control != kCopyright || words != ResId(Texts::CopyrightSign).GetString());
        // Overwrites an entry that came with the paper, even where no text will be shown.
        music.GetMusicSummary().Set(field, words, EditContext()); // also an empty one
        if (!isShown || words.IsEmpty()) continue;
        // The old text of this style goes first, or the paper's title and the new one would both
        // stand there.
        RemoveTextsOfPaper(music, style);
        AddSummaryText(music, field, style, words);
    }
    music.GetMusicSummary().Set(MusicSummary::MoreInfo, GetControlText(kMoreInfo), EditContext());
}

void NSWScoreInfoSetup::MakeTitlePage(Score& score) const {
    const EditContext edit;
    // Without a title page there is no place for the texts below.
    if (!AddTitlePage(score, edit)) return;
    Music& music = score.GetMusic();
    const auto add = [&](int control, MusicSummary::Field field, int styleName,
                         const StyleId& usualStyle) {
        // A house style can have styles of its own for title pages, which are found by name. If
        // there is none, the usual style of the field serves.
        const TextStyle* const own =
            music.GetHouseStyle().TextStyles().FindByName(ResId(styleName).GetString());
        AddSummaryText(music, field, own ? own->GetId() : usualStyle, GetControlText(control));
    };
    add(kTitle, MusicSummary::Title, Texts::TitleOnTitlePage, StyleIds::TextSystemPageAlignedTitle);
    add(kComposer, MusicSummary::Composer, Texts::ComposerOnTitlePage,
        StyleIds::TextSystemPageAlignedComposer);
    ScoreOptions& options = score.GetScoreOptions();
    const bool hasFullNames = options.GetNameAtStart(kFullScore) == ScoreOptions::FullNames;
    // Applies from two instruments on, and only if full names stand at the start; otherwise the
    // setting for new sections stays.
    if (music.GetInstruments().GetInstruments().Count() > 1 && hasFullNames)
        options.SetNameAtNewSection(ScoreOptions::FullNames, edit);
}

bool NSWScoreInfoSetup::OnCommand(int, int, HWND) {
    GetWizard().ShowSoon();
    return false;
}

void NSWScoreInfoSetup::AddTo(Score& score) {
    Music& music = score.GetMusic();
    // Comes before the title page: it removes texts from bar 1 by their style, and MakeTitlePage
    // may use the same styles.
    AddTitles(music);
    if (music.GetNumStaves() > 0 && IsButtonChecked(kHasTitlePage)) MakeTitlePage(score);
}
