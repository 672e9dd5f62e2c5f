"""What the contract fixes on the wire, written out without the IDL files: a server made from these shares their faults."""
import struct

OBJECTS = {key: f"IDL:CALDORA/SEN/{name}:1.0" for key, name in {
    "Icd": "IcdCaldoraC", "EdmLoader": "EdmLoaderInterfaceCaldoraC", "Edm": "EdmCaldoraC",
    "QrxEdm": "QRX/EdmCaldoraC", "PasswordSubject": "PasswordSubjectC", "Ang": "AngCaldoraC",
    "QrxAng": "QRX/AngCaldoraC", "AtaMeas": "AtaMeasureCaldoraC", "ZSMeas": "ZsMeasureCaldoraC",
    "AtaSensorAdjust": "SensorAdjustCaldoraC", "Ata": "AtaCaldoraC", "QrxAtaSensor": "QRX/AtaSensorCaldoraC",
    "QrxZSSensor": "QRX/ZSSensorCaldoraC", "QrxAta": "QRX/AtaCaldoraC", "TmcLightSubject": "LightSubjectC",
    "TmcFaceSubject": "FaceSubjectC", "TmcIncStateSubject": "InclienStateSubjectC", "TmcDistSubject": "DistSubjectC",
    "TmcMeasSubject": "MeasSubjectC", "TmcMeasStateSubject": "MeasStateSubjectC", "TmcAdjust": "TmcAdjustCaldoraC",
    "TmcDistance": "DistanceCaldoraC", "TmcConfig": "TmcConfigCaldoraC", "TmcMath": "TmcMathCaldoraC",
    "Tmc": "TmcCaldoraC", "TmcMeasFinishedSubject": "QRX/MeasFinishedSubjectC",
    "QrxTmcAdjust": "QRX/TmcAdjustCaldoraC", "QrxTmcDist": "QRX/DistanceCaldoraC",
    "QrxTmcConfig": "QRX/TmcConfigCaldoraC", "QrxTmc": "QRX/TmcCaldoraC", "Mot": "MotCaldoraC",
    "QrxMot": "QRX/MotCaldoraC", "AutCmdResultSubject": "AutCmdResultSubjectC", "AutEventSubject": "AutEventSubjectC",
    "Aut": "AutCaldoraC", "QrxAut": "QRX/AutCaldoraC", "Lob": "RemoteSensorLoaderCaldoraC",
    "CsvTriggerKeySubject": "TriggerKeySubjectC", "Csv": "CentralServicesCaldoraC", "Dbg": "DbgCaldoraC",
}.items()} | {"Echo": "IDL:Echo:1.0"}


def placed(ground, members):
    """Bytes with each "offset:code:value" at its place, on the given ones or on so many that are not zero."""
    data = bytearray(b"\xEE" * ground if isinstance(ground, int) else ground)
    for member in members.split():
        offset, code, value = member.split(":")
        struct.pack_into("<" + code, data, int(offset), float(value) if code in "df" else int(value, 0))
    return bytes(data)


def text(string):
    return struct.pack("<I", len(string) + 1) + string + b"\0"


OK = struct.pack("<i", 0)

MEASUREMENT = placed(192, """0:H:7  2:B:1 4:I:0x80000009 8:d:1.25 16:d:1.5 24:B:0 25:B:2 26:H:1
    28:H:3 32:d:0.001 40:d:0.002 48:B:1 49:B:0  50:B:1 56:d:1000 64:d:2000 72:d:300  80:f:1.75 84:f:0.5 88:H:4 90:H:5
    92:B:1 93:B:0 96:i:11 104:d:35 112:d:2.5 120:d:34 128:H:12 130:H:13 136:d:0.25  144:H:2 146:B:0
    147:B:1 152:d:0.1 160:d:0.2 168:d:0.3  176:d:0.003 184:d:2""")

# Begun 4 off: counted from the return code before it. From dHz on all is as above, 8 further.
MEASUREMENT_4_OFF = placed(16, "0:i:0 4:H:7 6:B:1 8:I:0x80000009") + MEASUREMENT[8:]

DISTANCE = placed(176, """0:d:1 8:d:2 16:d:3 24:I:4 32:d:5 40:d:6 48:d:7 56:I:8 60:I:1  64:d:9 72:d:10 80:d:11 88:d:12
    96:d:13 104:d:14 112:d:15 120:I:16 128:d:17 136:d:18 144:d:19 152:I:20 156:I:0  160:d:21 168:d:22""")
COORDINATE = placed(60, "0:d:31 8:d:32 16:d:33 24:I:34 32:d:35 40:d:36 48:d:37 56:I:38")
RAW_MEASURE = placed(100, """0:I:41 8:d:42 16:d:43 24:d:44 32:d:45 40:I:46  44:I:47 48:d:48 56:d:49 64:d:50 72:I:51
    76:I:52 80:d:53 88:d:54 96:I:55""")
QTK = placed(28, "0:d:61 8:d:62 16:d:63 24:I:64")

# The raw measurement begins 4 off here: no room is left between its flag and the first angle.
ALL_COORD = (struct.pack("<4i", 0, -1, -2, -3) + DISTANCE + COORDINATE + RAW_MEASURE[:4] + RAW_MEASURE[8:] + bytes(4) +
             QTK + bytes(4) + QTK)

DEVICE = placed(44, "0:I:4 4:B:1 5:B:0 6:B:1 8:I:21 12:I:22 16:d:0.78 24:d:0.66 32:I:23 36:I:24 40:I:25")
DRIFT = struct.pack("<3d", 1, 2, 3)  # Q, L, temperature
TRANSFER = struct.pack("<IH", 0x8000, 3) + b"\1\xFF\3" + bytes(10237)
