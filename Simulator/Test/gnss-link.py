import math

import peer
from gnss_rover import Partner
from peer import near


def settings(rover):
    rover.command("SetOperationRange", 20, 45)
    assert rover.expect("OperationRange", "GetOperationRange") == [20, 45]
    rover.command("SetReflectorHeight", 2)
    rover.command("SetRefractiveCorr", 0, 6378000, 0.13)
    rover.command("SetAtmPpm", 0)
    for name, *items in [("SetOperationRange", 45, 45), ("SetReflectorHeight", 10), ("SetReflectorHeight", math.nan),
                         ("SetReflector", "no such prism"), ("SetLowVisMode", 9)]:
        rover.expect("ParameterInvalid", name, *items)
    rover.expect("CmdNotPossible", "GetBatteryCapacity")
    near(rover.expect("SetupResults", "GetSetupResults")[3:8], [2000, 1000, 100, 0, 1.5])


def forwarding(rover, participant):
    """The participant asks the rover through the station, which both also ask for themselves."""
    number = participant.send("GetGpsPosition")
    question = rover.wait("GetGpsPosition")
    assert (question.number, question.origin) == (number, participant.origin), question
    rover.pass_on(question, "GpsPosition", 1, 2030, 1040, 103.5)
    answer = participant.wait("GpsPosition")
    assert (answer.answers, answer.items) == (number, [1, 2030, 1040, 103.5]), answer
    participant.command("TestLink")


def fetch_log(rover):
    rover.command("SetLogging", 0)
    count, log = rover.expect("LogFile", "DownloadLogFile", 1)
    for number in range(2, count + 1):
        log += rover.expect("LogFile", "DownloadLogFile", number)[1]
    lines = log.decode().splitlines()
    assert "Interpreting Command MID_WMX_C_SetLogging" in lines[0] + lines[-1], lines
    assert any(line.endswith("Response MID_WMX_D_OperationRange sent") for line in lines), lines
    rover.command("DeleteLogFile")
    rover.expect("InstrumentError", "DownloadLogFile", 1)


def play(connect):
    participant = Partner(connect(3), Partner.PARTICIPANT)
    participant.begin()
    rover = Partner(connect(1))
    rover.command("SetLogging", 1)
    settings(rover)
    forwarding(rover, participant)
    fetch_log(rover)
    rover.command("Shutdown")
    rover.wait("ApplicationShutdown")


peer.run(play, ports=(1, 3))
