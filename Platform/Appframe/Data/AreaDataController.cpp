#include "Appframe/Data/DataManagementController.h"
#include "Appframe/Data/MeasuredLine.h"
#include "Appframe/Jobs/AppSystemInfo.h"
#include "Appframe/Jobs/DBCommonFunctions.h"
#include "Appframe/Jobs/JobPtr.h"
#include "Appframe/Jobs/TransactionManager.h"
#include "Appframe/Shell/ControllerFactory.h"
#include "Appframe/Shell/Ids.h"
#include "Appframe/Shell/Message.h"
#include "Baselink/Resources.h"
#include "Jobstore/DbFeature.h"
#include "Jobstore/DbPoint.h"
#include "Registry/Controllers.h"
#include "Registry/Messages.h"
#include "Registry/Messages603.h"
#include "Registry/Texts.h"
#include "Registry/Texts603.h"
#include "Screenkit/Config.h"
#include "Screenkit/Controls/EditUnits.h"
#include "Screenkit/Lines.h"
#include "Screenkit/TableDialog.h"
#include "Shapecalc/Line.h"
#include "Shapecalc/Polycurve.h"

namespace ABL {
namespace {
enum ColumnT : short { CO_Id = 0, CO_East, CO_North };

// The corners of an area in their order
class CornersC : public GUI::IndexListIteratorC {
public:
    void Read(const ODM::DbFeatureRefC& area, ODM::DbDatabaseC* job)
    {
        m_poJob = job;
        m_aCorners.clear();
        TransactionManagerC::RunRead([&] {
            if (area.IsNull())
                return true;
            const auto stored = ReadStoredOutline(area, job), outline = ReadOutline(area, job);
            m_bInGrid = static_cast<bool>(outline);
            const auto* const kept = dynamic_cast<GMP::SegmentCollectionC*>(stored.Get());
            const auto* const shown = m_bInGrid ? dynamic_cast<GMP::SegmentCollectionC*>(outline.Get()) : kept;
            for (unsigned i = 0; kept && shown && i < kept->GetSegmentCount(); ++i) {
                auto& corner = m_aCorners.emplace_back(CornerT{i});
                kept->GetSegment(i, corner.stored);
                shown->GetSegment(i, corner.side);
            }
            m_unSides = m_aCorners.size();
            return true;
        });
    }

    // The closed outline. An arc stays while its ends follow one another; without one, two corners enclose nothing.
    GMP::RefCountPtrC<GMP::Area2DC> MakeArea() const
    {
        const auto area = m_aCorners.size() < 2 ? nullptr : Join(&CornerT::side);
        return m_aCorners.size() > 2 || (area && area->GetArea() > 0) ? area : nullptr;
    }

    // The same with each corner's own record, which may not be the one that counts for its id now
    GMP::RefCountPtrC<GMP::Area2DC> MakeStoredArea() const { return Join(&CornerT::stored); }

    // The size of an outline whose sides cross means nothing.
    bool HasCrossingSides() const
    {
        const std::size_t count = m_aCorners.size();
        const auto corner = [&](std::size_t i) -> const GMP::Point3DC& { return m_aCorners[i % count].GetPlace(); };
        for (std::size_t i = 0; i < count && m_bInGrid; ++i) {
            for (std::size_t k = i + 2; k < count; ++k) {
                if ((k + 1) % count != i && Cross(corner(i), corner(i + 1), corner(k), corner(k + 1)))
                    return true;
            }
        }
        return false;
    }

    // False: the area has no place in the grid, only its points are known.
    bool IsInGrid() const { return m_bInGrid; }

    unsigned long GetItemCount() const override { return m_aCorners.size(); }
    const StringC& GetText(unsigned long index) const override
    {
        m_strText.clear();
        const auto point = DBCommonFunctionsC::GetTechPointRefFromPoint3DC(m_aCorners.at(index).GetPlace(), m_poJob);
        TransactionManagerC::RunRead([&] {
            if (!point.IsNull() && !point->GetAbstractPoint().IsNull())
                m_strText = point->GetAbstractPoint()->GetPointId();
            return true;
        });
        return m_strText;
    }
    const GMP::Point3DC& GetCorner() const { return m_aCorners[Position()].GetPlace(); }

    void Remove()
    {
        if (!IsEmpty())
            m_aCorners.erase(m_aCorners.begin() + static_cast<std::ptrdiff_t>(Position()));
    }

    // Changes places with the corner before it
    void MoveUp()
    {
        const auto place = Position();
        if (place == 0 || IsEmpty())
            return;
        std::swap(m_aCorners[place], m_aCorners[place - 1]);
        SetIndex(place - 1);
    }

private:
    using SideT = GMP::RefCountPtrC<GMP::SegmentC>;

    struct CornerT {
        std::size_t number; // in the stored outline
        SideT side{};       // from here to the next corner there, as it runs now
        SideT stored{};     // the same as it is stored

        const GMP::Point3DC& GetPlace() const { return side->GetFromPoint(); }
    };

    GMP::RefCountPtrC<GMP::Area2DC> Join(SideT CornerT::*side) const
    {
        const auto placeOf = [=](const CornerT& corner) -> const GMP::Point3DC& {
            return (corner.*side)->GetFromPoint();
        };
        const auto area = GMP::MakeRef<GMP::Area2DC>(placeOf(m_aCorners.front()).GetSpatialReference());
        for (std::size_t i = 0; i < m_aCorners.size(); ++i) {
            const auto &corner = m_aCorners[i], &next = m_aCorners[(i + 1) % m_aCorners.size()];
            if (next.number == (corner.number + 1) % m_unSides)
                area->AddSegment(*(corner.*side));
            else
                area->AddSegment(GMP::LineC(placeOf(corner), placeOf(next)));
        }
        return area;
    }

    // Two sides, each from one corner to the next
    static bool Cross(const GMP::Point3DC& a, const GMP::Point3DC& b, const GMP::Point3DC& c, const GMP::Point3DC& d)
    {
        const auto side = [](const GMP::Point3DC& from, const GMP::Point3DC& to, const GMP::Point3DC& point) {
            return (to.GetX() - from.GetX()) * (point.GetY() - from.GetY()) -
                   (to.GetY() - from.GetY()) * (point.GetX() - from.GetX());
        };
        return side(a, b, c) * side(a, b, d) < 0 && side(c, d, a) * side(c, d, b) < 0;
    }

    JobPtrC m_poJob;
    std::vector<CornerT> m_aCorners;
    std::size_t m_unSides = 0;
    bool m_bInGrid = true;
    mutable StringC m_strText;
};

// One area: its id, points and size. Points can be taken out or put in another order; CONT stores the area
class AreaDataControllerC : public GUI::ControllerC {
public:
    AreaDataControllerC()
    {
        SetFunctionKey(F1, {TXT::CONT});
        SetFunctionKey(F2, TXT::UP, [this] { Change(&CornersC::MoveUp); });
        SetFunctionKey(F4, TXT::REMOV, [this] { Change(&CornersC::Remove); });
        auto dialog = std::make_unique<GUI::TableDialogC>();
        dialog->SetHelpStr(RSC::LoadTxt(DATA_TEXTS, TXT603::AreaHelp));
        auto list = std::make_unique<GUI::ListDynCtrlC>();
        constexpr auto Right = GUI::ListConfigColsC::AL_RIGHT;
        const bool isEastFirst = GUI::ConfigC::Instance()->GetFormatGrid() == GUI::ConfigC::EastNorth;
        list->SetCols({TXT::PointID, TXT::Easting, TXT::Northing}, {{{CO_Id, 83},
                                                                     {isEastFirst ? CO_East : CO_North, 116, Right},
                                                                     {isEastFirst ? CO_North : CO_East, 116, Right}}});
        m_poCorners = list->SetRows(std::make_unique<CornersC>(), [](CornersC& corners, GUI::RowC& row) {
            row.SetCellStr(CO_Id, corners.GetElementStr());
            const auto show = [&](double value) {
                return corners.IsInGrid() ? GUI::EditDistanceCtrlC::Value2String(value, false) : StringC(L"-----");
            };
            row.SetCellStr(CO_East, show(corners.GetCorner().GetX()));
            row.SetCellStr(CO_North, show(corners.GetCorner().GetY()));
        });
        m_poList = dialog->AddTable(std::move(list));
        AddDialog(0, std::move(dialog), true);
    }

    void OnControllerActivated() override
    {
        if (auto* const model = GetModelAs<DataManagementModelC>(); model && model->GetAreaListIterator()) {
            m_oArea = model->GetAreaListIterator()->GetCurrentFeatureRef();
            m_strName = model->GetAreaListIterator()->GetElementStr();
            m_poCorners->Read(m_oArea, model->GetDatabase());
        }
        ShowSize();
        ControllerC::OnControllerActivated();
    }

    bool ConfirmClose(bool byUser) override { return !byUser || !m_bChanged || MayLoseChanges(); }

    void OnF1Pressed() override
    {
        const bool isArea = static_cast<bool>(m_poCorners->MakeArea());
        if (m_bChanged && m_poCorners->HasCrossingSides()) {
            ShowMessage(MSG603::AreaCrosses);
            return;
        }
        const bool isStored = !m_bChanged || (isArea && TransactionManagerC::RunWrite([&] {
                                                  m_oArea->SetGeometry(m_poCorners->MakeStoredArea());
                                                  m_oArea->SetModificationTime(GUI::EditTimeCtrlC::GetActualTime());
                                                  return true;
                                              }));
        if (isStored)
            Close(EC_KEY_CONT);
        else if (!isArea)
            ShowMessage(MSG::AreaTooFewPoints);
    }

private:
    void Change(void (CornersC::*change)())
    {
        (m_poCorners->*change)();
        m_bChanged = true;
        m_poList->Refresh(false);
        ShowSize();
    }

    void ShowSize()
    {
        const auto area = m_poCorners->MakeArea();
        GUI::ComboLineCtrlC size(GUI::ComboLineCtrlC::IC_Area);
        size.SetValueStd(area ? area->GetArea() : 0);
        const StringC known = m_poCorners->IsInGrid() ? size.GetString() : StringC(L"-----");
        SetTitleStr(m_strName + L"  " +
                    (m_poCorners->HasCrossingSides() ? RSC::LoadTxt(DATA_TEXTS, TXT603::CrossingSides) : known));
    }

    CornersC* m_poCorners;
    GUI::ListDynCtrlC* m_poList;
    ODM::DbFeatureRefC m_oArea;
    StringC m_strName;
    bool m_bChanged = false;
};
ControllerFactoryC<AreaDataControllerC, CTR::AreaManagement> s_oController;
} // namespace
} // namespace ABL
