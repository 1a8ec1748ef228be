/*
 * Checks inside the running program that its loaded data fit together: default instruments against
 * the sounds of each MIDI device type, and the stave types that instruments ask for against each
 * manuscript paper that loads. Both data checks gather their mismatches in one text and assert at
 * the end that it is empty, so a single run names all the gaps.
 */
#include "app/diagnostics/vellomar_test_case.h"

#include "app/application/installation.h"
#include "components/vellomar_component_manager.h"
#include "core/system/system.h"
#include "core/text/os_text.h"
#include "document/score.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/stave_type.h"
#include "score/instruments/default_instrument.h"
#include "score/instruments/default_instrument_list.h"
#include "score/music.h"
#include "sounds/midi_device_type.h"

#include <algorithm>
#include <set>

namespace {

bool IsInstrument(const String& name) {
    return std::ranges::any_of(GetDefaultInstruments().GetEntries(),
                               [&](const auto& entry) { return entry->GetName() == name; });
}

} // namespace

void VellomarTestCase::TestApplication() {
    CPPUNIT_ASSERT(GetApplication());
    CPPUNIT_ASSERT(Installation::CheckRequiredFiles());
}

void VellomarTestCase::CheckDefaultInstrumentSounds() {
    // Without this, empty lists would pass, since the loops below would find nothing to fault.
    CPPUNIT_ASSERT(GetDefaultInstruments().Count() > 0 && !GetMIDIDeviceTypes().GetAll().empty());
    String faults;
    for (const auto& type : GetMIDIDeviceTypes().GetAll()) {
        const std::vector<PatchGroup>& sounds = type->GetBestSounds();
        // A name with a colon passes here without being an instrument. The next loop looks the
        // other way, from instruments to sounds.
        for (const PatchGroup& each : sounds)
            if (each.name.FindFirst(u':') < 0 && !IsInstrument(each.name))
                faults += type->name + u": Best sound not found in DefaultInstrumentList: " +
                          each.name + u"\n";
        for (const auto& instrument : GetDefaultInstruments().GetEntries())
            if (!FindGroup(sounds, instrument->GetName()))
                faults += type->name + u": Best sound missing for " + instrument->GetName() + u"\n";
    }
    CPPUNIT_ASSERT_MESSAGE(OsText(faults).Chars(), faults.IsEmpty());
}

void VellomarTestCase::CheckStaveTypes() {
    // A set, so that a type shared by many instruments is reported once for each paper.
    std::set<String> wanted;
    for (const auto& instrument : GetScoreInstruments().GetEntries())
        if (instrument->staveType.IsNotEmpty()) wanted.insert(instrument->staveType);
    CPPUNIT_ASSERT(!wanted.empty());
    VellomarComponentManager papers(ComponentKind::ManuscriptPaper);
    papers.Rescan();
    String faults;
    for (const ComponentName& name : papers.ListComponents()) {
        const std::unique_ptr<Score> paper = papers.LoadScore(name);
        if (!paper) continue;
        // What remains after erasing the paper's own types is missing: with A and B wanted and B
        // and C present, only A is reported.
        std::set<String> missing = wanted;
        for (const auto& type : paper->GetMusic().GetHouseStyle().StaveTypes())
            missing.erase(type->GetName());
        for (const String& type : missing)
            faults += name.name + u" stave type missing: " + type + u"\n";
    }
    CPPUNIT_ASSERT_MESSAGE(OsText(faults).Chars(), faults.IsEmpty());
}
