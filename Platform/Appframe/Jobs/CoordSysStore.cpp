#include "Appframe/Jobs/CoordSysStore.h"

#include "Appframe/Jobs/CoordSysMembers.h"
#include "Appframe/Shell/Message.h"
#include "Registry/Messages.h"
#include "Registry/Texts.h"
#include "Screenkit/Controls/EditUnits.h"

namespace ABL {
namespace {
using SetT = ODM::DbTransformationSetC;

// Records with this status are not offered, and go when no system needs them any more.
constexpr unsigned long PART_OF_TRANSFORMATION = 1, PART_OF_SYSTEM = 2;

ODM::DbTransformationControlPointC ToRecord(const CVT::TransformationControlPointC& from)
{
    ODM::DbTransformationControlPointC to;
    to.SetPointId(from.GetPointId());
    to.SetCoordinateClass(from.GetCoordinateClass());
    to.SetCRS(from.GetCoordinateReferenceSystem());
    to.SetCoords(from.GetCoordinatePoint());
    to.SetQuality(from.GetCoordinateQuality());
    return to;
}

// Every determined part is a new record, so that no other system changes with it.
class WriterC {
public:
    explicit WriterC(const DeterminedCoordSysT& system) : m_oSystem(system) {}

    SetT Write() const
    {
        const auto& parts = m_oSystem.parts;
        const bool isClassic = m_oSystem.kind == SetT::TS_Classic3D, isOneStep = m_oSystem.kind == SetT::TS_OneStep;
        auto set = FindCoordSysRecord<SetT>(m_oSystem.name);
        if (set.IsNull())
            set = SetT::CreateTransformationSet(m_poSystems);
        set->SetName(m_oSystem.name);
        set->SetKind(m_oSystem.kind);
        set->SetTargetDatum(SDI::CrsC::DK_Local);
        set->SetResidualDistributionKind(m_oSystem.distribution);
        set->SetModificationTime(m_dNow);
        set->SetReferenceEllipsoid(isOneStep ? FindCoordSysRecord<ODM::DbEllipsoidC>(GUI::TextT(TXT::WGS1984).Resolve())
                                             : parts.ellipsoid);
        set->SetProjection(isOneStep ? AddProjection() : parts.projection);
        set->SetDatumTransformation(isClassic   ? AddClassic()
                                    : isOneStep ? ODM::DbTransformationRefC()
                                                : parts.preTransformation);
        set->SetProjectedTransformation(isClassic ? ODM::DbTransformationRefC() : AddHybrid());
        set->SetLocalTransformation({});
        set->SetGeoidModel(parts.geoid);
        set->SetCSCSModel(isClassic ? parts.cscs : ODM::DbCSCSModelRefC());
        return *set;
    }

private:
    ODM::DbProjectionRefC AddProjection() const
    {
        auto* const projection = ODM::DbProjectionC::CreateProjection(m_poSystems);
        projection->SetName(m_oSystem.name + L"~Map");
        projection->ModifyStatus(PART_OF_SYSTEM, 0);
        projection->SetModificationTime(m_dNow);
        projection->SetProjectionParameters(ToStored<ODM::DbTransverseMercatorPrjParamC>(m_oSystem.projection));
        return projection;
    }

    ODM::DbTransformationRefC AddClassic() const
    {
        for (const auto& former : ODM::DbTransformationExtentC(m_poSystems).SetupIterator())
            if (UTL::Compare(former->GetName(), m_oSystem.transformationName, true) == 0)
                former->ModifyStatus(PART_OF_TRANSFORMATION, 0);
        auto classic = ToStored<ODM::DbHelmert3dTrfParamC>(m_oSystem.helmert);
        classic.SetHeightKind(m_oSystem.heightKind);
        return AddPairs(Add(m_oSystem.transformationName, classic, 0));
    }

    ODM::DbTransformationRefC AddHybrid() const
    {
        const StringC& name = m_oSystem.name;
        ODM::DbHybrid3dTrfParamC both;
        both.SetHeightKind(m_oSystem.heightKind);
        auto height = ToStored<ODM::DbApprox1dTrfParamC>(m_oSystem.height);
        height.SetHeightKind(m_oSystem.heightKind);
        both.SetLocationTransformation(Add(name + L"~2d", ToStored<ODM::DbHelmert2dTrfParamC>(m_oSystem.position)));
        both.SetHeightTransformation(Add(name + L"~1d", height));
        return AddPairs(Add(name, both));
    }

    ODM::DbTransformationRefC Add(const StringC& name, const ODM::DbTrfParamC& parameters,
                                  unsigned long status = PART_OF_TRANSFORMATION) const
    {
        auto* const transformation = ODM::DbTransformationC::CreateTransformation(m_poSystems);
        transformation->SetName(name);
        transformation->ModifyStatus(status, 0);
        transformation->SetModificationTime(m_dNow);
        transformation->SetTransformationParameters(parameters);
        return transformation;
    }

    ODM::DbTransformationRefC AddPairs(const ODM::DbTransformationRefC& transformation) const
    {
        for (unsigned i = 0; i < m_oSystem.pairs.GetCount(); ++i) {
            const CVT::ControlPointPairC& pair = m_oSystem.pairs.At(i);
            auto* const stored = ODM::DbControlPointPairC::CreateControlPointPair(m_poSystems);
            stored->SetTransformation(transformation);
            stored->SetSourcePoint(ToRecord(pair.GetSourcePoint()));
            stored->SetDestinationPoint(ToRecord(pair.GetDestinationPoint()));
            stored->SetDestinationResidual(pair.GetDestinationResidual());
            stored->ModifyStatus(pair.GetStatus(), 0);
        }
        return transformation;
    }

    const DeterminedCoordSysT& m_oSystem;
    ODM::DbDatabaseC* const m_poSystems = AppSystemInfoC::GetCoordSysDatabase();
    const double m_dNow = GUI::EditTimeCtrlC::GetActualTime();
};
} // namespace

bool CheckCoordSysName(const StringC& name)
{
    using GUI::TextT;
    if (UTL::Trim(name).empty()) {
        ShowMessage(MSG::InputMissing, TextT(TXT::CoordSysName).Resolve());
        return false;
    }
    for (const TextT& reserved : {TextT(TXT::WGS1984), TextT(L"WGS84"), TextT(TXT::NoneChosen), TextT(L"<None>")}) {
        if (UTL::Compare(UTL::Trim(name), reserved.Resolve(), true) == 0) {
            ShowMessage(MSG::NameTaken, name);
            return false;
        }
    }
    return true;
}

std::optional<ODM::DbTransformationSetC> StoreCoordSys(const DeterminedCoordSysT& system)
{
    ProvideStandardParts();
    std::optional<SetT> stored;
    const bool isStored = TransactionManagerC::RunWrite([&] {
        stored.emplace(WriterC(system).Write());
        return true;
    });
    return isStored ? stored : std::nullopt;
}
} // namespace ABL
