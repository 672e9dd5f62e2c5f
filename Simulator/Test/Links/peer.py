"""What is joined to the instrument's ports while a key sequence plays: see docs/messages.md.

A script `name.py` beside `name.keys` ends with `peer.run(play)`. Its arguments are the simulator's command line.
"""
import binascii
import collections
import math
import os
import pathlib
import socket
import struct
import subprocess
import sys
import time

PATIENCE = 240  # seconds; only a failing test waits so long
GON = math.pi / 200

Message = collections.namedtuple("Message", "name number answers origin items header")


def crc(data):
    value = 0
    for byte in data:
        value ^= byte
        for _ in range(8):
            value = value >> 1 ^ (0xA001 if value & 1 else 0)
    return struct.pack("<H", value)


def link_crc(data):
    return struct.pack("<H", binascii.crc_hqx(data, 0xFFFF))


# A layout has a letter for each item: those of `struct` for numbers, s 8-bit text, w wide text, k block, a header.
def pack(layout, items):
    data = b""
    for kind, item in zip(layout, items, strict=True):
        if kind == "s":
            data += item.encode("latin-1") + b"\0"
        elif kind == "w":
            data += item.encode("utf-16-le") + b"\0\0"
        elif kind == "k":
            data += struct.pack("<H", len(item)) + item
        else:
            data += item if kind == "a" else struct.pack("<" + kind, item)
        data += b"\0" * (len(data) % 2)
    return data


def unpack(layout, data):
    items = []
    for kind in layout:
        if kind == "s":
            size = data.index(b"\0") + 1
            items.append(data[:size - 1].decode("latin-1"))
        elif kind == "w":
            size = next(at for at in range(0, len(data), 2) if data[at:at + 2] == b"\0\0") + 2
            items.append(data[:size - 2].decode("utf-16-le"))
        elif kind == "k":
            size = 2 + struct.unpack_from("<H", data)[0]
            items.append(data[2:size])
        elif kind == "a":
            size = 8
            items.append(data[:size])
        else:
            size = struct.calcsize("<" + kind)
            items.append(struct.unpack_from("<" + kind, data)[0])
        assert len(data) >= size + size % 2, "an item is cut off"
        data = data[size + size % 2:]
    assert not data, f"{data} is left over"
    return items


def near(values, expected, tolerance=1e-4):
    assert all(abs(a - b) <= tolerance for a, b in zip(values, expected, strict=True)), f"{values} is not {expected}"


class Peer:
    """One end of a port. `messages` is {name: (id, layout)}; `address` is the application that they go to."""

    def __init__(self, line, messages, address, in_link=True, origin=0):
        self.line, self.messages, self.address, self.in_link, self.origin = line, messages, address, in_link, origin
        self.names = {ident: name for name, (ident, _) in messages.items()}
        self.input = line.makefile("rb")
        self.number = 16
        self.kept = collections.deque()

    def send(self, name, *items, answers=0):
        ident, layout = self.messages[name]
        self.number = self.number + 1 if self.number < 255 else 16
        message = struct.pack("<BBBHBBB", 8, 0, 0x10, ident, self.number, answers, self.origin) + pack(layout, items)
        frame = b"AM" + struct.pack("<HH", self.address, len(message)) + message
        frame += crc(frame)
        body = struct.pack("<HH", 2, len(frame)) + frame
        self.line.sendall(b"\xB2" + body + link_crc(body) if self.in_link else frame)
        return self.number

    def answer(self, request, name, *items):
        self.send(name, *items, answers=request.number)

    def ask(self, name, *items):
        """The answer. What comes before it is kept for `next`."""
        number = self.send(name, *items)
        while (message := self._hear()).answers != number:
            self.kept.append(message)
        return message

    def expect(self, answer, name, *items):
        """The items of the answer, which must have that name."""
        message = self.ask(name, *items)
        assert message.name == answer, f"{name} is answered with {message}"
        return message.items

    def next(self):
        return self.kept.popleft() if self.kept else self._hear()

    def until(self, name, condition=lambda *items: True):
        """All messages up to and with that one."""
        heard, end = [self.next()], time.monotonic() + PATIENCE
        while heard[-1].name != name or not condition(*heard[-1].items):
            assert time.monotonic() < end, f"{name} does not come"
            heard.append(self.next())
        return heard

    def wait(self, name, condition=lambda *items: True):
        return self.until(name, condition)[-1]

    def _read(self, size):
        data = self.input.read(size)
        assert len(data) == size, "the instrument has gone"
        return data

    def _hear(self):
        if self.in_link:
            head = self._read(5)
            start, kind, size = struct.unpack("<BHH", head)
            frame = self._read(size)
            assert kind != 241, "the instrument has switched off"
            assert (start, kind, self._read(2)) == (0xB2, 2, link_crc(head[1:] + frame)), f"bad link frame {head + frame}"
        else:
            frame = self._read(6)
            frame += self._read(struct.unpack_from("<H", frame, 4)[0] + 2)
        size = struct.unpack_from("<H", frame, 4)[0]
        assert frame[:2] == b"AM" and frame[6 + size:] == crc(frame[:-2]), f"bad frame {frame}"
        length, zero, mark, ident, number, answers, origin = struct.unpack_from("<BBBHBBB", frame, 6)
        assert (length, zero, mark) == (8, 0, 0x10) and number >= 16, f"bad header {frame}"
        name = self.names[ident]
        message = Message(name, number, answers, origin, unpack(self.messages[name][1], frame[14:-2]), frame[6:14])
        print(name, str(message.items)[:200], flush=True)
        return message


def run(play, ports=(1,)):
    """Starts the simulator with these ports on the local host, and calls play(connect); connect(port) is a socket."""
    # Bound, so that nobody else is given the number; the simulator listens beside them.
    reserved = {port: socket.socket() for port in ports}
    for holder in reserved.values():
        holder.setsockopt(socket.SOL_SOCKET, socket.SO_REUSEADDR, 1)
        holder.bind(("127.0.0.1", 0))
    settings = pathlib.Path(os.environ["XDG_CONFIG_HOME"], "korvel-vantaro", "wmx6271-simulator.ini")
    settings.parent.mkdir(parents=True, exist_ok=True)
    with settings.open("x") as file:
        print(r"[Software\Korvel Vantaro\WMX6271 Simulator\Ports]", file=file)
        for port, holder in reserved.items():
            print(f"Port{port}=tcp:{holder.getsockname()[1]}", file=file)

    def connect(port):
        while True:
            try:
                return socket.create_connection(reserved[port].getsockname(), PATIENCE)
            except ConnectionRefusedError:
                assert simulator.poll() is None, "the simulator has ended"
                time.sleep(0.005)

    simulator = subprocess.Popen(sys.argv[1:])
    try:
        play(connect)
        sys.exit(simulator.wait(PATIENCE))
    finally:
        simulator.kill()
