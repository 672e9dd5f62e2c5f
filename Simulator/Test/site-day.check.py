"""The files that site-day.keys leaves in the folder given: what was staked and measured is in both."""
import math
import pathlib
import sys

from readers import LandXml, read_dxf

# East, north, height
PLACES = {"crossing": (510, 335, 100), "its peg": (500 + 36.41 * 10 / 36.4, 300 + 36.41 * 35 / 36.4, 100)}
