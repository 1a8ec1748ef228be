#pragma once

#include "core/source_position.h"

// Takes the errors that windows, dialogs, surfaces and videos report about the platform.
class GuiErrorHandler {
public:
    virtual ~GuiErrorHandler() = default;
    virtual int Handle(int number, const char* message, SourcePosition where) = 0;
};

// Writes them to the error log.
class GuiErrorLogger : public GuiErrorHandler {
public:
    int Handle(int number, const char* message, SourcePosition where) override;
};

void SetGuiErrorHandler(GuiErrorHandler* handler); // null: none, as at the start
// What the handler answers, or 0 without one.
int ReportGuiError(int number, const char* message,
                   SourcePosition where = SourcePosition::Current());
