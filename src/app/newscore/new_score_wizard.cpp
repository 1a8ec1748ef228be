/*
 * Builds a score from a manuscript paper while the user goes through the pages. Some choices
 * change score_ at once; the others stay in the controls of their pages until AddChoices collects
 * them. For the preview, ShowSoon starts a timer, and OnTimer adds those choices to a fresh copy.
 * At the end ApplyPages adds them to score_ itself, and TakeScore completes it and gives it away.
 * BuildControls has to run first, since it loads the score that GetMusic relies on.
 */
#include "app/newscore/new_score_wizard.h"

#include "app/newscore/nsw_document_setup.h"
#include "app/newscore/nsw_key_setup.h"
#include "app/newscore/nsw_score_info_setup.h"
#include "app/newscore/nsw_style_setup.h"
#include "app/newscore/nsw_time_setup.h"
#include "core/resources/resource_number.h"
#include "dialogs/controls/score_preview.h"
#include "document/blank_score.h"
#include "document/import/page_setup.h"
#include "document/manuscript_paper.h"
#include "document/paper_sizes.h"
#include "document/printer_paper.h"
#include "document/score.h"
#include "gui/window_procedure.h"
#include "platform/window.h"
#include "score/bars/bar_position.h"
#include "score/bars/changed_bars.h"
#include "score/edit_context.h"
#include "score/edits/respacer.h"
#include "score/instruments/name_margins.h"
#include "score/instruments/player_numbers.h"
#include "score/instruments/stave_organiser.h"
#include "score/music.h"
#include "score/music_parts.h"
#include "score/playback/playback_data.h"
#include "score/stream/score_in_stream.h"
#include "score/stream/score_out_memory.h"
#include "sounds/midi_connections.h"
#include "texts/files.h"

#include <algorithm>
#include <utility>

namespace {

constexpr WizardPropertySheet::Controls kControls{
    .next = 1001, .back = 1003, .cancel = 2, .finish = 3, .frame = 1042};
constexpr int kHeading = 1005;
constexpr int kPreview = 414;
constexpr int kMixerStrips = 8;
constexpr int kPreviewDelay = 100; // ms after the last choice: typing stays fluent

// The copy is made by writing the document to memory and reading it back, so it holds what the
// document format carries.
std::unique_ptr<Score> Copy(const Score& score) {
    ScoreOutMemory out;
    score.WriteDocument(out);
    ScoreInStream in(out.Finish());
    return std::make_unique<Score>(in);
}

void SpaceNotes(Music& music, int32_t part) {
    Respacer(music, EditContext(part)).ResetRange({1, 0}, {music.GetNumBars(), kPastBarEnd});
}

// Players of large scores read from ordinary paper.
PaperSizeTable::Page GetPartPaper(const PageGeometry& page, bool isLandscape) {
    constexpr int kA3Code = 8;
    constexpr int kTabloidCode = 3;
    // A3 becomes A4 and Tabloid becomes Letter, lying the same way: a landscape page of 420 x 297
    // mm gives 297 x 210. Other sizes come back unchanged.
    const int row = PaperSizeTable::FindRow(page.width, page.height, isLandscape);
    if (row == PaperSizeTable::FindCode(kA3Code))
        return PaperSizeTable::Get(PaperSizeTable::FindCode(PaperSizeTable::kA4Code), isLandscape);
    if (row == PaperSizeTable::FindCode(kTabloidCode))
        return PaperSizeTable::Get(PaperSizeTable::FindCode(PaperSizeTable::kLetterCode),
                                   isLandscape);
    return {page.width, page.height, {}};
}

} // namespace

NewScoreWizard::NewScoreWizard(GuiWindow* parent, PropertySheetPageList& pages, const String& paper)
    : WizardPropertySheet(parent, ResId(Texts::NewScore), pages, ResId(13108_dialog), kControls,
                          true),
      list_(pages), paper_(paper), sample_(MakeBlankScore()) {}

NewScoreWizard::~NewScoreWizard() = default;

Music& NewScoreWizard::GetMusic() const {
    return score_->GetMusic();
}

Music& NewScoreWizard::GetSampleMusic() const {
    return sample_->GetMusic();
}

bool NewScoreWizard::HasStaves() const {
    return GetMusic().GetNumStaves() > 0;
}

// To be called once, at the end: score_ is empty afterwards, and GetMusic would follow a null
// pointer.
std::unique_ptr<Score> NewScoreWizard::TakeScore() {
    preview_.reset();
    Music& music = GetMusic();
    NumberPlayers(music, {}, EditContext());
    FitNameMargins(music, EditContext());
    ConnectNewStaves(music);
    // Without a ScoreChanged since the paper was read, note spacing and the printer papers of the
    // parts stay as they were loaded.
    if (!isChanged_) return std::move(score_);
    const MusicOptions& rules = music.GetEngravingRules();
    for (const int32_t part : music.GetParts().GetPartIds()) {
        SpaceNotes(music, part);
        if (part != kFullScore)
            ::SetPrinterPaper(*score_, part, rules.GetPageWmm(part), rules.GetPageHmm(part));
    }
    return std::move(score_);
}

bool NewScoreWizard::OnInitDialog() {
    WizardPropertySheet::OnInitDialog();
    // The page sets the focus itself here, and the false below tells Windows not to move it to the
    // default control.
    GetCurrentPage()->AfterMove();
    return false;
}

void NewScoreWizard::BuildControls() {
    papers_.Rescan();
    // Three tries: the selected paper, the blank one, and at last MakeBlankScore. The pages added
    // below can therefore count on a score.
    if (!LoadPaper()) {
        paper_ = ResId(Texts::BlankPaper).GetString();
        if (!LoadPaper()) score_ = MakeBlankScore();
    }
    page_ = GetMusic().GetEngravingRules().GetPageGeometry(kFullScore);
    AddPages();
    preview_ = std::make_unique<ScorePreview>(PartSelection(), this, kPreview, nullptr);
    // Draws the first picture without waiting for the timer. preview_ must exist by now, as
    // OnTimer uses it unchecked.
    OnTimer(nullptr);
    headingFont_ = CreateTitleFont();
    // The control keeps only the handle and no copy of the font, which is why the font is a member
    // and not a local.
    SendMessage(GetControl(kHeading), WM_SETFONT,
                reinterpret_cast<WPARAM>(headingFont_.GetHFONT(1)), FALSE);
    PageChanged(0);
    CentreOnParent();
}

void NewScoreWizard::AddPages() {
    // pages_ owns the pages and list_ only points to them. Their order is also that of the
    // headings in PageChanged.
    pages_.push_back(std::make_unique<NSWDocumentSetup>(*this));
    pages_.push_back(std::make_unique<NSWStyleSetup>(*this));
    pages_.push_back(std::make_unique<NSWTimeSetup>(*this));
    pages_.push_back(std::make_unique<NSWKeySetup>(*this));
    pages_.push_back(std::make_unique<NSWScoreInfoSetup>(*this));
    for (const auto& page : pages_)
        list_.push_back(page.get());
}

void NewScoreWizard::PageChanged(int index) {
    // Indexed by the place of the page in AddPages: 3 is the key page, so the fourth heading
    // belongs to it.
    constexpr int kHeadings[] = {Texts::PaperAndInstrumentsHeading, Texts::HouseStyleHeading,
                                 Texts::TimeAndTempoHeading, Texts::KeyHeading,
                                 Texts::TitlesHeading};
    SetControlText(kHeading, ResId(kHeadings[index]).GetString());
    ShowSoon();
}

// --- What the pages add -------------------------------------------------------------------------

void NewScoreWizard::AddChoices(Score& score) {
    for (const auto& page : pages_)
        if (page->IsCreated()) page->AddTo(score);
}

bool NewScoreWizard::ApplyPages() {
    // If the base class fails, the choices stay out of the real score, and the pages can still be
    // changed.
    if (!WizardPropertySheet::ApplyPages()) return false;
    AddChoices(*score_);
    ScoreChanged(EditContext());
    return true;
}

void NewScoreWizard::ShowSoon() {
    // A new timer replaces the one still running, so the delay counts from the last choice:
    // choices at 0 and 60 ms give one picture, at 160 ms.
    showing_ = GuiTimer::Start(kPreviewDelay, *this);
}

void NewScoreWizard::OnTimer(GuiTimer*) {
    showing_.reset();
    // Starts from score_ every time. Adding to the copy shown before would pile up the choices of
    // earlier pictures.
    std::unique_ptr<Score> copy = Copy(*score_);
    AddChoices(*copy);
    if (HasStaves()) SpaceNotes(copy->GetMusic(), kFullScore);
    const EditContext edit;
    edit.Changes().RedrawAllStaves();
    copy->GetMusic().NotifyChanges(edit);
    // The preview gets the new copy before shown_ lets go of the old one; the other way round it
    // would briefly point to a deleted score.
    preview_->SetScore(copy.get());
    shown_ = std::move(copy);
}

// --- The paper ----------------------------------------------------------------------------------

bool NewScoreWizard::LoadPaper() {
    // Read into a local first: if reading throws or yields nothing, score_ is still the old score.
    // ChoosePaper and ReloadPaper depend on that.
    std::unique_ptr<Score> loaded;
    try {
        loaded = papers_.LoadScore(paper_);
    } catch (...) {
        ShowCaughtException();
    }
    if (!loaded) return false;
    score_ = std::move(loaded);
    // The mixer of a new score is as large as ever, whatever that of the paper's score was.
    GetMusic().GetEngravingRules().SetMixerNumVisibleStrips(kMixerStrips);
    // Instruments are offered what this machine can play on.
    if (GetMusic().GetPlaybackData().connections.empty()) SetDefaultConnections(GetMusic());
    isChanged_ = false;
    ShowSoon();
    return true;
}

bool NewScoreWizard::ChoosePaper(const String& paper) {
    // LoadPaper reads the name from paper_, so it is exchanged first. After a failure only the
    // name has to be put back.
    const String old = std::exchange(paper_, paper);
    if (!LoadPaper()) {
        paper_ = old;
        return false;
    }
    // Takes over the page of the new paper, unlike ReloadPaper, which keeps the one in page_.
    page_ = GetMusic().GetEngravingRules().GetPageGeometry(kFullScore);
    for (const auto& page : pages_)
        page->PaperChanged();
    return true;
}

void NewScoreWizard::ReloadPaper() {
    // Takes the instruments from the old score, so it has to be made before LoadPaper replaces
    // that score.
    StaveOrganiser instruments(GetMusic());
    if (!LoadPaper()) return;
    instruments.ApplyToScore(GetMusic(), EditContext());
    AssignBestPatches(GetMusic(), instruments.GetReconnectedStaves(), EditContext());
    FitStaves(*score_);
    // The score has just come back with the page of its file, while page_ still holds the one in
    // use before.
    SetPage(page_);
}

void NewScoreWizard::RestorePage() {
    const EditContext edit;
    PageSetup{.page = page_, .houseStyle = {}}.Apply(*score_, edit);
    ScoreChanged(edit);
}

void NewScoreWizard::SetPrinterPaper(const PageGeometry& page) {
    ::SetPrinterPaper(*score_, kFullScore, page.width, page.height);
}

void NewScoreWizard::SetPage(const PageGeometry& page) {
    // Set first, because IsLandscape and RestorePage below work from page_.
    page_ = page;
    SetPrinterPaper(page);

    const PaperSizeTable::Page paper = GetPartPaper(page, IsLandscape());
    PartAppearance looks = score_->GetDefaultPartAppearance();
    looks.Landscape = IsLandscape();
    // Here the longer side is the height, whichever way the page lies, and Landscape tells the
    // rest: A4 landscape is stored as 297 high and 210 wide.
    looks.PageHmm = std::max(paper.width, paper.height);
    looks.PageWmm = std::min(paper.width, paper.height);
    score_->SetDefaultPartAppearance(looks, EditContext());
    MusicOptions& rules = GetMusic().GetEngravingRules();
    // Parts that exist already are set one by one, with the sides as they lie: A4 landscape is 297
    // wide and 210 high.
    for (const int32_t part : GetMusic().GetParts().GetPartIds()) {
        if (part == kFullScore) continue;
        rules.SetPageWmm(paper.width, EditContext(part));
        rules.SetPageHmm(paper.height, EditContext(part));
    }
    // Gives the full score its page and reports the change, so callers of SetPage need not call
    // ScoreChanged.
    RestorePage();
}

void NewScoreWizard::ScoreChanged(const EditContext& edit) {
    isChanged_ = true;
    edit.Changes().RedrawAllStaves();
    GetMusic().NotifyChanges(edit);
    ShowSoon();
}
