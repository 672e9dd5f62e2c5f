"""The rover of docs/gnss-link.md and the further participant, for the scripts gnss-link*.py."""
import select

import peer

ENH = "ddd"
MESSAGES = {
    # To the station
    "TestLink": (0x2101, ""), "Start": (0x2102, ""), "Stop": (0x2103, ""), "Shutdown": (0x2104, ""),
    "GetApplStatus": (0x2105, ""), "StartTracking": (0x2110, "B"), "StopTracking": (0x2111, ""),
    "GetSoftwareVersion": (0x2120, ""), "GetSetupResults": (0x2121, ""), "SetReflectorHeight": (0x2130, "d"),
    "GetReflectorHeight": (0x2131, ""), "SetOperationRange": (0x2132, "HH"), "GetOperationRange": (0x2133, ""),
    "SetBenchingHeight": (0x2140, "d"), "CalcResection": (0x2150, "B" + ENH + "ddd"), "PositTelescope": (0x2161, ENH),
    "PositTelescopeAngles": (0x2162, "dd"), "SearchPrism": (0x2163, "B"), "SetSearchWindow": (0x2164, "Bdddd"),
    "SetSearchStrategy": (0x2165, "B"), "GetSearchStrategy": (0x2166, ""), "SetAtmPpm": (0x2170, "d"),
    "GetAtmPpm": (0x2171, ""), "SetGeoPpm": (0x2172, "dddd"), "GetGeoPpm": (0x2173, ""),
    "SetRefractiveCorr": (0x2174, "Bdd"), "GetRefractiveCorr": (0x2175, ""), "GetAngles": (0x2180, ""),
    "GetBatteryCapacity": (0x2181, ""), "SetLowVisMode": (0x2184, "B"), "GetLowVisMode": (0x2185, ""),
    "GetReflector": (0x2186, ""), "SetReflector": (0x2187, "s"), "ClockSync": (0x2190, "d"),
    "SetLogging": (0x2191, "B"), "DownloadLogFile": (0x2192, "H"), "DeleteLogFile": (0x2193, ""),

    # Its answers
    "ApplStatus": (0x2205, "B"), "SoftwareVersion": (0x2220, "II"), "SetupResults": (0x2221, "HHs" + ENH + "ddff"),
    "ReflectorHeight": (0x2231, "d"), "OperationRange": (0x2233, "HH"), "SearchStrategy": (0x2265, "B"),
    "AtmPpm": (0x2271, "d"), "GeoPpm": (0x2273, "dddd"), "RefractiveCorr": (0x2275, "Bdd"), "Angles": (0x2280, "dd"),
    "LowVisMode": (0x2285, "B"), "Reflector": (0x2286, "sf"), "Clock": (0x2290, "dd"), "LogFile": (0x2292, "Hk"),
    "Ok": (0x2301, "a"),

    # Its events
    "ApplicationStartup": (0x2401, ""), "ApplicationShutdown": (0x2402, ""), "StationChanged": (0x2403, "H"),
    "TrackingData": (0x2410, "d" + ENH + "BffBddd"), "TrackingStarted": (0x2411, ""), "TrackingStopped": (0x2412, ""),
    "MinDist": (0x2413, ""), "MaxDist": (0x2414, ""), "ResectionResult": (0x2450, "B"),
    "PredictionSearch": (0x2461, ""), "QTKSearch": (0x2462, ""), "Zenscan": (0x2463, ""), "PrismFound": (0x2464, ""),
    "PrismNotFound": (0x2465, ""), "PositDone": (0x2468, ""), "SensorError": (0x2471, "HHI"),
    "InstrumentMessage": (0x2472, "dBIs"),

    # Its errors
    "CmdFailed": (0x2501, ""), "CmdNotPossible": (0x2502, ""), "AlreadyRunning": (0x2504, ""),
    "InstrumentError": (0x2506, ""), "StateFailure": (0x2507, "B"), "ParameterInvalid": (0x2508, ""),
    "MessageUnknown": (0x2509, ""),

    # To the rover, and its answers
    "GetGpsPosition": (0x1120, ""), "GetTargetAccuracy": (0x1135, ""), "SetResectionAngle": (0x1194, "d"),
    "GpsPosition": (0x1220, "B" + ENH), "TargetAccuracy": (0x1235, "dd"), "RoverOk": (0x1301, "a"),
    "RoverStationChanged": (0x1403, "H"),
}


class Partner(peer.Peer):
    """The rover, in bare frames, or with `origin` 1 the participant, in those of the remote-control link."""

    ROVER, PARTICIPANT = 2, 1

    def __init__(self, line, origin=ROVER):
        super().__init__(line, MESSAGES, 10142, origin == self.PARTICIPANT, origin)

    def command(self, name, *items):
        header, = self.expect("Ok", name, *items)
        assert header[3:] == MESSAGES[name][0].to_bytes(2, "little") + bytes([self.number, 0, self.origin])

    def begin(self):
        """Waits until the application runs: it hears its partners, and speaks only to those."""
        while not select.select([self.line], [], [], 0.5)[0]:
            self.send("TestLink")
        self.command("TestLink")
        self.kept.clear()

    def answer(self, request, name, *items):
        """To whom has asked: the station, or another one through it"""
        own, self.origin = self.origin, request.origin
        super().answer(request, name, *items)
        self.origin = own
