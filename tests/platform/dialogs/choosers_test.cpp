#include "platform/base/native_text.h"
#include "platform/dialogs.h"
#include "platform/dialogs/dialog_user.h"
#include "platform/window.h"

#include <gtest/gtest.h>

#include <filesystem>

namespace {

TEST(ChooseColor, TypedColourAndCustomColours) {
    COLORREF custom[16] = {};
    CHOOSECOLOR request{};
    request.rgbResult = RGB(10, 20, 30);
    request.lpCustColors = custom;
    request.Flags = CC_RGBINIT | CC_FULLOPEN;
    {
        const DialogUser user{"key alt+a", "key esc"};
        EXPECT_FALSE(ChooseColorA(&request));
    }
    EXPECT_EQ(custom[0], 0u) << "a cancelled dialog changes nothing";
    // The field behind the first slider.
    const DialogUser user{"key alt+r", "key tab",   "text 200", "key alt+a",
                          "key enter", "key alt+r", "key enter"};
    EXPECT_TRUE(ChooseColorA(&request));
    EXPECT_EQ(request.rgbResult, RGB(200, 20, 30));
    EXPECT_EQ(custom[0], RGB(200, 20, 30));
}

TEST(BrowseForFolder, StartsWhereTheProgramSays) {
    const std::filesystem::path folder = std::filesystem::temp_directory_path() / "vlm_folders";
    std::filesystem::create_directories(folder / "Inner");
    const std::u16string start = FromNative(folder.string());
    BROWSEINFO request{};
    request.lParam = reinterpret_cast<LPARAM>(start.c_str());
    request.lpfn = [](HWND dialog, UINT message, LPARAM, LPARAM data) {
        if (message == BFFM_INITIALIZED) SendMessage(dialog, BFFM_SETSELECTION, TRUE, data);
        return 0;
    };
    {
        const DialogUser user{"key esc"};
        EXPECT_FALSE(SHBrowseForFolder(&request));
    }
    const DialogUser user{"key tab", "key down", "key enter"};
    void* item = SHBrowseForFolder(&request);
    WCHAR path[260] = {};
    EXPECT_TRUE(SHGetPathFromIDList(item, path));
    EXPECT_EQ(ToNative(path), (folder / "Inner").string());
    CoTaskMemFree(item);
    std::filesystem::remove_all(folder);
}

} // namespace
