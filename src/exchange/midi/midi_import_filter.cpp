/*
 * Brings a MIDI file into the application as a score: it asks for options, runs the importer and
 * tells the user what went wrong. Import hands the strings, frets and options to a
 * MIDIFileImporter and puts the score in the request. Messages about damage or lacking sounds
 * appear only when there is a score, and the offer to change its sounds comes last.
 */
#include "exchange/midi/midi_import_filter.h"

#include "core/progress_callback.h"
#include "core/resources/res_id.h"
#include "document/import/import_host.h"
#include "document/import/midi_import_options.h"
#include "document/score.h"
#include "exchange/midi/midi_file_importer.h"
#include "score/edit_context.h"
#include "score/music.h"
#include "score/playback/playback_data.h"
#include "sounds/midi_connections.h"
#include "texts/document.h"
#include "texts/midi_files.h"

String MIDIImportFilter::GetExtension() const {
    return ResId(Texts::MIDIExtension);
}

String MIDIImportFilter::GetFileType() const {
    return ResId(Texts::MIDIFileCode);
}

void MIDIImportFilter::GetFileTypes(FileDialogTypeList& types) const {
    types.push_back(
        {ResId(Texts::MIDIFiles).GetString(), {GetExtension()}, {GetFileType()}, true, false});
}

// The file chose its sounds from the sound set. An output with other ones would play them as they
// come.
static void OfferSoundsOfOutput(Music& music, const MIDIImportOptions& options, ImportHost& host) {
    // Only the first connection is compared with the chosen sound set.
    const MIDIConnectionList& connections = music.GetPlaybackData().connections;
    if (!options.useThisSoundSet || options.keepPortNumbers || connections.empty()) return;
    const MIDIEquipment* const output = FindEquipment(*connections[0], GetEquipment());
    if (!output || !output->type || output->GetTypeName() == options.soundSet) return;
    if (host.AskYesNo(ResId(Texts::ChangePlaybackDevice), false))
        ReassignMIDIConnections(music, ChooseSounds::Everywhere, EditContext());
}

// False means that the user declined the options. True says nothing of success: a file of another
// kind, a failed import and one that was given up return it too, so request.result has to be
// looked at.
bool MIDIImportFilter::Import(ImportRequest& request) {
    DiskFile& file = request.file;
    if (!MIDIInFile::IsMIDIFile(file)) return true;
    options_.importAsTab = false; // is wanted once
    if (!request.host->ChooseOptions(options_)) {
        file.Clear();
        return false;
    }
    ImportHost& host = *request.host;
    try {
        const auto progress = host.ShowProgress(ResId(Texts::OpeningMIDIFile));
        MIDIFileImporter importer(file, options_);
        importer.SetStrings(strings_);
        importer.SetFrets(request.frets);
        request.result = importer.Import(*progress, host);
        if (request.result && importer.IsDamaged()) host.ShowMessage(ResId(Texts::MIDIFileDamaged));
        if (request.result && !importer.WereAllSoundsFound() && options_.useThisSoundSet)
            host.ShowMessage(ResId(Texts::SoundsNotInSet));
        if (request.result) OfferSoundsOfOutput(request.result->GetMusic(), options_, host);
    } catch (const Exception& error) {
        // An exception can come after the result was set, so the score is dropped before the
        // message.
        request.result.reset();
        host.ShowMessage(String(ResId(Texts::CannotOpenMIDIFile)) + error.GetMessage());
    }
    file.Clear();
    return true;
}
