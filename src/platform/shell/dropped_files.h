#pragma once

#include <string>

namespace platform {

// Files dropped together come one after the other and are delivered as one message.
void AddDroppedFile(const std::u16string& path);
void DeliverDroppedFiles();

} // namespace platform
