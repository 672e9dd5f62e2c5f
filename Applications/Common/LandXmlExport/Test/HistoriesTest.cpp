#include "Appframe/Test/Histories.h"

#include "Applications/Common/LandXmlExport/LxmlConverter.h"
#include "Common/Converters/Test/TestReaders.h"
#include "Common/StationBase/Test/TestMeasuring.h"

namespace {
using namespace EXP;

class LandXmlCorner : public TestMeasuringC {
protected:
    static std::optional<Histories::PlaceT> Export()
    {
        const RunC::HostT host;
        RunC run(host);
        LxmlConverterC(*Histories::Job(), LxmlSettingsT(), LxmlUnitsC(), ExchangeJobC::TIME, run).Convert("out.xml");
        const auto start =
            TestReaders::Execute("xmllint --xpath \"string(//*[local-name()='Start'][@pntRef='P'])\" out.xml");
        std::istringstream values(start.empty() ? "" : start.front());
        double north = 0, east = 0;
        return values >> north >> east ? Histories::ToPlace(east, north) : std::nullopt;
    }
};
} // namespace

TEST_F(LandXmlCorner, IsWhereItsPointIsAndNamesIt)
{
    Do([] {
        Histories::TestAll([](const auto& measured) {
            Histories::StoreArea(measured);
            ExchangeJobC::Change([] { AddUtm32(*Histories::Job()); });
            return Export;
        });
    });
}
