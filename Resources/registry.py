"""Reading the tables of the registry, and writing what is made of them."""
import sys


def read_table(path):
    """The rows, each by the column names of the first line."""
    head, *lines = path.read_text(encoding="utf-8").split("\n")
    columns = head.split("\t")
    rows = []
    for number, line in enumerate(lines, start=2):
        if not line:
            continue
        cells = line.split("\t")
        if len(cells) != len(columns):
            sys.exit(f"{path}:{number}: {len(cells)} columns instead of {len(columns)}")
        rows.append(dict(zip(columns, cells)))
    return rows


def write_if_changed(path, lines):
    """An unchanged file keeps its date, so that nothing is compiled again."""
    text = "".join(line + "\n" for line in lines)
    path.parent.mkdir(parents=True, exist_ok=True)
    if not path.exists() or path.read_text(encoding="utf-8") != text:
        path.write_text(text, encoding="utf-8")
