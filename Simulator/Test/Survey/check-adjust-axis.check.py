"""The log file that check-adjust-axis.keys leaves in the folder given: the two adjustments that were accepted."""
import pathlib
import sys

log = (pathlib.Path(sys.argv[1]) / "Adjust.txt").read_text().splitlines()
assert [line for line in log if "Measurements" in line] == ["No Of Measurements = 2"] * 2, log
assert "Tilt Axis Std Dev = 0.0010 g" in log and "Compensator Length Old = 0.0000 g" in log, log
assert "Tilt Axis New = 0.0050 g" in log, log
assert not any("Hz Collimation" in line for line in log), log
