#include "NimboCore/Remote/QuorixController.h"

#include "Baselink/Interface.h"
#include "NimboCore/Remote/Dispatcher.h"

#include <utility>

namespace COM {

namespace {
constexpr std::size_t MAX_LINE = 1024;

bool IsRequest(const std::string& strLine)
{
    return !strLine.empty() && strLine[0] >= '0' && strLine[0] <= '9';
}
} // namespace

// One port: collects what arrives into lines and writes the replies.
class QuorixControllerC::ChannelC : public CDV::ReaderI, public std::enable_shared_from_this<ChannelC> {
public:
    ChannelC(QuorixControllerC& oController, unsigned char ucPort, CDV::WriterI* poWriter, ConnectReaderT fnConnect)
        : m_oController(oController), m_ucPort(ucPort), m_poWriter(poWriter), m_fnConnect(std::move(fnConnect))
    {}

    void Open() { m_fnConnect(this); }
    void Close()
    {
        m_fnConnect(nullptr);
        const std::lock_guard oGuard(m_oWriterMutex);
        m_poWriter = nullptr;
    }
    unsigned char GetPort() const { return m_ucPort; }

    void Write(const std::string& strText)
    {
        const std::lock_guard oGuard(m_oWriterMutex);
        if (m_poWriter)
            m_poWriter->write(reinterpret_cast<const unsigned char*>(strText.data()),
                              static_cast<unsigned short>(strText.size()));
    }

    void onReceived(const unsigned char* pBytes, unsigned short unLength) override
    {
        for (const unsigned char uc : std::span(pBytes, unLength))
            if (uc == '\n')
                EndLine();
            else if (m_strLine.size() < MAX_LINE)
                m_strLine += static_cast<char>(uc);
            else
                m_bTooLong = true;
    }

private:
    void EndLine()
    {
        if (m_strLine.ends_with('\r'))
            m_strLine.pop_back();
        m_oController.OnLine(shared_from_this(), std::exchange(m_strLine, {}), std::exchange(m_bTooLong, false));
    }

    QuorixControllerC& m_oController;
    const unsigned char m_ucPort;
    std::mutex m_oWriterMutex; // guards the writer
    CDV::WriterI* m_poWriter;
    const ConnectReaderT m_fnConnect;
    std::string m_strLine;
    bool m_bTooLong = false;
};

QuorixControllerC::QuorixControllerC() = default;

QuorixControllerC::~QuorixControllerC()
{
    for (const auto& [ucPort, poChannel] : m_mapChannels)
        poChannel->Close();
}

RetCodeT QuorixControllerC::start(BSS::TSK::StartModeT eMode)
{
    return m_oTask.start(eMode);
}

RetCodeT QuorixControllerC::stop(BSS::TSK::StopModeT eMode)
{
    setExecutionEnabled(false);
    m_oTask.stop(eMode);
    return m_oTask.waitForStop(eMode);
}

RetCodeT QuorixControllerC::open(unsigned char ucPort, CDV::WriterI* poWriter, ConnectReaderT fnConnect)
{
    if (!poWriter || !fnConnect)
        return CPI::RC_FAILED;
    close(ucPort);
    const auto poChannel = std::make_shared<ChannelC>(*this, ucPort, poWriter, std::move(fnConnect));
    {
        const std::lock_guard oGuard(m_oMutex);
        m_mapChannels[ucPort] = poChannel;
    }
    poChannel->Open();
    if (m_bStartUpMessage)
        poChannel->Write(Reply(0, " \"WMX6271\""));
    return RC_OK;
}

RetCodeT QuorixControllerC::close(unsigned char ucPort)
{
    std::shared_ptr<ChannelC> poChannel;
    {
        const std::lock_guard oGuard(m_oMutex);
        const auto oFound = m_mapChannels.find(ucPort);
        if (oFound == m_mapChannels.end())
            return CPI::RC_NOT_OPEN;
        poChannel = std::move(oFound->second);
        m_mapChannels.erase(oFound);
    }
    poChannel->Close();
    return RC_OK;
}

void QuorixControllerC::OnLine(const std::shared_ptr<ChannelC>& poChannel, std::string strLine, bool bTooLong)
{
    constexpr char NAK = 0x15; // refuses a data record
    if (strLine.empty() || strLine[0] == NAK)
        return;
    if (!IsRequest(strLine)) {
        m_oAcknowledgeSubject.Notify(0, poChannel->GetPort());
        return;
    }
    m_oTask.Post([this, poChannel, strLine = std::move(strLine), bTooLong] {
        poChannel->Write(bTooLong ? Reply(PROTOCOL_BAD_PARAMETERS) : Execute(strLine));
    });
}

std::string QuorixControllerC::Execute(const std::string& strRequest)
{
    if (!m_bEnabled)
        return Reply(PROTOCOL_NOT_ENABLED);
    const std::string strReply = Dispatch(strRequest);
    m_oCommandSubject.Notify(ProcedureNumber(strRequest), 0);
    return strReply;
}

} // namespace COM
