#!/usr/bin/env python3
"""Writes the texts of each application into a file of its own, one token=text a line.

usage: make-application-texts.py application-texts.tsv FOLDER
"""
import collections
import pathlib
import sys


def main():
    texts = collections.defaultdict(list)
    for line in pathlib.Path(sys.argv[1]).read_text(encoding="utf-8").split("\n")[1:]:
        if line:
            application, token, text, _ = line.split("\t")
            texts[application].append(f"{token}={text}\n")
    folder = pathlib.Path(sys.argv[2])
    folder.mkdir(parents=True, exist_ok=True)
    for application, lines in texts.items():
        (folder / f"{application}.txt").write_text("".join(lines), encoding="utf-8")


main()
