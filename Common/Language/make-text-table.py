#!/usr/bin/env python3
"""Writes the system's texts and the list of those to load first as C++ source.

usage: make-text-table.py texts.tsv TextTable.cpp
"""
import pathlib
import sys

FIRST, LAST = 4000, 9687
# The list for preloading keeps its length, its ends and its two double entries: readers rely on its order.
PRELOAD_LENGTH = 3883
PRELOAD_BEGIN = [8377, 5643, 7543, 8242, 9332]
PRELOAD_END = [8124, 8125, 9685, 9686, 9687]
PRELOAD_TWICE = [6354, 6355]


def read_texts(path):
    texts = {}
    for line in path.read_text(encoding="utf-8").split("\n")[1:]:
        if line:
            token, _, text = line.split("\t")
            texts[int(token)] = text.replace("\\n", "\r\n")
    return texts


def literal(text):
    """A UTF-16 literal with its terminator; cut after each escape, so that no digit joins it."""
    out = ""
    for character in text:
        code = ord(character)
        if character in "\\\"":
            out += "\\" + character
        elif 32 <= code < 127:
            out += character
        elif character in "\r\n":
            out += "\\r" if character == "\r" else "\\n"
        else:
            out += f"\\u{code:04x}"
    return f'u"{out}\\0"'


def preload_list(texts):
    ends = set(PRELOAD_BEGIN + PRELOAD_END)
    shown = [token for token in sorted(texts) if token not in ends]
    others = [token for token in range(FIRST, LAST + 1) if token not in ends and token not in texts]
    length = PRELOAD_LENGTH - len(ends) - len(PRELOAD_TWICE)
    middle = shown + [token for token in PRELOAD_TWICE if token not in shown]
    middle += [token for token in others if token not in middle][:length - len(middle)]
    return PRELOAD_BEGIN + middle + PRELOAD_TWICE + PRELOAD_END


def main():
    texts = read_texts(pathlib.Path(sys.argv[1]))
    unknown = [token for token in texts if not FIRST <= token <= LAST]
    if unknown:
        sys.exit(f"texts outside the table: {unknown}")
    preload = preload_list(texts)
    assert len(preload) == PRELOAD_LENGTH

    out = ['// Made by make-text-table.py. Do not edit.', '#include "Common/Language/TextTable.h"', '',
           'const char16_t TEXT_TABLE[] =']
    out += ["    " + literal(texts.get(token, f"Text {token}")) for token in range(FIRST, LAST + 1)]
    out[-1] += ";"
    out += ["", "const unsigned short PRELOAD_TOKENS[] = {"]
    out += ["    " + " ".join(f"{token}," for token in preload[i:i + 16]) for i in range(0, len(preload), 16)]
    out += ["    0};"]
    target = pathlib.Path(sys.argv[2])
    target.parent.mkdir(parents=True, exist_ok=True)
    target.write_text("\n".join(out) + "\n", encoding="utf-8")


main()
