#include "Appframe/Data/FeatureListIterator.h"
#include "Appframe/Jobs/AppSystemInfo.h"
#include "Appframe/Jobs/CommonDbListIterator.h"
#include "Appframe/Jobs/CoordSysParts.h"
#include "Appframe/Shell/ComboLineFactory.h"
#include "Jobstore/DbCoordSystem.h"
#include "Jobstore/DbDatabase.h"
#include "Jobstore/DbFilter.h"
#include "Registry/Lines.h"
#include "Registry/Texts.h"

// Lines that choose a record by its name: parts of coordinate systems, areas of the measurement job. A screen reaches
// the list by GetComboBoxDynInputCtrl()->GetIterator() and may restrict it.
namespace ABL {
namespace {
template <class RecordC>
class NamedRecordsC : public CommonDbListIteratorC {
public:
    NamedRecordsC() : CommonDbListIteratorC(AppSystemInfoC::GetCoordSysDatabase())
    {
        if constexpr (std::is_same_v<RecordC, ODM::DbGeoidModelC> || std::is_same_v<RecordC, ODM::DbCSCSModelC>)
            RegisterModelFiles();
        else if constexpr (!std::is_same_v<RecordC, ODM::DbTransformationSetC>)
            ProvideStandardParts();
    }

    const StringC& GetElementStr() const override
    {
        return GetCachedText([](ODM::DbDatabaseC* database, unsigned long id) {
            const auto record = ODM::DbExtentT<RecordC>(database).CreateRefForUniqueId(id);
            return record.IsNull() ? StringC() : record->GetName();
        });
    }

protected:
    // Without those that belong to one coordinate system
    void Select(std::vector<unsigned long>& ids) override
    {
        ODM::DbFilterListT<RecordC> filters;
        if constexpr (std::is_same_v<RecordC, ODM::DbTransformationC>)
            filters.AppendFilter(ODM::DbTrfStatusFilterC(0, 1) && ODM::DbTrfKindFilterC(RecordC::TK_Helmert3D));
        if constexpr (std::is_same_v<RecordC, ODM::DbProjectionC>)
            filters.AppendFilter(ODM::DbPrjStatusFilterC(0, 2));
        ids = ODM::DbExtentT<RecordC>(GetDatabase()).GetUniqueIds(filters);
    }
};

// The areas of the job that is measured into
class AreasC : public AreaListIteratorC {
public:
    AreasC() : AreaListIteratorC(nullptr) {}
};

template <class IteratorC>
class RecordChoiceC : public GUI::ComboBoxDynCtrlC {
protected:
    GUI::ListIteratorC* CreateIterator() override { return &m_oRecords; }

private:
    IteratorC m_oRecords;
};

template <class IteratorC, unsigned short Label, bool None = false>
class RecordLineC : public GUI::ComboLineCtrlC {
public:
    RecordLineC() : ComboLineCtrlC(IC_ComboBoxDyn)
    {
        GetTextCtrl()->SetTextTok(Label, 0);
        auto choice = std::make_unique<RecordChoiceC<IteratorC>>();
        choice->SetNoneOption(None);
        SetInputCtrl(std::move(choice), IC_ComboBoxDyn);
    }
};

template <class RecordC, unsigned short LineId, unsigned short Label, bool None = false>
using PartFactoryT = ComboLineFactoryC<RecordLineC<NamedRecordsC<RecordC>, Label, None>, LineId, Label>;

constexpr unsigned short NO_NAME = GUI::TextT::NoToken;
const ComboLineFactoryC<RecordLineC<AreasC, TXT::Area>, LIN::Area, NO_NAME> s_oArea;
const PartFactoryT<ODM::DbTransformationSetC, LIN::CoordSystem, TXT::CoordSystem, true> s_oCoordSystem;
const PartFactoryT<ODM::DbCSCSModelC, LIN::CscsModel, TXT::CSCSModel, true> s_oCscsModel;
const PartFactoryT<ODM::DbEllipsoidC, LIN::Ellipsoid, TXT::Ellipsoid> s_oEllipsoid;
const PartFactoryT<ODM::DbGeoidModelC, LIN::GeoidModel, TXT::GeoidModel, true> s_oGeoidModel;
const PartFactoryT<ODM::DbProjectionC, LIN::Projection, TXT::Projection, true> s_oProjection;
const PartFactoryT<ODM::DbTransformationC, LIN::PreTransformation, TXT::PreTransform, true> s_oPreTransform;
} // namespace
} // namespace ABL
