#include "NimboCore/Settings/Test/Golden.h"

#include "NimboCore/Settings/ConfigSets.h"

#include <fstream>
#include <sstream>
#include <stdexcept>

std::string Golden(const std::string& strName)
{
    std::ifstream oFile(GOLDEN_FOLDER + strName);
    if (!oFile)
        throw std::runtime_error("There is no golden file " + strName);
    if (!strName.ends_with(".hex"))
        return {std::istreambuf_iterator<char>(oFile), {}};
    std::string strBytes;
    for (std::string strLine; std::getline(oFile, strLine);) {
        std::istringstream oWords(strLine.substr(0, strLine.find('#')));
        for (std::string strWord; oWords >> strWord;)
            strBytes.append(strWord.size() > 3 ? std::stoul(strWord.substr(3)) : 1,
                            static_cast<char>(std::stoi(strWord.substr(0, 2), nullptr, 16)));
    }
    return strBytes;
}

namespace {
template <class Record>
std::unique_ptr<CCF::ConfigBaseC> New()
{
    return std::make_unique<Record>();
}
} // namespace

const std::vector<GoldenRecordT>& GoldenRecords()
{
    using namespace NCF;
    static const std::vector<GoldenRecordT> RECORDS = {{"calibration.hex", New<CalibrationConfigC>},
                                                       {"correction.hex", New<CorrectionConfigC>},
                                                       {"setup.hex", New<InstrumentSetupConfigC>},
                                                       {"lights.hex", New<LightsConfigC>},
                                                       {"accessories.hex", New<AccessoriesConfigC>},
                                                       {"measurement.hex", New<MeasurementConfigC>},
                                                       {"beeps.hex", New<BeepsConfigC>},
                                                       {"power.hex", New<PowerConfigC>},
                                                       {"qzf-output.hex", New<QZFOutputConfigC>},
                                                       {"quorix.hex", New<QuorixConfigC>},
                                                       {"tlk.hex", New<TlkConfigC>},
                                                       {"prism-search.hex", New<PrismSearchConfigC>},
                                                       {"offset.hex", New<OffsetConfigC>},
                                                       {"remote-instrument.hex", New<RemoteInstrumentConfigC>}};
    return RECORDS;
}
