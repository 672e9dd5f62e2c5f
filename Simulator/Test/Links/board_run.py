"""Plays a key sequence with the sensor board chosen. A picture that the sequence takes is the sign for the next step."""
import os
import pathlib
import socket
import subprocess
import sys
import time

PATIENCE = 240  # seconds; only a failing test waits so long
SERVER = pathlib.Path(__file__).parents[3] / "Sensorik/Caldora/Test/board.py"


class Run:
    def __init__(self):
        # Bound, so that nobody else is given the numbers; server and simulator listen beside them.
        self.holders = [socket.socket(), socket.socket()]
        for holder in self.holders:
            holder.setsockopt(socket.SOL_SOCKET, socket.SO_REUSEADDR, 1)
            holder.bind(("127.0.0.1", 0))
        self.ports = [str(holder.getsockname()[1]) for holder in self.holders]
        self.server = self.simulator = None

    def __enter__(self):
        return self

    def __exit__(self, *_):
        for process in filter(None, (self.server, self.simulator)):
            process.kill()

    def start_simulator(self):
        settings = pathlib.Path(os.environ["XDG_CONFIG_HOME"], "korvel-vantaro", "wmx6271-simulator.ini")
        settings.parent.mkdir(parents=True)
        key = r"Software\Korvel Vantaro\WMX6271 Simulator"
        settings.write_text(f"[{key}\\Settings]\nSensorType=Caldora\n"
                            f"[{key}\\SensorBoard]\nPort={self.ports[0]}\nCallbackPort={self.ports[1]}\nTimeLimit=30000\n")
        self.simulator = subprocess.Popen(sys.argv[1:])

    def start_server(self, statement):
        self.server = subprocess.Popen([sys.executable, "-B", SERVER, *self.ports, statement], text=True,
                                       stdin=subprocess.PIPE, stdout=subprocess.PIPE)
        assert self.server.stdout.readline() == "ready\n"

    def kill_server(self):
        self.server.kill()
        self.server.wait()

    def board(self, expression):
        print(expression, file=self.server.stdin, flush=True)
        answer = self.server.stdout.readline()
        assert answer, f"{expression} has failed"
        return answer.strip()

    def wait_for_shot(self, name):
        shot = pathlib.Path(os.environ["XDG_DATA_HOME"], "korvel-vantaro/wmx6271-simulator/Screenshots", name + ".png")
        end = time.monotonic() + PATIENCE
        while not shot.exists():
            assert self.simulator.poll() is None and time.monotonic() < end, f"{name} is not reached"
            time.sleep(0.02)

    def wait_for_end(self):
        assert self.simulator.wait(PATIENCE) == 0
