"""Each record that serial-records.keys has sent says what the job beside the folder given has of that point."""
import math
import pathlib
import re
import sqlite3
import sys

folder = pathlib.Path(sys.argv[1])
records = (folder.parents[1] / "records.txt").read_text().splitlines()
job = sqlite3.connect(f"file:{folder.parent}/Job/Valley.job?mode=ro", uri=True)

# The known backsight R is not sent. Where a target of the resection stands the job has as its known point.
NO_PLACE = 50
MEASURED = """
  SELECT point.point_id, point.class, point.ord2, point.ord1, point.ord3, station.ord2, station.ord1
  FROM measurement JOIN technical_point point ON point.id = result_point_id
  JOIN instrument_setup setup ON setup.id = measurement.setup_id JOIN technical_point station ON station.id = station_id
  WHERE point.point_id <> 'R' ORDER BY measurement.id"""
KNOWN = f"SELECT ord2, ord1, ord3 FROM technical_point WHERE point_id = ? AND class <> {NO_PLACE}"

measured = job.execute(MEASURED).fetchall()
assert [point for point, *_ in measured] == ["P1", "A", "P2", "A", "E", "F"], measured
assert len(records) == len(measured), records
for record, (point, kind, *place, east, north) in zip(records, measured):
    words = {word: number for word, number in re.findall(r"(\d\d)\S{4}([+-]\w+) ", record)}
    sent = [int(words[word]) / 1000 for word in ("81", "82", "83")]
    assert words["11"].lstrip("+0") == point, record
    places = job.execute(KNOWN, [point]).fetchall() if kind == NO_PLACE else [place]
    assert places and all(math.dist(sent, each) < 0.001 for each in places), (record, places)
    if kind != NO_PLACE:
        azimuth = math.atan2(sent[0] - east, sent[1] - north) * 200 / math.pi
        assert abs(math.remainder(int(words["21"]) / 1e5 - azimuth, 400)) < 0.002, (record, azimuth)
