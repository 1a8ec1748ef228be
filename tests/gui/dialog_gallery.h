#pragma once

// A dialog with one of each control, which tells in its line 80 what it hears. To look at it, start
//   gui_test --gtest_filter=DialogGallery.* --gtest_also_run_disabled_tests
// Answers whether it ended with OK.
bool RunDialogGallery();

// The resources that it is made from: dialog 1, and pictures.
void UseGalleryResources();
