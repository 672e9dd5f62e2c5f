import io
import pathlib
import sqlite3
import tempfile
import zipfile

import peer
from machine_pc import MachinePc


def download(pc, kind, *name):
    parts, data = pc.expect(kind + "Part", "Download" + kind, *name, 1)
    for part in range(2, parts + 1):
        assert len(data) == 498 * (part - 1)
        data += pc.expect(kind + "Part", "Download" + kind, *name, part)[1]
    assert parts == len(data) // 498 + 1
    return data


def upload(pc, kind, data, *name):
    size = 496 - len("".join(name))
    parts = [data[at:at + size] for at in range(0, len(data), size)]
    for number, part in enumerate(parts, 1):
        pc.command("Upload" + kind, *name, len(parts), number, part)


def renamed(job, name):
    with tempfile.TemporaryDirectory() as folder:
        file = pathlib.Path(folder, "fetched.job")
        file.write_bytes(job)
        database = sqlite3.connect(file)
        with database:
            database.execute("UPDATE job SET name = ?", [name])
        database.close()
        return file.read_bytes()


def play(connect):
    pc = MachinePc(connect(1))
    pc.acknowledge("TestMPC")

    found, in_use, file, _ = pc.expect("JobInfo", "GetJobInfo", "MA Meas")
    assert found and in_use
    pc.expect("CmdFailed", "DownloadJob", file + ".job", 1)
    found, in_use, file, _ = pc.expect("JobInfo", "GetJobInfo", "Sample Site")
    assert found and not in_use
    job = download(pc, "Job", file + ".job")
    assert zipfile.ZipFile(io.BytesIO(download(pc, "Job", file + ".zip"))).read(file + ".job") == job

    job, archive = renamed(job, "Next Section"), io.BytesIO()
    with zipfile.ZipFile(archive, "w", zipfile.ZIP_DEFLATED) as files:
        files.writestr("next.job", job)
    upload(pc, "Job", archive.getvalue(), "next.zip")
    assert download(pc, "Job", "next.job") == job
    upload(pc, "Job", job, "next.job")
    assert pc.expect("JobInfo", "GetJobInfo", "Next Section")[:3] == [1, 0, "next"]

    # A zip that leads out of the folder
    archive = io.BytesIO()
    with zipfile.ZipFile(archive, "w") as files:
        files.writestr("../out.job", "x")
    pc.expect("ParameterInvalid", "UploadJob", "out.zip", 1, 1, archive.getvalue())

    # The set comes back under another name.
    fetched = zipfile.ZipFile(io.BytesIO(download(pc, "CnfSet", pc.expect("InstrumentInfo", "GetInstrumentInfo")[7])))
    archive = io.BytesIO()
    with zipfile.ZipFile(archive, "w", zipfile.ZIP_DEFLATED) as files:
        for name in fetched.namelist():
            files.writestr("Paver" + name[-4:], fetched.read(name))
    upload(pc, "CnfSet", archive.getvalue())
    pc.command("SetConfiguration", "Paver")
    assert pc.expect("InstrumentInfo", "GetInstrumentInfo")[7] == "Paver"

    upload(pc, "TrfSet", download(pc, "TrfSet"))
    pc.command("Stop")
    pc.wait("Shutdown")


peer.run(play)
