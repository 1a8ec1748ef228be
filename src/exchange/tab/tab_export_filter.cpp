/*
 * Exports a score as a text file. Export has TabWriter build the whole tab, adds the legend and
 * the program line, converts the result to bytes and writes them through NewFile. A failure is
 * thrown, not returned as false.
 */
#include "exchange/tab/tab_export_filter.h"

#include "core/files/new_file.h"
#include "core/logging/exceptions.h"
#include "core/resources/res_id.h"
#include "core/text/ansi_string.h"
#include "document/open_score.h"
#include "exchange/tab/tab_writer.h"
#include "texts/ascii_tab.h"
#include "texts/midi_files.h"

void TabExportFilter::GetFileTypes(FileDialogTypeList& types) const {
    types.push_back({u"ASCII Tab", {GetExtension()}, {GetFileType()}, true, false});
}

// The text is followed by what its letters mean.
bool TabExportFilter::Export(const OpenScore& score, const ExportRequest& request) {
    constexpr int kSystemPage = -1;
    const String text = TabWriter(score.GetMusic()).Write() + u"\n\n\n\n" +
                        ResId(Texts::ASCIITabLegend).GetString() + u"\n" +
                        ResId(Texts::WrittenWithProgram).GetString() + u"\n";
    // Line ends are changed once the text is complete, so the legend gets them too.
    const AnsiString bytes(text.Replace(u"\n", u"\r\n"), kSystemPage);
    NewFile file(request.file.GetPathString());
    if (!file.Write(bytes.Chars(), static_cast<size_t>(bytes.Length())) || !file.PutInPlace(true))
        throw Exception(ResId(Texts::CannotOpenForWriting));
    written_ = request.file;
    return true;
}
