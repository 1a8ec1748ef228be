/*
 * Sets the importer up for tests as the program has it. Instruments, ensembles, drum notes and the
 * General MIDI sound set are loaded once for a suite into lists that the process shares; each test
 * then gets a new fixture with options of its own, which it may change before it calls Import.
 * Import takes a file, or bytes that it saves to one first.
 */
#pragma once

#include "core/files/disk_file.h"
#include "core/progress_callback.h"
#include "core/settings/configuration_file.h"
#include "document/import/import_host.h"
#include "document/import/midi_import_options.h"
#include "document/score.h"
#include "exchange/midi/midi_file_importer.h"
#include "exchange/midi_file_bytes.h"
#include "score/instruments/default_instrument_list.h"
#include "score/instruments/ensemble.h"
#include "score/instruments/instrument.h"
#include "score/music_summary.h"
#include "sounds/drum_notes.h"
#include "sounds/midi_device_type.h"
#include "support/program_folder.h"
#include "support/real_texts.h"
#include "support/test_score.h"

#include <gtest/gtest.h>

#include <filesystem>

// Opens MIDI files with the instruments and sounds of the program.
class MIDIImport : public testing::Test {
protected:
    static void SetUpTestSuite() {
        const auto read = [](const char* path) {
            return ReadConfigurationFile(String::FromUtf8(ProgramFile(path).c_str()));
        };
        LoadInstrumentsAndEnsembles(read("../../../resources/trees/141-ensembles.tree").get(),
                                    read("../../../resources/trees/142-instruments.tree").get());
        LoadDefaultDrumNotes(read("../../../resources/trees/152-drum-notes.tree").get());
        GetMIDIDeviceTypes().Add(
            std::make_unique<MIDIDeviceType>(*read("Sounds/General MIDI.set")));
    }
    // A derived fixture is a suite of its own and runs the set-up again, which would add the sound
    // set a second time if it stayed here.
    static void TearDownTestSuite() { GetMIDIDeviceTypes().Clear(); }

    // The bytes are taken by value because saving closes their last track. The path is the same
    // each time, so a later import overwrites the file.
    std::unique_ptr<Score> Import(MIDIFileBytes bytes) {
        const std::string path = std::filesystem::temp_directory_path() / "Import Test.mid";
        bytes.Save(path);
        return Import(DiskFile(String::FromUtf8(path.c_str())));
    }
    std::unique_ptr<Score> Import(const DiskFile& file) {
        ImportHost& host = ImportHost::GetQuiet();
        return MIDIFileImporter(file, options_).Import(*host.ShowProgress(String()), host);
    }

    MIDIImportOptions options_;
    RealTexts texts_;
};
