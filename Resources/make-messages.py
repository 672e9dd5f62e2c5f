#!/usr/bin/env python3
"""Writes the framework's own messages, those without a text token, into one header.

usage: make-messages.py HEADER messages.tsv
"""
import pathlib
import sys

TYPES = {"error": 0, "warning": 1, "question": 2, "information": 3}


def main():
    target, table = map(pathlib.Path, sys.argv[1:])
    columns, *lines = table.read_text(encoding="utf-8").rstrip("\n").split("\n")
    rows = [dict(zip(columns.split("\t"), line.split("\t"))) for line in lines]
    rows = sorted((row for row in rows if row["text token"] == "-"), key=lambda row: int(row["number"]))
    out = ["// Made by make-messages.py from the table in Resources/Registry. Do not edit.", "#pragma once", "",
           "namespace Registry {",
           "struct MessageT {", "    unsigned long number;", "    int type;", "    unsigned long answers;",
           "    const wchar_t* text;", "};", "", "// In the order of the numbers",
           "inline constexpr MessageT Messages[] = {"]
    for row in rows:
        text = row["text"].replace('"', '\\"')
        out.append(f'    {{{row["number"]}, {TYPES[row["kind"]]}, {row["answers"]}, L"{text}"}},')
    out += ["};", "} // namespace Registry"]
    target.parent.mkdir(parents=True, exist_ok=True)
    target.write_text("\n".join(out) + "\n", encoding="utf-8")


main()
