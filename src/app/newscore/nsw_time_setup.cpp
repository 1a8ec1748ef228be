/*
 * Builds the page for time signature, upbeat and tempo, and writes the choices into a score. The
 * controls of the time signature are run by TimeSignatureDialogsBase, which gets their numbers in
 * the constructor, while those of the tempo are run here. A tempo word suggests a number of beats
 * until the user types one. Changes in the controls end with ShowSoon; Apply checks the time
 * entered, and AddTo puts the signature, the upbeat and the tempo text into the score it is
 * handed.
 */
#include "app/newscore/nsw_time_setup.h"

#include "dialogs/controls/sr_control.h"
#include "dialogs/signatures/beam_groups_dialog.h"
#include "document/import/score_texts.h"
#include "document/score.h"
#include "gui/controls/masked_edit_control.h"
#include "score/bars/bar_position.h"
#include "score/edits/item_placer.h"
#include "score/edits/pick_up_bar.h"
#include "score/music.h"
#include "score/playback/playback_data.h"
#include "score/signatures/time_signature.h"
#include "score/staves/system_stave.h"
#include "score/text/score_text_source.h"
#include "texts/dialogs.h"
#include "texts/files.h"
#include "texts/gui.h"

namespace {

enum Control {
    kFirstRule = 2221,
    kFirstPicture = 123,
    kOther = 122,
    kNumerator = 131,
    kDenominator = 130,
    kBeamGroups = 2228,
    kHasPickUp = 133,
    kPickUpLength = 132,
    kWords = 1017,
    kHasMark = 135,
    kBeat = 134,
    kBeats = 1015,
    kBeatsLabel = 1014,
};
// Rules and pictures are numbered without gaps, 2221 to 2227 and 123 to 129, so that a loop can
// reach them by adding an index. A new rule needs free numbers in both rows.
constexpr int kRuleCount = 7;

// The dictionary's tempo of a word; 0 for other words.
float FindTempo(const Music& music, const String& word) {
    for (const auto& keyword : music.GetPlaybackData().systemKeywords) {
        const auto* const entry = As<MusicKeyword>(keyword);
        if (entry && entry->category == MusicKeyword::Category::Tempo && entry->GetText() == word)
            return entry->crotchetsPerMinute;
    }
    // No tempo is 0 or less for SuggestTempo, so it takes this as "unknown word" and leaves the
    // number alone.
    return 0;
}

} // namespace

NSWTimeSetup::NSWTimeSetup(NewScoreWizard& wizard)
    : NewScoreWizardPage(wizard, ResId(119_dialog), ResId(Texts::TimeAndTempoPage)),
      TimeSignatureDialogsBase(*this, wizard.GetSampleMusic(),
                               {.firstRule = kFirstRule,
                                .firstPicture = kFirstPicture,
                                .other = kOther,
                                .numerator = kNumerator,
                                .denominator = kDenominator,
                                .hasPickUp = kHasPickUp,
                                .pickUpLength = kPickUpLength}) {}

NSWTimeSetup::~NSWTimeSetup() = default;

void NSWTimeSetup::BuildControls() {
    MakeTimeControls();
    const String font = GetWizard().GetSampleMusic().GetTextSource().GetMusicTextFont().GetName();
    beat_ = std::make_unique<SrControl>(this, nullptr, kBeat, kQuarterNote, font,
                                        RhythmTextForm::DottedNoteValue);
    beats_ = std::make_unique<MaskedEditControl>(
        this, this, kBeats, EditMask(ResId(Texts::DecimalCharacters).GetString()));
    beats_->SetText(u"100");
    // Cleared after SetText, because EditChanged sets it and the preset number must not count as
    // typed by the user.
    areBeatsTyped_ = false;
    words_ = std::make_unique<GuiComboBox>(this, this, kWords);
    ListTempoWords();
}

void NSWTimeSetup::ListTempoWords() {
    // The first row has no word and is the one selected, so a score gets no tempo word unless the
    // user picks or types one.
    words_->AddString(String());
    for (const auto& keyword : GetWizard().GetMusic().GetPlaybackData().systemKeywords) {
        const auto* const entry = As<MusicKeyword>(keyword);
        // Entries that are regular expressions are left out, since their text is a pattern and not
        // a word to print.
        if (entry && entry->category == MusicKeyword::Category::Tempo && !entry->IsRegExp())
            words_->AddString(entry->GetText());
    }
    words_->SetSelection(0);
}

void NSWTimeSetup::Activate() {
    EnableControls();
}

void NSWTimeSetup::EnableControls() {
    const bool hasStaves = GetWizard().HasStaves();
    for (int i = 0; i < kRuleCount; ++i) {
        EnableControl(kFirstRule + i, hasStaves);
        EnableControl(kFirstPicture + i, hasStaves);
    }
    for (const int id : {kOther, kBeamGroups, kHasPickUp, kWords, kHasMark})
        EnableControl(id, hasStaves);
    // A field that belongs to a box needs both staves and the checked box: with the mark checked
    // but no staves, beat and number stay disabled.
    const auto enable = [&](int id, int box) {
        EnableControl(id, hasStaves && IsButtonChecked(box));
    };
    enable(kNumerator, kOther);
    enable(kDenominator, kOther);
    enable(kPickUpLength, kHasPickUp);
    for (const int id : {kBeat, kBeats, kBeatsLabel})
        enable(id, kHasMark);
}

bool NSWTimeSetup::OnCommand(int id, int, HWND) {
    // The box of the metronome mark is handled here because its three fields belong to this page;
    // what is left over goes to the base class, which knows the controls of the time signature.
    if (id == kBeamGroups)
        EditBeamGroups();
    else if (id == kHasMark)
        EnableControls();
    else
        HandleTimeCommand(id);
    GetWizard().ShowSoon();
    return false;
}

void NSWTimeSetup::EditBeamGroups() {
    BeamGroupsDialog dialog(GetSheet(), GetNumeratorText(), GetDenominator());
    dialog.DoModal();
    SetBeamGroups(dialog.GetBeamGroups());
}

void NSWTimeSetup::OnComboSelectionChanged(GuiComboBox* combo) {
    // The base class has combo boxes of its own that report through the same callback, so what
    // does not come from words_ is passed on to it.
    if (combo == words_.get())
        SuggestTempo();
    else
        TimeSignatureDialogsBase::OnComboSelectionChanged(combo);
    GetWizard().ShowSoon();
}

// A word that was typed.
void NSWTimeSetup::OnComboLostFocus(GuiComboBox* combo) {
    OnComboSelectionChanged(combo);
}

void NSWTimeSetup::EditChanged(EditControl*) {
    areBeatsTyped_ = true;
    GetWizard().ShowSoon();
}

// Tempi of words count crotchets.
void NSWTimeSetup::SuggestTempo() {
    // A number the user typed is never overwritten, and the dictionary's tempo fits only while the
    // beat is a crotchet. With a minim as the beat, the same number would mean twice the speed.
    if (areBeatsTyped_ || beat_->GetValue() != kQuarterNote) return;
    constexpr int kDecimals = 4;
    const float tempo = FindTempo(GetWizard().GetMusic(), words_->GetText().Trimmed());
    if (tempo > 0) beats_->SetText(String(tempo, kDecimals, true));
    // Setting the text can arrive in EditChanged like typing does. Without this line the first
    // suggestion would count as typed, and the next word would bring no new number.
    areBeatsTyped_ = false;
}

// --- The score ----------------------------------------------------------------------------------

void NSWTimeSetup::AddTimeSignature(Music& music) const {
    const EditContext edit;
    const auto time = std::make_shared<TimeSignature>(
        GetBeamGroups(), GetTimeSignatureText(), static_cast<TimeSignature::Symbol>(GetSymbol()));
    Item* const added = ItemPlacer(music, edit).Add(music.GetSystemStave(), 1, time);
    // The upbeat is made from the time signature as it stands in the music, so it needs the item
    // that Add returned and is left out when there is none.
    if (added && HasPickUp()) InsertPickUpBar(music, 1, *added, GetPickUpLength(), edit);
}

// "Andante q = 76", in the signs of the score.
void NSWTimeSetup::AddTempo(Music& music) const {
    const String word = EscapeCodes(words_->GetText().Trimmed());
    // The number counts only with its box checked. A word alone gives a text without a mark, a
    // mark alone one without a word, and with neither nothing is added.
    const String beats = IsButtonChecked(kHasMark) ? beats_->GetText() : String();
    if (word.IsNotEmpty() || beats.IsNotEmpty())
        AddTempoText(music, {1, 0}, word, beat_->GetText(), beats);
}

void NSWTimeSetup::AddTo(Score& score) {
    // ReadTime comes before the getters of the time are used. If it fails, or the score has no
    // staves, neither the signature nor the tempo is added.
    if (score.GetMusic().GetNumStaves() == 0 || !ReadTime()) return;
    AddTimeSignature(score.GetMusic());
    AddTempo(score.GetMusic());
}

bool NSWTimeSetup::Apply() {
    // Without staves the controls are disabled and AddTo adds nothing, so there is no time to
    // check and the page is accepted.
    if (!GetWizard().HasStaves() || AcceptTime()) return true;
    ShowMessage(ResId(Texts::BarTooLong).GetString());
    return false;
}
