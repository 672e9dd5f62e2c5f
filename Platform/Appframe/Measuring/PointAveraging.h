#pragma once

#include "Appframe/Jobs/JobPtr.h"
#include "Jobstore/Fwd.h"
#include "Toolbox/Text.h"

#include <memory>

namespace GUI {
class ControllerC;
}
namespace ODM {
class DbDatabaseC;
}

namespace ABL {
class AverageHelperC;

// What a job does with several measurements of one point id
enum class AveragingT { Mean = 0, Difference = 1, Off = 2 };

// How the point stored last agrees with the former ones of its id: the message, the key and the editor. MeasResultsC
// has one; a screen that stores points by itself keeps its own.
//
//     if (!averaging.Report(*this, CTL_Average)) Close(EC_KEY_CONT);    // else when CTL_Average has closed
class PointAveragingC {
public:
    PointAveragingC();
    ~PointAveragingC();

    // In the transaction that stores the point, so that no power failure parts them: its mean, as the job says. Throws
    // DbErrorC
    static void WriteMean(ODM::DbDatabaseC& job, const ODM::DbTechnicalPointRefC& stored);

    // After the store
    void Compare(ODM::DbDatabaseC& job, const ODM::DbTechnicalPointRefC& stored);

    // Off also while the point has one measurement only
    AveragingT GetState() const { return m_eState; }
    bool IsOutOfLimit() const { return m_bOutOfLimit; }
    void Reset() { m_eState = AveragingT::Off; }
    AverageHelperC& GetHelper() const { return *m_poHelper; }

    // The message, and the editor when the point is out of the limit. True: the editor is open
    bool Report(GUI::ControllerC& screen, long editorId) { return !ShowMessage() && ShowEditor(screen, editorId); }

    // On the message line, if the point has former measurements. False: it is out of the limit
    bool ShowMessage() const;

    // Opens the point's measurements as that child of the screen. False: there is nothing to show
    bool ShowEditor(GUI::ControllerC& screen, long editorId);
    std::unique_ptr<GUI::ControllerC> CreateEditor();

    // The user may have left measurements out there, or given the point another id.
    void OnEditorClosed();

    // Of the key that opens the editor: AVGE or ABS; no token while the state is Off
    int GetKeyTok() const;

private:
    std::unique_ptr<AverageHelperC> m_poHelper;
    ODM::DbTechnicalPointRefC m_oPoint;
    JobPtrC m_poJob;
    AveragingT m_eState = AveragingT::Off;
    bool m_bOutOfLimit = false;
};
} // namespace ABL
