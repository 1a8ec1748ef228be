#include "document/filters/intermediate_file_importer.h"

#include "core/errors.h"
#include "core/res_id.h"
#include "core/resource_number.h"
#include "document/score.h"
#include "document/score_file.h"

String IntermediateFileImporter::GetExtension() const {
    return ResId(6023_text);
}

String IntermediateFileImporter::GetFileType() const {
    return ResId(6025_text);
}

bool IntermediateFileImporter::Import(ImportRequest& request) {
    DiskFile& file = request.file;
    if (!file.GetExtension().EqualsNoCase(GetExtension())) return true;
    try {
        ScoreInFile stream(file, {.allowText = true});
        stream.SetProgressCallback(request.progress);
        auto score = std::make_unique<Score>(stream);
        if (stream.IsReadingStopped()) return true;
        request.result = std::move(score);
        file.Clear(); // a text is no place to save the score to
    } catch (const Exception& error) {
        request.host->ShowMessage(String(ResId(1690_text)) + file.GetPath() + u": " +
                                  error.GetMessage());
    }
    return true;
}
