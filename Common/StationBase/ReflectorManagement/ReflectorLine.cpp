#include "Common/StationBase/ReflectorManagement/ReflectorLine.h"

#include "Baselink/Resources.h"
#include "Common/StationBase/ReflectorManagement/ReflectorManagement.h"
#include "Registry/Texts.h"
#include "Screenkit/Controls/ManagedComboBox.h"
#include "Toolbox/Log.h"

namespace WBL {
namespace {
using MeasT = SDI::WMXMeasDataC;
}

StringC GetReflectorNameStr(const ReflectorDefT& reflector)
{
    const auto token = [&]() -> unsigned short {
        switch (reflector.GetKind()) {
        case MeasT::RK_Reflectorless:
            return TXT::Reflectorless;
        case MeasT::RK_Circular:
            return TXT::CircularPrism;
        case MeasT::RK_360:
            return TXT::Prism360;
        case MeasT::RK_Mini:
            return TXT::KorvelMiniPrism;
        case MeasT::RK_MiniZero:
            return TXT::MiniPrism0;
        case MeasT::RK_Mini360:
            return TXT::Mini360Prism;
        case MeasT::RK_Tape:
            return TXT::ReflectiveTape;
        case MeasT::RK_ScannerTarget:
            return TXT::ScannerTarget;
        case MeasT::RK_Machine360:
            return TXT::Machine360;
        case MeasT::RK_Rapt27:
            return TXT::Rapt27;
        default:
            return GUI::TextT::NoToken;
        }
    }();
    return token == GUI::TextT::NoToken ? reflector.GetNameStr() : RSC::LoadTxt(0, token);
}

ReflectorComboLineC::ReflectorComboLineC(WPI::MeasConfigC* config)
    : ComboLineCtrlC(IC_ComboBoxDyn), m_poReflectors(std::make_unique<ReflectorListIteratorC>(config))
{
    SetId(4650);
    GetTextCtrl()->SetTextTok(TXT::Reflector, 0);
    SetInputCtrl(std::make_unique<GUI::ManagedComboBoxC>(m_poReflectors.get(),
                                                         [reflectors = m_poReflectors.get()] {
                                                             return std::make_unique<ReflectorManagementControllerC>(
                                                                 *reflectors);
                                                         }),
                 IC_ComboBoxDyn);
    SetCtrlState(CS_ReadWrite);
}

ReflectorComboLineC::~ReflectorComboLineC()
{
    SetInputInputControlType(IC_None);
}

bool ReflectorComboLineC::IsListOpen() const
{
    const auto* const box =
        dynamic_cast<const GUI::ControllerC*>(const_cast<ReflectorComboLineC*>(this)->GetComboBoxDynInputCtrl());
    return box && box->GetActiveController();
}

void ReflectorComboLineC::SetData(WPI::MeasConfigC* config)
{
    if (IsListOpen())
        return;
    m_poReflectors->SetConfig(config);
    Draw();
}

bool ReflectorComboLineC::GetSelectedReflector(ReflectorDefT& reflector) const
{
    const auto* const current = m_poReflectors->GetRowData();
    if (current)
        reflector = current->definition;
    return current != nullptr;
}

bool ReflectorComboLineC::SetSelectedReflector(const StringC& name)
{
    const bool isThere = m_poReflectors->SearchUnique(name, false);
    Draw();
    return isThere;
}

void ReflectorComboLineC::GetReflectorDefinitionList(WPI::MeasConfigC* target) const
{
    auto* const own = m_poReflectors->GetConfig();
    if (!own || !target || own == target)
        return;
    const StringC inUse = target->GetReflector();
    const StringC lastPrism = target->GetReflectorLastUsed(MeasT::EK_IR);
    const StringC lastLong = target->GetReflectorLastUsed(MeasT::EK_LR);
    target->SetDefaultReflectorDef();
    ReflectorDefT reflector;
    for (bool more = own->GetReflectorDefFirst(reflector); more; more = own->GetReflectorDefNext(reflector)) {
        if (IsUserReflector(reflector) || reflector.GetKind() == MeasT::RK_Machine360)
            target->SetReflectorDef(reflector);
    }
    // What the list has deleted cannot be used any more.
    const auto restore = [&](MeasT::EDMKindT kind, const StringC& name) {
        if (target->GetReflectorDef(name, reflector))
            target->SetReflectorLastUsed(kind, name);
    };
    restore(MeasT::EK_IR, lastPrism);
    restore(MeasT::EK_LR, lastLong);
    // One that the list has renamed is in use there under its new name.
    const bool hasPrism = own->GetReflectorKind() != MeasT::RK_Reflectorless;
    if (!target->SetReflector(inUse) && !(hasPrism && target->SetReflector(own->GetReflector())))
        UTL_VERIFY(target->SetReflector(L"Circular Prism"));
}
} // namespace WBL
