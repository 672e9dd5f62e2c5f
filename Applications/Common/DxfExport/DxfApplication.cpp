#include "Appframe/Shell/PlugIn.h"
#include "Applications/Common/DxfExport/DxfConfig.h"
#include "Baselink/Properties.h"
#include "Baselink/SensorTypeProperties.h"
#include "Common/Converters/BaseController.h"
#include "Registry/Messages14051.h"
#include "Registry/Texts14051.h"
#include "Screenkit/Units.h"

namespace EXP {
namespace {
namespace M = MSG14051;
namespace T = TXT14051;

class DxfControllerC : public BaseControllerC {
public:
    DxfControllerC()
        : BaseControllerC(
              {.run = {DXF_EXPORT, T::Title, T::Job, T::Progress, T::CardInUse, M::NotWritten, M::NoSpace, M::AskStop},
               .fileName = T::FileName,
               .askOverwrite = M::AskOverwrite,
               .exported = M::Exported,
               .extension = L"dxf",
               .showsCoordSystem = !CCF::HasProperty(CCF::PROP_NO_GNSS)})
    {
        m_poConfig->LoadConfigData();
    }

private:
    std::unique_ptr<GUI::ControllerC> CreateConfigController() override
    {
        return std::make_unique<DxfConfigControllerC>(*m_poConfig);
    }

    std::unique_ptr<BaseConverterC> CreateConverter(ODM::DbDatabaseC& job, RunC& run) override
    {
        return std::make_unique<DxfConverterC>(job, *m_poConfig, GUI::UnitDistanceC::ConvertToStd(1), run);
    }

    const UTL::RefPtrC<DxfConfigModelC> m_poConfig = UTL::MakeRef<DxfConfigModelC>();
};

ABL::PlugInC<BaseApplicationC<DxfControllerC, DXF_EXPORT, T::Caption>, DXF_EXPORT> s_oPlugIn(GetVersion());
} // namespace
} // namespace EXP

extern "C" unsigned long Start14051(int a, int b)
{
    return EXP::s_oPlugIn.Start(a, b);
}
