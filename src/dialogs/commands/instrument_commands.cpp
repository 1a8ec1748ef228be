/*
 * Shows the dialog for instruments and carries out its result as one edit, which covers the change
 * itself, the numbering of players and the room on the page.
 */
#include "dialogs/commands/instrument_commands.h"

#include "dialogs/instruments/create_instrument_dialog.h"
#include "document/manuscript_paper.h"
#include "score/instruments/player_numbers.h"
#include "score/music.h"
#include "score/undo/edit_history.h"
#include "texts/dialogs.h"
#include "view/score_view.h"
#include "view/score_view_owner.h"

void EditInstruments(ScoreView& view) {
    Music& music = view.GetMusic();
    CreateInstrumentDialog dialog(&view, music);
    if (!dialog.DoModal()) return;
    {
        // The block closes the edit before the owner hears of the new instruments.
        const ScopedEdit edit(music, ResId(Texts::ChangeInstruments).GetString());
        // Names and stave count have to be read before ApplyTo changes them. Going from 5 staves
        // to 7 calls KeepSystemOnPage, going to 4 does not.
        const PlayerNames names = GetPlayerNames(music);
        const int staves = music.GetNumStaves();
        dialog.ApplyTo(music, edit);
        NumberPlayers(music, names, edit);
        if (music.GetNumStaves() > staves)
            KeepSystemOnPage(music, EditContext(PartSelection(), edit));
    }
    view.GetOwner().InstrumentsChanged();
}
