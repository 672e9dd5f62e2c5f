#include "Applications/Common/COGO/Inverse/Inverse.h"

#include "Appframe/Data/NewestPoints.h"
#include "Appframe/Jobs/ConversionError.h"
#include "Common/Inverses/InverseRecords.h"
#include "Registry/Commands.h"

namespace COG {
namespace {
enum : long { ID_From = 100, ID_To };

unsigned short GetTitle(bool usesCurrentPosition)
{
    return IsSimpleEdition() ? T::Inverse : usesCurrentPosition ? T::CurrentPosTitle : T::InverseTitle;
}
} // namespace

InverseControllerC::InverseControllerC(bool usesCurrentPosition)
    : FunctionControllerC({GetTitle(usesCurrentPosition), T::InverseHelp, T::Inverse},
                          {CMD::CogoInverse, 100, [this](ABL::FieldsC& field) { field(m_bReverseDirection); }}),
      m_bUsesCurrentPosition(usesCurrentPosition)
{
    const auto newest = ABL::GetNewestPoints(2);
    m_oFrom = newest[0];
    m_oTo = newest[1];
    SetFunctionKey(F1, {TXT::STORE});
    GetInputPage().OfferTools(IsSimpleEdition() ? InputPageC::ToolsT::None : InputPageC::ToolsT::Survey);
    if (usesCurrentPosition)
        GetInputPage().SetFunctionKey(F3, T::REV, [this] {
            m_bReverseDirection = !m_bReverseDirection;
            GetInputPage().Rebuild();
        });
}

FieldsT InverseControllerC::GetFields()
{
    const auto current = LoadText(T::CurrentPosition);
    return FieldsT{IsFromCurrent() ? ShownText(T::From, current) : Point(ID_From, T::From, m_oFrom, T::PickFrom),
                   IsToCurrent() ? ShownText(T::To, current) : Point(ID_To, T::To, m_oTo, T::PickTo)} +
           ShowInverse(FollowInput(), GetConfig().GetDistanceLabel());
}

InverseT InverseControllerC::Calculate() const
{
    if (m_oFrom.IsNull() || m_oTo.IsNull())
        throw FaultT{FaultT::NoPoint, m_oFrom.IsNull() ? ID_From : ID_To};
    return CalcInverse(GetFrom(), GetTo(), GetKind(), ID_From, ID_To);
}

// Empty while it cannot be calculated
InverseT InverseControllerC::FollowInput()
{
    try {
        return Calculate();
    } catch (const FaultT& fault) {
        if (fault.kind == FaultT::NoConversion)
            ABL::TellMissingModelFile(m_bMissingFileTold);
        return {};
    }
}

void InverseControllerC::Draw(DrawingC& map)
{
    if (!IsFromCurrent())
        map.Given(m_oFrom);
    if (!IsToCurrent())
        map.Given(m_oTo);
    map.Line(GetFrom(), GetTo(), DrawingC::Arrow);
    if (m_bUsesCurrentPosition)
        map.Rover(m_oCurrent.Get());
}

void InverseControllerC::BeginRecord()
{
    GetCogoModel().BeginRecord(m_bUsesCurrentPosition ? CMD::CogoCurrentPosition : CMD::CogoInverse,
                               [](ODM::DbApplicationC& run) {
                                   DbCogoInverseApplSettingsAccessorC settings;
                                   settings.AttachApplResult(&run);
                                   settings.Task = LoadText(T::InversePtToPt);
                               });
}

void InverseControllerC::OnControllerActivated()
{
    m_oCurrent.Follow(m_bUsesCurrentPosition);
    FunctionControllerC::OnControllerActivated();
}

void InverseControllerC::OnControllerClosed(long code)
{
    m_oCurrent.Follow(false);
    FunctionControllerC::OnControllerClosed(code);
}

void InverseControllerC::OnF1Pressed()
{
    Attempt([this] {
        m_oInverse = Calculate();
        auto& model = GetCogoModel();
        if (!model.Store([&] { WriteInverse(model.AddPointResult(m_oTo, "PointTo"), m_oInverse, m_oFrom); }))
            return;
        ShowNote(T::ResultsStored);
        if (m_bClosesAfterStore)
            Close(EC_KEY_CONT);
    });
}
} // namespace COG
