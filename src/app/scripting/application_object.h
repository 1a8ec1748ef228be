#pragma once

#include "interpreter/sk_executable.h"

#include <cstdint>
#include <memory>
#include <vector>

class ProgressDialog;
class VellomarMainWindow;

// The program as plug-ins see it, by the name "Vellomar": its scores and their windows, what it can
// ask the user, its files and colours, and tools that all plug-ins share.
class ApplicationObject : public skExecutable {
public:
    explicit ApplicationObject(VellomarMainWindow& window);
    ~ApplicationObject() override;

    VellomarMainWindow& GetWindow() const { return window_; }

    // The plug-in cannot close its progress box any more.
    void RunFailed();

    bool GetAttribute(const String& name, const String& qualifier, skRValue& value) override;
    bool SetAttribute(const String& name, const String& qualifier, const skRValue& value) override;
    bool CallMethod(const String& name, const skRValueArray& arguments, skRValue& result) override;

private:
    struct Methods;

    VellomarMainWindow& window_;
    int32_t randomSeed_;
    std::vector<uint32_t> stopwatches_; // when they were started, in milliseconds
    std::unique_ptr<ProgressDialog> progress_;
};
