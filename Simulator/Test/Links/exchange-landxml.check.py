"""The document that exchange-landxml.keys leaves in the folder given."""
import math
import pathlib
import sys

from readers import LandXml

document = LandXml(pathlib.Path(sys.argv[1]) / "Sample Site.xml")
assert document.value("/LandXML/@version") == "1.2"
assert document.value("//InstrumentSetup[Backsight/BacksightPoint/@pntRef = 'CP1']/@stationName") == "PILLAR"
assert document.recompute_targets(tolerance=0.004) == 2

tree = "//CgPoints[Feature[@code = 'pointCode']/Property[@label = 'codeDesc']/@value = 'Single tree']/CgPoint"
assert math.dist(document.place(tree), (1000, 2025, 100)) < 0.001, document.place(tree)
