#pragma once

#include "score/housestyle/style_id.h"

// The numbers that styles had before they had identifiers: in old scores and shortcut sets, and for
// scripts. Numbers without a style give the ordinary one of the kind.

StyleId PenLegacyId(int32_t number);
bool PenHasLegacyIndex(const StyleId& id, int32_t& number);

StyleId ClefLegacyId(uint8_t number);
uint8_t ClefLegacyIndex(const StyleId& id); // the treble clef's when it has none
bool ClefHasLegacyIndex(const StyleId& id, int32_t& number);

StyleId LineLegacyId(int32_t number);
bool IsLineLegacyIndex(int32_t number);
// Lines and text styles that came later have numbers that depend on the score's own list.
bool IsLaterLineLegacyIndex(int32_t number);
int32_t LineLegacyIndex(const StyleId& id, bool useDefault); // otherwise -1 without a number
bool LineHasLegacyIndex(const StyleId& id, int32_t& number);

StyleId TextLegacyId(int32_t number);
bool IsTextLegacyIndex(int32_t number);
bool IsLaterTextLegacyIndex(int32_t number);
int32_t TextLegacyIndex(const StyleId& id, bool useDefault);
bool TextHasLegacyIndex(const StyleId& id, int32_t& number);
