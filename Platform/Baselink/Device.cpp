#include "Baselink/Device.h"

#include "Baselink/Files/File.h"
#include "Baselink/Files/IniFile.h"
#include "Baselink/Interface.h"
#include "Toolbox/Log.h"
#include "Toolbox/Text.h"

#include <utility>

namespace CDT::FIL {
namespace {
constexpr const char *LIST = "list", *VERSION = "version", *DEVICES = "devices";
constexpr const char *NAME = "name", *KIND = "class", *DATA = "data";
constexpr const char *CHANNEL = "channel", *TCP_PORT = "tcp-port";
constexpr unsigned long THIS_VERSION = 1;

std::optional<unsigned long> FindNumber(const BSS::UTI::IniFileC& oFile, std::string_view strSection,
                                        const char* szName)
{
    const std::string* pstrValue = oFile.Find(strSection, szName);
    return pstrValue ? BSS::UTI::ToUnsigned(*pstrValue) : std::nullopt;
}

using LinkT = CDV::LinkSettingsT;
constexpr std::pair<const char*, std::wstring LinkT::*> LINK_TEXTS[] = {
    {"number", &LinkT::strNumber}, {"address", &LinkT::strAddress}, {"mask", &LinkT::strMask}};

LinkT ReadLink(const BSS::UTI::IniFileC& oFile, std::string_view strSection)
{
    LinkT oLink;
    oLink.ulChannel = FindNumber(oFile, strSection, CHANNEL).value_or(oLink.ulChannel);
    oLink.ulTcpPort = FindNumber(oFile, strSection, TCP_PORT).value_or(oLink.ulTcpPort);
    for (const auto& [szName, pstrText] : LINK_TEXTS) {
        if (const std::string* pstrValue = oFile.Find(strSection, szName))
            oLink.*pstrText = UTL::FromUtf8(*pstrValue);
    }
    return oLink;
}

// Only of a device where something has been set.
void WriteLink(BSS::UTI::IniFileC& oFile, std::string_view strSection, const LinkT& oLink)
{
    if (oLink == LinkT())
        return;
    oFile.Set(strSection, CHANNEL, std::to_string(oLink.ulChannel));
    oFile.Set(strSection, TCP_PORT, std::to_string(oLink.ulTcpPort));
    for (const auto& [szName, pstrText] : LINK_TEXTS)
        oFile.Set(strSection, szName, UTL::ToUtf8(UTL::Trim(oLink.*pstrText)));
}

// Appends the whole entries; false when something is missing. A last line without its end was cut.
bool ParseList(std::string_view strText, std::vector<DeviceListC::EntryT>& vecEntries)
{
    BSS::UTI::IniFileC oFile;
    if (!oFile.Parse(strText.substr(0, strText.rfind('\n') + 1)) || FindNumber(oFile, LIST, VERSION) != THIS_VERSION)
        return false;
    for (const std::string& strSection : oFile.GetSections()) {
        const std::string *pstrName = oFile.Find(strSection, NAME), *pstrData = oFile.Find(strSection, DATA);
        const auto oulClass = FindNumber(oFile, strSection, KIND);
        if (pstrName && !pstrName->empty() && pstrData && oulClass && std::in_range<unsigned short>(*oulClass))
            vecEntries.push_back({{static_cast<unsigned short>(*oulClass), UTL::FromUtf8(*pstrName)},
                                  *pstrData,
                                  ReadLink(oFile, strSection)});
    }
    return FindNumber(oFile, LIST, DEVICES) == vecEntries.size();
}
} // namespace

DeviceListC::~DeviceListC() = default;

RetCodeT DeviceListC::open(const std::filesystem::path& oPath)
{
    m_oPath = oPath;
    m_vecEntries.clear();
    std::string strText;
    m_bNew = !BSS::BIO::LoadFile(oPath, strText);
    if (!m_bNew && !ParseList(strText, m_vecEntries))
        setDamaged();
    std::error_code oError;
    return std::filesystem::is_directory(oPath.parent_path(), oError) ? RC_OK : CPI::RC_FAILED;
}

void DeviceListC::setDamaged()
{
    if (!std::exchange(m_bNew, true))
        BSS::BIO::SetAside(m_oPath, "The device list");
}

RetCodeT DeviceListC::save(std::vector<EntryT> vecEntries)
{
    m_vecEntries = std::move(vecEntries);
    m_bNew = false;
    BSS::UTI::IniFileC oFile;
    oFile.Set(LIST, VERSION, std::to_string(THIS_VERSION));
    oFile.Set(LIST, DEVICES, std::to_string(m_vecEntries.size()));
    int i = 0;
    for (const EntryT& oEntry : m_vecEntries) {
        const std::string strSection = std::to_string(++i);
        oFile.Set(strSection, NAME, UTL::ToUtf8(oEntry.oHeader.strName));
        oFile.Set(strSection, KIND, std::to_string(oEntry.oHeader.unProxyClass));
        oFile.Set(strSection, DATA, oEntry.strData);
        WriteLink(oFile, strSection, oEntry.oLink);
    }
    return BSS::BIO::SaveFile(m_oPath, oFile.ToText()) ? RC_OK : CPI::RC_FAILED;
}
} // namespace CDT::FIL

namespace CCF::ITF {
using BSS::TSK::GuardC;

namespace {
// Each with a comma behind it but the last.
std::string Join(std::initializer_list<unsigned long> aulNumbers)
{
    std::string strText;
    for (const unsigned long ul : aulNumbers)
        strText += (strText.empty() ? "" : ",") + std::to_string(ul);
    return strText;
}

// Takes a number and the comma behind it off the text.
template <class T>
bool Take(std::string_view& strText, T& value, unsigned long ulMin = 0, unsigned long ulMax = 0xFFFFFFFF)
{
    const std::size_t unEnd = std::min(strText.find(','), strText.size());
    const std::optional<unsigned long> oulNumber = BSS::UTI::ToUnsigned(strText.substr(0, unEnd));
    if (!oulNumber || *oulNumber < ulMin || *oulNumber > ulMax)
        return false;
    value = static_cast<T>(*oulNumber);
    strText.remove_prefix(std::min(unEnd + 1, strText.size()));
    return true;
}
} // namespace

DeviceProxyC::~DeviceProxyC() = default;

void DeviceProxyC::setConnected(bool bConnected)
{
    if (m_bConnected.exchange(bConnected) != bConnected)
        m_oStateSubject.Notify(bConnected);
}

std::string DeviceProxyC::saveData() const
{
    const CDV::PortSettingsT& o = m_oPortSettings;
    return Join({o.ulBaudRate, o.ucDataBits, o.ucParity, o.ucStopBits, o.bFlowControl, o.bLocal, m_bBridge});
}

RetCodeT DeviceProxyC::loadData(std::string_view str)
{
    CDV::PortSettingsT o;
    bool bBridge = false;
    if (!Take(str, o.ulBaudRate, 1) || !Take(str, o.ucDataBits, 5, 8) || !Take(str, o.ucParity, 0, 2) ||
        !Take(str, o.ucStopBits, 1, 2) || !Take(str, o.bFlowControl, 0, 1) || !Take(str, o.bLocal, 0, 1) ||
        !Take(str, bBridge, 0, 1) || !str.empty())
        return CPI::RC_FAILED;
    m_oPortSettings = o;
    m_bBridge = bBridge;
    return RC_OK;
}

// Behind the port settings and a semicolon; the prefix ends the line.
std::string LyrenDeviceProxyC::saveData() const
{
    const LyrenDataT& o = m_oData;
    return RS232ProxyC::saveData() + ';' +
           Join({o.ulDeviceClass, o.ulMultidrop, o.ulConnectability, o.ulDiscoverability, o.ulServerProfile,
                 o.ulRemotePeers, o.ulFeatureMask}) +
           ',' + o.strNamePrefix;
}

RetCodeT LyrenDeviceProxyC::loadData(std::string_view strData)
{
    const std::size_t unOwn = strData.find(';');
    std::string_view str = unOwn == strData.npos ? std::string_view() : strData.substr(unOwn + 1);
    LyrenDataT o;
    if (!Take(str, o.ulDeviceClass) || !Take(str, o.ulMultidrop) || !Take(str, o.ulConnectability) ||
        !Take(str, o.ulDiscoverability) || !Take(str, o.ulServerProfile) || !Take(str, o.ulRemotePeers) ||
        !Take(str, o.ulFeatureMask) || RS232ProxyC::loadData(strData.substr(0, unOwn)) != RC_OK)
        return CPI::RC_FAILED;
    o.strNamePrefix = str;
    m_oData = o;
    return RC_OK;
}

RetCodeT LyrenDeviceProxyC::keepLyrenData(const LyrenDataT& oData)
{
    const bool bChanged = std::exchange(m_oData, oData) != oData;
    return bChanged && getCollection() ? getCollection()->insert(DevicePtrT(this)) : RC_OK;
}

BridgeProxyC::BridgeProxyC(DeviceProxyCollectionC* poCollection) : RS232ProxyC(poCollection)
{
    setName(L"Bridge");
    setBridgeDevice(true);
}

std::unique_ptr<CDV::COM::DevControllerC> PhoneProxyC::createDeviceController(CDV::COM::InBetweenPortC* poPort) const
{
    return std::make_unique<CDV::COM::CDDevControllerC>(poPort);
}

std::unique_ptr<CDV::COM::DevControllerC>
LyrenDeviceProxyC::createDeviceController(CDV::COM::InBetweenPortC* poPort) const
{
    return std::make_unique<CDV::COM::LyrenDeviceControllerC>(poPort);
}

std::unique_ptr<CDV::COM::DevControllerC> DeviceProxyC::createDeviceController(CDV::COM::InBetweenPortC*) const
{
    return nullptr;
}

void RS232ProxyC::accept(DeviceProxyVisitorC* poVisitor)
{
    poVisitor->visitRS232(this);
}
void RadioProxyC::accept(DeviceProxyVisitorC* poVisitor)
{
    poVisitor->visitRadio(this);
}
void ModemProxyC::accept(DeviceProxyVisitorC* poVisitor)
{
    poVisitor->visitModem(this);
}
void PhoneProxyC::accept(DeviceProxyVisitorC* poVisitor)
{
    poVisitor->visitPhone(this);
}
void NetPortProxyC::accept(DeviceProxyVisitorC* poVisitor)
{
    poVisitor->visitNetPortDevice(this);
}

std::unique_ptr<CDV::COM::DevControllerC> RS232ProxyC::createDeviceController(CDV::COM::InBetweenPortC* poPort) const
{
    return std::make_unique<CDV::COM::DevControllerC>(poPort);
}

CDV::COM::DevControllerC* RS232ProxyC::getController() const
{
    CommonInterfControllerC* poController = getCollection() ? getCollection()->getInterfController() : nullptr;
    return isActive() && poController ? poController->getDeviceController(getPortNum()) : nullptr;
}

RetCodeT RS232ProxyC::startSwitchToCommandMode()
{
    const GuardC oGuard(getLock());
    CDV::COM::DevControllerC* poController = getController();
    return poController ? poController->startSwitchToCommandMode() : CPI::RC_NOT_AVAILABLE;
}

RetCodeT RS232ProxyC::endSwitchToCommandMode()
{
    const GuardC oGuard(getLock());
    CDV::COM::DevControllerC* poController = getController();
    return poController ? poController->endSwitchToCommandMode() : CPI::RC_NOT_AVAILABLE;
}

RetCodeT RS232ProxyC::switchToDataMode()
{
    const GuardC oGuard(getLock());
    CDV::COM::DevControllerC* poController = getController();
    return poController ? poController->switchToDataMode() : CPI::RC_NOT_AVAILABLE;
}

RetCodeT RadioProxyC::getTransceiverMode(unsigned char& ucMode)
{
    ucMode = 0;
    return getController() ? RC_OK : CPI::RC_NOT_AVAILABLE;
}

DeviceProxyFactoryC::~DeviceProxyFactoryC() = default;

RetCodeT DeviceProxyFactoryC::generateProxy(const DeviceHeaderT& oHeader, DevicePtrT& poDevice)
{
    if (oHeader.unProxyClass == 1)
        poDevice = new RS232ProxyC(m_poCollection);
    else if (oHeader.unProxyClass == 12)
        poDevice = new PhoneProxyC(m_poCollection);
    else if (oHeader.unProxyClass == NetPortProxyC::PROXY_CLASS)
        poDevice = new NetPortProxyC(m_poCollection);
    else
        return CPI::RC_NOT_AVAILABLE;
    poDevice->setName(oHeader.strName);
    return RC_OK;
}

RetCodeT DeviceProxyFactoryC::loadProxyData(const std::string& strData, DevicePtrT poDevice)
{
    if (!poDevice)
        return CPI::RC_FAILED;
    if (!verifyDeviceType(poDevice->getDeviceProxyClass()))
        return CPI::RC_NOT_AVAILABLE;
    const GuardC oGuard(poDevice->getLock());
    return poDevice->loadData(strData);
}

std::string DeviceProxyFactoryC::saveProxyData(const DevicePtrT& poDevice)
{
    return poDevice->saveData();
}

RetCodeT DeviceProxyFactoryC::addDefaultProxiesToList(const wchar_t* szName)
{
    RetCodeT rc = szName ? CPI::RC_NOT_AVAILABLE : RC_OK;
    for (const DeviceHeaderT& oHeader : {DeviceHeaderT{1, L"RS232"}, DeviceHeaderT{12, L"GSM"}}) {
        DevicePtrT poDevice;
        if ((!szName || oHeader.strName == szName) && m_poCollection && generateProxy(oHeader, poDevice) == RC_OK)
            rc = m_poCollection->insert(poDevice);
    }
    return rc;
}

bool DeviceProxyFactoryC::verifyDeviceType(unsigned short unProxyClass)
{
    return unProxyClass == 1 || unProxyClass == 12 || unProxyClass == NetPortProxyC::PROXY_CLASS;
}

DeviceProxyCollectionC::~DeviceProxyCollectionC() = default;

void DeviceProxyCollectionC::setProxyFactory(DeviceProxyFactoryC* poFactory)
{
    const GuardC oGuard(m_oMutex);
    if (!poFactory && !m_poOwnFactory)
        m_poOwnFactory = std::make_unique<DeviceProxyFactoryC>();
    m_poFactory = poFactory ? poFactory : m_poOwnFactory.get();
    m_poFactory->m_poCollection = this;
}

DevicePtrT DeviceProxyCollectionC::findByName(const std::wstring& strName) const
{
    const GuardC oGuard(m_oMutex);
    const auto it = std::find_if(m_vecDevices.begin(), m_vecDevices.end(),
                                 [&](const DevicePtrT& po) { return po->getName() == strName; });
    return it == m_vecDevices.end() ? DevicePtrT() : *it;
}

std::vector<DevicePtrT> DeviceProxyCollectionC::getDevices() const
{
    const GuardC oGuard(m_oMutex);
    return m_vecDevices;
}

DevicePtrT DeviceProxyCollectionC::getNetPortDevice(unsigned char ucNumber)
{
    constexpr unsigned char NET_PORTS = 3;
    if (ucNumber < 1 || ucNumber > NET_PORTS)
        return {};
    const std::wstring strName = L"NET" + std::to_wstring(ucNumber);
    if (DevicePtrT poKept = findByName(strName))
        return poKept;
    const DevicePtrT poDevice = UTL::MakeRef<NetPortProxyC>(this);
    poDevice->setName(strName);
    poDevice->getLinkSettings().strAddress = L"0.0.0.0";
    poDevice->getLinkSettings().strMask = L"255.255.255.0";
    return poDevice;
}

RetCodeT DeviceProxyCollectionC::addFactoryDevices(const wchar_t* szName)
{
    const GuardC oGuard(m_oMutex);
    if (!m_poFactory)
        setProxyFactory(nullptr);
    return m_poFactory->addDefaultProxiesToList(szName);
}

RetCodeT DeviceProxyCollectionC::insert(DevicePtrT poDevice)
{
    if (!poDevice || poDevice->getName().empty() || !BSS::UTI::IniFileC::IsValue(UTL::ToUtf8(poDevice->getName())))
        return CPI::RC_INVALID_VALUE;
    const GuardC oGuard(m_oMutex);
    const auto it = std::find_if(m_vecDevices.begin(), m_vecDevices.end(),
                                 [&](const DevicePtrT& po) { return po->getName() == poDevice->getName(); });
    if (it != m_vecDevices.end())
        *it = poDevice;
    else
        m_vecDevices.push_back(poDevice);
    return Save();
}

RetCodeT DeviceProxyCollectionC::remove(DevicePtrT poDevice)
{
    const GuardC oGuard(m_oMutex);
    const auto it = std::find(m_vecDevices.begin(), m_vecDevices.end(), poDevice);
    if (!poDevice || it == m_vecDevices.end())
        return CPI::RC_NOT_AVAILABLE;
    if (poDevice->isActive())
        return CPI::RC_FAILED;
    m_vecDevices.erase(it);
    return Save();
}

void DeviceProxyCollectionC::connect(CDT::FIL::DeviceListC* poList)
{
    const GuardC oGuard(m_oMutex);
    m_poList = poList;
    if (!poList)
        return;
    if (!m_poFactory)
        setProxyFactory(nullptr);
    m_bLoading = true;
    Load();
    if (poList->isNew()) {
        const std::vector<DevicePtrT> vecKept = m_vecDevices;
        addFactoryDevices();
        for (const DevicePtrT& poDevice : vecKept)
            insert(poDevice);
    }
    m_bLoading = false;
    if (poList->isNew())
        UTL_VERIFY(Save() == RC_OK);
}

void DeviceProxyCollectionC::disconnect(CDT::FIL::DeviceListC* poList)
{
    const GuardC oGuard(m_oMutex);
    if (m_poList == poList)
        m_poList = nullptr;
}

void DeviceProxyCollectionC::Load()
{
    for (const auto& oEntry : m_poList->getEntries()) {
        DevicePtrT poDevice;
        if (!m_poFactory->verifyDeviceType(oEntry.oHeader.unProxyClass) ||
            m_poFactory->generateProxy(oEntry.oHeader, poDevice) != RC_OK || !poDevice)
            continue;
        poDevice->setName(oEntry.oHeader.strName);
        poDevice->getLinkSettings() = oEntry.oLink;
        if (m_poFactory->loadProxyData(oEntry.strData, poDevice) != RC_OK || insert(poDevice) != RC_OK)
            m_poList->setDamaged();
    }
}

RetCodeT DeviceProxyCollectionC::Save() const
{
    if (!m_poList || m_bLoading)
        return RC_OK;
    std::vector<CDT::FIL::DeviceListC::EntryT> vecEntries;
    for (const DevicePtrT& po : m_vecDevices)
        vecEntries.push_back(
            {{po->getDeviceProxyClass(), po->getName()}, m_poFactory->saveProxyData(po), po->getLinkSettings()});
    return m_poList->save(std::move(vecEntries));
}

DeviceProxyVisitorC::~DeviceProxyVisitorC() = default;
void DeviceProxyVisitorC::visitDevice(DeviceProxyC*) {}
void DeviceProxyVisitorC::visitRS232(RS232ProxyC* po)
{
    visitDevice(po);
}
void DeviceProxyVisitorC::visitBluvane(RS232ProxyC* po)
{
    visitDevice(po);
}
void DeviceProxyVisitorC::visitRx6271(DeviceProxyC* po)
{
    visitDevice(po);
}
void DeviceProxyVisitorC::visitExportJob(DeviceProxyC* po)
{
    visitDevice(po);
}
void DeviceProxyVisitorC::visitTessenRec5(DeviceProxyC* po)
{
    visitDevice(po);
}
void DeviceProxyVisitorC::visitGelmora(DeviceProxyC* po)
{
    visitDevice(po);
}
void DeviceProxyVisitorC::visitMirvaSD3(DeviceProxyC* po)
{
    visitDevice(po);
}
void DeviceProxyVisitorC::visitKorvelBrenvik(DeviceProxyC* po)
{
    visitDevice(po);
}
void DeviceProxyVisitorC::visitTorrin(DeviceProxyC* po)
{
    visitDevice(po);
}
void DeviceProxyVisitorC::visitOmbrel(DeviceProxyC* po)
{
    visitDevice(po);
}
void DeviceProxyVisitorC::visitRadio(RadioProxyC* po)
{
    visitDevice(po);
}
void DeviceProxyVisitorC::visitTolcrestRadio(RadioProxyC* po)
{
    visitRadio(po);
}
void DeviceProxyVisitorC::visitSorren3ARadio(RadioProxyC* po)
{
    visitRadio(po);
}
void DeviceProxyVisitorC::visitSorren2AxRadio(RadioProxyC* po)
{
    visitRadio(po);
}
void DeviceProxyVisitorC::visitSorren2AxeRadio(RadioProxyC* po)
{
    visitRadio(po);
}
void DeviceProxyVisitorC::visitTolcrestRFMRadio(RadioProxyC* po)
{
    visitRadio(po);
}
void DeviceProxyVisitorC::visitTalvor5Radio(RadioProxyC* po)
{
    visitRadio(po);
}
void DeviceProxyVisitorC::visitArvaleRadio(RadioProxyC* po)
{
    visitRadio(po);
}
void DeviceProxyVisitorC::visitArvaleRxoRadio(RadioProxyC* po)
{
    visitRadio(po);
}
void DeviceProxyVisitorC::visitFenix3RRadio(RadioProxyC* po)
{
    visitRadio(po);
}
void DeviceProxyVisitorC::visitFenix3XRadio(RadioProxyC* po)
{
    visitRadio(po);
}
void DeviceProxyVisitorC::visitModem(ModemProxyC* po)
{
    visitRadio(po);
}
void DeviceProxyVisitorC::visitInternalModem(ModemProxyC* po)
{
    visitModem(po);
}
void DeviceProxyVisitorC::visitKivra23(ModemProxyC* po)
{
    visitModem(po);
}
void DeviceProxyVisitorC::visitConnectDevice(DeviceProxyC* po)
{
    visitDevice(po);
}
void DeviceProxyVisitorC::visitCDDevice(DeviceProxyC* po)
{
    visitConnectDevice(po);
}
void DeviceProxyVisitorC::visitZephRelay(DeviceProxyC* po)
{
    visitConnectDevice(po);
}
void DeviceProxyVisitorC::visitNetPortDevice(DeviceProxyC* po)
{
    visitConnectDevice(po);
}
void DeviceProxyVisitorC::visitPhone(PhoneProxyC* po)
{
    visitConnectDevice(po);
}
void DeviceProxyVisitorC::visitPhoneUS(PhoneProxyC* po)
{
    visitPhone(po);
}
void DeviceProxyVisitorC::visitPhoneCdma(PhoneProxyC* po)
{
    visitPhone(po);
}
void DeviceProxyVisitorC::visitPhoneUMTS(PhoneProxyC* po)
{
    visitPhone(po);
}
} // namespace CCF::ITF
