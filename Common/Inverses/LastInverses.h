#pragma once

#include "Common/Inverses/InverseRecords.h"
#include "Screenkit/Controls/List.h"
#include "Screenkit/Opener.h"

namespace COG {
// Each layout shows From, To and one of the others.
enum LIC_LastInverseColumns : short {
    LIC_FROM,
    LIC_TO,
    LIC_BEARING,
    LIC_HORIZ_DIST,
    LIC_DIFF_EASTING,
    LIC_DIFF_NORTHING,
    LIC_DIFF_HEIGHT,
    LIC_DATE,
    LIC_TIME
};

// Lists the inverses stored in the job, to view or delete one; CONT closes it with the one selected.
class LastInverseControllerC : public GUI::OpenerC<GUI::ControllerC> {
public:
    LastInverseControllerC();

    void SetTableConfig(LIC_LastInverseColumns column) { m_poList->SetConfig(column - LIC_BEARING); }

    // Without any valid value when the list is empty
    InverseT GetInverse() const;

private:
    class EntriesC;

    void AddList();
    void ShowKeys();
    void Resume() override;
    void OnF1Pressed() override { Close(EC_KEY_CONT); }
    void OnF3Pressed() override;
    void OnF4Pressed() override;

    GUI::ListDynCtrlC* m_poList = nullptr;
    EntriesC* m_poEntries = nullptr;
};
} // namespace COG
