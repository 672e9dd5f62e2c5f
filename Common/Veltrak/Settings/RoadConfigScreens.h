#pragma once

#include "Common/Veltrak/Settings/ConfigPage.h"

namespace VK {

class GeneralPageDialogC : public ConfigPageC {
public:
    enum LineIdT : long {
        ID_Orientation = 1,
        ID_KnownPoint,
        ID_StakeMode,
        ID_Guidance,
        ID_OffsetRange,
        ID_UpdateAngle,
        ID_SlopeMethod,
        ID_SlopeExpand,
        ID_OffsetDirection
    };

    explicit GeneralPageDialogC(RoadConfigModelC& settings) : ConfigPageC(PANEL_ConfigGeneral), m_oSettings(settings) {}
    void UpdateData() override;

protected:
    std::vector<long> GetLineIds() const override;
    std::unique_ptr<L> CreateCtrl(long lineId) override;
    void FollowChoices() override;

    RoadConfigModelC& m_oSettings;
};

class CheckPageDialogC : public ConfigPageC {
public:
    enum LineIdT : long {
        ID_QualityCheck = 1,
        ID_ChainageLimit,
        ID_OffsetLimit,
        ID_PositionLimit,
        ID_UpperHeightLimit,
        ID_LowerHeightLimit,
        ID_Beep,
        ID_BeepDistance
    };

    explicit CheckPageDialogC(RoadConfigModelC& settings) : ConfigPageC(PANEL_ConfigCheck), m_oSettings(settings) {}

protected:
    std::vector<long> GetLineIds() const override;
    std::unique_ptr<L> CreateCtrl(long lineId) override;
    void FollowChoices() override;

    RoadConfigModelC& m_oSettings;
};

// The plot, and with EDIT the information page of each method of the variant
class InfoPageDialogC : public ConfigPageC {
public:
    enum LineIdT : long { ID_Method = 1, ID_Exaggeration, ID_PoleGraphic, ID_PlotType };

    explicit InfoPageDialogC(RoadConfigModelC& settings);

protected:
    std::vector<long> GetLineIds() const override;
    std::unique_ptr<L> CreateCtrl(long lineId) override;
    void OnChildFocusGot(long id) override;

    RoadConfigModelC& m_oSettings;

private:
    std::unique_ptr<L> MakeMethodLine();
    void EditInfoPage();
};

// The road settings. A variant gives the number of its model and makes its own pages.
class RoadConfigControllerC : public BaseConfigControllerC {
public:
    explicit RoadConfigControllerC(unsigned long modelId = MODEL_RoadConfig) : BaseConfigControllerC(modelId) {}

protected:
    RoadConfigModelC& GetRoadConfigModel() const { return *GetModelAs<RoadConfigModelC>(); }

    // PANEL_ConfigGeneral, PANEL_ConfigCheck or PANEL_ConfigInfo; null: none
    virtual std::unique_ptr<GUI::StandardDialogC> CreateDlg(long pageId);

    void OnInitController() override;
};
} // namespace VK
