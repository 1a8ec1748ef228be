#pragma once

#include <cstdint>

class GuiApplication;

// The one application object, for code below the user interface. Null before it exists and in
// programs without one.
GuiApplication* GetApplication();

// Sends two values to the user-interface thread, where the application's OnPosted receives them.
// Any thread may call it; nothing happens while there is no application.
void PostToApplication(intptr_t a, intptr_t b);

// The application registers itself here, and takes itself away with null.
using ApplicationPoster = void (*)(GuiApplication& application, intptr_t a, intptr_t b);
void SetApplication(GuiApplication* application, ApplicationPoster poster);
