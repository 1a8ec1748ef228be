#pragma once

#include <memory>
#include <utility>
#include <vector>

#include "core/files/stream.h"
#include "core/source_position.h"
#include "core/text/utf16_string.h"

// Where log records go.
class Logger {
public:
    virtual ~Logger() = default;
    virtual void Log(SourcePosition where, const String& category, const String& text) = 0;
    virtual Logger& WriteLine(const String& text) = 0;
    virtual Logger& WriteLineA(const char* text) = 0; // 8-bit text, as it is
};

// Appends to one file, which it makes when missing and closes when it is destroyed. Every line
// reaches the file at once, so that a crash loses none.
class PlainFileLogger : public Logger {
public:
    explicit PlainFileLogger(const String& path) : file_(path, kOpenAppend | kOpenBinary) {}

    // With a time stamp and the place in the source; a record without a place is written as it is.
    void Log(SourcePosition where, const String& category, const String& text) override;
    Logger& WriteLine(const String& text) override;
    Logger& WriteLineA(const char* text) override;

private:
    Stream file_;
};

// Writes "file(line) : text" to the standard error output, where a debugger shows it.
class DebuggerLogger : public Logger {
public:
    void Log(SourcePosition where, const String& category, const String& text) override;
    Logger& WriteLine(const String& text) override;
    Logger& WriteLineA(const char* text) override;
};

// Forwards everything to its loggers in their order.
class CompositeLogger : public Logger {
public:
    void Add(std::unique_ptr<Logger> logger) { loggers_.push_back(std::move(logger)); }

    void Log(SourcePosition where, const String& category, const String& text) override;
    Logger& WriteLine(const String& text) override;
    Logger& WriteLineA(const char* text) override;

private:
    std::vector<std::unique_ptr<Logger>> loggers_;
};
