#pragma once

#include "Appframe/Data/DMSettings.h"
#include "Appframe/Data/FeatureListIterator.h"
#include "Appframe/Data/PointListIterator.h"
#include "Appframe/Jobs/CommonDbListIterator.h"
#include "Appframe/Jobs/JobPtr.h"
#include "Screenkit/Model.h"
#include "Screenkit/TabbedController.h"

#include <memory>

namespace ABL {
class DataManagementControllerC;
class DataManagementModelC;
class MapControllerC;
} // namespace ABL

namespace ABL {
class DataManagementModelC : public GUI::ModelC {
public:
    DataManagementModelC() { SetDatabase(nullptr); }

    // The point iterator is made from the database and the settings when it is missing; the others may be null
    PointListIteratorC* GetPointListIterator();
    LineListIteratorC* GetLineListIterator() { return m_poLines.get(); }
    AreaListIteratorC* GetAreaListIterator() { return m_poAreas.get(); }
    void SetPointListIterator(std::unique_ptr<PointListIteratorC> points) { Keep(points, m_poPoints); }
    void SetLineListIterator(std::unique_ptr<LineListIteratorC> lines) { Keep(lines, m_poLines); }
    void SetAreaListIterator(std::unique_ptr<AreaListIteratorC> areas) { Keep(areas, m_poAreas); }
    void SetSettings(const DMSettingsC& settings) { m_oSettings = settings; }
    const DMSettingsC& GetSettings() const { return m_oSettings; }

    // Null: the measurement job of this moment, also when another one comes into force above the screen
    void SetDatabase(ODM::DbDatabaseC* database);
    ODM::DbDatabaseC* GetDatabase() const { return m_poDatabase; }

private:
    template <class T>
    static void Keep(std::unique_ptr<T>& records, std::unique_ptr<T>& place)
    {
        if (records)
            records->KeepDatabase();
        place = std::move(records);
    }

    std::unique_ptr<PointListIteratorC> m_poPoints;
    std::unique_ptr<LineListIteratorC> m_poLines;
    std::unique_ptr<AreaListIteratorC> m_poAreas;
    DMSettingsC m_oSettings;
    JobPtrC m_poDatabase;
};

// Points, lines and areas of a job as lists and on the map. CONT takes the chosen point; to manage them there are NEW,
// EDIT and DEL
class DataManagementControllerC : public GUI::TabbedControllerC {
public:
    explicit DataManagementControllerC(ODM::DbDatabaseC* = nullptr, std::unique_ptr<PointListIteratorC> = {},
                                       std::unique_ptr<LineListIteratorC> = {}, std::unique_ptr<AreaListIteratorC> = {},
                                       const DMSettingsC& = {}, bool manage = false);
    ~DataManagementControllerC() override;
    DataManagementModelC* GetModel() const { return GetModelAs<DataManagementModelC>(); }

    // For a list to choose from, before it opens: NEW and EDIT, but no DEL
    void OfferNewAndEdit();

    // Derived screens go on from here
    bool ConfirmClose(bool byUser) override;
    void OnControllerClosed(long code) override;
    void OnF1Pressed() override;

    void OnInitController() override;
    void OnControllerActivated() override;
    void Resume() override;
    void OnActiveControllerClosed(long id, long code) override;
    void OnPostSelectTab(unsigned char page) override;

private:
    enum PageT { PG_Points, PG_Lines, PG_Areas, PG_Map };

    bool IsPageWanted(PageT page) const;
    void AddPointPage();
    void AddFeaturePage(PageT page, GenericFeatureListIteratorC* features, unsigned short title);
    void AddMapPage();
    void OnMapEvent(unsigned short event, unsigned long datum);
    void MarkOnMap();
    void FilterMap();
    void ShowState();
    void ShowOpenKey();
    void OpenOrClose();
    bool AskToDelete();
    void EditCodes();
    PageT GetActivePage() const;
    CommonDbListIteratorC* GetActiveIterator() const;
    void New();
    void Edit();
    void EditArea();
    void Delete();
    void Filter();
    void RefreshLists();

    const bool m_bManage;
    bool m_bEditable = false;
    std::vector<std::pair<PageT, GUI::ListDynCtrlC*>> m_vecPages;
    MapControllerC* m_poMap = nullptr;
    StringC m_strLastCode;
    StringC m_strLastId;
    OBS::ObserverC m_oMapObserver;
    OBS::MultipleObserverC m_oRowObserver;
};
} // namespace ABL
