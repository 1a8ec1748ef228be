"""Readers of the resource sources: each yields (number, line, bytes) in the form the editor loads."""
import functools
import re
import struct
from pathlib import Path

from PIL import Image

ID_NONE = 0xFFFFFFFF  # the number of controls that nobody asks for, written "-"


class SourceError(Exception):
    """A fault in a resource file; the text says what is wrong and the line says where."""

    def __init__(self, line, text):
        super().__init__(text)
        self.line = line


def wide(text):
    return text.encode("utf-16-le") + b"\0\0"


ESCAPES = {"n": "\n", "t": "\t", "r": "\r", "s": " ", "~": "\u00a0", "\\": "\\", '"': '"'}


def unescape(text, line):
    def one(match):
        if match[1] not in ESCAPES:
            raise SourceError(line, f"unknown escape \\{match[1]}")
        return ESCAPES[match[1]]

    return re.sub(r"\\(.?)", one, text)


def content_lines(path):
    """The lines that are neither empty nor comments: (line number, indentation, text)."""
    for line, text in enumerate(path.read_text(encoding="utf-8").splitlines(), 1):
        if text.strip() and not text.lstrip().startswith("#"):
            yield line, len(text) - len(text.lstrip()), text.strip()


class Words:
    """The words of one script line, taken from the left; a quoted word may hold blanks."""

    WORD = re.compile(r'"(?:[^"\\]|\\.)*"|[^\s"]+')

    def __init__(self, line, text):
        self.line = line
        self.rest = self.WORD.findall(text)

    def peek(self, pattern):
        return bool(self.rest) and re.fullmatch(pattern, self.rest[0]) is not None

    def take(self, what):
        if not self.rest:
            raise SourceError(self.line, f"{what} is missing")
        return self.rest.pop(0)

    def number(self, what="a number"):
        word = self.take(what)
        if word == "-":
            return ID_NONE
        if not re.fullmatch(r"\d+|0x[0-9a-fA-F]+", word):
            raise SourceError(self.line, f"{what} expected, not {word}")
        return int(word, 0)

    def text(self, optional=False):
        if self.peek('".*"'):
            return unescape(self.rest.pop(0)[1:-1], self.line)
        if optional:
            return ""
        raise SourceError(self.line, "a text in quotes is missing")

    def pair(self, separator, what):
        match = re.fullmatch(rf"(-?\d+){separator}(-?\d+)", self.take(what))
        if not match:
            raise SourceError(self.line, f"{what} expected, as in 50{separator}14")
        return int(match[1]), int(match[2])


def blocks(path, keyword):
    """The script's blocks, each a line that starts with the keyword and the indented lines below it."""
    block = None
    for line, indent, text in content_lines(path):
        words = Words(line, text)
        if indent == 0:
            if words.take(keyword) != keyword:
                raise SourceError(line, f"a line at the margin starts with '{keyword}'")
            if block:
                yield block
            block = (words, [])
        elif not block:
            raise SourceError(line, f"'{keyword}' comes first")
        else:
            block[1].append((indent, words))
    if block:
        yield block


def texts(path):
    """(number, name, line, text) of each text; the name is empty where the code asks by number."""
    for line, indent, words in content_lines(path):
        match = re.fullmatch(r"(\d+)(?::([A-Z]\w*))?(?:\s+(.*))?", words)
        if not match or indent:
            raise SourceError(line, "a line is a number, as in 8085 or 8085:StopPlayback, and its text")
        yield int(match[1]), match[2] or "", line, unescape(match[3] or "", line)


def read_texts(path):
    for number, _, line, text in texts(path):
        yield number, line, wide(text)


# --- commands ---------------------------------------------------------------------------------

COMMANDS = Path(__file__).resolve().parent.parent / "src/commands"
FIRST_FREE_ID = 20000  # in menus, of commands without an id of their own; as in command_table.cpp


@functools.cache
def commands():
    """{name: (number, id in menus)}"""
    rows = re.findall(r"^COMMAND\((\w+), (\d+), (-?\d+),", (COMMANDS / "command_records.inc").read_text(), re.M)
    others = re.findall(r"^    (\w+) = (\d+)(),", (COMMANDS / "command.h").read_text(), re.M)
    found = {name: (int(number), int(id or -1)) for name, number, id in rows + others}
    return {name: (number, id if id >= 0 else FIRST_FREE_ID + number) for name, (number, id) in found.items()}


def take_command(words):
    """The number of a command and its id in menus. One of a family is its first one and a number: FirstLineStyle+7."""
    name, _, place = words.take("a command").partition("+")
    if name not in commands():
        raise SourceError(words.line, f"src/commands/command_records.inc has no command {name}")
    return tuple(value + int(place or 0) for value in commands()[name])


# --- menus ------------------------------------------------------------------------------------

MENU_POPUP, MENU_LAST, MENU_SEPARATOR, MENU_GREYED, MENU_CHECKED = 1, 2, 4, 8, 16


def menu_items(lines):
    """One level of a menu: each item as flags, command and text, a pop-up followed by its own level."""
    out = []
    while lines:
        indent, words = lines.pop(0)
        inner = []
        while lines and lines[0][0] > indent:
            inner.append(lines.pop(0))
        flags, command, text = 0, 0, ""
        kind = words.take("an item")
        if kind == "separator":
            flags = MENU_SEPARATOR
        elif kind == "popup":
            flags, text = MENU_POPUP, words.text()
        elif kind == "item":
            command = words.number() if words.peek(r"\d+") else take_command(words)[1]
            text = words.text()
        else:
            raise SourceError(words.line, f"'popup', 'item' or 'separator' expected, not {kind}")
        for option in words.rest:
            if option not in ("greyed", "checked"):
                raise SourceError(words.line, f"unknown option {option}")
            flags |= MENU_GREYED if option == "greyed" else MENU_CHECKED
        if inner and kind != "popup":
            raise SourceError(inner[0][1].line, "only a popup has items below it")
        if not lines:
            flags |= MENU_LAST
        out.append(struct.pack("<HI", flags, command) + wide(text) + (menu_items(inner) if kind == "popup" else b""))
    return b"".join(out) or struct.pack("<HI", MENU_LAST | MENU_SEPARATOR | MENU_GREYED, 0) + wide("")


def read_menus(path):
    for head, lines in blocks(path, "menu"):
        yield head.number("the menu's number"), head.line, menu_items(lines)


# --- accelerators -----------------------------------------------------------------------------

VIRTUAL_KEY = 1
MODIFIERS = {"shift": 4, "ctrl": 8, "alt": 16}
HOT_KEY_MODIFIERS = {"shift": 0x100, "ctrl": 0x200, "alt": 0x400}
KEYS = {
    "backspace": 8, "tab": 9, "enter": 13, "esc": 27, "space": 32, "pgup": 33, "pgdown": 34, "end": 35, "home": 36,
    "left": 37, "up": 38, "right": 39, "down": 40, "insert": 45, "delete": 46, "multiply": 106, "add": 107,
    "subtract": 109, "decimal": 110, "divide": 111, "equals": 187, "comma": 188, "minus": 189, "period": 190,
    "slash": 191, "numenter": 13,
    **{f"f{n}": 111 + n for n in range(1, 25)}, **{f"num{n}": 96 + n for n in range(10)},
}
# The other one of two keys with the same code: these beside the keypad, and Enter on it.
EXTENDED = 0x800
EXTENDED_KEYS = {
    "pgup", "pgdown", "end", "home", "left", "up", "right", "down", "insert", "delete", "divide", "numenter",
}


def take_key(words):
    """The modifiers, the name of the key, and its code."""
    *modifiers, key = words.take("a key").lower().split("+")
    code = KEYS.get(key) or (ord(key.upper()) if re.fullmatch("[a-z0-9]", key) else None)
    if code is None or not set(modifiers) <= set(MODIFIERS):
        raise SourceError(words.line, "a key is written as in ctrl+shift+s")
    return set(modifiers), key, code


def accelerator(words):
    modifiers, _, code = take_key(words)
    flags = VIRTUAL_KEY | sum(MODIFIERS[word] for word in modifiers)
    return struct.pack("<HHI", flags, code, words.number("the command"))


def read_accelerators(path):
    for head, lines in blocks(path, "accelerators"):
        yield head.number("the table's number"), head.line, b"".join(accelerator(words) for _, words in lines)


# --- sets of shortcuts ------------------------------------------------------------------------


def shortcuts(path):
    """{command: (its keys as KeyCode has them, the style that it stands for or "")}"""
    found, lines = {}, {}
    for line, _, text in content_lines(path):
        words = Words(line, text)
        modifiers, key, code = take_key(words)
        code |= sum(HOT_KEY_MODIFIERS[word] for word in modifiers) | (EXTENDED if key in EXTENDED_KEYS else 0)
        if code in lines:
            raise SourceError(line, f"the key is taken by line {lines[code]}")
        lines[code] = line
        number, _ = take_command(words)
        style = words.rest[0] if words.rest else ""
        found.setdefault(number, ([], style))[0].append(code)
    return dict(sorted(found.items()))


def read_shortcuts(path):
    """As the program stores the sets of its users, with numbers alone."""
    lines = ['Version "2"', "{"]
    for command, (keys, style) in shortcuts(path).items():
        lines += ["{", f'CommandID "{command}"']
        lines += ['CompulsoryStyle "True"', f'StyleId "{style}"'] if style else []
        lines += [*(f'HotKey "{key}"' for key in keys), 'Enabled "True"', "}"]
    yield numbered(path), 1, tree_data([*lines, "}"])


# --- dialogs ----------------------------------------------------------------------------------

CHILD_VISIBLE = 0x50000000
TAB_STOP, GROUP, DISABLED, VISIBLE = 0x10000, 0x20000, 0x08000000, 0x10000000
BORDER, V_SCROLL, H_SCROLL = 0x00800000, 0x00200000, 0x00100000
SUNKEN = 0x200  # an extended style

# kind: window class, style, extended style
CONTROLS = {
    "text": ("STATIC", 0, 0),
    "icon": ("STATIC", 0x3, 0),
    "picture": ("STATIC", 0xE, 0),
    "drawn": ("STATIC", 0x10D, 0),
    "frame": ("STATIC", 0x12, 0),
    "button": ("BUTTON", TAB_STOP, 0),
    "default": ("BUTTON", TAB_STOP | 0x1, 0),
    "checkbox": ("BUTTON", TAB_STOP | 0x3, 0),
    "tristate": ("BUTTON", TAB_STOP | 0x6, 0),
    "radio": ("BUTTON", 0x9, 0),
    "group": ("BUTTON", 0x7, 0),
    "drawnbutton": ("BUTTON", TAB_STOP | 0xB, 0),
    "edit": ("EDIT", TAB_STOP | 0x80, SUNKEN),
    "combo": ("COMBOBOX", TAB_STOP | V_SCROLL | 0x42, 0),
    "droplist": ("COMBOBOX", TAB_STOP | V_SCROLL | 0x3, 0),
    "list": ("LISTBOX", TAB_STOP | V_SCROLL | 0x101, SUNKEN),
    "scrollbar": ("ScrollBar", 0, 0),
    "table": ("SysListView32", TAB_STOP | 0x9, SUNKEN),
    "tabs": ("SysTabControl32", TAB_STOP, 0),
    "arrows": ("msctls_updown32", 0, 0),
    "slider": ("msctls_trackbar32", TAB_STOP, 0),
    "progress": ("msctls_progress32", 0, 0),
    "hotkey": ("msctls_hotkey32", TAB_STOP, SUNKEN),
    "richedit": ("RichEdit20W", TAB_STOP | V_SCROLL | 0x1004, SUNKEN),
    "separator": ("VlmSeparator", 0, 0),
}

# Options that mean the same for every kind, as (style to set, style to clear).
COMMON_OPTIONS = {
    "tab": (TAB_STOP, 0),
    "notab": (0, TAB_STOP),
    "group": (GROUP, 0),
    "disabled": (DISABLED, 0),
    "hidden": (0, VISIBLE),
    "border": (BORDER, 0),
    "scroll": (V_SCROLL, 0),
}
CLASS_OPTIONS = {
    "STATIC": {"centre": 0x1, "right": 0x2, "oneline": 0xC, "plain": 0x80, "notify": 0x100},
    "BUTTON": {"multiline": 0x2000, "left": 0x100, "right": 0x200, "pushlike": 0x1000},
    "EDIT": {"centre": 0x1, "right": 0x2, "multiline": 0x1004, "password": 0x20, "number": 0x2000, "readonly": 0x800},
    "COMBOBOX": {"sorted": 0x100, "drawn": 0x210},
    "LISTBOX": {"sorted": 0x2, "drawn": 0x50, "extended": 0x800, "multiple": 0x8},
    "ScrollBar": {"vertical": 0x1},
    "SysListView32": {"single": 0x4, "drawn": 0x400, "noheader": 0x4000},
    "msctls_updown32": {"horizontal": 0x40},
    "msctls_trackbar32": {"vertical": 0x2, "noticks": 0x10},
    "RichEdit20W": {"readonly": 0x800},
}

POPUP_CAPTION = 0x80C80000  # a popup with caption and system menu
DIALOG_FONT = 0x40
DIALOG_OPTIONS = {  # option: (style to set, style to clear, extended style)
    "child": (0x40000400, 0x80C80080, 0x10000),  # a page or panel inside another window
    "resizable": (0x00040000, 0x80, 0),
    "tool": (0, 0x80, 0x80),
    "visible": (VISIBLE, 0, 0),
    "topmost": (0, 0, 0x8),
}


def take_styles(words, known, style, extended):
    """Applies the options at a line's end; a style without a name is written as style=0x... or xstyle=0x..."""
    for option in words.rest:
        if match := re.fullmatch(r"(x?)style=(0x[0-9a-fA-F]+)", option):
            style |= 0 if match[1] else int(match[2], 0)
            extended |= int(match[2], 0) if match[1] else 0
        elif option in known:
            add, clear, add_extended = known[option]
            style = style & ~clear | add
            extended |= add_extended
        else:
            raise SourceError(words.line, f"unknown option {option}")
    return style, extended


def control(words):
    kind = words.take("a control")
    if kind == "control":
        class_name, style, extended = words.text(), 0, 0
    elif kind in CONTROLS:
        class_name, style, extended = CONTROLS[kind]
    else:
        raise SourceError(words.line, f"unknown control {kind}")
    number = words.number("the control's number")
    picture = int(words.take("a picture")[1:]) if words.peek(r"#\d+") else None
    title = struct.pack("<HH", 0xFFFF, picture) if picture is not None else wide(words.text(optional=True))
    x, y = words.pair(",", "a position")
    width, height = words.pair("x", "a size")
    known = {name: (*styles, 0) for name, styles in COMMON_OPTIONS.items()}
    known |= {name: (bits, 0, 0) for name, bits in CLASS_OPTIONS.get(class_name, {}).items()}
    # The tab key reaches a group of radio buttons at its first.
    if kind == "radio" and "group" in words.rest:
        style |= TAB_STOP
    style, extended = take_styles(words, known, style | CHILD_VISIBLE, extended)
    return struct.pack("<IIIhhhhI", 0, extended, style, x, y, width, height, number) + wide(class_name) + title + b"\0\0"


def check_radio_groups(controls):
    """Of the buttons from one control with the style GROUP to the next one is on: one alone would stay so."""
    group = []
    for words, is_radio, data in [*controls, (None, False, None)]:
        if data is None or struct.unpack_from("<III", data)[2] & GROUP:
            if len(group) == 1:
                raise SourceError(group[0].line, "a radio button alone in its group can't be switched off")
            group = []
        if is_radio:
            group.append(words)


def check_numbers(controls):
    """The code finds a control by its number."""
    lines = {}
    for words, _, data in controls:
        number = struct.unpack_from("<I", data, 20)[0]
        if number != ID_NONE and lines.setdefault(number, words.line) != words.line:
            raise SourceError(words.line, f"the number {number} is taken by line {lines[number]}")


def check_places(size, controls):
    """A dialog that gets another row has to grow. Fields with a list are as high as that opens."""
    field = 12
    for words, _, data in controls:
        x, y, width, height = struct.unpack_from("<hhhh", data, 12)
        end = x + width, y + (field if wide("COMBOBOX") in data else height)
        if end[0] > size[0] or end[1] > size[1]:
            raise SourceError(words.line, f"it reaches to {end[0]},{end[1]}, but its dialog has {size[0]}x{size[1]}")


def dialog(head, lines):
    """The platform's extended dialog template."""
    title = head.text(optional=True)
    width, height = head.pair("x", "the dialog's size")
    face, points = "Tahoma", 8
    if head.peek("font"):
        head.take("font")
        face, points = head.text(), head.number("the font's size")
    style, extended = take_styles(head, DIALOG_OPTIONS, POPUP_CAPTION | DIALOG_FONT | 0x80, 0)
    out = struct.pack("<HHIIIHhhhh", 1, 0xFFFF, 0, extended, style, len(lines), 0, 0, width, height)
    out += b"\0\0" + b"\0\0" + wide(title) + struct.pack("<HHBB", points, 400, 0, 1) + wide(face)
    controls = [(words, words.peek("radio"), control(words)) for _, words in lines]
    check_radio_groups(controls)
    check_numbers(controls)
    check_places((width, height), controls)
    for _, _, data in controls:
        out += b"\0" * (-len(out) % 4) + data
    return out


def read_dialogs(path):
    for head, lines in blocks(path, "dialog"):
        yield head.number("the dialog's number"), head.line, dialog(head, lines)


# --- files whose name begins with their number ------------------------------------------------


def numbered(path):
    match = re.match(r"(\d+)(?=[-@.])", path.name)
    if not match:
        raise SourceError(1, "the file's name begins with its number, as in 5003-background.png")
    return int(match[1])


def tree_data(lines):
    return b"\xff\xfe" + "".join(line + "\r\n" for line in lines).encode("utf-16-le")


def read_tree(path):
    """The format has no comments: those of the source, whole lines, stay here."""
    lines = path.read_text(encoding="utf-8").splitlines()
    yield numbered(path), 1, tree_data(line for line in lines if not line.startswith("#"))


def read_sound(path):
    yield numbered(path), 1, path.read_bytes()


PIXELS_PER_METRE = 3780  # on an ordinary screen


def open_picture(path):
    """With how many pixels it has for each that it takes on an ordinary screen, on a side."""
    image = Image.open(path)
    density = round(image.info.get("dpi", (96,))[0] / 96)
    if image.width % density or image.height % density:
        raise SourceError(1, f"the sides of a picture with {density} times the pixels are multiples of {density}")
    return image, density


def read_picture(path):
    """A device-independent bitmap without file header, of few colours with a table of them.

    Its density says how many pixels it has for each that it takes on an ordinary screen.
    """
    image, density = open_picture(path)
    image = image.convert("RGB")
    colours = sorted(colour for _, colour in image.getcolors(256) or ())
    if colours:
        numbers = {colour: number for number, colour in enumerate(colours)}
        pixels = Image.new("P", image.size)
        pixels.putdata([numbers[colour] for colour in image.getdata()])
    bits = 8 if colours else 24
    stride = (image.width * bits // 8 + 3) // 4 * 4
    rows = pixels.tobytes("raw", "P", stride, -1) if colours else image.tobytes("raw", "BGR", stride, -1)
    table = b"".join(bytes((blue, green, red, 0)) for red, green, blue in colours)
    per_metre = PIXELS_PER_METRE * density
    header = struct.pack("<IiiHHIIiiII", 40, *image.size, 1, bits, 0, len(rows), per_metre, per_metre, len(colours), 0)
    yield numbered(path), 1, header + table + rows


def read_cursor(path):
    """Hot spot, size and density, then BGRA rows from the top. An icon is a cursor without a hot spot.

    Hot spot and size count the pixels of an ordinary screen.
    """
    image, density = open_picture(path)
    size = (image.width // density, image.height // density)
    spot = re.search(r"@(\d+),(\d+)\.png$", path.name)
    if path.parent.name == "cursors" and not spot:
        raise SourceError(1, "a cursor's name ends with its hot spot, as in 2105-pencil@3,28.png")
    x, y = (int(spot[1]), int(spot[2])) if spot else (0, 0)
    yield numbered(path), 1, struct.pack("<HHHHI", x, y, *size, density) + image.convert("RGBA").tobytes("raw", "BGRA")
