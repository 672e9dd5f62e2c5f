#!/usr/bin/env python3
"""Writes the texts of an application as the program reads them, one token=text a line.

usage: make-application-texts.py 10160/texts.tsv 10160.txt
"""
import pathlib
import sys

from registry import read_table, write_if_changed

table, target = map(pathlib.Path, sys.argv[1:])
write_if_changed(target, [f"{row['token']}={row['text']}" for row in read_table(table)])
