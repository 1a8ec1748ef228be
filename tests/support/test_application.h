#pragma once

#include "core/files/disk_folder.h"
#include "gui/application/gui_application.h"

// A program without a window. What it stores for its users lies in folders of its own.
struct TestApplication : GuiApplication {
    TestApplication() : GuiApplication({u"Test Maker", u"Test", u"Test", u"Test 1", u"Test 1"}) {}
    void Run() override {}

    static DiskFolder GetUserFolder(const WChar* kind) {
        const DiskFolder data = DiskFolder::GetSpecialFolder(SpecialFolder::ApplicationData);
        return DiskFolder(DiskFolder(DiskFolder(data, u"Test Maker"), u"Test 1"), kind);
    }
};
