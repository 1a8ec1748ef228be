#pragma once

class String;

// Why the last file, colour or print dialog failed; 0: the user cancelled it.
unsigned GetCommonDialogError();
String GetCommonDialogErrorText();
