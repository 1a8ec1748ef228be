/*
 * Builds a score out of a text file with the stream that also reads score files, set to accept
 * text. The score reaches the request only when it is whole.
 */
#include "document/filters/intermediate_file_importer.h"

#include "core/logging/errors.h"
#include "core/resources/res_id.h"
#include "document/score.h"
#include "document/score_file.h"
#include "texts/document.h"

String IntermediateFileImporter::GetExtension() const {
    return ResId(Texts::IntermediateExtension);
}

String IntermediateFileImporter::GetFileType() const {
    return ResId(Texts::IntermediateFileCode);
}

bool IntermediateFileImporter::Import(ImportRequest& request) {
    DiskFile& file = request.file;
    // The extension alone decides; the contents aren't looked at.
    if (!file.GetExtension().EqualsNoCase(GetExtension())) return true;
    try {
        ScoreInFile stream(file, {.allowText = true, .intermediate = true, .frets = request.frets});
        stream.SetProgressCallback(request.progress);
        auto score = std::make_unique<Score>(stream);
        // A stopped reading leaves part of a score, which is dropped here.
        if (stream.IsReadingStopped()) return true;
        request.result = std::move(score);
        // Comes last, since the message below still needs the path.
        file.Clear(); // a text is no place to save the score to
    } catch (const Exception& error) {
        request.host->ShowMessage(String(ResId(Texts::CannotOpenBecause)) + file.GetPath() + u": " +
                                  error.GetMessage());
    }
    return true;
}
