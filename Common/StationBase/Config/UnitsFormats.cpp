#include "Appframe/Settings/ConfigScreens.h"
#include "Appframe/Shell/CommandFactory.h"
#include "Appframe/Shell/ControllerFactory.h"
#include "Appframe/Shell/ExecuteTester.h"
#include "NimboCore/Settings/MeasurementConfig.h"
#include "Registry/Commands.h"
#include "Registry/Controllers.h"
#include "Registry/Texts.h"
#include "Toolbox/Log.h"

namespace WBL {
// Whether V is held, and which face is the first, belong to the measurement settings.
class WblUnitsFormatsControllerC : public ABL::UnitsFormatsControllerC {
public:
    bool LoadConfigData() override
    {
        if (!UnitsFormatsControllerC::LoadConfigData())
            return false;
        const auto settings = ReadSettings();
        GetModel()->m_lVAngleHold = settings.m_lVerticalAngleMode == 1;
        GetModel()->m_lFace1Definition = settings.m_bFaceDefinition;
        return true;
    }

    bool StoreConfigData() override
    {
        if (!UnitsFormatsControllerC::StoreConfigData())
            return false;
        auto settings = ReadSettings();
        settings.m_lVerticalAngleMode = GetModel()->m_lVAngleHold == 1;
        settings.m_bFaceDefinition = GetModel()->m_lFace1Definition == 1;
        return settings.activate(GetModel()->GetConfigSetProxy(), true) == CPI::RC_OK;
    }

private:
    NCF::MeasurementConfigC ReadSettings() const
    {
        NCF::MeasurementConfigC settings;
        UTL_VERIFY(settings.get(GetModel()->GetConfigSetProxy()) == CPI::RC_OK);
        return settings;
    }
};

namespace {
ABL::ControllerCommandFactoryC<WblUnitsFormatsControllerC, CMD::UnitsAndFormats, ABL::CT_Controller,
                               TXT::CONFUnitsFormats, TXT::UnitsFormats, 0, ABL::DefaultExecuteTesterC>
    s_oCommand;
ABL::ControllerFactoryC<WblUnitsFormatsControllerC, CTR::UnitsAndFormats> s_oController;
} // namespace
} // namespace WBL
