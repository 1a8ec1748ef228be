/*
 * Joins program arguments into one text and splits such a text again. Quotes only group and never
 * become part of a piece.
 */
#include "gui/application/command_line.h"

#include "core/files/disk_file.h"
#include "core/text/os_text.h"
#include "core/text/string_list.h"

namespace {

// A URL has no quotes, which would be taken away.
String NameFor(const DiskFile& file) {
    const String& path = file.GetPathString();
    return path.FindFirst(u'"') < 0 ? path : file.GetUrl();
}

} // namespace

String JoinCommandLine(int argumentCount, char** arguments) {
    String commandLine;
    for (int i = 0; i < argumentCount; ++i) {
        String piece = OsText::ToString(arguments[i]);
        // Piece 0, the program, stays as it was given, even when it names a file.
        if (const DiskFile file(piece); i > 0 && file.Exists()) piece = NameFor(file);
        if (i > 0) commandLine += u' ';
        // An empty piece gets quotes too, so that it can be seen in the text.
        const bool needsQuotes = piece.IsEmpty() || piece.FindFirst(u' ') >= 0;
        commandLine += needsQuotes ? u'"' + piece + u'"' : piece;
    }
    return commandLine;
}

void SplitCommandLine(const String& commandLine, StringList& pieces) {
    String piece;
    bool isInQuotes = false;
    const auto endPiece = [&] {
        // Empty pieces are dropped, so several blanks in a row separate like one.
        if (piece.IsNotEmpty()) pieces.Append(piece);
        piece = String();
    };
    for (const WChar unit : commandLine) {
        // Quotes may start within a piece: a"b c"d gives the single piece ab cd.
        if (unit == u'"')
            isInQuotes = !isInQuotes;
        else if (unit == u' ' && !isInQuotes)
            endPiece();
        else
            piece += unit;
    }
    endPiece();
}
