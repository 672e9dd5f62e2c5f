// The road itself, as the first of the variants
#include "Appframe/Shell/ControllerFactory.h"
#include "Baselink/Properties.h"
#include "Baselink/SensorTypeProperties.h"
#include "Common/Veltrak/Design/RoadLoader.h"
#include "Common/Veltrak/Measuring/RoadModel.h"
#include "Common/Veltrak/Projects/JobConfig.h"
#include "Common/Veltrak/Setout/RoadMethods.h"
#include "Common/Veltrak/Settings/ConfigModels.h"
#include "Common/Veltrak/Shell/Configuration.h"
#include "Common/Veltrak/Shell/Texts.h"
#include "Common/Veltrak/Wizard/ObjectWizardModel.h"

namespace VK {
namespace {
class RoadConfigC : public ConfigI {
public:
    RoadConfigC() : ConfigI(CPI::HasProperty(CCF::PROP_ROAD_EDITION) ? T::Lines : T::Road, APPL_Road) {}

    const RCL::LoaderC& GetLoader() const override { return m_oLoader; }
    JobConfigI& GetJobConfig() override { return m_oJob; }
    SetoutMethodContainerC& GetSetoutMethodContainer() override { return m_oMethods; }
    bool IsStandardModeAvailable() const override { return true; }

    MenuConfigC GetConfigMenuConfig() const override { return {{CTL_RoadConfig, T::RoadSettings, APPL_Road}}; }

    MenuConfigC GetStakeMenuConfig() const override
    {
        return {{ST_StakeStringline, T::StringlineMethod, APPL_Road},
                {ST_StakeIndivStringline, T::IndivLineMethod, APPL_Road},
                {ST_StakeXSlope, T::XSlopeMethod, APPL_Road},
                {ST_StakeManualSlope, T::ManualSlopeMethod, APPL_Road},
                {ST_StakeSlope, T::SlopeMethod, APPL_Road},
                {ST_StakeCrown, T::CrownMethod, APPL_Road},
                {ST_StakeLayer, T::LayerMethod, APPL_Road}};
    }

    MenuConfigC GetCheckMenuConfig() const override
    {
        return {{ST_CheckStringline, T::StringlineMethod, APPL_Road},
                {ST_CheckIndivStringline, T::IndivLineMethod, APPL_Road},
                {ST_CheckXSlope, T::XSlopeMethod, APPL_Road},
                {ST_CheckManualSlope, T::ManualSlopeMethod, APPL_Road},
                {ST_CheckSlope, T::SlopeMethod, APPL_Road},
                {ST_CheckCrown, T::CrownMethod, APPL_Road},
                {ST_CheckLayer, T::LayerMethod, APPL_Road},
                {ST_CheckDtm, T::DtmMethod, APPL_Road}};
    }

    unsigned long GetActiveModelId(ActiveModelT which) const override
    {
        return which == ActiveModelT::Config ? MODEL_RoadConfig : MODEL_ObjectWizard;
    }

    std::unique_ptr<GUI::ControllerC> CreateMeasController() const override
    {
        return ABL::ControllerFactoryContainerC::CreateController(CTL_Measure);
    }

    std::unique_ptr<GUI::ControllerC> CreateDefineController() const override
    {
        return ABL::ControllerFactoryContainerC::CreateController(CTL_Define);
    }

private:
    RoadLoaderC m_oLoader;
    RoadJobConfigC m_oJob;
    RoadSetoutMethodContainerC m_oMethods;
};

ConfigFactoryC<RoadConfigC, APPL_Road> s_oConfig;
ModelFactoryC<RoadModelC, MODEL_Road> s_oRoadModel;
ModelFactoryC<ProjectConfigModelC, MODEL_ProjectConfig> s_oProjectSettings;
ModelFactoryC<RoadConfigModelC, MODEL_RoadConfig> s_oRoadSettings;
ModelFactoryC<ObjectWizardModelC, MODEL_ObjectWizard> s_oWizard;
} // namespace
} // namespace VK
