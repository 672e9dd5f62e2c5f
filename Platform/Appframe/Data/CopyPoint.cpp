#include "Appframe/Data/CopyPoint.h"

#include "Appframe/Codes/Codes.h"
#include "Appframe/Jobs/DBCommonFunctions.h"
#include "Appframe/Jobs/TransactionManager.h"
#include "Jobstore/DbPoint.h"

namespace ABL {
namespace {
constexpr unsigned long DELETED = ODM::DbTechnicalPointC::TPS_Deleted;
using PointsT = std::vector<ODM::DbTechnicalPointRefC>;

// With an average its measurements, else the point alone
PointsT PointsToCopy(const ODM::DbTechnicalPointRefC& source)
{
    PointsT family;
    bool hasAverage = false;
    const auto owner = source->GetAbstractPoint();
    for (const auto& point : ODM::Each(owner.IsNull() ? nullptr : owner->GetTechnicalPointSet())) {
        const auto kind = point->GetCoordinateClass();
        const bool isMember = kind == SDI::PositionC::CC_Averaged || kind == SDI::PositionC::CC_Measured;
        if (!isMember || (point->GetStatus() & DELETED))
            continue;
        hasAverage |= kind == SDI::PositionC::CC_Averaged;
        family.push_back(point);
    }
    const bool isInFamily = hasAverage && std::ranges::find(family, source) != family.end();
    return isInFamily ? family : PointsT{source};
}

ODM::DbCodeGroupRefC CopyCodeGroup(const ODM::DbCodeGroupRefC& source, ODM::DbDatabaseC* destination)
{
    if (source.IsNull())
        return {};
    for (const auto& group : ODM::DbCodeGroupExtentC(destination).SetupIterator()) {
        if (group->GetName() == source->GetName())
            return group;
    }
    return ODM::DbCodeGroupC::CreateCodeGroup(destination, source.Ptr());
}
} // namespace

void CopyPointHelperC::CopyCodes(const ODM::DbAbstractPointRefC& source, const ODM::DbTechnicalPointRefC& copy,
                                 ODM::DbDatabaseC* destination)
{
    for (const auto& instance : ODM::Each(source->GetCodeInstanceSet())) {
        const auto values = CodesStoreC::GetAttributeValues(instance);
        CodesStoreC(copy).Store(CopyCodeDescriptor(instance->GetDescriptor(), destination), &values);
    }
}

ODM::DbCodeDescriptorRefC CopyPointHelperC::CopyCodeDescriptor(const ODM::DbCodeDescriptorRefC& source,
                                                               ODM::DbDatabaseC* destination)
{
    if (source.IsNull())
        return {};
    auto code = DBCommonFunctionsC::GetCode(source->GetCodeId(), source->GetIntendedUse(), false, destination, false);
    if (!code.IsNull())
        return code;
    code = ODM::DbCodeDescriptorC::CreateCodeDescriptor(destination, source.Ptr());
    code->SetCodeGroup(CopyCodeGroup(source->GetCodeGroup(), destination));
    for (const auto& attribute : ODM::Each(source->GetCodeAttributeDescriptorSet()))
        ODM::DbCodeAttributeDescriptorC::CreateCodeAttributeDescriptor(destination, attribute.Ptr())
            ->SetCodeDescriptor(code);
    return code;
}

bool CopyPointHelperC::CopyPointToDestinationDb(const ODM::DbTechnicalPointRefC& source, ODM::DbDatabaseC* destination,
                                                ODM::DbTechnicalPointRefC& copy, unsigned long& pointsCopied)
{
    if (source.IsNull() || !destination)
        return false;
    ODM::DbTechnicalPointRefC copied;
    unsigned long count = 0;
    const bool isDone = TransactionManagerC::RunWrite([&] {
        const auto from = source->GetAbstractPoint();
        if (from.IsNull())
            return false;
        auto owner = DBCommonFunctionsC::GetAbstractPoint(from->GetPointId(), destination);
        const bool isNew = owner.IsNull();
        if (isNew)
            owner = ODM::DbAbstractPointC::CreateAbstractPoint(destination, from.Ptr());
        for (const auto& point : PointsToCopy(source)) {
            ODM::DbTechnicalPointRefC made(ODM::DbTechnicalPointC::CreateTechnicalPoint(destination, point.Ptr()));
            made->SetAbstractPoint(owner);
            if (point == source)
                copied = made;
            ++count;
        }
        if (isNew)
            CopyCodes(from, copied, destination);
        return true;
    });
    if (isDone) {
        copy = copied;
        pointsCopied = count;
    }
    return isDone;
}
} // namespace ABL
