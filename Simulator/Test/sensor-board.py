from board_run import Run

with Run() as run:
    run.start_server("Instrument(50, 98, 40)")
    run.start_simulator()
    run.wait_for_shot("board-turned")
    run.board("wait('Aut.changeFace'), notify('CsvTriggerKeySubject', 1, 0)")
    run.wait_for_end()
    run.board("wait('Csv.shutDown 0')")
