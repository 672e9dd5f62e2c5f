"""The tests' sensor board: board.py PORT CALLBACK_PORT [STATEMENT]

Each line on standard input is an expression in the functions below, and is answered with one line. Operations are named
"Key.operation"; records count as their plain values, one after the other. Unless told otherwise it answers zeros.
"""
import math
import os
import socket
import struct
import sys
import threading
import time

import giop
import layouts

PATIENCE = 90  # seconds; only a failing test waits so long
GON, nan = math.pi / 200, math.nan
OPERATIONS = giop.read_idl()

changed = threading.Condition()
requests, bodies, oneways, cookies, lines = [], {}, set(), {}, []
answers = {"Csv.getIDLVersion": lambda: (0, 4)}
objects = dict(layouts.OBJECTS)
talking = threading.Event()
talking.set()
forwarding = threading.Event()  # plain keys then lead on to those of a table
caller = threading.local()


def on(operation, function):
    """function(*values of the request) gives the values of the reply, or its bytes."""
    answers[operation] = function


def answer(operation, *values):
    on(operation, lambda *_: values)


def raw(operation, data, shifted=False):
    """The body begins on a multiple of 8, or 4 behind one."""
    on(operation, lambda *_: bytearray(data) if shifted else data)


def ends(operation, code, subject="AutCmdResultSubject"):
    """The end is told before the operation has answered."""
    on(operation, lambda *_: notify(subject, 0, code))


def heard():
    """The requests since the last time, but for the heartbeat."""
    with changed:
        text = ";".join(requests)
        requests.clear()
    return text


def wait(beginning):
    with changed:
        assert changed.wait_for(lambda: any(line.startswith(beginning) for line in requests), PATIENCE), requests


def hang_up():
    for line in lines:
        line.shutdown(socket.SHUT_RDWR)
    lines.clear()


def call(operation, body, key=b"Notify"):
    """A request to the instrument. Its result in hexadecimal, or the name of the exception."""
    if not hasattr(caller, "line"):
        caller.line = socket.create_connection(("127.0.0.1", int(sys.argv[2])), PATIENCE)
        caller.stream = caller.line.makefile("rb")
    request = giop.Writer(giop.REQUEST)
    request.values(["I", "I", "B", "octets", "string", "I"], [0, 1, 1, key.decode(), operation, 0])
    request.data += body
    caller.line.sendall(request.message())
    reply = giop.Reader(giop.receive(caller.stream) or b"")
    reply.contexts()
    _, failed = reply.values("II")
    return reply.text().split("/")[-1][:-4] if failed else format(int.from_bytes(reply.rest(), "little"), "x")


def notify(subject, event, value):
    if subject in cookies:
        call("notify", struct.pack("<IHxxI", cookies[subject], event, value))


def log(data, length=None, kind=1):
    length = len(data) if length is None else length
    return call("sendData", struct.pack("<BxxxI", kind, len(data)) + data + bytes(-len(data) % 4) + struct.pack("<I", length))


def later(seconds, function, *arguments):
    timer = threading.Timer(seconds, function, arguments)
    timer.daemon = True
    timer.start()


def reply_to(key, operation, request, two_way):
    """What the reply holds, and its values."""
    if operation == "_is_a":
        return ["B"], [request.text() == objects.get(key)]
    name, (takes, gives) = f"{key}.{operation}", OPERATIONS[objects[key]][operation]
    bodies[name] = request.rest()
    values = request.values(takes)
    assert not request.rest(), f"{name} has bytes left over"
    if operation == "attach":
        cookies[key] = values[0]
    if operation == "detach":
        cookies.pop(key, None)
    if not two_way:
        oneways.add(name)
    with changed:
        if operation != "getSensorActivityCounter":
            requests.append(" ".join([name, *(value if isinstance(value, str) else "%.17g" % value for value in values)]))
        changed.notify_all()
    return gives, answers.get(name, lambda *_: ())(*values) or ()


def serve(line):
    stream = line.makefile("rb")
    while (message := giop.receive(stream)) and message[7] == giop.REQUEST:
        talking.wait()
        request = giop.Reader(message)
        request.contexts()
        number, two_way, key, operation, _ = request.values(["I", "B", "octets", "string", "octets"])
        if forwarding.is_set() and not key.startswith("Table/"):
            line.sendall(giop.forward(number, objects.get(key), int(sys.argv[1]), f"Table/{key}".encode()))
            continue
        gives, values = reply_to(key.removeprefix("Table/"), operation, request, two_way)
        reply = giop.Writer(giop.REPLY)
        if isinstance(values, bytearray):
            reply.values(["I", "I", "octets"], [1, 0x7E57, "skip"])  # a context that nobody knows
        else:
            reply.number("I", 0)
        reply.values("II", [number, 0])
        if isinstance(values, (bytes, bytearray)):
            reply.data += values
        else:
            reply.values(gives, values)
        if two_way:
            line.sendall(reply.message())


def accept(listener):
    while True:
        lines.append(listener.accept()[0])
        lines[-1].setsockopt(socket.IPPROTO_TCP, socket.TCP_NODELAY, 1)
        threading.Thread(target=serve, args=(lines[-1],), daemon=True).start()


class Instrument:
    """A motorised instrument that looks at a prism. It knows of station, ppm and heights only what it is told."""

    def __init__(self, hz, v, slope):
        self.hz, self.v, self.slope = hz * GON, v * GON, slope
        self.station, self.ppm, self.height, self.offset = (0, 0, 0, 0), (0, 0, 0, 0), 0, 0
        self.handle, self.distance, self.angles = 1, None, False
        for operation in ("Mot.isMotorized", "AtaMeas.isSensorAvailable", "Ang.isSensorCalibrationCompleted",
                          "Tmc.getInclineState"):
            answer(operation, 1)
        answer("Tmc.getInclineResult", 1, 1e-5, 1e-5)
        for operation in ("Aut.fineAdjust", "Aut.search_QTK"):
            ends(operation, 0)
        on("TmcConfig.setStation", lambda *values: setattr(self, "station", values))
        on("TmcConfig.setDistPpm", lambda *values: setattr(self, "ppm", values))
        on("TmcConfig.setAtmCorr", self.take_weather)
        on("TmcConfig.getDistPpm", lambda: (0, *self.ppm))
        on("TmcConfig.setHeight", lambda value: setattr(self, "height", value))
        on("TmcConfig.setAngleHzOffset", lambda value: setattr(self, "offset", value))
        on("TmcConfig.getAngleHzOffset", lambda: (0, self.offset))
        on("Tmc.startAngle", lambda: setattr(self, "angles", True))
        on("Tmc.stopAngle", lambda: setattr(self, "angles", False))
        on("Tmc.startDist", lambda: later(0.1, self.take_distance))
        on("Tmc.stopDist", lambda clear: setattr(self, "distance", None if clear else self.distance))
        on("Tmc.getLastMeasHandle", lambda: (self.handle,))
        on("Tmc.getFace", lambda: (self.v > math.pi,))
        on("Tmc.getMeasurement", self.record)
        on("Tmc.MeasAngleOfAim", lambda: (0, *self.record()[4:6]))
        on("Aut.changeFace", lambda _: later(0.2, self.turn_over))
        threading.Thread(target=self.stream, daemon=True).start()

    def stream(self):
        while True:
            time.sleep(0.1)
            if self.angles:
                self.handle += 1
                notify("TmcMeasSubject", self.handle, 0)

    def take_weather(self, _wavelength, pressure, dry, _wet):
        self.ppm = (self.ppm[0], 283.04 - 0.29195 * pressure / (1 + dry / 273.16), *self.ppm[2:])

    def take_distance(self):
        self.distance = self.slope * (1 + self.ppm[1] * 1e-6)
        self.handle += 1
        notify("TmcDistSubject", self.handle, 0)

    def turn_over(self):
        self.hz, self.v = self.hz + math.pi, 2 * math.pi - self.v
        self.handle += 1
        notify("TmcFaceSubject", self.v > math.pi, 0)
        notify("AutCmdResultSubject", 0, 0)

    def record(self, *_):
        hz, slope, measured = (self.hz + self.offset) % (2 * math.pi), self.distance or 0, bool(self.distance)
        level, up = slope * math.sin(self.v), slope * math.cos(self.v)
        east, north, height, above = self.station
        return (0, 0, 1, 0, hz, self.v, 1, 0, self.v > math.pi, 1, 1e-5, 1e-5, 1, 0,
                measured, east + level * math.sin(hz), north + level * math.cos(hz), height + above + up - self.height,
                self.height, 0, 2, 1, measured, 0, 0, slope, up, abs(level), 0, 1, 0, 1, 1)


def main():
    exec("".join(sys.argv[3:]), globals())
    threading.Thread(target=accept, args=(socket.create_server(("127.0.0.1", int(sys.argv[1]))),), daemon=True).start()
    print("ready", flush=True)
    for line in sys.stdin:
        result = eval(line, globals())
        print("" if result is None else result, flush=True)
    os._exit(0)


if __name__ == "__main__":
    main()
