#pragma once

// What `key` wrote on the user's own keyboard when it was pressed last; 0 for nothing.
char16_t GetWrittenSign(int key);
