/*
 * Resolves a path or a component name to a file and imports its house style into a score as one
 * edit. Import by name calls Find, opens the file and hands the stream to the other Import, which
 * takes the edit back if anything throws.
 */
#include "components/house_style_importer.h"

#include "components/vellomar_component_manager.h"
#include "core/resources/res_id.h"
#include "document/score.h"
#include "document/score_file.h"
#include "score/edits/unmoved_signs.h"
#include "score/music.h"
#include "score/undo/edit_history.h"
#include "texts/house_styles.h"

DiskFile HouseStyleImporter::Find(const String& source) {
    const DiskFile file(source);
    if (source.IsNotEmpty() && file.Exists()) return file;
    VellomarComponentManager houseStyles(ComponentKind::HouseStyles);
    // A new manager knows no components until it has scanned.
    houseStyles.Rescan();
    const DiskFile component = houseStyles.GetFile(source);
    return component.IsSet() && component.Exists() ? component : DiskFile();
}

bool HouseStyleImporter::Import(const String& source, const HouseStyleImport& choice) {
    const DiskFile file = Find(source);
    if (!file.IsSet()) return false;
    ScoreInFile stream(file);
    Import(stream, choice);
    return true;
}

void HouseStyleImporter::Import(ScoreInStream& stream, const HouseStyleImport& choice) {
    const ScopedEdit edit(score_.GetMusic(), ResId(Texts::ImportHouseStyle).GetString(), part_);
    const UnmovedSigns signs(score_.GetMusic());
    try {
        ImportHouseStyle(stream, score_, choice, edit);
        signs.Follow(edit);
    } catch (...) {
        // The edit was opened outside the try, so it still exists here; the exception goes on to
        // the caller.
        score_.GetMusic().GetHistory().TakeBackEdit();
        throw;
    }
}
