#pragma once

// Texts, dialogs, pictures and the like are named by number. The code writes the number with its
// kind, 8085_text or 1360_dialog, so that tools/check_resources.py can tell which are missing from
// resources/. Texts that are asked for one by one have names instead: Texts::SaveChanges.

constexpr int operator""_text(unsigned long long number) {
    return static_cast<int>(number);
}
constexpr int operator""_dialog(unsigned long long number) {
    return static_cast<int>(number);
}
constexpr int operator""_menu(unsigned long long number) {
    return static_cast<int>(number);
}
constexpr int operator""_accelerators(unsigned long long number) {
    return static_cast<int>(number);
}
constexpr int operator""_picture(unsigned long long number) {
    return static_cast<int>(number);
}
constexpr int operator""_cursor(unsigned long long number) {
    return static_cast<int>(number);
}
constexpr int operator""_icon(unsigned long long number) {
    return static_cast<int>(number);
}
constexpr int operator""_tree(unsigned long long number) {
    return static_cast<int>(number);
}
constexpr int operator""_sound(unsigned long long number) {
    return static_cast<int>(number);
}
