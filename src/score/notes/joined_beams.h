#pragma once

#include "score/notes/note_rest.h"

// Whether a beam of that setting comes from the note before.
constexpr bool JoinsBefore(BeamSetting beam) {
    return beam == BeamSetting::Continue || beam == BeamSetting::Subgroup;
}
