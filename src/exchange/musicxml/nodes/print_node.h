#pragma once

#include "exchange/musicxml/page_layout.h"

#include <optional>

// Where lines and pages of the file begin, and the distances from there on.
class PrintNode {
public:
    explicit PrintNode(const XMLNode& element);

    enum class Break { NotGiven, None, System, Page };
    Break GetBreak() const { return break_; }
    const std::optional<SystemLayout>& GetSystemLayout() const { return systemLayout_; }
    const StaffDistances& GetStaffDistances() const { return staffDistances_; }

private:
    Break break_ = Break::NotGiven;
    std::optional<SystemLayout> systemLayout_;
    StaffDistances staffDistances_;
};
