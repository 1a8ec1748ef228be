#pragma once

class GuiFont;

// The font of menus, and of controls that were given no other.
const GuiFont& GetDefaultGuiFont();
// After the user's settings changed; the next call above reads them.
void ForgetDefaultGuiFont();
