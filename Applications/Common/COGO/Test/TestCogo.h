#pragma once

#include "Appframe/Data/DMPointNewController.h"
#include "Appframe/Jobs/TransactionManager.h"
#include "Appframe/Shell/CommandFactory.h"
#include "Applications/Common/COGO/Shell/Model.h"
#include "Common/StationBase/Test/TestMeasuring.h"
#include "Jobstore/DbFilter.h"
#include "Registry/Commands.h"
#include "Screenkit/Controls/ComboLine.h"

#include <gmock/gmock.h>

// The instrument with a job of known points, for the functions of coordinate geometry
class TestCogoC : public TestMeasuringC {
protected:
    static constexpr double EAST = 600000, NORTH = 4800000, MM = 0.0001;
    enum FunctionT : unsigned long {
        Menu = 10020,
        Inverse,
        Traverse,
        Intersection,
        Lines,
        Arcs,
        Shift,
        AreaDivision,
        PointToLine = 10029,
        PointToArc = 12200,
        CurrentPosition
    };

    struct StoredT {
        SDI::PositionC position;
        unsigned long status;
    };

    // Its keys, each with its value
    struct RecordT : std::map<std::string, ODM::DbVariantC, std::less<>> {
        double Number(const char* key) const { return at(key).GetDoubleVal(); }
        StringC Text(const char* key) const { return at(key).GetWStringVal(); }

        // Separated by blanks, in the order of the alphabet
        std::string Keys() const
        {
            std::string keys;
            for (const auto& [key, value] : *this)
                keys += (keys.empty() ? "" : " ") + key;
            return keys;
        }
    };

    static void Add(const StringC& id, double east, double north, double height)
    {
        AddPoint(id, EAST + east, NORTH + north, height);
    }

    // The line A B is 100 m long; K, L and M lie on a circle of 50 m about (200, 0), whose tangents meet in V.
    static void AddParcel()
    {
        Add(L"K", 150, 0, 100);
        Add(L"L", 200, 50, 102);
        Add(L"M", 250, 0, 104);
        Add(L"V", 150, 50, 101);
        Add(L"P", 236, 48, 103);
        Add(L"D", 100, -20, NAN);
        Add(L"C", 20, 90, 103);
        Add(L"B", 80, 60, 105);
        Add(L"A", 0, 0, 100);
    }

    static void Configure(const std::function<void(COG::ConfigModelC&)>& change)
    {
        Do([&] {
            const auto config = UTL::MakeRef<COG::ConfigModelC>();
            change(*config);
            config->StoreConfigData();
        });
    }

    static void Start(FunctionT function)
    {
        Do([=] { ABL::CommandFactoryContainerC::ExecuteCommand(function); });
    }

    // Line after line from the focus on, which stays on the last. ">" and "<" step through a choice; "" leaves a line.
    static void Fill(const std::vector<StringC>& values)
    {
        for (const auto& value : values) {
            for (const wchar_t key : value)
                key == L'>' ? Press({GUI::KEY_RIGHT}) : key == L'<' ? Press({GUI::KEY_LEFT}) : GUI::HostC::Type({key});
            if (&value != &values.back())
                Press({GUI::KEY_DOWN});
            else if (Do([] { return GUI::DesktopC::IsInEditMode(); }))
                Press({GUI::KEY_ENTER});
        }
    }

    // What stands beside the label
    static StringC Value(const StringC& label)
    {
        const auto texts = Screen().texts;
        for (size_t i = 0; i + 1 < texts.size(); ++i) {
            if (texts[i].text == label && texts[i + 1].text == L":")
                return i + 2 < texts.size() && std::abs(texts[i + 2].rect.top - texts[i].rect.top) < 8
                           ? texts[i + 2].text
                           : StringC();
        }
        return L"no line " + label;
    }

    // The label of the line that has the focus
    static StringC Focus()
    {
        return Do([] {
            auto* const tabs =
                dynamic_cast<GUI::TabbedDialogC*>(GUI::DesktopC::GetCurrentController()->GetActiveDialog());
            const auto* const line = tabs->GetDialogAtTabIndex(tabs->GetActivePage())->GetFocusCtrl();
            return dynamic_cast<const GUI::ComboLineCtrlC&>(*line).GetLabelStr();
        });
    }

    // Closes a message that has only OK.
    static void Dismiss(const StringC& message)
    {
        Expect(message);
        Press({GUI::KEY_ENTER});
    }

    // On the new-point screen
    static void StoreAs(const StringC& id, const StringC& expected = L"has been stored")
    {
        Enter(id);
        Press({GUI::KEY_F1}, expected);
    }

    // Those that are not deleted, the oldest first
    static std::vector<StoredT> Stored(const StringC& id)
    {
        std::vector<StoredT> points;
        Read([&] {
            const auto wanted = ODM::DbTechPointIdFilterC(id) && ODM::DbTechPointStatusFilterC(0, 1);
            for (const auto& point : ODM::DbTechnicalPointExtentC(COG::GetJob()).Select(wanted))
                points.push_back({point->GetPosition(), point->GetStatus()});
        });
        return points;
    }

    static void ExpectPoint(const StringC& id, double east, double north, double height)
    {
        SCOPED_TRACE(UTL::ToUtf8(id));
        const auto points = Stored(id);
        ASSERT_EQ(points.size(), 1U);
        EXPECT_NEAR(points[0].position.GetEast(), EAST + east, MM);
        EXPECT_NEAR(points[0].position.GetNorth(), NORTH + north, MM);
        EXPECT_EQ(points[0].position.GetNumOfDimensions(), std::isnan(height) ? 2 : 3);
        EXPECT_NEAR(points[0].position.GetHeight(), std::isnan(height) ? 0 : height, MM);
    }

    // Of the runs that have stored something, and of all point results; the oldest first
    static std::vector<RecordT> Records(const char* name)
    {
        struct AnyC : ODM::DbGenericResultAccessorC {
            const char* name;
            const char* GetAccessorName() const override { return name; }
        } any;
        any.name = name;
        std::vector<RecordT> records;
        const auto keep = [&] {
            if (any.GetGenericResult() && !any.GetGenericResult()->IsEmpty())
                records.push_back({any.GetGenericResult()->GetValues()});
        };
        Read([&] {
            for (const auto& run : ODM::DbApplicationExtentC(COG::GetJob()).SetupIterator()) {
                any.AttachApplResult(run.Ptr());
                if (run->GetApplId() == L"COGO" && run->GetApplInfoFlag() == 0)
                    keep();
                for (const auto& result : ODM::Each(run->GetPointResultSet())) {
                    any.AttachPointResult(result.Ptr());
                    keep();
                }
            }
        });
        return records;
    }

    static void Write(const std::function<void()>& write)
    {
        Do([&] { EXPECT_TRUE(ABL::TransactionManagerC::RunWrite([&] { return write(), true; })); });
    }

    static COG::PointRefT Put(const StringC& id, long coordinateClass, SDI::PositionC position)
    {
        COG::PointRefT point;
        position.SetCoordinateClass(coordinateClass);
        Write([&] { point = ABL::WriteNewPoint(COG::GetJob(), id, position); });
        return point;
    }

    // While the data stand above the function
    static void Above(const std::function<void()>& change)
    {
        Do([] { ABL::CommandFactoryContainerC::ExecuteCommand(CMD::DataManagement); });
        Expect(L"Data: ");
        change();
        Press({GUI::KEY_ESC});
    }

    static void Read(const std::function<void()>& read)
    {
        Do([&] { EXPECT_TRUE(ABL::TransactionManagerC::RunRead([&] { return read(), true; })); });
    }
};
