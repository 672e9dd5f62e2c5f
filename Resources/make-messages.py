#!/usr/bin/env python3
"""Writes the framework's own messages into one header: all but those whose text is an application's.

usage: make-messages.py HEADER messages.tsv
"""
import pathlib
import sys

TYPES = {"error": 0, "warning": 1, "question": 2, "information": 3}


def main():
    target, table = map(pathlib.Path, sys.argv[1:])
    columns, *lines = table.read_text(encoding="utf-8").rstrip("\n").split("\n")
    rows = [dict(zip(columns.split("\t"), line.split("\t"))) for line in lines]
    is_own = lambda row: row["text token"] == "-" or row["application"] == "0"
    rows = sorted(filter(is_own, rows), key=lambda row: int(row["number"]))
    out = ["// Made by make-messages.py from the table in Resources/Registry. Do not edit.", "#pragma once", "",
           "namespace Registry {",
           "struct MessageT {", "    unsigned long number;", "    int type;", "    unsigned long answers;",
           "    const wchar_t* text;", "};", "", "// In the order of the numbers",
           "inline constexpr MessageT Messages[] = {"]
    for row in rows:
        text = row["text"].replace('"', '\\"')
        answers = 0 if row["answers"] == "keys" else row["answers"]  # the caller defines them
        out.append(f'    {{{row["number"]}, {TYPES[row["kind"]]}, {answers}, L"{text}"}},')
    out += ["};", "} // namespace Registry"]
    target.parent.mkdir(parents=True, exist_ok=True)
    target.write_text("\n".join(out) + "\n", encoding="utf-8")


main()
