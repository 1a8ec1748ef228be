/*
 * Writes lines to one file per category, provided the diagnostics options switch that category on.
 * A LogLine collects its pieces and, when destroyed, makes a FileLogger just for that line. For a
 * category that is off, file_ stays null and writing does nothing.
 */
#include "core/logging/file_logger.h"

#include <map>

#include "core/files/disk_file.h"
#include "core/files/disk_folder.h"
#include "core/logging/diagnostics_options.h"
#include "core/logging/log_time_stamp.h"
#include "core/logging/logging.h"
#include "core/text/text_buffer.h"

bool IsLogCategoryOn(const String& category) {
    // Kept for the whole run: once a category was asked for, changing its option has no effect
    // until the next start.
    static std::map<String, bool> switches;
    const auto known = switches.find(category);
    if (known != switches.end()) return known->second;
    const bool isOn = GetDiagnosticsOption(DiagnosticsGroup::OtherLogging, category, false);
    return switches[category] = isOn;
}

FileLogger::FileLogger(const String& category, bool keepOld) {
    if (!IsLogCategoryOn(category)) return;
    const DiskFolder folder = UserLogFolder();
    folder.EnsureExists();
    DiskFile file(folder, category, u"log");
    // Rename is called on a copy, so `file` still gives the path of the fresh log.
    if (keepOld) DiskFile(file).Rename(category + u".old.log");
    file_ = std::make_unique<PlainFileLogger>(file.GetPathString());
}

FileLogger& FileLogger::WriteLine(const String& text) {
    return file_ ? WriteLineA(Utf8Buffer{TextRef(text)}.Chars()) : *this;
}

FileLogger& FileLogger::WriteLineA(const char* text) {
    if (file_) file_->WriteLineA((LogTimeStamp() + " " + text).Chars());
    return *this;
}

LogLine::LogLine(const String& category) : category_(category), isOn_(IsLogCategoryOn(category)) {}

LogLine::~LogLine() {
    if (isOn_) FileLogger(category_).WriteLine(text_);
}
