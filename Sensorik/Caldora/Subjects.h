#pragma once

#include "Baselink/Task.h"

#include <cstdint>
#include <functional>
#include <vector>

namespace CMH {
class CorbaCmdIfC;
}

namespace SEN {
// Mirrors a subject of the board, which is asked to tell its events while there are observers here. These may attach
// without a connection, and stay over its loss.
class RemoteSubjectC : public BSS::TSK::SubjectC {
public:
    RemoteSubjectC(std::function<void()> fnAttach, std::function<void()> fnDetach)
        : m_fnAttach(std::move(fnAttach)), m_fnDetach(std::move(fnDetach))
    {}

    void attachAgain();

private:
    void OnAttached() override { attachAgain(); }
    void OnDetached() override;

    const std::function<void()> m_fnAttach, m_fnDetach;
};

// The subjects of the board. The cookie by which it names one is a number in this table.
class BoardSubjectsC {
public:
    explicit BoardSubjectsC(CMH::CorbaCmdIfC&);

    // To a new server.
    void attachAgain();

    // Null for a cookie that was never given out.
    RemoteSubjectC* find(std::uint32_t ulCookie) const;

private:
    template <class Interface>
    RemoteSubjectC& Add(CMH::CorbaCmdIfC&);

    std::vector<std::unique_ptr<RemoteSubjectC>> m_vecSubjects;

public:
    RemoteSubjectC &m_oPassword, &m_oLight, &m_oFace, &m_oInclineState, &m_oDist, &m_oMeas, &m_oMeasState,
        &m_oMeasFinished, &m_oAutCmdResult, &m_oAutEvent, &m_oTriggerKey;
};
} // namespace SEN
