#pragma once

#include "core/logging/logger.h"

// Writes time-stamped lines of one category ("command", "save") to a file of its own in the user's
// log folder, if the category's switch was on when the logger was made; otherwise it does nothing.
class FileLogger : public Logger {
public:
    // `keepOld` starts a fresh file and keeps the previous one as NAME.old.log; when there is one
    // of that name already, the lines are appended.
    explicit FileLogger(const String& category, bool keepOld = false);

    void Log(SourcePosition, const String&, const String&) override {}
    FileLogger& WriteLine(const String& text) override;
    FileLogger& WriteLineA(const char* text) override;

private:
    std::unique_ptr<PlainFileLogger> file_; // null when the category is off
};

// From the diagnostics options, read once for each category.
bool IsLogCategoryOn(const String& category);

// Joins the pieces of one line and writes it at its end: LogLine(u"save") << u"bars: " << 12;
class LogLine {
public:
    explicit LogLine(const String& category);
    ~LogLine();
    LogLine(const LogLine&) = delete;
    LogLine& operator=(const LogLine&) = delete;

    LogLine& operator<<(TextRef text) {
        if (isOn_) text_ += text;
        return *this;
    }
    LogLine& operator<<(int number) { return isOn_ ? *this << TextRef(String(number)) : *this; }

private:
    const String category_;
    const bool isOn_;
    String text_;
};
