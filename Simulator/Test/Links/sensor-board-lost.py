from board_run import Run

INSTRUMENT = "Instrument(50, 100, 1000); answer('Aut.changeFace', 0)"  # its turn never ends

with Run() as run:
    run.start_simulator()
    run.wait_for_shot("lost-none")
    run.start_server(INSTRUMENT)
    run.wait_for_shot("lost-turning")
    run.board("wait('Aut.changeFace')")
    run.kill_server()
    run.wait_for_shot("lost-keys")
    run.start_server(INSTRUMENT)
    run.wait_for_end()
    heard = run.board("heard()")
    for setting in ("setStation 1000 2000 100 1.5", "setAtmCorr 0 950 25", "setDistPpm 0 28.9"):
        assert heard.index(setting) < heard.index("Tmc.startDist"), heard
