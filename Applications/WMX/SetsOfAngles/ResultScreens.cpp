#include "Appframe/Map/MapDrawing.h"
#include "Applications/WMX/SetsOfAngles/Screens.h"
#include "Screenkit/TabbedController.h"

namespace SOA {
namespace {
enum LineIdT : long { ID_Targets = 1, ID_Sets, ID_Single, ID_Mean, ID_Place = ID_Single, ID_Affix };

// Pages of what the run gives, and its map
class MapViewControllerC : public GUI::TabbedControllerC {
protected:
    MapViewControllerC(SetsModelC& model, unsigned short title) : m_oModel(model)
    {
        SetTxtApplicationId(APPLICATION);
        SetTitleTok(title);
        SetFunctionKey(F1, {T::ContKey});
    }

    // It begins with the numbers of targets and sets in use.
    GUI::StandardDialogC& AddResultPage(QuantityT quantity, unsigned short tab, unsigned short help)
    {
        auto& page = *AddPage(std::make_unique<GUI::StandardDialogC>(APPLICATION), APPLICATION, tab);
        const auto& run = m_oModel.m_oRun;
        page.SetHelpTok(help);
        AddValue(page, ID_Targets, T::PointsUsed, L::IC_Integer, [=, &run] { return run.CountTargets(quantity); });
        AddValue(page, ID_Sets, T::SetsUsed, L::IC_Integer, [=, &run] { return run.CountSets(quantity); });
        page.InsertEmptyLine();
        return page;
    }

    void AddMapPage()
    {
        const auto draw = [this](ABL::MapDialogC& map) {
            map.SetHelpStr(Text(T::MapHelp));
            DrawTargets(map, m_oModel.m_oRun);
        };
        AddPage(std::make_unique<ABL::DrawingMapControllerC>(draw), APPLICATION, T::MapTab);
    }

    SetsModelC& m_oModel;
};

// The standard deviations of the angles (Q_Hz) or of the distances
class ResultControllerC : public MapViewControllerC {
    static constexpr long CTL_Sets = 1;

public:
    ResultControllerC(SetsModelC& model, QuantityT quantity)
        : MapViewControllerC(model, quantity == Q_Distance ? T::DistancesTitle : T::AnglesTitle),
          m_eQuantity(quantity),
          m_oResults(Reduce(model.m_oRun))
    {
        AddQuantity(quantity);
        if (quantity == Q_Hz)
            AddQuantity(Q_V);
        AddMapPage();
    }

private:
    void AddQuantity(QuantityT quantity)
    {
        constexpr struct {
            unsigned short tab, help, single, mean;
        } PAGES[] = {{T::HzTab, T::AnglesHelp, T::SigmaSingleAngle, T::SigmaMeanAngle},
                     {T::VTab, T::AnglesHelp, T::SigmaSingleAngle, T::SigmaMeanAngle},
                     {T::DistanceTab, T::DistancesHelp, T::SigmaSingleDist, T::SigmaMeanDist}};
        const auto& texts = PAGES[quantity];
        const auto kind = LineKindOf(quantity);
        auto& page = AddResultPage(quantity, texts.tab, texts.help);
        AddValue(page, ID_Single, texts.single, kind, [=, this] { return m_oResults.stdDev[quantity]; });
        AddValue(page, ID_Mean, texts.mean, kind, [=, this] { return m_oResults.stdDevOfMean[quantity]; });
        page.SetFunctionKey(F5, T::MoreKey,
                            [this] { GUI::Open(*this, CTL_Sets, MakeSetsView(m_oModel, m_eQuantity)); });
    }

    void OnControllerActivated() override
    {
        MapViewControllerC::OnControllerActivated();
        ShowNote(Text(T::StoreHint));
    }

    void OnActiveControllerClosed(long, long) override
    {
        m_oResults = Reduce(m_oModel.m_oRun);
        GetTabbedDialog()->RefreshControls();
    }

    bool Store()
    {
        const bool isStored =
            m_eQuantity == Q_Distance ? m_oModel.StoreResults({Q_Distance}) : m_oModel.StoreResults({Q_Hz, Q_V});
        if (isStored)
            m_oModel.m_eMenuItem = m_eQuantity == Q_Distance ? MI_Compute : MI_Distances;
        return isStored;
    }

    void OnF1Pressed() override { Store() && Close(EC_KEY_CONT); }
    bool ConfirmClose(bool byUser) override { return !byUser || !IsConfirmed(M::AskStore) || Store(); }

    const QuantityT m_eQuantity;
    ResultsT m_oResults;
};

class ComputePointsControllerC : public MapViewControllerC {
public:
    explicit ComputePointsControllerC(SetsModelC& model)
        : MapViewControllerC(model, T::ComputeTitle), m_oPage(AddResultPage(Q_Distance, T::GeneralTab, T::ComputeHelp))
    {
        constexpr unsigned short MAX_AFFIX = 4;
        AddChoice(m_oPage, ID_Place, TXT::PointID, &model.m_bIdPrefix, {{TXT::Prefix, true}, {TXT::Suffix, false}});
        AddLine(m_oPage, {.id = ID_Affix,
                          .label = TXT::PrefixSuffix,
                          .value = &model.m_strIdAffix,
                          .maxChars = MAX_AFFIX,
                          .emptyAllowed = true})
            ->GetStringInputCtrl()
            ->SetAllowedCharsDef(GUI::EditCtrlC::AC_PointId);
        m_oPage.SetInitialFocusCtrl(ID_Affix);
        AddMapPage();
    }

private:
    void OnF1Pressed() override
    {
        if (!m_oPage.TakeInput())
            return;
        if (m_oModel.m_strIdAffix.empty())
            ABL::ShowMessage(MSG::InputMissing, Text(TXT::PrefixSuffix));
        else if (m_oModel.ComputePoints())
            Close(EC_KEY_CONT);
    }

    GUI::StandardDialogC& m_oPage;
};
} // namespace

ControllerPtrT MakeAnglesScreen(SetsModelC& model)
{
    return std::make_unique<ResultControllerC>(model, Q_Hz);
}

ControllerPtrT MakeDistancesScreen(SetsModelC& model)
{
    return std::make_unique<ResultControllerC>(model, Q_Distance);
}

ControllerPtrT MakeComputeScreen(SetsModelC& model)
{
    return std::make_unique<ComputePointsControllerC>(model);
}
} // namespace SOA
