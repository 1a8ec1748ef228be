/*
 * Lists a score's performance as text. PrintEvents loads the drum notes and a sound set, works out
 * the order of the played bars, renders them one after the other and only then walks through the
 * collected events, adding up their time and handing each to PrintMessage. The sound set goes into
 * the device types that the whole program shares, so it has to be there before the renderer is
 * made.
 */
#include "event_list.h"

#include "core/resources/res_id.h"
#include "core/resources/resource.h"
#include "core/resources/resource_number.h"
#include "core/settings/configuration_file.h"
#include "core/tree/tree_node.h"
#include "playback/libraries/library_playback.h"
#include "playback/playback_preferences.h"
#include "playback/render/midi_renderer.h"
#include "playback/states/traced_bars.h"
#include "score/bars/bar_position.h"
#include "score/music.h"
#include "score/playback/playback_data.h"
#include "sounds/drum_notes.h"
#include "sounds/midi_device_type.h"

#include <cstdio>
#include <filesystem>
#include <map>

namespace {

// Types that the table lacks print as "meta".
const char* NameOf(MetaType type) {
    static const std::map<MetaType, const char*> names{
        {MetaType::Text, "text"},
        {MetaType::TrackName, "track"},
        {MetaType::InstrumentName, "instrument"},
        {MetaType::Lyric, "lyric"},
        {MetaType::Marker, "marker"},
        {MetaType::CuePoint, "cue"},
        {MetaType::Tempo, "tempo"},
        {MetaType::TimeSignature, "time"},
        {MetaType::KeySignature, "key"},
        {MetaType::BarStart, "bar-start"},
        {MetaType::BarEnd, "bar-end"},
        {MetaType::TimeCode, "time-code"},
        {MetaType::Position, "position"},
        {MetaType::BarEndPosition, "end-position"},
    };
    const auto name = names.find(type);
    return name == names.end() ? "meta" : name->second;
}

// A channel message is packed with the status in its lowest byte: 0x643C90 prints as 90 3C 64.
// Program changes and channel pressure have one data byte, so their third is left out.
void PrintMessage(const MIDIEvent& event) {
    if (event.kind == EventKind::Channel) {
        const int status = event.message & 0xff;
        const bool hasOneByte =
            (status & 0xf0) == kProgramChange || (status & 0xf0) == kChannelPressure;
        std::printf("%02X %02X", status, event.message >> 8 & 0xff);
        if (!hasOneByte) std::printf(" %02X", event.message >> 16 & 0xff);
        return;
    }
    if (event.kind != EventKind::Meta) {
        std::printf("%02X", static_cast<int>(event.kind));
    } else if (event.metaType == MetaType::Tempo) {
        std::printf("tempo %lld", static_cast<long long>(event.GetValue()));
        return;
    } else {
        std::printf("%s", NameOf(event.metaType));
    }
    for (const uint8_t byte : event.data)
        std::printf(" %02X", byte);
}

// An empty name means the General MIDI set in the Sounds folder beside the program. If no tree
// comes back, no device type is added and the listing goes on without it.
void LoadSounds(const String& soundSet) {
    LoadDefaultDrumNotes(LoadTreeNodeResource(ResId(152_tree)).get());
    std::error_code error;
    const std::filesystem::path program = std::filesystem::read_symlink("/proc/self/exe", error);
    const std::string usual = (program.parent_path() / "Sounds/General MIDI.set").string();
    const String file = soundSet.IsEmpty() ? String::FromUtf8(usual.c_str()) : soundSet;
    if (const auto tree = ReadConfigurationFile(file))
        GetMIDIDeviceTypes().Add(std::make_unique<MIDIDeviceType>(*tree));
}

} // namespace

void PrintEvents(const Music& music, const String& soundSet) {
    LoadSounds(soundSet);
    const PerformanceOrder order(music, music.GetPlaybackData().options.GetPlayRepeats());
    TracedBars traces(music);
    traces.Update();
    const StaveOutputs outputs;
    MIDIRenderer renderer(music, outputs, MIDIRenderer::Purpose::Playing);
    const PlaybackPreferences preferences;
    const LibraryPlayback libraries(preferences);
    // Has to stay alive until the rendering is done, as the renderer gets only the bare pointer.
    const auto prepared = libraries.Prepare(music, outputs, order);
    renderer.SetLibraries(prepared.get());
    renderer.BeginRender(order.Entries());
    for (renderer.PrepareStart(0, kBarStart, traces); !renderer.IsAtEnd(); renderer.AdvanceEntry())
        renderer.AdvanceTime(renderer.RenderBar());

    double milliseconds = 0;
    double perTick = 0;
    int32_t tick = 0;
    for (const MIDIEvent& event : renderer.GetPending()) {
        // The time since the last event counts at the tempo before this one; a tempo event changes
        // perTick for those after it. A value of 500000 microseconds makes 500 ms a quarter, so an
        // event one quarter later shows 500.0 more. Until the first tempo the time stays at 0.
        milliseconds += (event.time - tick) * perTick;
        tick = event.time;
        if (event.metaType == MetaType::Tempo)
            perTick = static_cast<double>(event.GetValue()) / 1000 / kQuarterNote;
        std::printf("%d %.1f %d %d %d %d %d ", event.time, milliseconds, event.playedBar, event.bar,
                    event.position, event.staveIndex, event.port);
        PrintMessage(event);
        std::printf("\n");
    }
}
