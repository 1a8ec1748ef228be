/*
 * Gathers findings about repeats as lines of plain text. Check asks first about the score as a
 * whole: the sound set, the repeat option and an order that was cut off. Then it goes through the
 * system stave and the other staves bar by bar, and CheckBar judges repeat endings and the wording
 * of texts. Both append to text_, which nothing empties, so a second Check would repeat the
 * findings.
 */
#include "exchange/midi/repeat_structure_report.h"

#include "core/text/chars.h"
#include "playback/order/performance_order.h"
#include "playback/render/stave_outputs.h"
#include "score/bars/bar.h"
#include "score/lines/repeat_time_line.h"
#include "score/music.h"
#include "score/playback/playback_data.h"
#include "score/staves/stave.h"
#include "score/staves/system_stave.h"
#include "score/text/text_item.h"
#include "sounds/midi_device_type.h"

#include <algorithm>

namespace {

String GetSoundSetName(const Music& music) {
    const ClickMIDIData& click = music.GetSystemStave().GetClick();
    const MIDIConnectionList& connections = music.GetPlaybackData().connections;
    const auto index = static_cast<size_t>(click.GetConnection()); // -1 is beyond all
    if (index < connections.size()) return connections[index]->DeviceTypeName;
    // Without a listed connection the device type of the click decides. If there is none either,
    // the name is empty, and Check reports that as not General MIDI.
    const MIDIDeviceType* const type = StaveOutputs().GetDeviceType(click);
    return type ? type->name : String();
}

// "D.S. al Coda" and its like. A "pedal" is none.
bool LeadsBack(const String& lowerCase) {
    // From each "al " the search goes back over these characters to a "d" that begins a word. In
    // "d.s. al coda" it goes from 5 back to 1, right behind the "d", so the text counts. In "pedal
    // " an "e" stands before the "d", so it doesn't.
    const String between = u"$sc. ";
    for (int al = lowerCase.Find(u"al "); al >= 0; al = lowerCase.Find(u"al ", al + 1)) {
        int start = al;
        while (start > 0 && between.FindFirst(lowerCase.At(start - 1)) >= 0)
            --start;
        if (start == 0 || lowerCase.At(start - 1) != u'd') continue;
        if (start == 1 || !IsLetterChar(lowerCase.At(start - 2))) return true;
    }
    return lowerCase.Contains(u"coda");
}

// Instructions that people write and playback doesn't know: one word, and another one behind it.
bool IsUnknownInstruction(const String& lowerCase) {
    struct Words {
        const WChar* first;
        const WChar* second;
        bool isAtStart;
    };
    constexpr Words kInstructions[] = {
        {u"play", u"times", true}, {u"repeat", u"fade", false}, {u"optional", u"ending", false}};
    return std::ranges::any_of(kInstructions, [&](const Words& words) {
        // The second word is sought behind the end of the first: "play 3 times" and "repeat and
        // fade" are found, "fade on repeat" is not.
        const int first = lowerCase.Find(words.first);
        if (first < 0 || (words.isAtStart && first > 0)) return false;
        return lowerCase.Find(words.second, first + String(words.first).Length()) >= 0;
    });
}

} // namespace

void RepeatStructureReport::CheckBar(const Bar& bar, int index) {
    const auto add = [&](const String& finding) {
        text_ +=
            u"Bar " + String(music_.GetSystemStave().GetBarNumber(index)) + u": " + finding + u"\n";
    };
    for (const Item* const item : bar.Items()) {
        if (const auto* ending = As<RepeatTimeLine>(item); ending && ending->ArePassesDefaulted())
            add(u"Can't interpret repeat ending line");
        if (item->TypeId() != TypeCode::Text) continue;
        const String text =
            static_cast<const Text*>(item)->GetStyledString().GetPlainText(PartSelection());
        const String lowerCase = text.ToLower();
        const String quoted = u"Text Item: \"" + text + u"\"";
        if (LeadsBack(lowerCase))
            add(quoted + u" is in a staff text style");
        else if (IsUnknownInstruction(lowerCase))
            add(quoted + u" cannot be interpreted");
    }
}

void RepeatStructureReport::Check() {
    if (GetSoundSetName(music_) != u"General MIDI") text_ += u"Not using GM soundset\n";
    if (!music_.GetPlaybackData().options.GetPlayRepeats())
        text_ += u"PlayRepeats option off -- no repeats will be expanded\n";
    if (order_.IsCutOff()) text_ += u"Detected infinite loop in repeat structure\n";
    const auto checkStave = [&](const StaveBase& stave) {
        for (int i = 0; i < music_.GetNumBarEntries(); ++i)
            if (const Bar* const bar = stave.GetBarAt(i)) CheckBar(*bar, i);
    };
    checkStave(music_.GetSystemStave());
    for (const auto& stave : music_.Staves())
        checkStave(*stave);
}
