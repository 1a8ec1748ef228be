#!/usr/bin/env python3
"""encode_trees FOLDER: text files of trees below it that hold more than ASCII get the form in which
the editor writes them: UTF-16 with a byte-order mark. The sources stay in UTF-8."""
import sys
from pathlib import Path

KINDS = {".plg", ".set", ".vqr"}

for file in Path(sys.argv[1]).rglob("*"):
    if file.suffix not in KINDS:
        continue
    data = file.read_bytes()
    if not data.isascii() and not data.startswith(b"\xff\xfe"):
        file.write_bytes(b"\xff\xfe" + data.decode("utf-8").encode("utf-16-le"))
