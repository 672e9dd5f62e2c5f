#pragma once

#include "Common/Veltrak/Plot/PlotDrawCtrl.h"
#include "Common/Veltrak/Shell/LinesDialog.h"

// The pages of the measuring screen. A line's id is the number of its value. What the user types or chooses while a
// point is being measured is for the next one.
namespace VK {
class BaseMeasDialogC : public LinesDialogC {
public:
    // Lines that show no set-out value; a variant numbers its own from ID_Free on
    enum CtrlIdT : long {
        ID_PointId = 1000,
        ID_PoleHeight,
        ID_Delta1,
        ID_Delta2,
        ID_Delta3,
        ID_Delta4,
        ID_PlotLine,
        ID_Plot,
        ID_Free
    };

    explicit BaseMeasDialogC(PanelIdT);

    // While it is the page in front. False: the key is used up.
    virtual bool OnPageKey(wchar_t) { return true; }

protected:
    std::unique_ptr<GUI::BaseCtrlC> CreateCtrl(long id) override;

private:
    void TellOfChange(long id) override;

    OBS::MultipleObserverC m_oSettingsObserver{[this](unsigned short, unsigned long) { RefreshControls(); }};
};

// What is to be staked
class GeneralMeasDialogC : public BaseMeasDialogC {
public:
    GeneralMeasDialogC() : BaseMeasDialogC(PANEL_MeasGeneral) {}
    void RefreshControls() override;

protected:
    std::vector<long> GetCtrlIds() const override;
};

// How to get there. LEFT and RIGHT step the chainage.
class StakeMeasDialogC : public BaseMeasDialogC {
public:
    StakeMeasDialogC();
    void RefreshControls() override;
    bool OnPageKey(wchar_t key) override;

protected:
    std::vector<long> GetCtrlIds() const override;
    std::unique_ptr<GUI::BaseCtrlC> CreateCtrl(long id) override;
};

// The user's choice of lines, between those of the second line and of the second terrain model
class RoadInfoMeasDialogC : public BaseMeasDialogC {
public:
    RoadInfoMeasDialogC();

protected:
    std::vector<long> GetCtrlIds() const override;

private:
    OBS::ObserverC m_oMaskObserver{[this](unsigned short, unsigned long) { RefreshControls(); }};
};

// The arrow keys pan, ± and the point zoom, a tap centres.
class PlotMeasDialogC : public BaseMeasDialogC {
public:
    PlotMeasDialogC();
    void RefreshControls() override;
    bool OnPageKey(wchar_t key) override;
    void OnShow() override;
    bool OnMouseClick(bool inside, bool penDown, const GUI::PointT&) override;
    void Fit();

protected:
    std::vector<long> GetCtrlIds() const override { return {ID_PlotLine, ID_Plot}; }
    std::unique_ptr<GUI::BaseCtrlC> CreateCtrl(long id) override;
    virtual std::unique_ptr<PlotDrawCtrlC> CreatePlot() const { return std::make_unique<PlotDrawCtrlC>(); }

    // Above the plot
    virtual StringC GetLineText() const;

private:
    void CenterOnPole();

    PlotDrawCtrlC* m_poPlot = nullptr;
};

// The differences of the active method in one line of at most 34 characters
StringC GetPlotDeltaText();

// Its first part: the difference to the defined chainage, else the chainage
StringC GetPlotChainageText();

// A length as such a line has it, in metres or feet and without unit
StringC GetPlotValueText(const RCL::DoubleC& metres);
} // namespace VK
