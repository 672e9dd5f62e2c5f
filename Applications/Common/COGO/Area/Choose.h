#pragma once

#include "Appframe/Measuring/PointId.h"
#include "Applications/Common/COGO/Area/AreaModel.h"
#include "Applications/Common/COGO/Screens/Function.h"

namespace COG {
// Where the area division begins: with an area of the job, or with a new one that is surveyed and then looked over.
class AreaDivChooseControllerC : public ScreenC {
public:
    AreaDivChooseControllerC();

private:
    FieldsT GetFields();
    std::unique_ptr<GUI::ComboLineCtrlC> MakeAreaLine();
    bool IsNewArea() const { return m_poModel->m_eChooseAreaMethod == AreaDivisionModelC::ChooseAreaMethodT::New; }

    void OnInitController() override;
    void OnControllerClosed(long code) override;
    void OnF1Pressed() override;
    void Resume() override;

    void TakeArea();
    void BeginNewArea();
    void OpenSurvey();
    void OpenAreaData();
    void OpenDivision();

    // False: the user has been told why it cannot be divided
    bool CheckParcel() const;

    const UTL::RefPtrC<AreaDivisionModelC> m_poModel = UTL::MakeRef<AreaDivisionModelC>();
    ABL::IdGeneratorC m_oAreaIds{ABL::IdGeneratorC::TC_Area, UTL::MakeRef<ABL::PointIdModelC>().Get()};
    FieldPageC* m_poPage;
    StringC m_strNewId;
    ParcelT m_oParcel;

    // The new area while its survey runs
    ODM::DbFeatureRefC m_oOpenArea;
};
} // namespace COG
