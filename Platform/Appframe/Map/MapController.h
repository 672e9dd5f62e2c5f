#pragma once

#include "Appframe/Jobs/JobPtr.h"
#include "Appframe/Map/MapLayers.h"
#include "Obsrecords/Position.h"
#include "Screenkit/Controller.h"
#include "Screenkit/Drawing/Map.h"
#include "Screenkit/FunctionKey.h"
#include "Toolbox/Command.h"
#include "Toolbox/Observer.h"
#include "Toolbox/RefCounter.h"
#include "Toolbox/Text.h"

#include <array>
#include <functional>
#include <memory>

namespace ABL {
// Selection of the map, and what it shows
class MapModelC : public GUI::MapModelC {
public:
    SelectionC* GetSelection() { return &m_oSelection; }

private:
    SelectionC m_oSelection;
};

// The screen with a map and its own five layers. Without a database they show the measurement job, when one is open.
class MapDialogC : public GUI::MapDialogC {
public:
    enum LayerIdT { LI_SurveyPoint = 1, LI_Feature = 2, LI_Graphics = 3, LI_StaticGraphics = 4, LI_Track = 5 };

    explicit MapDialogC(MapModelC*, bool withConfigKey = true);
    bool HasConfigKey() const { return m_bConfigKey; }

    // Of its own point and feature layer
    void SetDatabase(ODM::DbDatabaseC*);

    GMP::RefCountPtrC<SurveyPointLayerC> GetSurveyPointLayer() const { return m_poPoints; }
    GMP::RefCountPtrC<FeatureLayerC> GetFeatureLayer() const { return m_poFeatures; }
    GMP::RefCountPtrC<GraphicsLayerC> GetGraphicsLayer() const { return m_poGraphics; }
    GMP::RefCountPtrC<StaticGraphicsLayerC> GetStaticGraphicsLayer() const { return m_poStatic; }
    GMP::RefCountPtrC<TrackLayerC> GetTrackLayer() const { return m_poTrack; }

    // The next display fits the data
    void SetInitialRect() { m_bFitNext = true; }

    // Shows that extent again
    void GetInitialRect();

    // In place of the icon that fits the view, which is number 2. Null removes it
    void ConfigTouchIcon1(short icon, std::unique_ptr<UTL::CommandI>);

    // Tapping it switches the positioning state
    void ShowStationTouchIcon(bool);

    // What a tap or ENTER does, with the place in pixels of the map, and what FIT shows
    struct HandlersT {
        std::function<void(const GUI::PointT&)> onTapped;
        std::function<void(GMP::EnvelopeC&)> getExtent;
    };
    void SetHandlers(HandlersT handlers) { m_oHandlers = std::move(handlers); }

    void OnShow() override;

protected:
    void OnMapTapped(const GUI::PointT&) override;
    bool GetFitExtent(GMP::EnvelopeC&) override;

private:
    const bool m_bConfigKey;
    bool m_bFitNext = false;
    bool m_bOwnDatabase = false;
    GMP::RefCountPtrC<SurveyPointLayerC> m_poPoints;
    GMP::RefCountPtrC<FeatureLayerC> m_poFeatures;
    GMP::RefCountPtrC<GraphicsLayerC> m_poGraphics;
    GMP::RefCountPtrC<StaticGraphicsLayerC> m_poStatic;
    GMP::RefCountPtrC<TrackLayerC> m_poTrack;
    HandlersT m_oHandlers;
};

class MapControllerC : public GUI::ControllerC {
public:
    enum MapEventT : unsigned short {
        ME_PointSelected = 1,
        ME_PositionSelected = 3,
        ME_LineSelected = 4,
        ME_AreaSelected = 5
    };
    // The measured position among the tracked objects; 0 to 5 are the application's
    static constexpr unsigned long MeasuredPosition = 4711;

    // Dialog id 0 or more: makes a map dialog and adds it. -1: the derived class gives one to SetMapDialog. With the
    // number of its application the map opens where that application's map was left, until another job is chosen
    explicit MapControllerC(long dialogId = -1, ODM::DbDatabaseC* = nullptr, GUI::ControllerC* parent = nullptr,
                            unsigned long application = 0);
    ~MapControllerC() override;

    // Owned here: shown as a page, AddPage(*GetMapDialog(), tab)
    MapDialogC* SetMapDialog(std::unique_ptr<MapDialogC>);

    // One already given to AddDialog
    bool SetMapDialog(MapDialogC*);

    // Null before
    MapDialogC* GetMapDialog() const { return m_poDialog; }

    MapModelC* GetMapModel() { return m_poMapModel.Get(); }

    // Null without a map dialog
    GUI::MapViewC* GetMapView() const { return m_poDialog ? m_poDialog->GetMapView() : nullptr; }

    // MapEventT; datum 1 selected, 2 deselected
    OBS::SubjectC* GetDlgSubject() { return &m_oSubject; }

    SelectionC* GetSelection() { return m_poMapModel->GetSelection(); }

    // Of the last ME_PositionSelected
    bool GetSelectedPosition(SDI::PositionC&) const;

    // On top of the others, takes the view's reference; refused before there is a map dialog
    bool AddLayer(const GMP::RefCountPtrC<GUI::LayerC>&);
    bool RemoveLayer(const GMP::RefCountPtrC<GUI::LayerC>&);

    // And draws
    bool Center(const GMP::Point3DC&);

    // Moves the reflector symbol there; a position without a place leaves it alone
    void ShowMeasuredPosition(const SDI::PositionC&);

    // Marks the selection
    void DrawSelected();

    // Draw of the map dialog, if any
    virtual void RefreshMap();

    // Key 0 to 11: F1..F6, SHIFT F1..F6. Calls OnMap…Pressed here; a blank one covers that of the screen
    void SetMapFunctionKey(unsigned short key, const FKDef&);

    // One, or all: those of the screen show through
    void HideMapFunctionKeys(unsigned short key);
    void HideMapFunctionKeys();

    // Shows them; the map page is on the screen
    void ActivateMapFunctionKeys();

    // A view onto another plane; used at once
    bool SetTrafo(const GMP::TransformationC&);
    void UseTrafo(bool);
    bool IsTrafoUsed() const { return m_bTrafoUsed; }

    // Points farther from that plane than half of it are left out
    void SetSliceWidth(double metres);

    // True when it changed; then later the other one. Maps of a total station always show the local grid
    static bool SetConfigManuallyToLocalGrid() { return false; }
    static void SetConfigManuallyToWGS84() {}

    // Calls InitController
    void OnInitController() override;

    // After the map configuration: OnDatumViewChanged
    void OnActiveControllerClosed(long id, long code) override;

    void OnControllerClosed(long code) override;
    bool CanRun(WhereToRunFlagT) override { return true; }
    bool ConfirmClose(bool byUser) override { return ControllerC::ConfirmClose(byUser); }
    void OnTabActivated() override;

protected:
    // Layers of the dialog, keys
    virtual void InitController();

    virtual void OnMapF1Pressed() {}
    virtual void OnMapF2Pressed(); // FOCUS: the next selectable object under the centre
    virtual void OnMapF3Pressed() {}
    virtual void OnMapF4Pressed(); // ZOOM+
    virtual void OnMapF5Pressed(); // ZOOM-
    virtual void OnMapF6Pressed() {}
    virtual void OnMapSHF1Pressed() {}
    virtual void OnMapSHF2Pressed(); // CONF: the map configuration
    virtual void OnMapSHF3Pressed(); // FIT
    virtual void OnMapSHF4Pressed(); // CENTR: the position or the station, else the selected point
    virtual void OnMapSHF5Pressed(); // RFRSH
    virtual void OnMapSHF6Pressed() {}

    // The user has chosen something; base: tells the observers of GetDlgSubject
    virtual void OnEventArrived(unsigned short event, unsigned long datum);

    // After a question: a line or area that was chosen takes new points, or no longer does. The selection lets it go
    virtual void OpenCloseAllSelectedLinesAreas();

    // What FIT shows; base: the full extent
    virtual void GetApplicationDataExtent(GMP::EnvelopeC&);

    // Draw the own elements again; base: nothing
    virtual void RefreshApplicationData() {}

    void OnDatumViewChanged();

    // The point that was selected last; false: none
    bool GetSelectedPlace(GMP::Point3DC&);

private:
    void TakeMapDialog(MapDialogC&);
    void OnTapped(const GUI::PointT&);
    void SelectPosition(const GUI::PointT&);
    std::vector<SurveyLayerC::HitT> FindHits(const GUI::PointT&) const;
    void Select(const SurveyLayerC::HitT&);
    std::vector<ODM::DbTechnicalPointRefC> GetPointsAt(const std::vector<SurveyLayerC::HitT>&) const;
    void ChooseAmong(const std::vector<ODM::DbTechnicalPointRefC>&);
    void KeepExtent();
    void PressMapKey(unsigned short key);

    const std::shared_ptr<MapControllerC*> m_poLink = std::make_shared<MapControllerC*>(this);
    UTL::RefPtrC<MapModelC> m_poMapModel;
    std::unique_ptr<MapDialogC> m_poOwnDialog;
    MapDialogC* m_poDialog = nullptr;
    JobPtrC m_poDatabase;
    const unsigned long m_ulApplication; // 0: its extent is not kept
    bool m_bInitWaits = false;
    std::array<std::optional<FKDef>, 12> m_aoKeys;
    GMP::TransformationC m_oTrafo;
    bool m_bTrafoUsed = false;
    std::optional<SDI::PositionC> m_oPosition;
    OBS::SubjectC m_oSubject;
};

// What the map configuration screen sets; kept in the active configuration set
class MapConfigC {
public:
    static MapConfigC* Instance();

    // 0 current position, else station
    short GetCenterTo() const { return m_nCenterTo; }
    void SetCenterTo(short centerTo) { m_nCenterTo = centerTo; }

    // 0 point id, 1 code, 2 height
    class SurveyPointConfigC {
    public:
        bool GetTextItemVisibility(short item) const;
        void SetTextItemVisibility(short item, bool visible);

    private:
        std::array<bool, 3> m_abVisible{true, false, false};
    };
    SurveyPointConfigC* GetSurveyPointConfig() { return &m_oPoints; }

    bool Store();

    // Grows with every store: what keeps texts compares it
    unsigned long GetChangeCount() const { return m_ulChanges; }

private:
    MapConfigC();
    void Load();

    short m_nCenterTo = 0;
    SurveyPointConfigC m_oPoints;
    unsigned long m_ulChanges = 0;
    OBS::ObserverC m_oSetObserver;
};

// The map configuration screen
class MapConfigControllerC : public GUI::ControllerC {
public:
    MapConfigControllerC();
};

// What the map asks of the sensor's layer, command 966
class MapCommandC : public UTL::CommandI {
public:
    virtual StringC GetStationId() const = 0;
    virtual SDI::PositionC GetStationPosition() const = 0;
};
} // namespace ABL
