import os
import pathlib

import peer
from machine_pc import MachinePc
from peer import GON, near

# 12 m to the east, 1 gon below the horizon
PRISM = [2011.99852, 1000, 101.31151]


def play(connect):
    pc = MachinePc(connect(1))
    pc.wait("Startup")
    status, station, tie, *differences = pc.wait("TiepointResults").items
    assert (status, station, tie) == (1, "PILLAR", "CP1")
    near(differences, [0, 0.004, 0, 0])
    assert pc.next().name == "CompUpdated"

    pc.acknowledge("SlipfConfigStart")
    assert pc.expect("NotReady", "TrackingStart") == [3]
    assert [pc.acknowledge("SlipfConfig")[4] for _ in range(3)] == ["A1", "A2", "A3"]
    request = pc.wait("SlipfConfig")
    pc.answer(request, "SlipfConfigRes", 4.25)
    azimuth, v, slope, pole, name, *position = request.items
    near([azimuth / GON, v / GON, slope, pole] + position, [100, 101, 12, 0] + PRISM)
    assert [name] + [pc.acknowledge("SlipfConfig")[4] for _ in range(2)] == ["A4", ".B1", ".B2"]
    pc.acknowledge("SlipfConfigEnd")

    request = pc.wait("CtrlMeas")
    pc.answer(request, "CtrlMeasResults", -0.012, 0.004, request.items[4], 3, 125.4, 2.5)
    assert pc.wait("CtrlMeas").items[4] == "C2"
    assert pc.next().items[:2] == [2, 6502]
    pc.answer(pc.wait("CtrlMeas"), "CtrlMeasOutOfTol", 0.3)

    selected = pc.acknowledge("PrismSelection")
    assert selected[3] == "B2"
    near(selected[4:], PRISM)

    pc.acknowledge("TestMPC")
    pc.command("TiepointCheck")
    status, _, _, *differences = pc.wait("TiepointResults").items
    assert status == 2
    near(differences, [0, 0.03, 0, 0])
    pc.command("Stop")
    pc.wait("Shutdown")

    log = next(pathlib.Path(os.environ["XDG_DATA_HOME"]).rglob("DravikLog.txt")).read_text()
    for line in ("Send command MID_C_CtrlMeas (Point ID = C1 Az=1.5707", "SendSync: Timeout!", "Received response MID_A_MPCOk",
                 "Interpreting Command MID_C_TiepointCheck", "Send event MID_V_TiepointResults"):
        assert line in log, line


peer.run(play)
