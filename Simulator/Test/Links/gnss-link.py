import math

import peer
from gnss_rover import Partner
from peer import GON, near


def settings(rover):
    rover.command("SetOperationRange", 20, 45)
    assert rover.expect("OperationRange", "GetOperationRange") == [20, 45]
    rover.command("SetReflectorHeight", 2)
    rover.command("SetRefractiveCorr", 0, 6378000, 0.13)
    rover.command("SetSearchStrategy", 1)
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
    rover.answer(question, "GpsPosition", 1, 2030, 1040, 103.5)
    answer = participant.wait("GpsPosition")
    assert (answer.answers, answer.items) == (number, [1, 2030, 1040, 103.5]), answer
    participant.command("TestLink")


def wait_for(rover, east, north):
    """The measured position there, with its height, Hz, V and slope distance"""
    data = rover.wait("TrackingData", lambda time, e, n, *others: math.hypot(e - east, n - north) < 0.001).items
    return data[1:4] + data[8:]


def tracking(rover):
    rover.command("PositTelescope", 2030, 1040, 101.5)
    rover.wait("PositDone")
    rover.command("StartTracking", 0)
    events = [message.name for message in rover.until("MaxDist") if message.name != "InstrumentMessage"]
    assert events == ["QTKSearch", "TrackingStarted", "PrismFound", "MaxDist"], events
    near(wait_for(rover, 2030, 1040)[:3], [2030, 1040, 101.5])
    rover.expect("StateFailure", "PositTelescopeAngles", 0, 1)


def benching(rover):
    rover.command("SetBenchingHeight", 210)
    assert rover.wait("StationChanged").items == [0x20]
    near(wait_for(rover, 2030, 1040)[:3], [2030, 1040, 210])
    rover.command("SetOperationRange", 20, 100)  # lets the prism go on


def polar(station, azimuth, distance):
    return [station[0] + distance * math.sin(azimuth), station[1] + distance * math.cos(azimuth)]


STATION = [5000, 3000]


def resection(rover):
    """The station learns that it stands there, and that its azimuths are 100 gon larger than it believes."""
    for number, slope in enumerate([35, 60, 50.039984]):
        measured = rover.wait("TrackingData", lambda *data: abs(data[-1] - slope) < 0.001).items[8:]
        place = polar(STATION, measured[0] + 100 * GON, measured[2] * math.sin(measured[1]))
        rover.command("CalcResection", number == 0, *place, -9999, *measured)
        if number == 0:
            rover.answer(rover.wait("GetTargetAccuracy"), "TargetAccuracy", 0.01, 0.02)
        result, = rover.wait("ResectionResult").items
        assert result == (1 if number < 2 else 3), result
        if number == 2:
            near(wait_for(rover, *place)[:2], place)
            assert rover.expect("SetupResults", "GetSetupResults")[0] == 0x2222
        rover.command("SetOperationRange", 20, 101 + number)


def search(rover):
    """Two prisms are in sight; the rover's own is on the left."""
    rover.wait("PredictionSearch")
    place = polar(STATION, 60 * GON, 30)
    rover.answer(rover.wait("GetGpsPosition"), "GpsPosition", 1, *place, -9999)
    events = [message.name for message in rover.until("PrismFound") if message.name != "InstrumentMessage"]
    assert events == ["TrackingStopped", "Zenscan", "TrackingStarted", "PrismFound"], events
    wait_for(rover, *place)

    # The other one, by its window
    rover.command("SetSearchWindow", 9, 280 * GON, 100 * GON, 20 * GON, 20 * GON)
    rover.command("SearchPrism", 9)
    wait_for(rover, *polar(STATION, 280 * GON, 40))
    rover.command("SetOperationRange", 20, 104)
    rover.command("StopTracking")
    rover.wait("TrackingStopped")


def release(rover):
    """The station is free for the next one, which the rover begins with its first position."""
    own, rover.origin = rover.origin, 0
    rover.send("RoverStationChanged", 0)
    rover.origin = own
    assert rover.expect("SetupResults", "GetSetupResults")[0] == 0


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
    for step in (tracking, benching, resection, search, release):
        step(rover)
    fetch_log(rover)
    rover.command("Shutdown")
    rover.wait("ApplicationShutdown")


peer.run(play, ports=(1, 3))
