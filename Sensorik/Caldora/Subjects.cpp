#include "Sensorik/Caldora/Subjects.h"

#include "Sensorik/Caldora/Remote.h"

namespace SEN {
namespace Board = CALDORA::SEN;

void RemoteSubjectC::attachAgain()
{
    if (HasObservers())
        m_fnAttach();
}

// The board does not count: one detach ends the events of all.
void RemoteSubjectC::OnDetached()
{
    if (!HasObservers())
        m_fnDetach();
}

template <class Interface>
RemoteSubjectC& BoardSubjectsC::Add(CMH::CorbaCmdIfC& oBoard)
{
    using Stub = typename CMH::ProxyC<Interface>::Stub;
    const CMH::ProxyC<Interface> oProxy(oBoard);
    const auto ulCookie = static_cast<std::uint32_t>(m_vecSubjects.size() + 1);
    return *m_vecSubjects.emplace_back(std::make_unique<RemoteSubjectC>(
        [=] { oProxy.Remote (&Stub::attach)(ulCookie); }, [=] { oProxy.Remote (&Stub::detach)(); }));
}

BoardSubjectsC::BoardSubjectsC(CMH::CorbaCmdIfC& oBoard)
    : m_oPassword(Add<Board::PasswordSubjectC>(oBoard)),
      m_oLight(Add<Board::LightSubjectC>(oBoard)),
      m_oFace(Add<Board::FaceSubjectC>(oBoard)),
      m_oInclineState(Add<Board::InclienStateSubjectC>(oBoard)),
      m_oDist(Add<Board::DistSubjectC>(oBoard)),
      m_oMeas(Add<Board::MeasSubjectC>(oBoard)),
      m_oMeasState(Add<Board::MeasStateSubjectC>(oBoard)),
      m_oMeasFinished(Add<Board::QRX::MeasFinishedSubjectC>(oBoard)),
      m_oAutCmdResult(Add<Board::AutCmdResultSubjectC>(oBoard)),
      m_oAutEvent(Add<Board::AutEventSubjectC>(oBoard)),
      m_oTriggerKey(Add<Board::TriggerKeySubjectC>(oBoard))
{}

void BoardSubjectsC::attachAgain()
{
    for (const auto& poSubject : m_vecSubjects)
        poSubject->attachAgain();
}

RemoteSubjectC* BoardSubjectsC::find(std::uint32_t ulCookie) const
{
    return ulCookie >= 1 && ulCookie <= m_vecSubjects.size() ? m_vecSubjects[ulCookie - 1].get() : nullptr;
}

} // namespace SEN
