/*
 * Turns log records into lines for a file, for standard error or for several loggers in turn. In
 * the first two, Log builds the line, WriteLine converts it to bytes and WriteLineA puts them out,
 * so a change to WriteLineA affects all three.
 */
#include "core/logging/logger.h"

#include <cstdio>

#include "core/logging/log_time_stamp.h"
#include "core/text/ansi_string.h"
#include "core/text/text_buffer.h"

namespace {

String PlaceText(SourcePosition where) {
    return String(where.file, -1) + u"(" + String(where.line) + u") : ";
}

} // namespace

void PlainFileLogger::Log(SourcePosition where, const String& category, const String& text) {
    // The file name may be empty but not null, since it is dereferenced. Only a record without
    // both place and category goes out without a time stamp.
    if (!*where.file && category.IsEmpty()) {
        WriteLine(text);
        return;
    }
    String line(LogTimeStamp());
    line += u' ';
    if (*where.file) line += PlaceText(where);
    if (category.IsNotEmpty()) line += category + u": ";
    WriteLine(line + text);
}

Logger& PlainFileLogger::WriteLine(const String& text) {
    const Utf8Buffer bytes{TextRef(text)};
    return WriteLineA(bytes.Chars());
}

Logger& PlainFileLogger::WriteLineA(const char* text) {
    file_.Write(text, strlen(text)).Put('\n');
    file_.Flush();
    return *this;
}

// The category is dropped here, and no time stamp is added.
void DebuggerLogger::Log(SourcePosition where, const String&, const String& text) {
    WriteLine(*where.file ? PlaceText(where) + text : text);
}

Logger& DebuggerLogger::WriteLine(const String& text) {
    const Utf8Buffer bytes{TextRef(text)};
    return WriteLineA(bytes.Chars());
}

Logger& DebuggerLogger::WriteLineA(const char* text) {
    fprintf(stderr, "%s\n", text);
    return *this;
}

void CompositeLogger::Log(SourcePosition where, const String& category, const String& text) {
    for (const auto& logger : loggers_)
        logger->Log(where, category, text);
}

Logger& CompositeLogger::WriteLine(const String& text) {
    for (const auto& logger : loggers_)
        logger->WriteLine(text);
    // Answers the composite itself, so that a chained call reaches all the loggers again.
    return *this;
}

Logger& CompositeLogger::WriteLineA(const char* text) {
    for (const auto& logger : loggers_)
        logger->WriteLineA(text);
    return *this;
}
