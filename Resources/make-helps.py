#!/usr/bin/env python3
"""Writes helps.tsv as the program reads it, one "title, tab, help" a line. Checks these and the helps among the texts:
what they name must be there, "{DIST}" marks each key but one with its place, "INFO (F4)", and a first sentence without
keys is left on every page.

usage: make-helps.py helps.tsv helps.txt
"""
import pathlib
import re
import sys

from registry import read_table, write_if_changed

# They are keys, but also what the keys are about.
THINGS = {"EDM", "QGL", "ZS"}


def get_keys(rows):
    """The labels of keys. They are named after what they say, or as a key."""
    return {row["text"] for row in rows if re.fullmatch(r"[A-Z][A-Z0-9+ -]{1,5}", row["text"])
            and (row["name"].endswith("Key") or row["name"] == re.sub(r"\W", "", row["text"]))} - THINGS


def check(place, text, known, keys):
    for label in re.findall(r"{(.*?)}", text):
        if label not in known or not re.fullmatch(r"[^a-z]{1,6}", label):
            sys.exit(f"{place}: no key says {label}")
    for word in re.findall(r"[A-Z0-9]{2,}[+-]?", re.sub(r"{.*?}|\w+ \(F\d\)", "", text)):
        if word in keys:
            sys.exit(f"{place}: {word} is a key, write {{{word}}}")
    if "{" in re.split(r"\. |\\n", text)[0]:
        sys.exit(f"{place}: the first sentence must hold without a key")


def main():
    table, target = map(pathlib.Path, sys.argv[1:])
    tables = {path.parent.name: read_table(path) for path in table.parent.rglob("texts.tsv")}
    known = {row["text"] for rows in tables.values() for row in rows}
    keys = get_keys(tables[table.parent.name])
    for name, rows in tables.items():
        for row in rows:
            if "Help" in row["name"]:
                check(f"{name} {row['name']}", row["text"], known, keys | get_keys(rows))

    lines = []
    for row in read_table(table):
        title, tab = ("" if row[column] == "-" else row[column] for column in ("title", "tab"))
        for part in (title, tab):
            start = part.removesuffix("*")
            if part and part not in known and (start == part or not any(text.startswith(start) for text in known)):
                sys.exit(f'{table}: no screen says "{part}"')
        check(f"{table}: {title}", row["help"], known, keys)
        lines.append(f"{title}\t{tab}\t{row['help']}")
    write_if_changed(target, lines)


main()
