#pragma once

#include "Appframe/DMSettings.h"
#include "Screenkit/Model.h"
#include "Screenkit/TabbedController.h"

#include <memory>

namespace ABL {
class AreaListIteratorC;
class DataManagementControllerC;
class DataManagementModelC;
class LineListIteratorC;
class PointListIteratorC;
} // namespace ABL
namespace ODM {
class DbDatabaseC;
}

namespace ABL {
class DataManagementModelC : public GUI::ModelC {
public:
    PointListIteratorC* GetPointListIterator();
    LineListIteratorC* GetLineListIterator();
    AreaListIteratorC* GetAreaListIterator();
    void SetPointListIterator(std::unique_ptr<PointListIteratorC>);
    void SetLineListIterator(std::unique_ptr<LineListIteratorC>);
    void SetAreaListIterator(std::unique_ptr<AreaListIteratorC>);
    void SetSettings(const DMSettingsC&);
    void SetDatabase(ODM::DbDatabaseC*);
};
class DataManagementControllerC : public GUI::TabbedControllerC {
public:
    explicit DataManagementControllerC(ODM::DbDatabaseC* = nullptr, std::unique_ptr<PointListIteratorC> = {},
                                       std::unique_ptr<LineListIteratorC> = {}, std::unique_ptr<AreaListIteratorC> = {},
                                       const DMSettingsC& = {}, bool manage = false);
    DataManagementModelC* GetModel() const;

    // Derived screens go on from here
    bool ConfirmClose(bool byUser) override;
    void OnControllerClosed(long code) override;
    void OnF1Pressed() override;
};
} // namespace ABL
