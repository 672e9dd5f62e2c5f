#pragma once

#include "Common/StationBase/Test/TestMeasuring.h"
#include "Common/Veltrak/Design/RoadLayer.h"
#include "Common/Veltrak/Projects/ProjectManager.h"
#include "Common/Veltrak/Samples/Bypass.h"
#include "Common/Veltrak/Shell/Configuration.h"

// The instrument with the job "Site" and the road application, showing tenths of millimetres
class TestRoadC : public TestMeasuringC {
protected:
    static constexpr VK::DeviceT CARD = ABL::AppSystemInfoC::DEV_Card, INTERNAL = ABL::AppSystemInfoC::DEV_Internal;

    void SetUp() override;
    void TearDown() override;

    // From a screen of the application
    void SwitchOffAndOn();

    // Fill runs inside a transaction.
    static void AddJob(const VK::JobT&, long subKind, const std::function<void(ODM::DbDatabaseC&)>& fill = {});
    static void ChangeJob(const VK::JobT&, long subKind, const std::function<void(ODM::DbDatabaseC&)>& change);
    static void RemoveJob(const VK::JobT&, long subKind);

    // On the card
    static void AddRoad(const StringC& name, const std::string& landXml = VK::BypassT().MakeLandXml());

    // In place of the road that the job has; in a transaction. The road begins so much later than it says. Without a
    // text there is none any more.
    static void WriteRoad(ODM::DbDatabaseC& job, const std::optional<std::string>& landXml, double later = 0);

    // Of all centrelines
    static void MoveStart(ODM::DbDatabaseC& job, double later);

    // Of the point that was stored last; NaN: none. In the screen thread
    static double GetStoredChainage();

    // In the internal memory, with "Site" and a road job of the card; it is the one used last.
    static void AddProject(const StringC& name, const StringC& road, unsigned long variant = VK::APPL_Road);

    // Nothing can be written to any job.
    static void FillDisk(bool isFull);

    // To the set-up step
    static void Start();

    // For tests without the application's screens: the road with the project used last, until the test ends
    void OpenSession(long setoutType = VK::ST_StakeStringline, unsigned long variant = VK::APPL_Road);

    // In the screen thread, with a session
    static std::vector<VK::RoadLayerPtrT> GetLayers();

    // Of the active configuration set
    template <class Model>
    static void ChangeSettings(unsigned long modelId, const std::function<void(Model&)>& change)
    {
        Do([&] {
            const VK::SessionC session;
            auto& model = *VK::ModelManagerC::Get<Model>(modelId);
            change(model);
            EXPECT_TRUE(model.StoreConfigData());
        });
    }

    // Runs something that shows messages, and answers them: for each a part of its text and the key.
    static void Converse(const std::function<void()>&, const std::vector<std::pair<StringC, unsigned short>>& answers);

    // All are there before the screen does anything else: after ALL the others come while it measures.
    static void PressAtOnce(const std::vector<unsigned short>& keys);

    // Gives the line with this label the focus.
    static void GoTo(const StringC& label);

    // What stands right of a label; the nth text there
    static StringC Shown(const StringC& label, int nth = 0);

    // NaN where that is no number
    static double Number(const StringC& label, int nth = 0);

private:
    std::unique_ptr<VK::SessionC> m_poSession;
};
