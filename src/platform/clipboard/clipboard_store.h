#pragma once

#include <map>
#include <string>

#include "platform/types.h"

namespace platform {

// What the program put on the clipboard, and the text that other programs put there since. The
// display's clipboard holds the text with plain line feeds.
class ClipboardStore {
public:
    static ClipboardStore& Get();

    bool Open();
    bool Close();
    bool IsOpen() const { return isOpen_; }
    void Empty();
    void Set(UINT format, HGLOBAL data);
    HGLOBAL Data(UINT format); // null when there is none
    bool Has(UINT format);
    bool IsPictureShared() const { return isPictureShared_; }

private:
    void TakeForeignText();
    bool SharePicture(HGLOBAL data);
    void Put(UINT format, HGLOBAL data);

    std::map<UINT, HGLOBAL> data_;
    std::u16string shared_; // the display's text that `data_` agrees with
    bool isOpen_ = false;
    bool isPictureShared_ = false;
};

} // namespace platform
