"""The words of scripts, as the tables of the sources have them."""
import re
from pathlib import Path

ROOT = Path(__file__).resolve().parents[2]

# The sections of the help in their order: the functions, tables and classes that hold their words.
SECTIONS = {
    "The program: Vellomar": ("Getters", "ApplicationObject", "CallScoreMethod", "CallDialogMethod",
                              "CallFileMethod", "CallViewMethod", "ViewMethods", "CallWindowMethod"),
    "Colours of pitches, also of Vellomar": ("CallColourMethod",),
    "Files and folders": ("FileObject", "FolderObject", "GetTypeAttribute"),
    "Plugins, HouseStyles and ManuscriptPapers": ("PluginListObject", "PluginObject", "ComponentListObject",
                                                  "ComponentObject"),
    "Scores": ("score_names.MakeNames", "MakeViewerNames"),
    "What is selected: Selection": ("SelectionNames",),
    "Hit points of a video": ("HitPointListObject", "HitPointObject"),
    "All that follows": ("EditableNames",),
    "Staves and the system stave": ("StaveBaseNames",),
    "Staves alone": ("MakeStaveNames", "kMixerSettings"),
    "The system stave alone: SystemStaff": ("SystemStaveNames",),
    "Bars": ("BarNames",),
    "Everything that stands in a bar": ("ItemNames",),
    "NoteRest: chords and rests, and their notes": ("note_rest_names.MakeNames",),
    "Lines": ("LineNames",),
    "Tuplet": ("TupletNames",),
    "Text, SystemTextItem and LyricItem": ("Words",),
    "LyricItem alone": ("MakeLyricNames",),
    "SymbolItem and SystemSymbolItem": ("SymbolNames",),
    "TimeSignature": ("TimeSignatureNames",),
    "KeySignature": ("KeySignatureNames",),
    "SpecialBarline": ("BarlineNames",),
    "Clef": ("ClefNames",),
    "RehearsalMark": ("RehearsalMarkNames",),
    "GuitarFrame: chord diagrams": ("GuitarFrameNames",),
    "Arrays, hashes and data of a plug-in": ("TreeNodeExecutable",),
    "Everywhere": ("CallBuiltInMethod", "VellomarExecutable"),
}
LEFT_OUT = {"kStyleWords", "CallCommonMethod"}  # words inside a method; other spellings
SOURCES = ("scripting/names/[!k]*_names.cpp", "scripting/*.cpp", "app/scripting/*.cpp",
           "interpreter/built_in_methods.cpp", "interpreter/tree_node_executable.cpp",
           "interpreter/vellomar_executable.cpp")

# A class, table or function at the left edge.
HOLDER = re.compile(r"^(?:(?:class|struct) (\w+).*\{|constexpr \w+ (k\w+)\[\]|"
                    r"\w[\w:<>&*, ]*[ &*](?:(\w+)::)?(\w+)\()", re.M)
HANDLER = re.compile(r"\bbool (\w+)\(([^)]*)\)")
# {u"Word", {1, 2, Function}}   {u"Word", Function<...>}   {u"Word", [](const ScriptPlace& ...
ROW = re.compile(r'\{u"(\w+)",\s*(\{\s*\w+,\s*\w+,|-?\w+|\[\]\(([^)]*)\))')
COMPARISON = re.compile(r'\bname [!=]= u"(\w+)"')
LATER_ROW = re.compile(r'names\.(getter|setter)s\[u"(\w+)"_s\]')
SAME_ROWS = re.compile(r'for \(const WChar\* name : \{(.*?)\}\)\s*names\.(getter)s')


def kind_of(parameters):
    """What a handler does follows from what it is given."""
    if "Arguments" in parameters or "skRValueArray" in parameters:
        return "method"
    return "setter" if "const skRValue&" in parameters else "getter"


def rows(text, handlers):
    """(place, word, kind) of everything that a file answers."""
    for row in ROW.finditer(text):
        word, handler, parameters = row.groups()
        if handler.startswith("{"):
            yield row.start(), word, "method"
        elif parameters:
            yield row.start(), word, kind_of(parameters)
        elif handler.lstrip("-").isdigit():  # a range: it can be read and written
            yield from ((row.start(), word, kind) for kind in ("getter", "setter"))
        else:
            yield row.start(), word, handlers.get(handler, "getter")
    for row in COMPARISON.finditer(text):
        within = re.findall(r"\b(GetAttribute|SetAttribute|CallMethod|GetTypeAttribute)\(const String& name",
                            text[:row.start()])
        yield row.start(), row[1], {"SetAttribute": "setter", "CallMethod": "method"}.get(within[-1], "getter")
    for row in LATER_ROW.finditer(text):
        yield row.start(), row[2], row[1]
    for row in SAME_ROWS.finditer(text):
        yield from ((row.start(), word, row[2]) for word in re.findall(r'u"(\w+)"', row[1]))


def read_words():
    """{section: {word: set of "getter", "setter" and "method"}}"""
    paths = [path for pattern in SOURCES for path in sorted((ROOT / "src").glob(pattern))]
    texts = {path.stem: path.read_text(encoding="utf-8") for path in paths}
    additions = (ROOT / "src/scripting/names/bar_additions.h").read_text(encoding="utf-8")
    section_of = {holder: title for title, holders in SECTIONS.items() for holder in holders}
    found = {title: {} for title in SECTIONS}
    for name, text in texts.items():
        handlers = {function: kind_of(parameters) for function, parameters in HANDLER.findall(additions + text)}
        holders = [(each.start(), next(filter(None, each.groups()))) for each in HOLDER.finditer(text)]
        for place, word, kind in rows(text, handlers):
            holder = [each for start, each in holders if start <= place][-1]
            title = section_of.get(f"{name}.{holder}") or section_of.get(holder)
            if title:
                found[title].setdefault(word, set()).add(kind)
            elif holder not in LEFT_OUT:
                raise SystemExit(f"script_words: no section for {word} of {holder} in {name}.cpp")
    return found
