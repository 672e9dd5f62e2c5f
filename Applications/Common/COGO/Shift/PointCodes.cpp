#include "Applications/Common/COGO/Shift/PointCodes.h"

#include "Appframe/Codes/Codes.h"
#include "Appframe/Data/CopyPoint.h"

namespace COG {
namespace {
using AttributesT = std::vector<ODM::DbCodeAttributeDescriptorRefC>;

std::optional<ODM::DbVariantC> FindValue(const ODM::DbCodeInstanceC& code,
                                         const ODM::DbCodeAttributeDescriptorRefC& attribute)
{
    for (const auto& value : ODM::Each(code.GetCodeAttributeInstanceSet())) {
        if (value->GetCodeAttributeDescriptor() == attribute)
            return value->GetAttributeValue();
    }
    return std::nullopt;
}

bool MeansTheSame(const ODM::DbCodeDescriptorC& source, const ODM::DbCodeDescriptorC& target)
{
    const auto &group = source.GetCodeGroup(), &other = target.GetCodeGroup();
    return source.GetDescription() == target.GetDescription() && source.GetShortcut() == target.GetShortcut() &&
           (group.IsNull() || (!other.IsNull() && group->GetName() == other->GetName()));
}

bool TakeValues(const AttributesT& attributes, const PointCodeT& code)
{
    return std::ranges::equal(attributes, code.values, [](const auto& attribute, const auto& value) {
        ODM::DbCodeAttributeInstanceC trial;
        trial.SetCodeAttributeDescriptor(attribute);
        trial.SetAttributeValue(value.value_or(ODM::DbVariantC()));
        return !value || trial.CheckComplianceWithDescriptor() == 0;
    });
}

bool HasCode(const ODM::DbAbstractPointC& point, const ODM::DbCodeDescriptorRefC& code)
{
    for (const auto& instance : ODM::Each(point.GetCodeInstanceSet())) {
        if (instance->GetDescriptor() == code)
            return true;
    }
    return false;
}

// All other points of its id are deleted.
bool IsAlone(const PointRefT& point)
{
    for (const auto& other : ODM::Each(point->GetAbstractPoint()->GetTechnicalPointSet())) {
        if (other != point && !(other->GetStatus() & ODM::DbTechnicalPointC::TPS_Deleted))
            return false;
    }
    return true;
}

void AttachCode(const PointCodeT& code, const ODM::DbCodeDescriptorRefC& target, const AttributesT& attributes,
                const ODM::DbAbstractPointRefC& point)
{
    const ODM::DbCodeInstanceRefC instance(ODM::DbCodeInstanceC::CreateCodeInstance(point));
    instance->SetDescriptor(target);
    instance->SetLastEditTime(GUI::EditTimeCtrlC::GetActualTime());
    for (size_t i = 0; i < attributes.size(); ++i) {
        if (!code.values[i])
            continue;
        auto& value = *ODM::DbCodeAttributeInstanceC::CreateCodeAttributeInstance(instance);
        value.SetCodeAttributeDescriptor(attributes[i]);
        value.SetAttributeValue(*code.values[i]);
    }
}
} // namespace

std::vector<PointCodeT> ReadPointCodes(const PointRefT& point)
{
    std::vector<PointCodeT> codes;
    for (const auto& instance : ODM::Each(point->GetAbstractPoint()->GetCodeInstanceSet())) {
        if (instance->GetDescriptor().IsNull())
            break;
        auto& code = codes.emplace_back(PointCodeT{instance->GetDescriptor(), {}});
        for (const auto& attribute : ABL::CodesStoreC::GetAttributes(*code.descriptor))
            code.values.push_back(FindValue(*instance, attribute));
    }
    return codes;
}

// The code of a point that was replaced or deleted would hide the new one.
void CopyPointCodes(const std::vector<PointCodeT>& codes, const PointRefT& to, ODM::DbDatabaseC& job)
{
    const auto owner = to->GetAbstractPoint();
    if (!codes.empty() && owner->GetCodeInstanceSet() && IsAlone(to))
        ABL::CodesStoreC(to).ClearCodeInstance();
    for (const auto& code : codes) {
        const auto target = ABL::CopyPointHelperC::CopyCodeDescriptor(code.descriptor, &job);
        if (!MeansTheSame(*code.descriptor, *target))
            return;
        const auto attributes = ABL::CodesStoreC::GetAttributes(*target);
        if (!HasCode(*owner, target) && (target == code.descriptor || TakeValues(attributes, code)))
            AttachCode(code, target, attributes, owner);
    }
}
} // namespace COG
