"""The log file that check-adjust-axis.keys leaves in the folder given: the two adjustments that were accepted."""
import pathlib
import sys

log = (pathlib.Path(sys.argv[1]) / "Adjust.txt").read_text().splitlines()
assert [line for line in log if "_NoOfMeasments" in line] == ["_NoOfMeasments = 2"] * 2, log
assert "_TiltAxisStdDev = 0.0010" in log and "_CompLengthOld = 0.0000" in log, log
assert not any("_HzCol" in line for line in log), log
