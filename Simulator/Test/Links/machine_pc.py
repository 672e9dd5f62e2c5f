"""The machine PC of docs/machine-guidance.md, for the scripts machine-*.py."""
import peer

POINT, SETUP = "ddddwddd", "BBww" + "d" * 9
MESSAGES = {
    "TestMPC": (0x1101, ""), "CtrlMeas": (0x1102, POINT), "PrismSelection": (0x1103, "dddwddd"),
    "SlipfConfig": (0x1104, POINT), "SlipfConfigEnd": (0x1105, ""), "SlipfConfigStart": (0x1106, ""),

    "InitInfo": (0x1201, "wwdddd"), "InstrumentInfo": (0x1202, "dwsIIdwwBBBB" + "d" * 8 + "B"),
    "SetupResults": (0x1203, SETUP), "JobInfo": (0x1204, "BBsd"),
    "JobPart": (0x1205, "Hk"), "CnfSetPart": (0x1206, "Hk"), "TrfSetPart": (0x1207, "Hk"), "Ok": (0x1301, "a"),

    "TrackingStarted": (0x1401, ""), "TrackingStopped": (0x1402, ""), "TrackingData": (0x1403, "dddddd"),
    "MaxDist": (0x1404, ""), "CompUpdated": (0x1405, "dd"), "CompNotUpdated": (0x1406, ""),
    "InstrumentMessage": (0x1407, "BIw"), "PredictionSearch": (0x1408, ""), "QTKSearch": (0x1409, ""),
    "Zenscan": (0x140A, ""), "WrongPrism": (0x140B, ""), "PrismNotFound": (0x140C, ""), "PrismFound": (0x140D, ""),
    "Startup": (0x1411, ""), "Shutdown": (0x1412, ""), "NewSetup": (0x1413, SETUP),
    "TiepointResults": (0x1414, "Bwwdddd"), "CompUpdateTimeout": (0x1415, ""),

    "NotReady": (0x1501, "B"), "InstrumentError": (0x1502, ""), "StopRefused": (0x1503, ""),
    "CnfSetRefused": (0x1504, ""), "AutoConfigDisabled": (0x1505, ""), "TrackingNotStarted": (0x1506, ""),
    "CmdFailed": (0x1507, ""), "AlreadyRunning": (0x1509, ""), "ParameterInvalid": (0x150A, ""),
    "MessageUnknown": (0x150B, ""),

    "Test": (0x2101, ""), "InitInstrument": (0x2102, ""), "GetSetupResults": (0x2103, ""),
    "GetInstrumentInfo": (0x2104, ""), "SetConfiguration": (0x2105, "w"), "TrackingStart": (0x2106, ""),
    "TrackingStartAtPos": (0x2107, "ddd"), "TrackingStop": (0x2108, ""), "SearchManual": (0x2109, ""),
    "SearchManualInWin": (0x210A, "dddddd"), "TiepointCheck": (0x210B, ""), "SetTimeAndDate": (0x210D, "i"),
    "Start": (0x210E, ""), "Stop": (0x210F, ""), "GetJobInfo": (0x2110, "w"), "UploadJob": (0x2111, "sHHk"),
    "DownloadJob": (0x2112, "sH"), "ShutdownInstrument": (0x2113, ""), "UploadCnfSet": (0x2114, "HHk"),
    "DownloadCnfSet": (0x2115, "wH"), "UploadTrfSet": (0x2116, "HHk"), "DownloadTrfSet": (0x2117, "H"),

    "CtrlMeasResults": (0x2201, "ddwhdd"), "CtrlMeasOutOfTol": (0x2202, "d"), "SlipfConfigRes": (0x2203, "d"),
    "SlipfOutOfTol": (0x2204, ""), "MPCOk": (0x2301, "a"),
}


class MachinePc(peer.Peer):
    def __init__(self, line):
        super().__init__(line, MESSAGES, 10140)

    def command(self, name, *items):
        header, = self.expect("Ok", name, *items)
        assert header[3:6] == MESSAGES[name][0].to_bytes(2, "little") + bytes([self.number])

    def acknowledge(self, name):
        """Waits for that request; answers its items."""
        request = self.wait(name)
        self.answer(request, "MPCOk", request.header)
        return request.items
