#!/usr/bin/env python3
"""make_sound_sets [--check]: writes the sound sets that come with the editor, or tells whether they are up to date.

The sounds are those of General MIDI. Which of them suits an instrument is read from the instruments' data: run this after
a change there. The first set serves any device, the second the built-in player."""
import re
import sys
from pathlib import Path

ROOT = Path(__file__).resolve().parents[2]
INSTRUMENTS = ROOT / "resources/trees/142-instruments.tree"
SETS = {"General MIDI": ROOT / "resources/trees/151-general-midi.tree",
        "Sampler": ROOT / "data/Sounds/Sampler.set"}

FAMILIES = {
    "Piano": "Acoustic Grand Piano,Bright Acoustic Piano,Electric Grand Piano,Honky-tonk Piano,Electric Piano 1,"
             "Electric Piano 2,Harpsichord,Clavi",
    "Chromatic Percussion": "Celesta,Glockenspiel,Music Box,Vibraphone,Marimba,Xylophone,Tubular Bells,Dulcimer",
    "Organ": "Drawbar Organ,Percussive Organ,Rock Organ,Church Organ,Reed Organ,Accordion,Harmonica,Tango Accordion",
    "Guitar": "Acoustic Guitar (nylon),Acoustic Guitar (steel),Electric Guitar (jazz),Electric Guitar (clean),"
              "Electric Guitar (muted),Overdriven Guitar,Distortion Guitar,Guitar Harmonics",
    "Bass": "Acoustic Bass,Electric Bass (finger),Electric Bass (pick),Fretless Bass,Slap Bass 1,Slap Bass 2,"
            "Synth Bass 1,Synth Bass 2",
    "Strings": "Violin,Viola,Cello,Contrabass,Tremolo Strings,Pizzicato Strings,Orchestral Harp,Timpani",
    "Ensemble": "String Ensemble 1,String Ensemble 2,Synth Strings 1,Synth Strings 2,Choir Aahs,Voice Oohs,"
                "Synth Voice,Orchestra Hit",
    "Brass": "Trumpet,Trombone,Tuba,Muted Trumpet,French Horn,Brass Section,Synth Brass 1,Synth Brass 2",
    "Reed": "Soprano Sax,Alto Sax,Tenor Sax,Baritone Sax,Oboe,English Horn,Bassoon,Clarinet",
    "Pipe": "Piccolo,Flute,Recorder,Pan Flute,Blown Bottle,Shakuhachi,Whistle,Ocarina",
    "Synth Lead": "Lead 1 (square),Lead 2 (sawtooth),Lead 3 (calliope),Lead 4 (chiff),Lead 5 (charang),"
                  "Lead 6 (voice),Lead 7 (fifths),Lead 8 (bass + lead)",
    "Synth Pad": "Pad 1 (new age),Pad 2 (warm),Pad 3 (polysynth),Pad 4 (choir),Pad 5 (bowed),Pad 6 (metallic),"
                 "Pad 7 (halo),Pad 8 (sweep)",
    "Synth Effects": "FX 1 (rain),FX 2 (soundtrack),FX 3 (crystal),FX 4 (atmosphere),FX 5 (brightness),"
                     "FX 6 (goblins),FX 7 (echoes),FX 8 (sci-fi)",
    "Ethnic": "Sitar,Banjo,Shamisen,Koto,Kalimba,Bag Pipe,Fiddle,Shanai",
    "Percussive": "Tinkle Bell,Agogo,Steel Drums,Woodblock,Taiko Drum,Melodic Tom,Synth Drum,Reverse Cymbal",
    "Sound Effects": "Guitar Fret Noise,Breath Noise,Seashore,Bird Tweet,Telephone Ring,Helicopter,Applause,Gunshot",
}
# What else the instruments with a sound play in MIDI files.
RELATED = {
    "Acoustic Grand Piano": "Bright Acoustic Piano,Electric Grand Piano,Honky-tonk Piano",
    "Electric Piano 1": "Electric Piano 2",
    "Drawbar Organ": "Percussive Organ,Rock Organ",
    "Accordion": "Tango Accordion",
    "Electric Guitar (clean)": "Electric Guitar (jazz),Electric Guitar (muted),Overdriven Guitar,Distortion Guitar,"
                               "Guitar Harmonics",
    "Electric Bass (finger)": "Electric Bass (pick),Slap Bass 1,Slap Bass 2,Synth Bass 1,Synth Bass 2",
    "Viola": "String Ensemble 1,String Ensemble 2,Tremolo Strings,Pizzicato Strings",
    "Cello": "String Ensemble 1,String Ensemble 2,Tremolo Strings,Pizzicato Strings",
    "Contrabass": "Acoustic Bass,String Ensemble 1,String Ensemble 2,Tremolo Strings,Pizzicato Strings",
    "String Ensemble 1": "Tremolo Strings,Pizzicato Strings,String Ensemble 2,Synth Strings 1,Synth Strings 2",
    "Voice Oohs": "Synth Voice",
    "Trumpet": "Muted Trumpet",
    "Brass Section": "Synth Brass 1,Synth Brass 2",
    "Lead 2 (sawtooth)": ",".join([FAMILIES["Synth Lead"], FAMILIES["Synth Pad"], FAMILIES["Synth Effects"]]),
}
CONTROLLERS = {"Reverb": 91, "Pan": 10, "SustainPedal": 64, "SustainOn": 127, "SustainOff": 0}
KIT = 128  # index of the drum kit, behind the sounds
DRUM_CHANNEL = 1 << 9
MELODIC_CHANNELS = 0xFFFF - DRUM_CHANNEL


def node(label, value="", children=()):
    """The node as lines of a tree file. A child is a node too."""
    lines = [f"{label} \"{value}\"" if value != "" else label]
    return lines + (["{"] + [line for child in children for line in child] + ["}"] if children else [])


def entry(name, indexes):
    return node("", name, [node(str(index)) for index in indexes])


def best_sounds(instruments):
    """(name, indexes) for every instrument, its own sound first; drums have no program and take the kit."""
    names = [sound for family in FAMILIES.values() for sound in family.split(",")]
    for name, values in re.findall(r'^    Instrument "([^"]*)" \{(.*?)^    \}', instruments, re.M | re.S):
        program = re.search(r'\bProgram "(-?\d+)"', values)
        index = int(program[1]) if program else -1
        is_unnamed = name.startswith(" ")
        related = RELATED.get(names[index], "").split(",") if index >= 0 and not is_unnamed else []
        yield name, [KIT if index < 0 else index] + [names.index(each) for each in related if each and each != names[index]]


def sound_set(name, instruments, is_player):
    names = [sound for family in FAMILIES.values() for sound in family.split(",")]
    groups = [(family, range(8 * i, 8 * i + 8)) for i, family in enumerate(FAMILIES)] + [("Drum Kits", [KIT])]
    sounds = []
    for i, sound in enumerate(names):
        channels = [] if is_player else [node("ChannelMask", MELODIC_CHANNELS)]
        sounds.append(node(f"//{i + 1}", sound, channels))
    kit = node("0/1/1", "Standard Kit") if is_player else node("//1", "Standard Kit", [node("ChannelMask", DRUM_CHANNEL)])
    children = [
        node("FileVersion", 20002),
        node("MIDIDevice", name),
        node("Header", "", [
            node("DefaultDevice", str(not is_player)), node("ProgramsCountFrom0", "False"), node("Sensitivity", 5),
            node("SamplerSet", str(is_player)), node("AddOn", "False"), node("VellomarSoundsType", "None")]
             + ([node("SamplerReverbReductionPercent", 100)] if is_player else [])),
        node("Controllers", "", [node(label, value) for label, value in CONTROLLERS.items()]),
        node("Programs", "", sounds + [kit]),
        node("Groups", "", [entry(family, indexes) for family, indexes in groups]),
        node("BestSoundsForInstruments", "",
             [entry("Default", [0])] + [entry(who, indexes) for who, indexes in best_sounds(instruments)]),
    ]
    if is_player:
        children.append(node("SamplerInfo", "", [node("BankMap", "", [node("0", "0"), node("1", "128")])]))
    return "\n".join(node("SoundSet", "", children)) + "\n"


def main():
    instruments = INSTRUMENTS.read_text(encoding="utf-8")
    for name, path in SETS.items():
        text = sound_set(name, instruments, name == "Sampler")
        if sys.argv[1:] != ["--check"]:
            path.write_text(text, encoding="utf-8")
        elif path.read_text(encoding="utf-8") != text:
            sys.exit(f"{path} is out of date: run {Path(__file__).name}")


if __name__ == "__main__":
    main()
