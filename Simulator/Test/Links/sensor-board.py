from board_run import Run

INSTRUMENT = ("instrument = Instrument(50, 98, nan); "  # until the error has been read
              "on('Edm.readErrorChannel', lambda: setattr(instrument, 'slope', 40) or (0, 9))")

with Run() as run:
    run.start_server(INSTRUMENT)
    run.start_simulator()
    run.wait_for_shot("board-turned")
    run.board("wait('Ang.newSensorType 0')")  # the accuracy class of the simulator's instrument
    run.board("wait('Aut.changeFace'), notify('CsvTriggerKeySubject', 1, 0)")
    run.wait_for_end()
    run.board("wait('Csv.shutDown 0')")
