/*
 * Looks up the music fonts of a fixed list among the installed ones and tells the user about the
 * missing ones in a single message. CheckMusicFonts gathers the names while it walks the list, and
 * nothing is shown when all are found.
 */
#include "app/files/music_font_check.h"

#include "core/resources/res_id.h"
#include "graphics/font_family_list.h"
#include "graphics/font_lookup.h"
#include "gui/dialogs/not_again_messages.h"
#include "texts/files.h"

namespace {

// The names are looked up as they stand here and also appear in the message, so the order here is
// the order the user reads.
constexpr const WChar* kMusicFonts[] = {u"Orlan",
                                        u"Orlan Text",
                                        u"Orlan Special",
                                        u"Orlan Roman Chords",
                                        u"Orlan PlainChords",
                                        u"Orlan Chords",
                                        u"Orlan Percussion",
                                        u"Orlan Figured Bass Extras",
                                        u"Orlan Figured Bass",
                                        u"Orlan Japanese Chords",
                                        u"Orlan Metronome",
                                        u"Scrivet2",
                                        u"Scrivet2 Chords",
                                        u"Scrivet2 Script",
                                        u"Scrivet2 Special",
                                        u"Scrivet2 Text",
                                        u"Scrivet2 Metronome",
                                        u"Varnholm",
                                        u"Varnholm Text",
                                        u"Varnholm Special",
                                        u"Varnholm Metronome"};

} // namespace

void CheckMusicFonts(NotAgainMessages& messages) {
    String missing;
    for (const WChar* font : kMusicFonts) {
        if (InstalledFonts().Lookup(font)) continue;
        if (missing.IsNotEmpty()) missing += u", ";
        missing += font;
    }
    // With Orlan Text and Varnholm missing, the text ends in Orlan Text, Varnholm. The title stays
    // the same whichever fonts are missing.
    if (missing.IsNotEmpty())
        messages.ShowNotAgainMessage(ResId(Texts::MusicFontsMissing).GetString() + missing,
                                     ResId(Texts::MusicFontsMissingTitle).GetString());
}
