#!/usr/bin/env python3
"""Writes the names of texts, messages, commands, controllers and lines into one header.

usage: make-ids.py HEADER TABLE.tsv ...

Of the applications' texts a header gets those of the application that it is named after: Texts10160.h.
A name is made of the text or class that the number stands for. Where several numbers would get the same name,
each has its number behind it: TXT::Distance_5123.
"""
import pathlib
import re
import sys

NAMESPACES = {"texts": "TXT", "application-texts": "TXT", "messages": "MSG", "commands": "CMD",
              "controllers": "CTR", "lines": "LIN"}
SYMBOLS = {"Δ": "Delta", "%": "Pct", "+": "Plus", "°": "Deg", "/": " ", "σ": "Sigma", "α": "Alpha", "β": "Beta"}


def rows(path):
    lines = path.read_text(encoding="utf-8").split("\n")
    columns = lines[0].split("\t")
    return [dict(zip(columns, line.split("\t"))) for line in lines[1:] if line]


def name_of(text):
    text = text.replace("\\n", " ")
    for symbol, word in SYMBOLS.items():
        text = text.replace(symbol, f" {word} ")
    name = ""
    for word in re.findall(r"[A-Za-z0-9]+", re.sub(r"%-?[0-9.]*l?[a-z]", " ", text)):
        if len(name) + len(word) > 40:
            break
        name += word[0].upper() + word[1:]
    return name if name and not name[0].isdigit() else "T" + name


def entries(table, row):
    """(namespace, wanted name, number) of a row"""
    if table == "texts":
        return "TXT", name_of(row["text"]), row["token"]
    if table == "application-texts":
        return f"TXT{row['application']}", name_of(row["text"]), row["token"]
    if table == "messages":
        return "MSG", name_of(row["text"]), row["number"]
    if table == "commands":
        label = row["class or function"] if row["class or function"] != "-" else row["menu text"]
        return "CMD", name_of(label.split("::")[-1]), row["command"]
    if table == "controllers":
        label = row["class"] if row["class"] != "-" else row["purpose"]
        return "CTR", name_of(label.split("::")[-1]), row["controller"]
    space = "LIN" if row["application"] == "0" else f"LIN{row['application']}"
    label = row["shows"] if row["shows"] != "-" else row["class"].split("::")[-1]
    return space, name_of(label), row["line"]


def main():
    target = pathlib.Path(sys.argv[1])
    spaces = {}
    for path in map(pathlib.Path, sys.argv[2:]):
        for row in rows(path):
            if path.stem == "application-texts" and target.stem != f"Texts{row['application']}":
                continue
            space, name, number = entries(path.stem, row)
            spaces.setdefault(space, {}).setdefault(name, set()).add(int(number))
    out = ["// Made by make-ids.py from the tables in Resources/Registry. Do not edit.", "#pragma once", ""]
    for space, names in sorted(spaces.items()):
        kind = "unsigned short" if space.startswith("TXT") else "unsigned long"
        out.append(f"namespace {space} {{")
        for name, numbers in sorted(names.items()):
            for number in sorted(numbers):
                suffix = f"_{number}" if len(numbers) > 1 else ""
                out.append(f"inline constexpr {kind} {name}{suffix} = {number};")
        out.append("}")
    target.parent.mkdir(parents=True, exist_ok=True)
    text = "\n".join(out) + "\n"
    # An unchanged header keeps its date, so that nothing is compiled again.
    if not target.exists() or target.read_text(encoding="utf-8") != text:
        target.write_text(text, encoding="utf-8")


main()
