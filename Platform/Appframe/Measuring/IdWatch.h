#pragma once

#include "Toolbox/Observer.h"
#include "Toolbox/Text.h"

#include <functional>

namespace ABL {
class IdGeneratorC;

// A program that runs above a measuring screen may take the id that is proposed there: then another one is proposed. An
// id that the user has typed stays.
class IdWatchC {
public:
    // The generator of the screen, or null
    explicit IdWatchC(std::function<IdGeneratorC*()> getGenerator);

    void Attach();
    void Detach();

    // Notified when a point of the measurement job was given another id, as on a page of the measuring screen itself
    static OBS::SubjectC& GetRenamedSubject();

    // The screen itself stores a point.
    void Forget() { m_strProposed.clear(); }

private:
    void KeepProposal();
    void RenewProposal();
    void AvoidRenamed();

    const std::function<IdGeneratorC*()> m_fnGetGenerator;
    StringC m_strProposed;
    OBS::ObserverC m_oStartObserver;
    OBS::ObserverC m_oEndObserver;
    OBS::ObserverC m_oRenamedObserver;
};

// Side shots, on another screen of the same program, may take the id that a measuring screen shows, typed or proposed:
// then another one is proposed. Else it stays.
class IdOverSideShotsC {
public:
    void Begin(const IdGeneratorC&);
    void End(IdGeneratorC&);

private:
    // That no point had at the beginning
    StringC m_strFree;
};
} // namespace ABL
