#include "app/mainwindow/new_score_dialog.h"

#include "core/resource_number.h"
#include "document/score.h"
#include "gui/controls/gui_list_box.h"
#include "gui/window_procedure.h"
#include "platform/dialogs.h"
#include "score/edits/item_placer.h"
#include "score/housestyle/house_style.h"
#include "score/music.h"
#include "score/music_summary.h"
#include "score/system_stave.h"
#include "score/text/score_text_source.h"
#include "score/text/system_text_item.h"

namespace {

enum Control { kPapers = 100, kTitle = 101, kComposer = 102 };

// The score knows its title, and the first page shows it.
void AddSummaryText(Music& music, MusicSummary::Field field, const StyleId& style,
                    const String& words) {
    if (words.IsEmpty()) return;
    const EditContext building;
    music.GetMusicSummary().Set(field, words, building);
    const StyledString text(MusicSummary::GetFieldWildcard(field),
                            music.GetHouseStyle().TextStyles().Find(style), &music.GetTextSource());
    ItemPlacer(music, building)
        .Add(music.GetSystemStave(), 1, std::make_shared<SystemTextItem>(0, text));
}

} // namespace

NewScoreDialog::NewScoreDialog(GuiWindow* parent, const String& paper)
    : GuiDialog(ResId(360_dialog), parent), paper_(paper) {}

NewScoreDialog::~NewScoreDialog() = default;

std::unique_ptr<Score> NewScoreDialog::TakeScore() {
    return std::move(score_);
}

void NewScoreDialog::BuildControls() {
    papers_.Rescan();
    list_ = std::make_unique<GuiListBox>(this, this, kPapers);
    for (const ComponentName& paper : papers_.ListComponents())
        list_->AddString(paper.name);
    if (list_->SelectString(paper_) < 0) list_->SetSelection(0);
    CentreOnParent();
}

void NewScoreDialog::Accept() {
    paper_ = list_->GetSelectedText();
    const String title = GetControlText(kTitle);
    const String composer = GetControlText(kComposer);
    EndModal(true);
    try {
        score_ = papers_.LoadScore(paper_);
    } catch (...) {
        ShowCaughtException();
    }
    if (!score_) return;
    Music& music = score_->GetMusic();
    AddSummaryText(music, MusicSummary::Title, StyleIds::TextSystemPageAlignedTitle, title);
    AddSummaryText(music, MusicSummary::Composer, StyleIds::TextSystemPageAlignedComposer,
                   composer);
}

bool NewScoreDialog::OnCommand(int id, int, HWND) {
    if (id == IDOK) Accept();
    if (id == IDCANCEL) EndModal(false);
    return false;
}
