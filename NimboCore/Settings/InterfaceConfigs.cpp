#include "NimboCore/Settings/InterfaceConfigs.h"

#include "Baselink/Debug.h"
#include "NimboCore/Ports/Interfaces.h"
#include "NimboCore/Ports/NimboInterfController.h"
#include "NimboCore/Sensor/SensorLoader.h"
#include "NimboCore/Settings/Instrument.h"
#include "NimboCore/Settings/NimboConfigurator.h"
#include "NimboCore/System/NimboSystemAccessor.h"
#include "Sensorik/Common/SensorI.h"

namespace NCF {
using CCF::USR::CommonUserConfigSetC;

namespace {
NimboConfiguratorC* Configurator()
{
    return NMN::NimboSystemAccessorC::getNimboConfigurator();
}

bool IsPortMissing(const CCF::InterfConfigItemC& oItem)
{
    return Configurator() && !Configurator()->getSensorTypeProperties()->isPortAvailable(oItem.m_uiRS232PortNum);
}

// Versions without a count have their one item.
template <class Record>
void CountedItems(CCF::RecordStreamC& s, Record& o, std::size_t unSlots, bool bHasCount)
{
    auto& vecItems = s.IsReading() || !o.m_vecItems.empty() ? o.m_vecItems : o.m_vecWithoutPort;
    if (bHasCount)
        CCF::ItemFields(s, vecItems, unSlots);
    else
        s.Slots(vecItems, 1, unSlots);
    if (!s.IsReading())
        return;
    o.m_vecWithoutPort.clear();
    std::ranges::copy_if(vecItems, std::back_inserter(o.m_vecWithoutPort), IsPortMissing);
    std::erase_if(vecItems, IsPortMissing);
}

template <class Item>
RetCodeT CheckItems(CommonUserConfigSetC& oSet, const std::vector<Item>& vecItems, std::size_t unSlots,
                    unsigned short unRecordId)
{
    if (vecItems.size() > unSlots)
        return CPI::RC_TOO_MANY;
    const unsigned long ulOthers = ~CCF::ITF::GetPortSharers(unRecordId);
    const auto Collides = [&](const Item& o) { return o.m_bInUse && oSet.IsPortUsed(o.m_uiRS232PortNum) & ulOthers; };
    return std::ranges::any_of(vecItems, Collides) ? CPI::RC_FAILED : RC_OK;
}

// Any failure is RC_FAILED: a port that is not available would count as done.
template <class Interface, class Item>
RetCodeT Attach(CDV::InterfaceKindT eKind, const std::vector<Item>& vecItems)
{
    if (!Configurator())
        return CPI::RC_MISSING;
    ITF::NimboInterfControllerC& oInterfaces = *Configurator()->getNimboInterfaceController();
    if (const RetCodeT lCode = oInterfaces.removeInterface(eKind); lCode != RC_OK)
        return lCode;
    for (const Item& oItem : vecItems) {
        const unsigned char ucPort = oItem.m_uiRS232PortNum;
        if (oItem.m_bInUse && oInterfaces.addInterface(
                                  ucPort, std::make_unique<Interface>(Configurator(), &oInterfaces, ucPort)) != RC_OK)
            return CPI::RC_FAILED;
    }
    return RC_OK;
}
} // namespace

// --- Data records

void QZFOutputConfigC::Fields(CCF::RecordStreamC& s)
{
    CountedItems(s, *this, MAX_NUM_QZF_OUTPUT_CONFIG, true);
}

RetCodeT QZFOutputConfigC::checkDataConsistency(CommonUserConfigSetC& oSet)
{
    return CheckItems(oSet, m_vecItems, MAX_NUM_QZF_OUTPUT_CONFIG, ID);
}

RetCodeT QZFOutputConfigC::activateInSystem(CommonUserConfigSetC&)
{
    return Attach<NDV::QZFOutputInterfaceC>(CDV::QZF_OUTPUT_INTERF, m_vecItems);
}

// --- Remote commands

void QuorixConfigC::Fields(CCF::RecordStreamC& s)
{
    CountedItems(s, *this, MAX_NUM_QUORIX_CONFIG, s.GetMinor() >= 2);
}

RetCodeT QuorixConfigC::checkDataConsistency(CommonUserConfigSetC& oSet)
{
    return CheckItems(oSet, m_vecItems, MAX_NUM_QUORIX_CONFIG, ID);
}

RetCodeT QuorixConfigC::activateInSystem(CommonUserConfigSetC&)
{
    return Attach<NDV::QuorixInterfaceC>(CDV::QUORIX_INTERF, m_vecItems);
}

// --- Remote-control unit

void TlkConfigC::Fields(CCF::RecordStreamC& s)
{
    CountedItems(s, *this, MAX_NUM_TLK_CONFIG, s.GetMinor() >= 3);
}

RetCodeT TlkConfigC::checkDataConsistency(CommonUserConfigSetC& oSet)
{
    return CheckItems(oSet, m_vecItems, MAX_NUM_TLK_CONFIG, ID);
}

RetCodeT TlkConfigC::activateInSystem(CommonUserConfigSetC&)
{
    TlkConfigC oOld;
    if (Configurator() && oOld.get() == RC_OK && !oOld.m_vecItems.empty() && !m_vecItems.empty() &&
        oOld.m_vecItems[0].m_bInUse != m_vecItems[0].m_bInUse)
    {
        const CCF::ITF::DevicePtrT poDevice =
            Configurator()->getNimboInterfaceController()->getRS232PortDevice(oOld.m_vecItems[0].m_uiRS232PortNum);
        m_vecItems[0].m_strDevice = poDevice ? poDevice->getName() : std::wstring();
    }
    return Attach<NDV::TlkInterfaceC>(CDV::TLK_INTERF, m_vecItems);
}

// --- Remote instrument

std::string RemoteInstrumentConfigItemC::getInstrumentKey() const
{
    if (m_ulKind1 == 0 && m_ulKind2 == 0)
        return "KorvelWmx6271";
    PANIC("false");
    return {};
}

void RemoteInstrumentConfigC::Fields(CCF::RecordStreamC& s)
{
    s(m_oItem.m_bInUse, m_oItem.m_ucMode, m_oItem.m_uiRS232PortNum, m_oItem.m_ulKind1, m_oItem.m_ulKind2);
    if (!s.IsReading())
        return;
    m_oItem.m_bInUse = CCF::HasProperty(PROP_REMOTE) && !IsPortMissing(m_oItem);
    if (IsPortMissing(m_oItem))
        m_oItem.m_ucMode = 0;
}

unsigned long RemoteInstrumentConfigC::IsPortUsed(unsigned char ucPort) const
{
    return m_oItem.m_bInUse && m_oItem.m_uiRS232PortNum == ucPort ? CCF::ITF::GetPortUseBit(ID) : 0;
}

RetCodeT RemoteInstrumentConfigC::checkDataConsistency(CommonUserConfigSetC& oSet)
{
    return CheckItems(oSet, std::vector{m_oItem}, 1, ID);
}

RetCodeT RemoteInstrumentConfigC::activateInSystem(CommonUserConfigSetC&)
{
    const RetCodeT lCode = Attach<NDV::RemoteInstrumentInterfaceC>(CDV::REMOTE_INSTRUMENT_INTERF, std::vector{m_oItem});
    if (SEN::RmiI* poRemote = lCode == RC_OK ? SEN::getRemoteInstrument() : nullptr)
        poRemote->setInstrument(m_oItem.getInstrumentKey(), m_oItem.m_ulKind2);
    return lCode;
}

} // namespace NCF
