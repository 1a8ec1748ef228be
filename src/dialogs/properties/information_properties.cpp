/*
 * Edits the summary texts of a score or of one part. A table pairs text controls with summary
 * fields, and both BuildControls and Apply walk through it, so a further field takes just one more
 * entry. The part name stands apart: it is read from the summary but written by renaming the part.
 */
#include "dialogs/properties/information_properties.h"

#include "core/resources/resource_number.h"
#include "score/music.h"
#include "score/music_parts.h"
#include "score/music_summary.h"
#include "score/undo/edit_history.h"
#include "texts/document.h"

namespace {

struct Field {
    int control;
    MusicSummary::Field field;
};
constexpr Field kFields[] = {
    {100, MusicSummary::Title},    {101, MusicSummary::Composer},  {102, MusicSummary::Arranger},
    {103, MusicSummary::Lyricist}, {105, MusicSummary::Artist},    {106, MusicSummary::Copyright},
    {104, MusicSummary::MoreInfo}, {107, MusicSummary::Publisher},
};
constexpr int kPartName = 2086;

} // namespace

InformationProperties::InformationProperties(GuiPropertySheet* sheet, Music& music,
                                             const PartSelection& part)
    : PropertySheetPage(ResId(940_dialog), sheet, ResId(Texts::InformationPage).GetString()),
      music_(music), part_(part) {}

void InformationProperties::BuildControls() {
    const MusicSummary& summary = music_.GetMusicSummary();
    for (const auto& [control, field] : kFields)
        SetControlText(control, summary.Get(field, part_));
    SetControlText(kPartName, summary.Get(MusicSummary::PartName, part_));
}

// What the user left alone stays as it is: a part goes on following the score.
bool InformationProperties::Apply() {
    MusicSummary& summary = music_.GetMusicSummary();
    const ScopedEdit edit(music_, ResId(Texts::ChangeScoreInformation).GetString(), part_.part);
    for (const auto& [control, field] : kFields) {
        const String text = GetControlText(control);
        // An emptied control differs from a field that had text, so the empty text is stored.
        if (text != summary.Get(field, part_)) summary.Set(field, text, edit);
    }
    const String name = GetControlText(kPartName);
    // Rename is not told which part is meant; that can only come from the edit, which was opened
    // for part_.part.
    if (name != summary.Get(MusicSummary::PartName, part_)) music_.GetParts().Rename(name, edit);
    return true;
}
