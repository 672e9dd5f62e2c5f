#!/usr/bin/env python3
"""Writes the pictures of bitmaps.txt as PNG files that are named after their numbers.

usage: make-bitmaps.py bitmaps.txt FOLDER
"""
import pathlib
import struct
import sys
import zlib

COLOURS = {".": (0, 0, 0, 0), "#": (16, 24, 32, 255), "w": (255, 255, 255, 255), "g": (152, 164, 174, 255),
           "r": (200, 48, 38, 255), "b": (52, 120, 176, 255), "n": (30, 123, 58, 255), "y": (250, 205, 60, 255),
           "o": (240, 150, 40, 255)}


def chunk(kind, data):
    return struct.pack(">I", len(data)) + kind + data + struct.pack(">I", zlib.crc32(kind + data))


def png(rows):
    pixels = b"".join(b"\0" + b"".join(bytes(COLOURS[pixel]) for pixel in row) for row in rows)
    header = struct.pack(">IIBBBBB", len(rows[0]), len(rows), 8, 6, 0, 0, 0)
    return b"\x89PNG\r\n\x1a\n" + chunk(b"IHDR", header) + chunk(b"IDAT", zlib.compress(pixels)) + chunk(b"IEND", b"")


def main():
    target = pathlib.Path(sys.argv[2])
    target.mkdir(parents=True, exist_ok=True)
    for block in pathlib.Path(sys.argv[1]).read_text(encoding="utf-8").split("\n\n"):
        title, *rows = block.strip("\n").split("\n")
        if not title or not title[0].isdigit():
            continue
        if len({len(row) for row in rows}) != 1:
            sys.exit(f"rows of different length: {title}")
        (target / f"{title.split()[0]}.png").write_bytes(png(rows))


main()
