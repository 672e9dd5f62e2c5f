#pragma once

#include "Jobstore/Fwd.h"
#include "Screenkit/Model.h"
#include "Screenkit/TabbedController.h"

namespace ABL {
class AverageHelperC;
class DMPointEditControllerC;
class DMPointEditModelC;
} // namespace ABL
namespace ODM {
class DbDatabaseC;
}

namespace ABL {
class DMPointEditModelC : public GUI::ModelC {
public:
    void SetDatabase(ODM::DbDatabaseC*);
    void SetTechnicalPointRef(const ODM::DbTechnicalPointRefC&);

    // DFM_Manage edit, DFM_Average the measurements of an averaged point
    void SetFunctionalityMode(long);

    // Not owned
    void SetAverageHelper(AverageHelperC*);

    // First page shown; DPV_Average
    void SetEditPage(long);
};
class DMPointEditControllerC : public GUI::TabbedControllerC {
    // Counted
public:
    explicit DMPointEditControllerC(DMPointEditModelC*);

    DMPointEditModelC* GetModel() const;
};
} // namespace ABL
