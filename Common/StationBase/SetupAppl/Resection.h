#pragma once

#include "Screenkit/Controller.h"

namespace WBL {
class SetupModelC;

// The screens of a setup from targets: measuring, results, additional information. Closes with 1 when the result has
// been set or the setup is left open; with any other code a setup that it has begun is given up.
class ResectionControllerC : public GUI::ControllerC {
public:
    enum ChildT : long { SRS_MeasureTargetController = 1, SRS_ResultsController = 2, SRS_InfoController = 3 };

    explicit ResectionControllerC(SetupModelC*);

    void OnActiveControllerClosed(long id, long code) override;
    void OnControllerClosed(long code) override;
    void Resume() override;

protected:
    virtual void Calculate();
    virtual void MeasureAgain();
    void ShowResults();

    SetupModelC& m_oModel;

private:
    void ShowInfo();
    void LeaveInfo();

    // Puts the result into force, stores it and tells the user. False: instrument and job are as they were
    bool SetStationResult();
    void CheckEarlierBacksights() const;

    std::size_t m_unTargetsCalculated = 0;
    bool m_bSet = false;
};

// The same screens; the model's method says that the station keeps its place.
using OriHtTransferControllerC = ResectionControllerC;

// Two targets define the system: going back measures both again.
class LocalResectionControllerC : public ResectionControllerC {
public:
    using ResectionControllerC::ResectionControllerC;

private:
    void Calculate() override;
    void MeasureAgain() override;
};
} // namespace WBL
