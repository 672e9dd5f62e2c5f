"""Messages of GIOP 1.0, and the types and operations of the IDL files, for the tests' sensor board."""
import pathlib
import re
import struct

REQUEST, REPLY = 0, 1
CODES = {"double": "d", "float": "f", "long": "i", "unsigned long": "I", "short": "h", "unsigned short": "H",
         "char": "B", "boolean": "B"}


class Reader:
    def __init__(self, message):
        self.message, self.at, self.order = message, 12, "<" if message[6] & 1 else ">"

    def number(self, code):
        size = struct.calcsize(code)
        self.at += -self.at % size + size
        return struct.unpack_from(self.order + code, self.message, self.at - size)[0]

    def octets(self):
        count = self.number("I")
        self.at += count
        return self.message[self.at - count:self.at]

    def text(self):
        return self.octets()[:-1].decode("latin-1")

    def contexts(self):
        for _ in range(self.number("I")):
            self.number("I")
            self.octets()

    def rest(self):
        return self.message[self.at:]

    def values(self, leaves):
        """A sequence of octets counts as one value: its text."""
        return [self.text() if leaf == "string" else self.octets().decode("latin-1") if leaf == "octets"
                else self.number(leaf) for leaf in leaves]


class Writer:
    def __init__(self, kind):
        self.kind, self.data = kind, bytearray(12)

    def number(self, code, value):
        if code in "iI":
            code, value = "I", int(value) & 0xFFFFFFFF
        self.data += bytes(-len(self.data) % struct.calcsize(code)) + struct.pack("<" + code, value)

    def octets(self, data):
        self.number("I", len(data))
        self.data += data

    def values(self, leaves, values):
        """Those that are missing are 0 or empty."""
        assert len(values) <= len(leaves), f"{values} are too many"
        for leaf, value in zip(leaves, [*values, *[0] * len(leaves)]):
            if leaf in ("string", "octets"):
                self.octets((value or "").encode("latin-1") + b"\0" * (leaf == "string"))
            else:
                self.number(leaf, value)

    def message(self):
        return b"GIOP\1\0\1" + struct.pack("<BI", self.kind, len(self.data) - 12) + self.data[12:]


def forward(number, interface, port, key):
    """The reply that sends the caller on to another object of this computer."""
    place = struct.pack("<BBBxI10sHI", 1, 1, 0, 10, b"127.0.0.1", port, len(key)) + key
    reply = Writer(REPLY)
    reply.values(["I", "I", "I", "string", "I", "I"], [0, number, 3, interface, 1, 0])
    reply.octets(place)
    return reply.message()


def receive(stream):
    """The next message; nothing at the end of the stream."""
    head = stream.read(12)
    if len(head) < 12:
        return None
    assert head[:6] == b"GIOP\1\0", head
    return head + stream.read(struct.unpack_from("<I" if head[6] & 1 else ">I", head, 8)[0])


def read_idl():
    """{interface: {operation: (what the request holds, what the reply holds)}}, as lists of plain values."""
    folder = pathlib.Path(__file__).parent.parent / "Idl"
    types = {name: [code] for name, code in CODES.items()}
    types.update({"string": ["string"], "UNBOUND_BUFFER": ["octets"], "MotEnCoderT": ["i", "i"], "void": []})
    open_structs = []
    for line in (folder / "Types.idl").read_text().splitlines():
        if found := re.match(r"\s*struct (\w+)", line):
            open_structs.append(types.setdefault(found[1], []))
        elif open_structs and "}" in line:
            closed = open_structs.pop()
            if open_structs:
                open_structs[-1] += closed
        elif open_structs:
            kind, count = re.match(r"\s*([\w ]+)(?:<\d+>)? \w+(?:\[(\d+)\])?;", line).groups()
            open_structs[-1] += types[kind] * int(count or 1)

    interfaces, module = {}, ""
    parts = r"module (QRX)|// QRX|interface (\w+) \{(.*?)\};"
    for opened, name, body in re.findall(parts, (folder / "Interfaces.idl").read_text(), re.S):
        if not name:
            module = opened and "QRX/"
            continue
        operations = interfaces[f"IDL:CALDORA/SEN/{module}{name}:1.0"] = {}
        for result, operation, parameters in re.findall(r"^ +(?:oneway )?([\w ]+) (\w+)\((.*?)\);", body, re.S | re.M):
            request, reply = [], list(types[result])
            for way, kind in re.findall(r"\b(in|out|inout) (?:\w+::)?([\w ]+) \w+", parameters):
                request += types[kind] * (way != "out")
                reply += types[kind] * (way != "in")
            operations[operation] = request, reply
    return interfaces
