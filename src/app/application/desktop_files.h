#pragma once

// Tells the user's desktop of the program, its scores and their icon: the menu finds it, and a double
// click on a score opens it. Writes only what is missing or speaks of another copy.
void RegisterWithDesktop();
