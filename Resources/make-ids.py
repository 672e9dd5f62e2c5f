#!/usr/bin/env python3
"""Writes the names of one table of the registry into a header.

usage: make-ids.py TABLE.tsv HEADER

texts.tsv gives the namespace TXT, 10160/texts.tsv TXT10160; so for messages. The others are commands, controllers
and lines.
The framework's messages.tsv also gives MessageTable.h, their texts by number; commands.tsv gives CommandMenus.h.
"""
import pathlib
import re
import sys

from registry import read_table, write_if_changed

# Of each table: its namespace, the column of its numbers and their type
TABLES = {"texts": ("TXT", "token", "unsigned short"), "messages": ("MSG", "number", "unsigned long"),
          "commands": ("CMD", "command", "unsigned long"), "controllers": ("CTR", "controller", "unsigned long"),
          "lines": ("LIN", "line", "unsigned long")}
MESSAGE_TYPES = {"error": 0, "warning": 1, "question": 2, "information": 3}
NO_TOKEN = 0xFFFF
FIRST_SYSTEM_TOKEN = 4000
HEAD = ["// Made by make-ids.py from a table in Resources/Registry. Do not edit.", "#pragma once", ""]


def refuse_doubles(table, rows, column):
    seen = set()
    for row in rows:
        if row[column] in seen:
            sys.exit(f"{table}: the {column} {row[column]} is used twice")
        seen.add(row[column])


def refuse_foreign_tokens(table, rows):
    for row in rows:
        if int(row["token"]) >= FIRST_SYSTEM_TOKEN:
            sys.exit(f"{table}: the token {row['token']} is the system's, an application's are below {FIRST_SYSTEM_TOKEN}")


def refuse_unworded(table, rows):
    known = {row["token"] for row in read_table(table.with_name("texts.tsv"))}
    for row in rows:
        if row["kind"] not in MESSAGE_TYPES:
            sys.exit(f"{table}: {row['name']} is of the kind \"{row['kind']}\", which is none of {', '.join(MESSAGE_TYPES)}")
        for column in ("text token", "help token"):
            if row.get(column, "-") != "-" and row[column] not in known:
                sys.exit(f"{table}: {row['name']} has the {column} {row[column]}, which is not in texts.tsv")
        if row["text token"] == "-" and row.get("text", "-") == "-":
            sys.exit(f"{table}: {row['name']} has no text")


def check(table, rows):
    """The rows that the program asks for by name."""
    if table.stem == "messages":
        refuse_unworded(table, rows)
    else:
        refuse_doubles(table, rows, TABLES[table.stem][1])
    if table.stem == "texts" and table.parent.name.isdigit():
        refuse_foreign_tokens(table, rows)
    rows = [row for row in rows if row["name"] != "-"]
    for row in rows:
        if not re.fullmatch(r"[A-Za-z]\w*", row["name"], re.ASCII):
            sys.exit(f"{table}: \"{row['name']}\" is no name")
    refuse_doubles(table, rows, "name")
    return rows


def answers(row):
    return 0 if row["answers"] == "keys" else row["answers"]  # the caller defines the keys


def message_constant(application, row):
    text, help_text = (NO_TOKEN if row.get(column, "-") == "-" else row[column] for column in ("text token", "help token"))
    fields = [row["number"], MESSAGE_TYPES[row["kind"]], answers(row), application, text, help_text]
    return f"inline constexpr ABL::MessageIdT {row['name']}{{{', '.join(map(str, fields))}}};"


def message_table(rows):
    out = HEAD + ["namespace Registry {", "struct MessageT {", "    unsigned long number;", "    int type;",
                  "    unsigned long answers;", "    const wchar_t* text;", "};", "",
                  "// In the order of the numbers", "inline constexpr MessageT Messages[] = {"]
    for row in sorted(rows, key=lambda row: int(row["number"])):
        text = row["text"].replace('"', '\\"')
        out.append(f'    {{{row["number"]}, {MESSAGE_TYPES[row["kind"]]}, {answers(row)}, L"{text}"}},')
    return out + ["};", "} // namespace Registry"]


def command_menus(rows):
    out = HEAD + ["namespace Registry {", "enum class MenuT { Configure, Tool, Function, Status };",
                  "struct CommandMenuT {", "    unsigned long command;", "    MenuT menu;", "};", "",
                  "// In the order of the numbers", "inline constexpr CommandMenuT CommandMenus[] = {"]
    listed = sorted((int(row["command"]), row["menu"].title()) for row in rows if row["menu"] != "-")
    return out + [f"    {{{command}, MenuT::{menu}}}," for command, menu in listed] + ["};", "} // namespace Registry"]


def main():
    table, header = map(pathlib.Path, sys.argv[1:])
    application = table.parent.name if table.parent.name.isdigit() else ""
    space, column, kind = TABLES[table.stem]
    all_rows = read_table(table)
    rows = check(table, all_rows)
    head = HEAD
    if table.stem == "messages":
        head = HEAD + ['#include "Appframe/Shell/MessageId.h"', ""]
        worded = [row for row in all_rows if row.get("text", "-") != "-"]
        constants = [message_constant(application or 0, row) for row in rows if row not in worded]
        if not application:
            constants += ["enum MessageT : unsigned long {",
                          *(f"    {row['name']} = {row['number']}," for row in rows if row in worded), "};"]
            write_if_changed(header.with_name("MessageTable.h"), message_table(worded))
    else:
        constants = [f"inline constexpr {kind} {row['name']} = {row[column]};" for row in rows]
    write_if_changed(header, head + [f"namespace {space}{application} {{"] + constants + ["}"])
    if table.stem == "commands":
        write_if_changed(header.with_name("CommandMenus.h"), command_menus(rows))


main()
