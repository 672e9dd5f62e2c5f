import peer
from machine_pc import MachinePc
from peer import GON, near


def play(connect):
    pc = MachinePc(connect(1))
    pc.wait("Startup")
    setup = pc.wait("NewSetup").items
    assert setup[:4] == [2, 0, "PILLAR", "CP1"], setup
    near(setup[4:7] + setup[12:], [2000, 1000, 100, 1.5])
    assert pc.expect("SetupResults", "GetSetupResults") == setup
    assert pc.expect("InitInfo", "InitInstrument")[1:] == setup[2:3] + setup[4:8]

    # The backsight is the tie point.
    pc.acknowledge("TestMPC")
    pc.command("TiepointCheck")
    result = pc.wait("TiepointResults").items
    assert result[:3] == [1, "PILLAR", "CP1"], result
    near(result[3:], [0, 0.003, 0, 0])
    pc.wait("CompUpdated")

    # The telescope still points to it.
    pc.command("TrackingStart")
    events = [message.name for message in pc.until("PrismFound") if message.name != "InstrumentMessage"]
    assert events == ["QTKSearch", "TrackingStarted", "WrongPrism", "TrackingStopped", "Zenscan", "TrackingStarted",
                      "PrismFound"], events
    azimuth, v, *lengths = pc.wait("TrackingData").items
    near([azimuth / GON, v / GON] + lengths, [40.96655, 97.45488, 50.03998, 2030, 1040, 103.5])

    near(pc.wait("TrackingData", lambda *items: items[2] < 50.01).items[3:], [2031.98647, 1038.38378, 103.38451])

    events = [message.name for message in pc.until("MaxDist") if message.name not in ("InstrumentMessage", "TrackingData")]
    assert events == ["PredictionSearch", "TrackingStopped", "Zenscan", "TrackingStarted", "PrismFound", "MaxDist"], events

    # The user's question is still open.
    pc.wait("InstrumentMessage", lambda kind, number, text: (kind, number) == (2, 6503))
    pc.command("TrackingStop")
    pc.wait("TrackingStopped")
    pc.command("ShutdownInstrument")
    pc.wait("Shutdown")


peer.run(play)
