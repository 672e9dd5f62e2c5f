#pragma once

#include "Appframe/Measuring/SurveyModel.h"
#include "Jobstore/Fwd.h"
#include "Screenkit/StandardDialog.h"
#include "Toolbox/Observer.h"

namespace ABL {
class PointCodeCtrlC;
}
namespace ODM {
class DbDatabaseC;
}

// The pages beside the measuring page of a setup by one backsight
namespace WBL {
class SetupModelC;

// Shows a point of the setup; the user may give it another code.
class PointInfoDialogC : public GUI::StandardDialogC {
public:
    // Puts the code of the page on a point of the job, in the caller's transaction. The attributes of a code that the
    // point has already stay
    bool StoreCode(const ODM::DbTechnicalPointRefC&, ODM::DbDatabaseC* job) const;

protected:
    enum LineT : long {
        LI_Id = 1,
        LI_Code,
        LI_Description,
        LI_East,
        LI_North,
        LI_Height,
        LI_InstrumentHeight,
        LI_Scale
    };

    explicit PointInfoDialogC(SetupModelC& model) : m_oModel(model) {}

    // The codes of that job are offered
    void AddCode(ODM::DbDatabaseC* job);
    void AddCoordinates(int eastTok, int northTok, int heightTok);

    // Unless the user has chosen one
    void ShowCodeOf(const ODM::DbTechnicalPointRefC&);
    void ShowPosition(const SDI::PositionC&);

    SetupModelC& m_oModel;

private:
    const UTL::RefPtrC<ABL::SurveyModelC> m_poCode{new ABL::SurveyModelC};
    ABL::PointCodeCtrlC* m_poCodeLine = nullptr;

    // What the point has; the line shows another when the user has chosen it
    StringC m_strShownCode;
};

// "Stn Info". A height that is typed in is in force at once
class StationCoordsDialogC : public PointInfoDialogC {
public:
    explicit StationCoordsDialogC(SetupModelC&);
    void RefreshControls() override;

private:
    void OnHeightTyped(unsigned short event, unsigned long line);

    OBS::MultipleObserverC m_oHeightObserver;
};

// "BS Info"; follows the model's backsight
class BacksightInfoDialogC : public PointInfoDialogC {
public:
    explicit BacksightInfoDialogC(SetupModelC&);
    void RefreshControls() override;

private:
    OBS::ObserverC m_oBacksightObserver;
};
} // namespace WBL
