#include "Appframe/Shell/SystemState.h"
#include "Applications/Common/SurfacesVolumes/Screens/PointPage.h"
#include "Screenkit/HourGlas.h"
#include "Screenkit/MenuDialog.h"

namespace SUV {
namespace {
// --- The surface step

class TriSurfGeneralDialogC : public SurfaceDialogC {
public:
    TriSurfGeneralDialogC(GUI::ControllerC& step, SurVolModelC& model) : SurfaceDialogC(model), m_oStep(step)
    {
        SetHelpTok(T::GeneralHelp);
        AddSurfaceLine();
        InsertEmptyLineHalf();
        AddInfoLines();
        SetFunctionKey(SHF4, T::DeleteKey, [this] { Delete(); });
    }

private:
    void OnShow() override { RefreshControls(); }

    void Delete()
    {
        if (!ABL::IsConfirmed(M::AskDelete, m_oModel.GetSurface().GetName()) ||
            !m_oModel.m_oSurfaces.DeleteCurrentSurface())
            return;
        if (m_oModel.m_oSurfaces.GetSurfaces().empty())
            m_oStep.Close(EC_KEY_ESC);
        else
            RefreshControls();
    }

    GUI::ControllerC& m_oStep;
};

class TriSurfTabbedControllerC : public PagesC {
public:
    explicit TriSurfTabbedControllerC(SurVolModelC& model) : PagesC(model, T::SurfaceTitle)
    {
        SetFunctionKey(F1, {TXT::CONT});
        AddPage(std::make_unique<TriSurfGeneralDialogC>(*this, model), APPLICATION, T::GeneralTab);
        AddPointPage();
        AddMapPage(false);
    }

private:
    void AddPointPage()
    {
        auto* const page =
            AddPage(std::make_unique<PointPageC>(*this, m_oModel, KindT::Surface), APPLICATION, T::PointsTab);
        page->SetFunctionKey(F3, T::AddAllKey, [page] { page->AddMany(); });
        page->SetFunctionKey(F4, T::KindKey, [page] { page->ChangeMarked(&SurfaceC::ChangePointType); });
        page->SetFunctionKey(SHF4, T::RemoveKey, [page] {
            page->ChangeMarked([](auto& surface, auto key) { surface.RemovePoints(std::array{key}); });
        });
        page->SetFunctionKey(SHF5, T::RemoveAllKey, [page] {
            if (ABL::IsConfirmed(M::AskRemoveAll))
                page->Change(&SurfaceC::RemoveAllPoints);
        });
    }

    bool OnPreSelectTab(unsigned char page) override { return page == 0 || m_oModel.GetSurface().EnsurePointsLoaded(); }

    void OnF1Pressed() override
    {
        if (m_oModel.GetSurface().EnsurePointsLoaded())
            Close(EC_KEY_CONT);
    }
};

// --- The boundary step

// It closes with the entry chosen.
class ExtraMenuC : public GUI::MenuDialogC {
public:
    enum ItemT : unsigned short { MI_AddMany = 101, MI_TakeOutAll, MI_SortByTime, MI_SortByDistance, MI_Hull };

    ExtraMenuC() : MenuDialogC(APPLICATION)
    {
        SetTitleTok(T::ExtraTitle);
        for (unsigned short item = MI_AddMany; const auto text : {T::AddManyItem, T::TakeOutAllItem, T::SortByTimeItem,
                                                                  T::SortByDistanceItem, T::HullItem})
            AddItemTok(text, APPLICATION, item++);
        m_oState.LoadLastSelected();
    }

private:
    void OnSelectionDone() override
    {
        m_oState.StoreLastSelected();
        Close(GetSelected());
    }

    ABL::MenuStateC m_oState{this, APPLICATION, 1};
};

// Asks whether the points stay in the surface.
void TakeOut(SurfaceC& surface, std::vector<PointKeyT> keys, const ABL::MessageIdT& question)
{
    GUI::MessageDialogC dialog(APPLICATION);
    ABL::MsgDefC(question).ApplyTo(dialog);
    dialog.SetFunctionKey(FncKeys::F1, {TXT::ABORT});
    dialog.SetFunctionKey(FncKeys::F4, {T::KeepKey, APPLICATION});
    dialog.SetFunctionKey(FncKeys::F6, {TXT::REMOV});
    dialog.Execute();
    if (dialog.GetResultAsFK() == FncKeys::F6) {
        surface.RemovePoints(keys);
    } else if (dialog.GetResultAsFK() == FncKeys::F4) {
        std::ranges::sort(keys);
        auto boundary = surface.GetBoundary();
        std::erase_if(boundary, [&](PointKeyT key) { return std::ranges::binary_search(keys, key); });
        surface.SetBoundary(boundary);
    }
}

class TriBoundTabbedControllerC : public PagesC {
public:
    explicit TriBoundTabbedControllerC(SurVolModelC& model)
        : PagesC(model, T::BoundaryTitle),
          m_oPage(*AddPage(std::make_unique<PointPageC>(*this, model, KindT::Boundary), APPLICATION, T::PointsTab))
    {
        AddMapPage(false);
        SetFunctionKey(F1, {T::CalcKey, APPLICATION});
        m_oPage.SetFunctionKey(F3, T::UpKey, [this] { Move(-1); });
        m_oPage.SetFunctionKey(F4, T::DownKey, [this] { Move(1); });
        m_oPage.SetFunctionKey(SHF4, T::RemoveKey, [this] {
            m_oPage.ChangeMarked([](auto& surface, auto key) { TakeOut(surface, {key}, M::AskTakeOut); });
        });
        m_oPage.SetFunctionKey(SHF5, T::ExtraKey, [this] { ShowExtraMenu(); });
    }

private:
    void Move(long step)
    {
        m_oPage.ChangeMarked([step](SurfaceC& surface, PointKeyT key) {
            auto boundary = surface.GetBoundary();
            const long from = std::ranges::find(boundary, key) - boundary.begin();
            std::swap(boundary[from], boundary[std::clamp(from + step, 0L, std::ssize(boundary) - 1)]);
            surface.SetBoundary(boundary);
        });
    }

    void ShowExtraMenu()
    {
        Open(GUI::MakeScreenOf(std::make_unique<ExtraMenuC>()),
             [this](auto&, long item) { OnExtraMenuSelected(item); });
    }

    void OnExtraMenuSelected(long item)
    {
        switch (item) {
        case ExtraMenuC::MI_AddMany:
            return m_oPage.AddMany();
        case ExtraMenuC::MI_TakeOutAll:
            return m_oPage.Change([](auto& surface) { TakeOut(surface, surface.GetBoundary(), M::AskTakeOutAll); });
        case ExtraMenuC::MI_SortByTime:
            return Reorder(M::AskSortByTime, &SurfaceC::SortByTime);
        case ExtraMenuC::MI_SortByDistance:
            return Reorder(M::AskSortByDistance, &SurfaceC::SortByNearestNeighbour);
        case ExtraMenuC::MI_Hull:
            return Reorder(M::AskHull, &SurfaceC::FindHull);
        }
    }

    void Reorder(const ABL::MessageIdT& question, std::vector<PointKeyT> (SurfaceC::*findOrder)() const)
    {
        if (!ABL::IsConfirmed(question))
            return;
        const GUI::HourGlasC busy;
        const auto order = (m_oModel.GetSurface().*findOrder)();
        if (order.empty())
            return void(ABL::ShowMessage(M::NotSorted));
        bool isStored = false;
        m_oPage.Change([&](auto& surface) { isStored = surface.SetBoundary(order); });
        if (isStored)
            ABL::ShowMessage(M::Sorted);
    }

    void OnF1Pressed() override
    {
        bool isDone = false;
        m_oPage.Change([&](auto&) { isDone = m_oModel.Triangulate(); });
        if (isDone)
            Close(EC_KEY_CONT);
    }

    PointPageC& m_oPage;
};
} // namespace

ScreenT MakeTriangulateTask(SurVolModelC& model)
{
    return MakeSteps(
        model, {MakeScreen<TriSurfTabbedControllerC>, MakeScreen<TriBoundTabbedControllerC>, MakeTriangulationResults});
}
} // namespace SUV
