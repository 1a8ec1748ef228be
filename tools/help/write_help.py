#!/usr/bin/env python3
"""write_help.py OUTPUT: the help, page.html with the keys of all commands filled in, and plug-ins.html beside it with
all words of scripts.

The keys are those of the standard set of shortcuts, the names those that menus and tips show. script_words.txt has a
sentence for each word.
"""
import html
import re
import shutil
import sys
from pathlib import Path

from script_words import read_words

ROOT = Path(__file__).resolve().parents[2]
sys.path.append(str(ROOT / "tools"))
import resource_formats

KEYS = ROOT / "resources/shortcuts/132-standard.keys"
RECORDS = ROOT / "src/commands/command_records.inc"

# The categories of commands (src/commands/command_map.h) that stand together, in the order of the page.
GROUPS = {
    "Files and windows": "File Window Help",
    "Editing": "Edit Other",
    "View": "View MovingAround Zoom",
    "Notes": "Notes KeypadCommonNotes KeypadMoreNotes Tuplets",
    "Keypad": "Keypad",
    "Marks on notes": "KeypadBeams KeypadArticulations KeypadAccidentals Intervals",
    "Creating": "Create TextStyles LineStyles ClefStyles",
    "Selecting and moving": "Selecting MovingObjects",
    "Playing": "Play",
    "Layout": "Layout HouseStyle",
}
MODIFIERS = ((0x200, "Ctrl"), (0x400, "Alt"), (0x100, "Shift"))
EXTENDED = 0x800
NAMES = {
    0x08: "Backspace", 0x09: "Tab", 0x0D: "Enter", 0x1B: "Esc", 0x20: "Space", 0x21: "Page Up", 0x22: "Page Down",
    0x23: "End", 0x24: "Home", 0x25: "Left", 0x26: "Up", 0x27: "Right", 0x28: "Down", 0x2E: "Delete", 0x6A: "Num *",
    0x6B: "Num +", 0x6D: "Num -", 0x6E: "Num .", 0x6F: "Num /", 0xBB: "=", 0xBC: ",", 0xBD: "-", 0xBE: ".", 0xBF: "/",
}


def key_name(value):
    key = value & 0xFF
    if key == 0x0D and value & EXTENDED:
        name = "Num Enter"
    elif 0x60 <= key <= 0x69:
        name = f"Num {key - 0x60}"
    elif 0x70 <= key <= 0x7B:
        name = f"F{key - 0x6F}"
    else:
        name = NAMES.get(key) or chr(key)
    return "+".join([word for bit, word in MODIFIERS if value & bit] + [name])


def texts():
    found = {}
    for path in (ROOT / "resources/texts").glob("*.txt"):
        found.update({number: text for number, _, _, text in resource_formats.texts(path)})
    return found


def commands():
    """The name and category of each command, by its number."""
    names = texts()
    rows = re.findall(r"^COMMAND\(\w+, (\d+), -?\d+, (\d+)_text, (\w+),", RECORDS.read_text(), re.M)
    found = {int(number): (names[int(text)].rstrip("."), category) for number, text, category in rows}
    # The 0 of the numeric keypad stands with its other keys.
    return {number: (name, "Keypad" if name == "Keypad 0" else category) for number, (name, category) in found.items()}


def keys():
    return {number: found for number, (found, _) in resource_formats.shortcuts(KEYS).items()}


def tables():
    known, shortcuts = commands(), keys()
    # Styles of lines have their names in the menu alone.
    items = re.findall(r"item (.*)", (ROOT / "resources/menus/main.menu").read_text())
    lines = (resource_formats.Words(0, item) for item in items)
    menu = {resource_formats.take_command(words)[0]: words.text() for words in lines}
    for number in shortcuts:
        if number not in known:
            known[number] = (menu[number].replace("&", ""), "LineStyles")
    left_out = {number for number in shortcuts if all(known[number][1] not in each.split() for each in GROUPS.values())}
    if left_out:
        sys.exit(f"write_help: no group for the commands {sorted(left_out)}")
    for title, categories in GROUPS.items():
        rows = [(name, shortcuts[number]) for number, (name, category) in sorted(known.items())
                if category in categories.split() and shortcuts.get(number)]
        if not rows:
            continue
        yield f"<h3>{title}</h3>\n<table>"
        for name, values in rows:
            shown = ", ".join(f"<kbd>{html.escape(key_name(value))}</kbd>" for value in values)
            yield f"<tr><td>{html.escape(name)}</td><td>{shown}</td></tr>"
        yield "</table>"


# --- Plug-ins ---

HERE = Path(__file__).parent
EFFECTS = {"undo": "undo", "stays": "no undo", "forgets": "<b>empties the history</b>", None: ""}
SENTENCE = re.compile(r"(\w+)(\(.*?\))?: (.*?)(?: \[(undo|stays|forgets)\])?$")


def sentences():
    """{section: {word: (values that it takes, sentence, effect)}}"""
    found = {}
    for line in (HERE / "script_words.txt").read_text(encoding="utf-8").splitlines():
        if line.startswith("# "):
            words = found[line[2:]] = {}
        elif found and line:
            word, values, sentence, effect = SENTENCE.fullmatch(line).groups()
            words[word] = (values or "", sentence, effect)
    return found


def word_tables():
    known, told = read_words(), sentences()
    pairs = [{(title, word) for title, words in table.items() for word in words} for table in (known, told)]
    faults = [f"no sentence for {word} in '{title}'" for title, word in sorted(pairs[0] - pairs[1])]
    faults += [f"no word {word} for the sentence in '{title}'" for title, word in sorted(pairs[1] - pairs[0])]
    if faults:
        sys.exit("script_words.txt: " + "\n".join(faults))
    for title, words in known.items():
        yield f'<h3>{html.escape(title)}</h3>\n<table class="words">'
        for word, kinds in words.items():
            values, sentence, effect = told[title][word]
            use = ["set"] if "setter" in kinds else []
            use += filter(None, [EFFECTS[effect or ("undo" if use else None)]])
            yield (f"<tr><td><code>{word}{html.escape(values)}</code></td><td>{html.escape(sentence)}</td>"
                   f"<td>{', '.join(use)}</td></tr>")
        yield "</table>"


def examples():
    """The plug-ins that ship; examples.txt tells what each does."""
    rows = [line.split(": ", 1) for line in (HERE / "examples.txt").read_text(encoding="utf-8").splitlines()]
    shipped = {path.stem for path in (ROOT / "data/Plugins/Examples").glob("*.plg")}
    if {name for name, _ in rows} != shipped:
        sys.exit("examples.txt: its names are not those of data/Plugins/Examples")
    return "<ul>\n" + "\n".join(f"<li><b>{name}</b> {text}</li>" for name, text in rows) + "\n</ul>"


def constants():
    tree = (ROOT / "resources/trees/150-script-constants.tree").read_text(encoding="utf-8")
    return ", ".join(f"<code>{name}</code> {value}" for name, value in re.findall(r'^(\w+) "(\d+)"', tree, re.M)) + "."


def linked(page):
    """Its headings get names, and {contents} becomes links to them."""
    links = []

    def name_heading(found):
        title = found[1]
        name = re.sub(r"\W+", "-", title.lower())
        links.append(f'<a href="#{name}">{title}</a>')
        return f'<h2 id="{name}">{title}</h2>'

    page = re.sub(r"<h2>(.*?)</h2>", name_heading, page)
    return page.replace("{contents}", " &middot;\n".join(links))


def write_page(output, source, **filled):
    page = (HERE / source).read_text(encoding="utf-8")
    for name, text in filled.items():
        page = page.replace("{" + name + "}", text)
    output.write_text(linked(page), encoding="utf-8")


def main():
    if len(sys.argv) != 2:
        sys.exit(__doc__)
    output = Path(sys.argv[1])
    output.parent.mkdir(parents=True, exist_ok=True)
    write_page(output, "page.html", keys="\n".join(tables()))
    write_page(output.with_name("plug-ins.html"), "plug-ins.html", words="\n".join(word_tables()), examples=examples(),
               constants=constants())
    shutil.copyfile(HERE / "style.css", output.with_name("style.css"))


if __name__ == "__main__":
    main()
