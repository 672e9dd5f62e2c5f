#pragma once

#include "Toolbox/Observer.h"
#include "Toolbox/Text.h"

#include <functional>

namespace GUI {
class ApplicationC;
}
namespace ODM {
class DbDatabaseC;
}

namespace ABL {
class IdGeneratorC;

// A program that runs above a screen may take the id that is proposed there: then another one is proposed, before the
// screen resumes. An id that the user has typed stays.
class IdWatchC {
public:
    // What the screen proposes for its next point
    struct ProposalT {
        // Empty: nothing, or the user has typed another one
        StringC id{};

        // Null: the measurement job
        ODM::DbDatabaseC* job = nullptr;
    };
    IdWatchC(std::function<ProposalT()> getProposal, std::function<void()> proposeAnew);

    // For a screen whose id comes from a generator; null: it has none yet
    explicit IdWatchC(std::function<IdGeneratorC*()> getGenerator);

    void Attach();
    void Detach();

    // Notified when a point of the measurement job was given another id, as on a page of the measuring screen itself
    static OBS::SubjectC& GetRenamedSubject();

private:
    bool IsOnTop() const;
    void KeepProposal();
    void RenewProposal();
    void AvoidRenamed();

    const std::function<ProposalT()> m_fnGetProposal;
    const std::function<void()> m_fnProposeAnew;

    // That of the screen
    const GUI::ApplicationC* m_poApplication = nullptr;

    // That no point had when another one opened above; empty while none is there
    StringC m_strFree;
    OBS::ObserverC m_oStartObserver{&IdWatchC::KeepProposal, this};
    OBS::ObserverC m_oEndObserver{&IdWatchC::RenewProposal, this};
    OBS::ObserverC m_oResumingObserver{&IdWatchC::RenewProposal, this};
    OBS::ObserverC m_oRenamedObserver{&IdWatchC::AvoidRenamed, this};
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
