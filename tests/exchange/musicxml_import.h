/*
 * Runs a MusicXML text through the importer and hands back the finished score. The text goes into
 * a temporary file, the importer reads it with the listener as its host, and a score made from the
 * same page setup is then built up. Unreadable, cancelled and failed imports alike give null, so
 * the listener's messages and its count of questions are what tells more.
 */
#pragma once

#include "core/files/disk_folder.h"
#include "document/import/import_host.h"
#include "document/import/imported_score.h"
#include "document/import/page_setup.h"
#include "document/score.h"
#include "exchange/imported_music.h"
#include "exchange/musicxml/musicxml_importer.h"
#include "exchange/musicxml_text.h"
#include "support/program_folder.h"
#include "support/real_texts.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

// Answers every question alike, and remembers what it was told.
class ImportListener : public ImportHost {
public:
    void ShowMessage(const String& text) override { messages.push_back(text); }
    // Counting comes first, so a question answered with no is counted too.
    bool AskYesNo(const String&, bool) override { return ++questions > 0 && answer; }
    bool AskToOpenAnyway(const String&) override { return ++questions > 0 && answer; }
    bool AskGoOn(const String&, bool& asksAgain) override {
        ++questions;
        asksAgain = false;
        return answer;
    }

    std::vector<String> messages;
    int questions = 0;
    bool answer = true;
};

// Opens MusicXML files with the instruments and texts of the program.
class MusicXMLImport : public testing::Test {
protected:
    static void SetUpTestSuite() { LoadRealInstruments(); }

    std::unique_ptr<Score> Import(const std::string& text) {
        const std::string path = std::filesystem::temp_directory_path() / "Import Test.xml";
        // The stream is gone at the end of this statement, so the text is written and the file
        // closed before the importer opens it.
        std::ofstream(path) << text;
        const DiskFolder types(String::FromUtf8(ProgramFile("../../../data/MusicXML").c_str()));
        PageSetup page;
        MusicXMLImporter importer(DiskFile(String::FromUtf8(path.c_str())), types, host_, page);
        if (!importer.IsRead() || importer.IsCancelled()) return nullptr;
        std::unique_ptr<Score> score = MakeScoreForImport(page, {});
        return importer.BuildScore(*score) ? std::move(score) : nullptr;
    }

    ImportListener host_;
    RealTexts texts_;
};
