#include "Applications/Common/DetermineCoordSys/Panels.h"
#include "Baselink/Properties.h"
#include "Baselink/SensorTypeProperties.h"

namespace DET {
namespace {
using GetT = PageC::GetT;
constexpr unsigned long SYSTEM_TEXTS = 0;

GetT Just(double value)
{
    return [value] { return value; };
}

// The parameters of the plane; while the accuracies are shown, these in their place
void AddPosition(PageC& page, const ResultT& result, const bool& showsAccuracies)
{
    const auto& position = result.system.position;
    const auto either = [&](std::size_t place, double value) -> GetT {
        return [&, place, value] { return showsAccuracies ? result.accuracies.position[place] : value; };
    };
    const auto showsValues = [&showsAccuracies] { return !showsAccuracies; };
    page.AddValue(TXT::ShiftDX, QuantityT::Shift, either(0, position.GetShiftDX()));
    page.AddValue(TXT::ShiftDY, QuantityT::Shift, either(1, position.GetShiftDY()));
    page.InsertEmptyLineHalf();
    page.AddValue(TXT::Rotation, QuantityT::Seconds, either(2, position.GetRotation()));
    page.AddScale(TXT::Scale, either(3, position.GetScale()));
    page.InsertEmptyLineHalf();
    page.AddValue(TXT::RotOrigX, QuantityT::Shift, Just(position.GetRotOrgX()), showsValues);
    page.AddValue(TXT::RotOrigY, QuantityT::Shift, Just(position.GetRotOrgY()), showsValues);
}

class PagesC : public GUI::TabbedControllerC {
protected:
    PagesC(ModelT& model, unsigned short title) : m_oModel(model)
    {
        SetTxtApplicationId(APPLICATION);
        SetTitleTok(title);
        SetFunctionKey(SHF6, TXT::QUIT, [this] { Close(EC_KEY_QUIT); });
    }

    PageC& NewPage(unsigned short tab, unsigned short help, unsigned long textsOfTab = APPLICATION)
    {
        return *AddPage(std::make_unique<PageC>(*m_oModel.config, help), textsOfTab, tab);
    }

    ModelT& m_oModel;
};

// The determined parameters, or their accuracies
class ResultPanelControllerC : public PagesC {
public:
    explicit ResultPanelControllerC(ModelT& model) : PagesC(model, T::ResultTitle), m_oResult(model.result)
    {
        SetFunctionKey(F1, TXT::CONT, [this] { Close(EC_KEY_CONT); });
        if (m_oResult.system.kind == CLASSIC_3D) {
            AddClassicPage();
            AddOriginPage();
        } else {
            m_poScalePage = &NewPage(TXT::Position, T::PositionHelp, SYSTEM_TEXTS);
            AddPosition(*m_poScalePage, m_oResult, m_bAccuracies);
            AddHeightPage();
        }
    }

private:
    GetT Either(double value, double accuracy) const
    {
        return [=, this] { return m_bAccuracies ? accuracy : value; };
    }

    void AddClassicPage()
    {
        auto& page = *(m_poScalePage = &NewPage(TXT::Parameters, T::ClassicHelp, SYSTEM_TEXTS));
        for (std::size_t place = 0; const auto& parameter : CLASSIC_PARAMETERS) {
            const GetT get = Either((m_oResult.system.helmert.*parameter.get)(), m_oResult.accuracies.helmert[place++]);
            if (parameter.flag == Helmert3dT::FIX_ROTATION_X || parameter.flag == Helmert3dT::FIX_SCALE)
                page.InsertEmptyLineHalf();
            if (parameter.quantity == QuantityT::Ppm)
                page.AddScale(parameter.label, get);
            else
                page.AddValue(parameter.label, parameter.quantity, get);
        }
    }

    void AddOriginPage()
    {
        const auto& helmert = m_oResult.system.helmert;
        const bool hasOrigin = helmert.GetModelKind() != Helmert3dT::ABOUT_ORIGIN;
        auto& page = NewPage(T::OriginTab, T::OriginHelp);
        page.AddShownText(TXT::TransfModel, GUI::TextT(hasOrigin ? TXT::MolodenskyBad : TXT::BursaWolf).Resolve());
        page.InsertEmptyLine();
        if (!hasOrigin)
            return;
        page.AddValue(TXT::RotOrigX, QuantityT::Shift, Just(helmert.GetRotOrgX()));
        page.AddValue(TXT::RotOrigY, QuantityT::Shift, Just(helmert.GetRotOrgY()));
        page.AddValue(TXT::RotOrigZ, QuantityT::Shift, Just(helmert.GetRotOrgZ()));
    }

    void AddHeightPage()
    {
        const auto& height = m_oResult.system.height;
        const auto& accuracies = m_oResult.accuracies.height;
        auto& page = NewPage(T::HeightTab, T::HeightHelp);
        page.AddNumber(T::TiltNorth, L::IC_Float, 7, Either(height.GetParA(), accuracies[0]));
        page.AddNumber(T::TiltEast, L::IC_Float, 7, Either(height.GetParB(), accuracies[1]));
        page.InsertEmptyLine();
        page.AddValue(T::HeightShift, QuantityT::Shift, Either(height.GetParC(), accuracies[2]));
    }

    // The rotation origin has no accuracy.
    void ShowView()
    {
        const bool isOrigin = m_oResult.system.kind == CLASSIC_3D && GetTabbedDialog()->GetActivePage() == 1;
        SetTitleTok(m_bAccuracies && !isOrigin ? T::AccuraciesTitle : T::ResultTitle);
        if (isOrigin)
            return HideFunctionKey(F5);
        SetFunctionKey(F5, m_bAccuracies ? int{TXT::PARAM} : int{T::ACCUR}, [this] { ToggleAccuracies(); });
    }

    void OnPostSelectTab(unsigned char) override { ShowView(); }

    void OnControllerActivated() override
    {
        ShowView();
        PagesC::OnControllerActivated();
    }

    void ToggleAccuracies()
    {
        m_bAccuracies = !m_bAccuracies;
        m_poScalePage->ShowScalesAsFactors(m_bAccuracies);
        if (m_bAccuracies)
            m_poScalePage->HideFunctionKey(F4);
        GetTabbedDialog()->RefreshControls();
        ShowView();
    }

    const ResultT& m_oResult;
    PageC* m_poScalePage;
    bool m_bAccuracies = false;
};

// The end of the way from pairs
class StorePanelControllerC : public PagesC {
public:
    explicit StorePanelControllerC(ModelT& model) : PagesC(model, T::StoreTitle), m_oSystem(model.result.system)
    {
        m_oSystem.distribution = model.config->distribution;
        SetFunctionKey(F1, TXT::STORE, [this] {
            if (StoreCoordinateSystem(m_oModel, m_oSystem))
                Close(EC_KEY_CONT);
        });
        AddSummaryPage();
        AddPartsPage();
    }

private:
    void AddSummaryPage()
    {
        static constexpr int TYPES[] = {TXT::Classic3D, TXT::Onestep, TXT::Twostep};
        const auto largest = PPR::FindLargestResiduals(m_oModel.list.pairs);
        auto& page = NewPage(T::SummaryTab, T::SummaryHelp);
        page.AddName(TXT::Name, m_oSystem.name);
        page.InsertEmptyLineHalf();
        page.AddShownText(T::TransformType, GUI::TextT(TYPES[static_cast<int>(ToType(m_oSystem.kind))]).Resolve());
        page.AddNumber(T::PairCount, L::IC_Integer, 0, Just(m_oSystem.pairs.GetCount()));
        page.InsertEmptyLineHalf();
        page.AddText(T::LargestResiduals);
        auto* const east = page.AddNumber(TXT::Easting, L::IC_Distance, 3, Just(largest.east));
        page.SetEastNorthLines(east, page.AddNumber(TXT::Northing, L::IC_Distance, 3, Just(largest.north)));
        page.AddNumber(TXT::Height, L::IC_Distance, 3, Just(largest.height));
    }

    void AddPartsPage()
    {
        const auto& parts = m_oSystem.parts;
        auto& page = NewPage(TXT::CoordSystem, T::PartsHelp, SYSTEM_TEXTS);
        const auto addName = [&page](int label, const StringC& name) {
            page.AddShownText(label, name.empty() ? GUI::TextT(TXT::NoneChosen).Resolve() : name);
        };
        page.SetColonPosLong(117);
        page.AddList(TXT::Residuals, &m_oSystem.distribution, Distributions());
        page.InsertEmptyLine();
        if (m_oSystem.kind == CLASSIC_3D)
            addName(TXT::Transform, m_oSystem.transformationName);
        if (m_oSystem.kind == TWO_STEP)
            addName(TXT::PreTransform, ABL::GetRecordName(parts.preTransformation));
        if (m_oSystem.kind != ONE_STEP) {
            addName(TXT::Ellipsoid, ABL::GetRecordName(parts.ellipsoid));
            addName(TXT::Projection, ABL::GetRecordName(parts.projection));
            page.InsertEmptyLineHalf();
        }
        addName(TXT::GeoidModel, ABL::GetRecordName(parts.geoid));
        page.InsertEmptyLineHalf();
        if (m_oSystem.kind == CLASSIC_3D)
            addName(TXT::CSCSModel, ABL::GetRecordName(parts.cscs));
    }

    SystemT m_oSystem;
};

// The end of the way from one point
class CrdSysPanelControllerC : public PanelC {
public:
    CrdSysPanelControllerC(ModelT& model, bool isClassic)
        : PanelC(model, isClassic ? T::ShiftStoreTitle : T::PlaneStoreTitle,
                 isClassic ? T::ShiftStoreHelp : T::PlaneStoreHelp)
    {
        static constexpr bool NO_ACCURACIES = false;
        SetFunctionKey(F1, {TXT::STORE});
        m_oPage.AddName(TXT::Name, m_oSystem.name);
        m_oPage.InsertEmptyLineHalf();
        if (isClassic)
            AddShifts(model.result.system);
        else
            AddPosition(m_oPage, model.result, NO_ACCURACIES);
    }

private:
    void AddShifts(const SystemT& system)
    {
        const auto showsShifts = [this] { return !m_bInGrid; };
        for (const auto& shift : std::span(CLASSIC_PARAMETERS).first(3))
            m_oPage.AddValue(shift.label, shift.quantity, Just((system.helmert.*shift.get)()), showsShifts);
        const auto inGrid = GetGridShift(system, ReadFrame(system));
        if (!inGrid || CCF::HasProperty(CCF::PROP_NO_GNSS))
            return;
        for (const auto& [label, value] : {std::pair{TXT::DEasting, inGrid->GetOrd2()},
                                           {TXT::DNorthing, inGrid->GetOrd1()},
                                           {TXT::DeltaHeight, inGrid->GetOrd3()}})
            m_oPage.AddValue(label, QuantityT::Shift, Just(value), [this] { return m_bInGrid; });
        SetFunctionKey(F2, TXT::COORD, [this] {
            m_bInGrid = !m_bInGrid;
            m_oPage.RefreshControls();
        });
    }

    // The scale shown leads from the ground to the grid; the system goes the other way.
    bool Accept() override
    {
        SystemT system = m_oModel.result.system;
        system.name = m_oSystem.name;
        system.distribution = 0;
        system.position.SetScale(2 - system.position.GetScale());
        return StoreCoordinateSystem(m_oModel, system);
    }

    bool m_bInGrid = false;
};
} // namespace

PanelPtrT MakeResultPanel(ModelT& model)
{
    return std::make_unique<ResultPanelControllerC>(model);
}

PanelPtrT MakeStorePanel(ModelT& model)
{
    return std::make_unique<StorePanelControllerC>(model);
}

PanelPtrT MakeCrdSysPanel(ModelT& model)
{
    return std::make_unique<CrdSysPanelControllerC>(model, model.system.kind == CLASSIC_3D);
}
} // namespace DET
