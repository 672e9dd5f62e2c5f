#include "Appframe/Data/DeleteQuestion.h"
#include "Appframe/Data/FeatureListIterator.h"
#include "Appframe/Jobs/MissingCard.h"
#include "Appframe/Jobs/TransactionManager.h"
#include "Appframe/Shell/Message.h"
#include "Applications/WMX/RefPlane/Editor.h"
#include "Applications/WMX/RefPlane/Screens.h"
#include "Baselink/Resources.h"
#include "Jobstore/DbFeature.h"
#include "Registry/Messages.h"
#include "Registry/Texts.h"
#include "Registry/Texts10035.h"
#include "Screenkit/Controls/EditUnits.h"
#include "Screenkit/TableDialog.h"
#include "Shapecalc/Multipoint.h"

namespace REP {
namespace {
namespace T = TXT10035;

enum ColumnT : short { CO_Name, CO_Date, CO_Time, CO_Points };

void FillRow(ABL::GenericFeatureListIteratorC& planes, GUI::RowC& row)
{
    const auto plane = planes.GetCurrentFeatureRef();
    ABL::TransactionManagerC::RunRead([&] {
        row.SetCellStr(CO_Name, plane->GetFeatureId());
        row.SetCellStr(CO_Date, GUI::EditDateCtrlC::Date2String(plane->GetCreationTime(), false));
        row.SetCellStr(CO_Time, GUI::EditTimeCtrlC::Time2String(plane->GetCreationTime(), false));
        if (const auto points = plane->GetGeometry().Cast<GMP::MultipointC>(); points && !points->IsEmpty())
            row.SetCellStr(CO_Points, std::to_wstring(points->GetEnabledPointCount()));
        return true;
    });
}

class PlaneManageControllerC : public GUI::OpenerC<GUI::ControllerC> {
public:
    PlaneManageControllerC(const RefPlaneModelC& model, ABL::GenericFeatureListIteratorC& planes)
        : OpenerC(APPLICATION), m_oModel(model), m_oPlanes(planes)
    {
        const auto layout = [](short column) {
            return std::vector<GUI::ColT>{{CO_Name, 153}, {column, 153, GUI::ListConfigColsC::AL_RIGHT}};
        };
        auto* const dialog = AddDialog(0, std::make_unique<GUI::TableDialogC>(APPLICATION), true);
        dialog->SetTitleTok(T::ListTitle);
        dialog->SetHelpTok(T::ListHelp);
        dialog->SetAcceptKey(F1);
        m_poList = dialog->AddTable(std::make_unique<GUI::ListDynCtrlC>());
        m_poList->SetCols({TXT::Name, TXT::Date, TXT::Time, T::PointsColumn},
                          {layout(CO_Date), layout(CO_Time), layout(CO_Points)});
        m_poList->SetRows(planes, FillRow);
        SetFunctionKey(F1, TXT::CONT, [this] { Close(EC_KEY_CONT); });
        SetFunctionKey(F2, TXT::NEW, [this] { OpenEditor({}); });
        ShowPlaneKeys();
    }

private:
    void ShowPlaneKeys()
    {
        if (m_oPlanes.IsEmpty()) {
            HideFunctionKey(F3);
            return HideFunctionKey(F4);
        }
        SetFunctionKey(F3, TXT::EDIT, [this] { Edit(); });
        SetFunctionKey(F4, TXT::DEL, [this] { Delete(); });
    }

    void Edit()
    {
        if (const auto plane = PlaneDefinitionT::LoadFromFeature(m_oPlanes.GetCurrentFeatureRef(), m_oModel.GetJob()))
            OpenEditor(*plane);
    }

    void OpenEditor(const PlaneDefinitionT& plane)
    {
        Open(std::make_unique<PlaneNewEditTabbedControllerC>(m_oModel, plane), [this](auto& editor, long code) {
            if (code != EC_KEY_CONT)
                return;
            m_poList->Refresh(true);
            m_poList->SetSelectedStr(editor.GetDefinition().name, false);
            ShowPlaneKeys();
        });
    }

    void Delete()
    {
        const StringC what = RSC::LoadTxt(APPLICATION, T::ThePlane) + L" " + m_oPlanes.GetElementStr();
        const auto ask = [&] {
            return ABL::IsConfirmed(MSG::AskDelete, what) && ABL::CheckJobIsThere(&m_oModel.GetJob());
        };
        if (ABL::MayDelete(m_oPlanes, ask))
            m_poList->DeleteSelectedItem();
        ShowPlaneKeys();
    }

    const RefPlaneModelC& m_oModel;
    ABL::GenericFeatureListIteratorC& m_oPlanes;
    GUI::ListDynCtrlC* m_poList;
};
} // namespace

ScreenT MakePlaneList(const RefPlaneModelC& model, ABL::GenericFeatureListIteratorC& planes)
{
    return std::make_unique<PlaneManageControllerC>(model, planes);
}
} // namespace REP
